/*
 * Reads the compliance tests and tax risk signals stored for one run, and turns their wire forms
 * back into figures and source references that the summary can work with. Nothing is calculated
 * again here, so the results are those of the run itself.
 */
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { SectionData } from '#shared/ozet/summary/input.ts';
import { fromFigureDto, fromSourceRefDto } from '#shared/wire/figure-dto.ts';
import type { HandlerContext } from '../../router/context.ts';
import { storedTaxRisks } from '../../uyum/compliance/tax-risk.ts';
import { storedTests } from '../../uyum/compliance/tests-view.ts';

export function readCompliance(
  { db }: HandlerContext,
  { id }: AnalysisRunSummary,
): SectionData['compliance'] | string {
  const tests = storedTests(db, id);
  // An empty list is taken as not recorded rather than as a clean result, and the sentence asks
  // the user to run the analysis again.
  return tests.length
    ? tests.map((test) => ({ ...test, sources: test.sources.map(fromSourceRefDto) }))
    : 'Bu çalıştırmada uyum testi sonucu kayıtlı değil; analizi yeniden çalıştırın.';
}

export function readTaxRisk(
  { db }: HandlerContext,
  { id }: AnalysisRunSummary,
): SectionData['taxRisk'] | string {
  const signals = storedTaxRisks(db, id);
  // The stored value is taken out of the signal and comes back under the name figure, so the rest
  // of the signal passes through unchanged.
  return signals.length
    ? signals.map(({ value, evidence, ...signal }) => ({
        ...signal,
        figure: fromFigureDto(value),
        evidence: evidence.map(fromSourceRefDto),
      }))
    : 'Bu çalıştırmada vergi inceleme göstergesi kayıtlı değil; analizi yeniden çalıştırın.';
}
