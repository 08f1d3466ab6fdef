/*
 * Builds the inflation view of one stored run by gathering its lines, period, opening lines and
 * legal parameters, passing them to enflasyonEtkiAnalizi and converting the resulting figures with
 * toFigureDto. Nothing is written here; the analysis is computed anew on each call.
 */
import { enflasyonEtkiAnalizi } from '#engine/enflasyon/analysis.ts';
import type { BalanceTotals, InflationInput } from '#engine/enflasyon/records.ts';
import type { EnflasyonView } from '#shared/contracts/analiz-kapanis.ts';
import type { ParsedMizanLine } from '#shared/tablolar/lines/parsed-mizan.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import type { FiscalPeriodRow } from '../../db/stores/periods.ts';
import { legalParameterSet } from '../../parameters/parameter-set.ts';
import { type Access, periodOfStoredRun, requireRun } from '../context/records.ts';
import { openingLinesForRun, runLinesWithMovements } from '../context/related-lines.ts';
import { runSummary } from '../context/summaries.ts';
import { resultOf } from '../runs/result.ts';

/**
 * Opening lines are looked up by period id, not by run, and interimMonths reaches the engine as
 * months. Totals may be null, which is what a run without a snapshot passes.
 */
const inflationAnalysisInput = (
  db: Db,
  lines: readonly ParsedMizanLine[],
  { id: periodId, year, interimMonths: months, startDate, endDate }: FiscalPeriodRow,
  totals: BalanceTotals | null,
): InflationInput => ({
  lines,
  openingLines: openingLinesForRun(db, { periodId }),
  period: { year, months, startDate, endDate },
  parameters: legalParameterSet(db).set,
  totals,
});

export function buildEnflasyonView(ctx: Access, runId: string): EnflasyonView {
  const { db } = ctx;
  const run = requireRun(ctx, runId);
  const period = periodOfStoredRun(db, run);
  // The fields pulled out by name need conversion inside arrays or nested objects; whatever stays
  // in analysis is spread into the view as it is.
  const { groups, lines, checks, coefficient, ratios, ...analysis } = enflasyonEtkiAnalizi(
    inflationAnalysisInput(db, runLinesWithMovements(db, run), period, resultOf(run).snapshot ?? null),
  );
  // The spread must stay first: netMonetaryPosition, estimatedEffect and recordedEffect are still
  // in analysis, and the later keys replace them with their converted forms. A null recordedEffect
  // stays null instead of being converted.
  return {
    ...analysis,
    run: runSummary(db, run),
    groups: groups.map((group) => ({ ...group, total: toFigureDto(group.total) })),
    lines: lines.map((line) => ({ ...line, balance: toFigureDto(line.balance) })),
    netMonetaryPosition: toFigureDto(analysis.netMonetaryPosition),
    checks: checks.map((check) => ({ ...check, figure: toFigureDto(check.figure) })),
    coefficient: {
      ...coefficient,
      value: toFigureDto(coefficient.value),
      baseIndex: toFigureDto(coefficient.baseIndex),
      endIndex: toFigureDto(coefficient.endIndex),
    },
    estimatedEffect: toFigureDto(analysis.estimatedEffect),
    recordedEffect: analysis.recordedEffect && toFigureDto(analysis.recordedEffect),
    ratios: ratios.map((ratio) => ({
      ...ratio,
      reported: toFigureDto(ratio.reported),
      adjusted: toFigureDto(ratio.adjusted),
    })),
  };
}
