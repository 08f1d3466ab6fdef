/*
 * Shows a chosen analysis run against its sector. AnalysisPage hands the run to two render
 * functions: one builds the report button with parameters taken from that run, the other the
 * comparison itself.
 */
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { SEKTOR_KIYAS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { AnalysisPage } from '../frame/analysis-page.tsx';
import { ComparisonContent } from './comparison-content.tsx';

const DESCRIPTION =
  'Şirketin oranları ile TCMB Sektör Bilançoları medyan ve çeyreklikleri yan yana: sapma, çeyrek konumu, sektör bandı ve VDK sektör sapması işareti. Sektör verisi yoksa genel bant kullanılır.';

export function SektorKiyasPage() {
  // Keying the content by run id remounts it for another run, so no local state crosses over.
  return (
    <AnalysisPage
      title="Sektör Kıyası"
      description={DESCRIPTION}
      degerlendirme={SEKTOR_KIYAS_REPORT_CODE}
      actions={(run) => (
        <RaporAlDugmesi
          code={SEKTOR_KIYAS_REPORT_CODE}
          baslik="Sektör Kıyası raporu"
          params={runReportParams(run)}
        />
      )}
    >
      {(run) => <ComparisonContent key={run.id} runId={run.id} />}
    </AnalysisPage>
  );
}
