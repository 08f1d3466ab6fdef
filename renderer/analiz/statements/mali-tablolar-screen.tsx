/*
 * Sets up the page for the financial statements and hands the chosen run, with the list of runs,
 * to three places: the comparison selector, the report parameters and the content. The content is
 * keyed by the run's id, so another run mounts it afresh and its state is read again.
 */
import { FINANCIAL_STATEMENTS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { AnalysisPage } from '../frame/analysis-page.tsx';
import { CompareChoice, comparedId, StatementsContent } from './statements-content.tsx';

const DESCRIPTION =
  'Tekdüzen ayrıntılı bilanço (T görünümünde solda aktif, sağda pasif), gelir tablosu (A–K), nakit akım (MSUGT veya dolaylı yöntem), diğer tablolar ve spread görünümü. Tutara tıklayınca kaynak mizan satırları açılır.';

/** The statements of the selected period. They judge nothing, so there is no disclaimer. */
export function MaliTablolarPage() {
  // The raw id from the address goes through `comparedId` before it reaches the report parameters,
  // so an id outside the list, or the run's own, becomes null.
  const [{ karsilastir }] = useUrlFilters();
  return (
    <AnalysisPage
      comparison={(run, { runs }) => <CompareChoice run={run} runs={runs} />}
      title="Bilanço, Gelir ve Nakit Akım"
      description={DESCRIPTION}
      disclaimer={null}
      degerlendirme={(run, { runs }) => ({
        code: FINANCIAL_STATEMENTS_REPORT_CODE,
        params: {
          ...runReportParams(run),
          karsilastirma: comparedId({ run, runs }, karsilastir),
        },
      })}
    >
      {(run, { runs }) => <StatementsContent key={run.id} run={run} runs={runs} />}
    </AnalysisPage>
  );
}
