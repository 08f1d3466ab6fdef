/*
 * Computes the Beneish test for a stored run by gathering two periods of main account lines, the
 * run's own and the one a year earlier, and passing them on with the operating cash flow. Whatever
 * is missing goes along as null with a Turkish sentence that tells why. The work is a generator
 * that pauses between its database reads and the computation; the result is its return value.
 */
import type { StoredRunResult } from '#engine/calistirma/records/analysis-records.ts';
import { type BeneishResult, computeBeneish } from '#engine/oran/beneish/compute.ts';
import { type BeneishPeriod, beneishPeriodFromLines } from '#engine/oran/beneish/period.ts';
import { LONG_TERM_WORK_NOTE } from '#shared/analiz/long-term-work.ts';
import { DEPRECIATION_OBSTACLE } from '#shared/analiz/snapshot/extended-snapshot.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addMonths, monthOf } from '#shared/dates/months.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import { comparativeMainAccountsOfRun, type RelatedLines } from '../../analiz/context/related-lines.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { mainAccountLines } from '../../db/stores/analiz/trial-balance-sums.ts';

const NO_COMPARISON =
  'Karşılaştırma dönemi (önceki yılın aynı uzunluktaki dönemi) analiz edilmediği için Beneish endeksleri hesaplanamadı. Önceki yılın aynı dönemini analiz edip bu dönemi yeniden çalıştırın.';
const NO_CASHFLOW =
  'Faaliyetlerden nakit akışı yok: dolaylı nakit akış tablosu için açılış bilançosu (önceki yılın yıllık dönemi) gerekir.';

/** The Beneish test of a stored run against the same period of the year before. */
export function* beneishInSteps(db: Db, run: AnalysisRunRow): Steps<BeneishResult> {
  const result = resultOf(run);
  const { cashflow } = result;
  // A result may lack the period basis or the snapshot; without both, the period counts as a full
  // year.
  const months = result.periodBasis?.periodMonths ?? result.snapshot?.periodMonths ?? FULL_YEAR_MONTHS;
  const lines = mainAccountLines(db, run.trialBalanceId);
  yield;
  const comparative = yearBefore(db, run, months, comparativeMainAccountsOfRun(db, run, result));
  yield;
  // The cash flow statement can be available while its operating cash is still unknown, so the
  // note has a text for that case as well as for a missing statement. A comparative period without
  // a run passes null as its result.
  const test = computeBeneish({
    current: periodData(lines, run.periodLabel, months, result),
    comparative:
      comparative &&
      periodData(
        comparative.lines,
        comparative.label,
        comparative.months,
        comparative.run && resultOf(comparative.run),
      ),
    comparativeReason: NO_COMPARISON,
    operatingCashflow: cashflow?.available ? cashflow.faaliyetNakit : null,
    operatingCashflowSources: cashflow?.available ? cashflow.figures.faaliyet.sources : [],
    operatingCashflowNote: cashflow?.available
      ? `Faaliyetlerden nakit akışı bilinmiyor: ${DEPRECIATION_OBSTACLE}.`
      : (cashflow?.reason ?? NO_CASHFLOW),
  });
  // The note goes in front of the limitations, which the finding also quotes in its description.
  return result.longTermWork ? { ...test, limitations: `${LONG_TERM_WORK_NOTE} ${test.limitations}` } : test;
}

/** The indices would take another length of the period, or the growth of several years, for a sign of manipulation. */
function yearBefore(
  db: Db,
  run: AnalysisRunRow,
  months: number,
  compared: RelatedLines | null,
): RelatedLines | null {
  // A half year against a whole one stops here (6 against 12), and so does a missing comparison,
  // whose months are undefined.
  if (compared?.months !== months) return null;
  const lastMonthOf = (of: AnalysisRunRow) => monthOf(periodOfStoredRun(db, of).endDate);
  // For a run that ends in December 2025 the other must end in December 2024; one from December
  // 2023 is dropped. Figures without a run of their own have no stored period to check, so the
  // equal length is enough for them.
  return !compared.run || lastMonthOf(compared.run) === addMonths(lastMonthOf(run), -FULL_YEAR_MONTHS)
    ? compared
    : null;
}

function depreciationNoteOf(label: string, result: Partial<StoredRunResult> | null): string {
  if (!result)
    return `${label} beyannamedeki önceki yıl kolonundan okunduğu için dönem amortismanı bilinmiyor.`;
  // Null and undefined differ here: null beside a cash flow means that the depreciation couldn't
  // be known, undefined that it wasn't worked out at all.
  return result.cashflow && result.depreciation === null
    ? `${label} döneminin amortismanı bilinmiyor: ${DEPRECIATION_OBSTACLE}.`
    : `${label} çalıştırmasında dönem amortismanı hesaplanmadı (o dönemin açılış bilançosu, yani bir önceki yıl sonu mizanı yok).`;
}

/** A period that a tax return tells of has no stored result. */
function periodData(
  lines: readonly ParsedMizanLine[],
  label: string,
  months: number,
  result: Partial<StoredRunResult> | null,
): BeneishPeriod {
  // Value, sources and the estimate flag hang on this one figure. Without it the note explains the
  // gap; with it the note is null.
  const depreciation = result?.depreciation;
  return beneishPeriodFromLines(lines, {
    label,
    months,
    netProfit: result?.snapshot?.netProfit,
    depreciation: depreciation?.value ?? null,
    // It is always derived from the change in the accumulated one.
    depreciationEstimated: Boolean(depreciation),
    depreciationNote: depreciation ? null : depreciationNoteOf(label, result),
    depreciationSources: depreciation?.sources ?? [],
  });
}
