/*
 * Joins the editor and the results through one kept submission: the editor sets it on calculate,
 * the results are asked with it, and the report and the assessment take their parameters from it.
 * All three therefore follow what was last calculated and not what is being typed. Edited
 * scenarios shut off the report and the assessment, since both know only the presets; a currency
 * position alone does not.
 */
import { Fragment } from 'react';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import { STRES_TESTLERI_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { AnalysisPage } from '../frame/analysis-page.tsx';
import { useRunSelection } from '../frame/run-selection.ts';
import { StressResult } from './result.tsx';
import { ScenarioEditor } from './scenario-editor.tsx';
import type { StressSubmission } from './scenario-rows.ts';

const ONLY_PRESETS =
  'Rapor dayanaklı varsayılan senaryo setiyle üretilir; düzenlenmiş senaryoların sonuçları rapora aktarılamaz. "Varsayılanlara dön" ile yeniden hesaplayın veya özet tablosunu dışa aktarın.';

export function StresTestleriPage() {
  // Read here because the hook below needs the id before AnalysisPage hands out its run. Both must
  // name the same run, or a result would stand under the entries of another.
  const runId = useRunSelection().run?.id;
  // Kept like the entries: whoever comes back to them finds the result that belongs to them.
  const [submission, setSubmission] = useKeptEntries<StressSubmission>(`analiz.stres-hesabi.${runId}`, {});
  // scenarios is undefined as long as the presets are in use, so its presence alone tells that
  // they were edited.
  const { scenarios, fxPosition } = submission;
  // The currency parameters are added only when a position was calculated with; spreading
  // undefined adds nothing.
  const paramsOf = (run: AnalysisRunSummary) => ({
    ...runReportParams(run),
    ...(fxPosition && { ypTutar: fxPosition.amount, ypKaynak: fxPosition.source }),
  });
  // The key on the Fragment remounts the editor and the results when the run changes, so no local
  // state passes from one run to the next.
  return (
    <AnalysisPage
      title="Stres Testleri"
      description="Satış, marj, faiz, kur, tahsilat ve stok şoklarının oranlar, sağlık puanı ve nakit üzerindeki tahmini etkisi ile kırılma noktaları. Gösterge adına tıklayınca oranın bilgisi bu ekrandan çıkmadan açılır."
      // Like the report it knows only the preset scenarios.
      degerlendirme={(run) => ({
        code: STRES_TESTLERI_REPORT_CODE,
        params: paramsOf(run),
        enabled: !scenarios,
      })}
      actions={(run) => (
        <RaporAlDugmesi
          code={STRES_TESTLERI_REPORT_CODE}
          params={paramsOf(run)}
          baslik="Stres Testleri raporu"
          disabledReason={scenarios ? ONLY_PRESETS : null}
        />
      )}
    >
      {(run) => (
        <Fragment key={run.id}>
          <ScenarioEditor runId={run.id} calculated={submission} onSubmit={setSubmission} />
          <StressResult runId={run.id} submission={submission} />
        </Fragment>
      )}
    </AnalysisPage>
  );
}
