/*
 * Puts the declaration screen together inside UyumRunPage. With a run it shows the activity code
 * part, the records and the annex analysis of that run; without one the records remain, for the
 * company and period of the app's context.
 */
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { BEYANNAME_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { UyumRunPage } from '../frame/run-page.tsx';
import { DeclarationContent } from './annex-analysis.tsx';
import { BeyannameKayitlari } from './beyanname-kayitlari.tsx';
import { BeyannameNace } from './beyanname-nace.tsx';

const DESCRIPTION =
  'Kurumlar vergisi beyannamesi ek tablolarının değerlendirmesi: kâr dağıtım, stopaj mahsup, örtülü sermaye, yabancı para duyarlılığı, indirimli KV, KKEG ve gerçek faydalanıcı.';

export function BeyannameAnaliziPage() {
  const { companyId, periodId, periods } = useAppContext();
  // The records keep their year in state and take the given one only at the start. The key of
  // company and year remounts them when either changes, so they don't stay on the old year. A
  // period that is null or not in the list falls back to the current year.
  const recordsOf = (company: string, period: string | null) => {
    const year = periods.find(({ id }) => id === period)?.year ?? new Date().getFullYear();
    return <BeyannameKayitlari key={`${company} ${year}`} companyId={company} year={year} />;
  };
  return (
    <UyumRunPage
      title="Beyanname Analizi"
      description={DESCRIPTION}
      actions={(run) => (
        <RaporAlDugmesi
          code={BEYANNAME_REPORT_CODE}
          params={runReportParams(run)}
          baslik="Beyanname analizi raporu"
        />
      )}
      degerlendirme={BEYANNAME_REPORT_CODE}
      screen="beyanname"
      runYok={recordsOf(companyId, periodId)}
    >
      {(run) => (
        <>
          <BeyannameNace key={run.id} runId={run.id} companyId={run.companyId} />
          {recordsOf(run.companyId, run.periodId)}
          <DeclarationContent runId={run.id} />
        </>
      )}
    </UyumRunPage>
  );
}
