/*
 * Frames the health and confidence scores of a chosen run. AnalysisPage supplies the run, from
 * which come both the report's parameters and the ids for the content.
 */
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { SAGLIK_SKORU_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { AnalysisPage } from '../frame/analysis-page.tsx';
import { ScoreContent } from './score-content.tsx';

const DESCRIPTION =
  'Finansal sağlık puanının bileşenleri ve en etkili üç hamle; veri güven skorunun kırılımı ve artırma önerileri. Oran adına tıklayınca oranın bilgisi bu ekrandan çıkmadan açılır.';

export function SaglikSkoruPage() {
  // The key matters here: component rows remember whether they are open, and without a remount
  // that would carry over to the next run.
  return (
    <AnalysisPage
      title="Sağlık ve Güven Skoru"
      description={DESCRIPTION}
      ornek="saglik"
      degerlendirme={SAGLIK_SKORU_REPORT_CODE}
      actions={(run) => (
        <RaporAlDugmesi
          code={SAGLIK_SKORU_REPORT_CODE}
          baslik="Sağlık ve Güven Skoru raporu"
          params={runReportParams(run)}
        />
      )}
    >
      {({ id, companyId }) => <ScoreContent key={id} runId={id} companyId={companyId} />}
    </AnalysisPage>
  );
}
