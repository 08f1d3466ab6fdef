/*
 * Builds the view of how inflation would change the figures of one stored analysis run. The run
 * leads to its period and its trial balance lines; these, the opening lines, the legal parameters
 * and the totals kept with the run go to the engine as one input. The engine's figures are then
 * turned into their wire form. The work is a generator that yields between the heavier reads, so
 * whoever drives it can pause there.
 */
import { enflasyonEtkiAnalizi } from '#engine/kapanis/enflasyon/analysis.ts';
import type { BalanceTotals, InflationInput } from '#engine/kapanis/enflasyon/records.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { EnflasyonView } from '#shared/contracts/kapanis/analiz-kapanis.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { formatInteger } from '#shared/text/display.ts';
import { toCappedFigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { type Access, periodOfStoredRun, requireRun } from '../../analiz/context/records.ts';
import { openingMainAccounts } from '../../analiz/context/related-lines.ts';
import { runSummary } from '../../analiz/context/summaries.ts';
import { ofItsBooks, resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { mizanLinesInSteps } from '../../db/stores/analiz/trial-balance-steps.ts';
import { activeLineTotals, mainAccountLines } from '../../db/stores/analiz/trial-balance-sums.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';

const inflationAnalysisInput = (
  db: Db,
  lines: readonly ParsedMizanLine[],
  openingLines: readonly ParsedMizanLine[] | null,
  period: FiscalPeriodRow,
  totals: BalanceTotals | null,
): InflationInput => {
  const { startDate, endDate, companyId } = period;
  const years = companyYears(db, companyId);
  const fiscalYear = years.fiscalYearOf(period);
  // The next year's end is found through the day after this one's: a year ending 2025-12-31 is
  // followed from 2026-01-01. Looking it up, not adding twelve months, also fits a company whose
  // next fiscal year has another length.
  return {
    lines,
    openingLines,
    period: {
      startDate,
      endDate,
      fiscalYear,
      nextYearEnd: years.fiscalYearAt(addDays(fiscalYear.endDate, 1)).endDate,
      closesYear: years.closesYear(period),
    },
    parameters: legalParameterSet(db).set,
    naceCode: getCompany(db, companyId)?.naceCode,
    totals,
  };
};

/** A longer table of accounts than anybody reads; an account has the class of its main account. */
const MOST_ACCOUNTS = 3000;

function* accountsOf(db: Db, { trialBalanceId }: AnalysisRunRow) {
  // The rows are counted before any is read, so a long table is never loaded in detail. Exactly
  // 3000 accounts are still listed one by one; 3001 are summed into their main accounts.
  const { rowCount } = activeLineTotals(db, trialBalanceId);
  yield;
  return rowCount > MOST_ACCOUNTS
    ? {
        lines: mainAccountLines(db, trialBalanceId, { sidesApart: false }),
        summedNote: ` Mizanda ${formatInteger(rowCount)} hesap olduğu için alt hesaplar ana hesaplarında toplandı.`,
      }
    : { lines: yield* mizanLinesInSteps(db, trialBalanceId), summedNote: '' };
}

/**
 * Steps must be driven to their end: the view is the generator's return value, and what it yields
 * on the way carries no part of it.
 */
export function* enflasyonInSteps(ctx: Access, runId: string): Steps<EnflasyonView> {
  const { db } = ctx;
  const run = requireRun(ctx, runId);
  const period = periodOfStoredRun(db, run);
  const { lines, summedNote } = yield* accountsOf(db, run);
  yield;
  const openingLines = yield* openingMainAccounts(db, run);
  yield;
  // Whatever holds figures that need converting is taken out by name; the rest passes through in
  // analysis. A run without stored totals hands over null, not undefined.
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
  // The spread comes first so that the converted fields below replace the engine's own. The note
  // of summed accounts begins with a space because it is joined to the analysis note, and is empty
  // when nothing was summed. A missing recordedEffect stays missing and isn't shown as zero.
  return ofItsBooks(run, {
    ...analysis,
    run: runSummary(db, run),
    note: `${analysis.note}${summedNote}`,
    groups: groups.map((group) => ({ ...group, total: toCappedFigureDto(group.total) })),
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
  });
}
