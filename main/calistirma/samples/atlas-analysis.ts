/*
 * Runs the analysis engine on the built-in trial balances of the sample company and keeps the
 * result in a module variable. Callers share that one object, so they must not change it.
 */
import { type AnalysisResult, runAnalysis } from '#engine/calistirma/run-analysis.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import { DONEM, SIRKET } from './analysis-views.ts';
import { atlasOpenPeriodLines, atlasPreviousOpenPeriodLines } from './atlas-lines.ts';

let kept: AnalysisResult | undefined;

/** The sample company's analysis, computed once for the whole run of the program. */
export function atlasAnaliz(): AnalysisResult {
  // If analyse throws, nothing is kept and the next call computes again.
  kept ??= analyse();
  return kept;
}

function analyse(): AnalysisResult {
  const result = runAnalysis({
    lines: atlasOpenPeriodLines(),
    previousLines: atlasPreviousOpenPeriodLines(),
    previousPeriodLabel: '2024 Yıllık',
    periodLabel: DONEM,
    companyName: SIRKET,
    periodEnd: '2025-12-31',
    interimMonths: FULL_YEAR_MONTHS,
    sourceType: 'XLSX',
    options: { acceptWarnings: true },
  });
  // The built-in lines are expected to pass, so a blocked result is an error and not a view.
  if (result.blocked) throw new Error(`Örnek şirket analizi hesaplanamadı: ${result.reasons.join(' | ')}`);
  return result;
}
