/*
 * Lays out a run's stored statement lines in the formal tables: balance sheet, income statement,
 * cash flow, fund flow, profit distribution and cost of sales. resmiTablolarInSteps reads the
 * lines once, passes the same lists to several builders and turns their figures into DTOs at the
 * end. What the stored statements lack comes from the trial balance: the production accounts still
 * open and the costs carried over. The cash flow also needs an opening balance sheet, which
 * openingBalance seeks in several places.
 */
import { balanceSheetRecord } from '#engine/analiz/records/statements.ts';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import { buildTekduzenBalanceSheet } from '#shared/analiz/tablolar/formal/balance-sheet.ts';
import { buildTekduzenIncomeStatement } from '#shared/analiz/tablolar/formal/income-statement.ts';
import {
  buildMsugtCashflow,
  buildMsugtCostOfSales,
  buildMsugtFundFlow,
  buildMsugtProfitDistribution,
} from '#shared/analiz/tablolar/formal/msugt-tables.ts';
import { NO_INCOME_REASON } from '#shared/analiz/tablolar/formal/reasons.ts';
import type { FormalTable, FormalTableRow, StoredLines } from '#shared/analiz/tablolar/formal/row.ts';
import type {
  FormalRowDto,
  FormalStatementsView,
  FormalTableDto,
} from '#shared/contracts/analiz/analiz-resmi.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { type Figure, figure } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { type AnalysisRunRow, getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import { openingLinesOfRun, ownFlowOpening } from '../context/related-lines.ts';
import { runSummary } from '../context/summaries.ts';
import { overdraftNotesOf } from '../runs/ratio-notes.ts';
import { ofItsBooks, resultOf } from '../runs/result.ts';
import { snapshotValue } from './snapshot-figures.ts';
import { balanceFacts } from './statements.ts';
import { formalLines, storedLines } from './stored-lines.ts';

/**
 * A cell without a figure stays empty, as only existing figures are converted.
 */
const resmiRowDto = ({ current, previous, ...row }: FormalTableRow): FormalRowDto => ({
  ...row,
  current: current && toFigureDto(current),
  previous: previous && toFigureDto(previous),
});

const tableDto = (table: FormalTable): FormalTableDto => ({ ...table, rows: table.rows.map(resmiRowDto) });

/** The statements of a run in the published forms, beside those of another run when there is one. */
export function* resmiTablolarInSteps(
  db: Db,
  run: AnalysisRunRow,
  compare: AnalysisRunRow | null,
): Steps<FormalStatementsView> {
  // Being a generator, it does nothing until it is driven; each yield hands control back between
  // two pieces of work, and resmiTablolarView runs them all in one go.
  const result = resultOf(run);
  const linesOf = ({ id }: AnalysisRunRow, type: 'bilanco' | 'gelir_tablosu') =>
    formalLines(storedLines(db, id, type));
  const balance = linesOf(run, 'bilanco');
  const income = linesOf(run, 'gelir_tablosu');
  // Null means that no run stands beside this one; a run that merely lacks the statement gives an
  // empty list.
  const balancePrevious = compare && linesOf(compare, 'bilanco');
  yield;
  const sheet = buildTekduzenBalanceSheet(balance, balancePrevious);
  yield;
  // May be empty; the cash flow builder then gets null in its place.
  const opening = openingBalance(db, run, result);
  yield;
  return ofItsBooks(run, {
    run: runSummary(db, run),
    compare: compare && runSummary(db, compare),
    bilanco: {
      ...sheet,
      aktif: sheet.aktif.map(resmiRowDto),
      pasif: sheet.pasif.map(resmiRowDto),
      notes: [...sheet.notes, ...overdraftNotesOf(result)],
      ...balanceFacts(db, run.id, result),
    },
    gelir: tableDto(
      buildTekduzenIncomeStatement({
        current: income,
        previous: compare && linesOf(compare, 'gelir_tablosu'),
        hasPrevious: compare !== null,
        unavailableReason: income.length ? null : (result.incomeReason ?? NO_INCOME_REASON),
        balanceCurrent: balance,
        balancePrevious,
        netCurrent: snapshotValue(result.snapshot, 'netProfit'),
        netPrevious: compare && snapshotValue(resultOf(compare).snapshot, 'netProfit'),
      }),
    ),
    nakitAkim: tableDto(buildMsugtCashflow(balance, opening.length ? opening : null)),
    fonAkim: tableDto(buildMsugtFundFlow()),
    karDagitim: tableDto(buildMsugtProfitDistribution(income)),
    satisMaliyeti: tableDto(
      buildMsugtCostOfSales(income, openProductionAccounts(db, run), carriedToProducts(db, run)),
    ),
    disclaimer: RATING_DISCLAIMER,
  });
}

export const resmiTablolarView = (...of: Parameters<typeof resmiTablolarInSteps>): FormalStatementsView =>
  atOnce(resmiTablolarInSteps(...of));

/** "710", "730": what production cost in the period, before it was carried over. */
function openProductionAccounts(db: Db, { trialBalanceId }: AnalysisRunRow): string[] {
  // An account whose debit and credit balances are equal, such as 0 and 0 after the carrying over,
  // counts as closed.
  const open = linesOfAccounts(db, trialBalanceId, ['710', '720', '730', '740']).filter(
    ({ debitBalanceMinor, creditBalanceMinor }) => debitBalanceMinor !== creditBalanceMinor,
  );
  // Subaccounts fall together under their main account: "730.01" and "730.02" give one "730".
  return [...new Set(open.map(({ accountCode }) => accountCode.trim().slice(0, 3)))];
}

/** Material, wages and overhead by what their reflecting accounts credited, once nothing of them is left to carry over. */
function carriedToProducts(db: Db, { trialBalanceId }: AnalysisRunRow): ReadonlyMap<string, Figure> {
  // Groups by the first two digits, so 710, 711 and their subaccounts are weighed together under
  // "71".
  const costs = Map.groupBy(linesOfAccounts(db, trialBalanceId, ['71', '72', '73']), ({ accountCode }) =>
    accountCode.trim().slice(0, 2),
  );
  return new Map(
    [...costs].flatMap(([group, lines]) => {
      // The net balance of the whole group. With 1,000 in debit on 710 and 1,000 in credit on 711
      // it is 0 and the 1,000 counts as carried; with only 800 on 711, 200 is left and the group
      // is omitted.
      const left = lines.reduce((sum, line) => sum + line.debitBalanceMinor - line.creditBalanceMinor, 0);
      const account = `${group}1`;
      // Takes the larger of total and balance, so a line with a credit balance of 500 but a credit
      // total of 0 still counts with 500.
      const carried = lines
        .filter(({ accountCode }) => accountCode.trim().startsWith(account))
        .reduce((sum, line) => sum + Math.max(line.creditTotalMinor, line.creditBalanceMinor), 0);
      const amount = fromMinor(carried);
      const source = src('mizan', account, `${account} hesabının alacak toplamı`, { amount });
      return left === 0 && carried > 0 ? [[group, figure(amount, [source], { unit: 'para' })] as const] : [];
    }),
  );
}

/** The balance sheet with which the period opened. Older runs have one previous run for that and the comparison. */
function openingBalance(db: Db, run: AnalysisRunRow, result: ReturnType<typeof resultOf>): StoredLines {
  const { periodBasis } = result;
  // Where a basis is stored, its opening run decides even when it is null: the comparison run must
  // not slip in as the opening.
  const runId = periodBasis ? periodBasis.openingRunId : run.prevRunId;
  // An opening found here outranks the other sources: neither the opening run nor the column is
  // then consulted.
  const amidYear = atOnce(ownFlowOpening(db, run));
  const opening = runId && !amidYear ? getAnalysisRun(db, runId) : undefined;
  if (opening) return formalLines(storedLines(db, opening.id, 'bilanco'));
  // A tax return's column for the year before has no run of its own.
  const column = !amidYear && periodBasis?.openingLabel ? openingLinesOfRun(db, run, result) : null;
  // Without ownLines an opening amid the year gives no lines at all, since column is null in that
  // case.
  const lines = amidYear?.ownLines ?? column?.lines;
  // These are account lines, not a stored statement, so a balance sheet is built from them first
  // to give the same kind of lines as the branch above.
  return lines ? formalLines(balanceSheetRecord({ sheet: buildBalanceSheet(lines) }).lines) : [];
}
