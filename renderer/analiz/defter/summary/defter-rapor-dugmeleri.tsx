import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { BookView } from '#shared/contracts/analiz/defter.ts';
import { DEFTER_REPORT_CODE } from '#shared/rapor/codes.ts';

interface Props {
  view: Pick<BookView, 'companyId' | 'periodId' | 'span'>;
  disabledReason: string | null;
}

export function DefterRaporDugmeleri({ view: { companyId, periodId, span }, disabledReason }: Props) {
  return (
    <RaporAlDugmesi
      code={DEFTER_REPORT_CODE}
      baslik="Hesap özeti raporu"
      params={{ sirket: companyId, donem: periodId, aralik: span }}
      formats={['pdf', 'xlsx', 'html']}
      disabledReason={disabledReason}
    />
  );
}
