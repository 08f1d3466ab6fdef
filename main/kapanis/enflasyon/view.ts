import { enflasyonEtkiAnalizi } from '#engine/kapanis/enflasyon/analysis.ts';
import type { BalanceTotals, InflationInput } from '#engine/kapanis/enflasyon/records.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { EnflasyonView } from '#shared/contracts/kapanis/analiz-kapanis.ts';
import type { Steps } from '#shared/data/steps.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { type Access, periodOfStoredRun, requireRun } from '../../analiz/context/records.ts';
import { openingLinesForRunInSteps, runLinesInSteps } from '../../analiz/context/related-lines.ts';
import { runSummary } from '../../analiz/context/summaries.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';

const inflationAnalysisInput = (
  db: Db,
  lines: readonly ParsedMizanLine[],
  openingLines: readonly ParsedMizanLine[] | null,
  { year, interimMonths: months, startDate, endDate }: FiscalPeriodRow,
  totals: BalanceTotals | null,
): InflationInput => ({
  lines,
  openingLines,
  period: { year, months, startDate, endDate },
  parameters: legalParameterSet(db).set,
  totals,
});

export function* enflasyonInSteps(ctx: Access, runId: string): Steps<EnflasyonView> {
  const { db } = ctx;
  const run = requireRun(ctx, runId);
  const period = periodOfStoredRun(db, run);
  const lines = yield* runLinesInSteps(db, run);
  const openingLines = yield* openingLinesForRunInSteps(db, run);
  yield;
  const {
    groups,
    lines: judged,
    checks,
    coefficient,
    ratios,
    ...analysis
  } = enflasyonEtkiAnalizi(
    inflationAnalysisInput(db, lines, openingLines, period, resultOf(run).snapshot ?? null),
  );
  return {
    ...analysis,
    run: runSummary(db, run),
    groups: groups.map((group) => ({ ...group, total: toFigureDto(group.total) })),
    lines: judged.map((line) => ({ ...line, balance: toFigureDto(line.balance) })),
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
