// What the support screens share.
import type { ReactNode } from 'react';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { ProjectPhase } from '#shared/tesvik/destek/projects.ts';
import { DESTEK_REPORT_CODE } from '#shared/tesvik/destek/report-code.ts';
import { useTesvikScope } from '../kit/scope.ts';

/**
 * Shown where a screen needs a company and none is chosen in the top bar.
 */
export const NO_COMPANY = 'Önce üst çubuktan bir şirket seçin.';

/**
 * The Record type demands a tone for each phase, so a phase added to ProjectPhase doesn't compile
 * until it has one here. Accepted, contracted and running projects share the success tone.
 */
export const PHASE_TONE: Readonly<Record<ProjectPhase, Tone>> = {
  taslak: 'neutral',
  basvuruldu: 'info',
  degerlendirmede: 'info',
  kabul_edildi: 'success',
  sozlesme: 'success',
  yurutuluyor: 'success',
  tamamlandi: 'neutral',
  iptal_edildi: 'danger',
};

/**
 * The screen's own actions, if there are any, stand before the report button in the same slot.
 */
interface Props {
  title: string;
  description: string;
  actions?: ReactNode;
}

/** The head of a support screen: the archive's switch, the report and the evaluation of all supports. */
export function DestekHeader({ title, description, actions }: Props) {
  const { companyId } = useTesvikScope();
  // The report button and the evaluation note get the same parameters, so both speak of one
  // company. Without a company the value is null rather than left out.
  const params = { sirket: companyId ?? null };
  return (
    <>
      <PageHeader
        title={title}
        description={description}
        actions={
          <>
            {actions}
            <RaporAlDugmesi code={DESTEK_REPORT_CODE} params={params} />
          </>
        }
      />
      <GenelDegerlendirmeNotu code={DESTEK_REPORT_CODE} params={params} />
    </>
  );
}
