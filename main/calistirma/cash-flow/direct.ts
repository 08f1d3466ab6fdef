/*
 * Builds the cash flow of an analysis run from bank movements and sets it beside the run's trial
 * balance. Statements that touch the run's period are classified line by line, joined to their
 * bank accounts and handed to the shared builder with the current and opening trial balance lines
 * and the indirect cash flow from the run's result. The work is a generator, so whoever drives it
 * can pause between steps. The finished table leaves as a DTO, together with counts taken from the
 * classified lines and the statements.
 */
import { digitKey } from '#shared/analiz/accounts/account-code.ts';
import { BANK_LEDGER_ACCOUNTS } from '#shared/analiz/tablolar/direct-cash-flow/balances.ts';
import type { BankMovement, BankStatement } from '#shared/analiz/tablolar/direct-cash-flow/bank-statement.ts';
import { buildDirectCashflow } from '#shared/analiz/tablolar/direct-cash-flow/build.ts';
import type { StatementAccount } from '#shared/analiz/tablolar/direct-cash-flow/coverage.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { linesUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import type { DirectCashflowDto } from '#shared/contracts/analiz/analiz-nakit.ts';
import type { Steps } from '#shared/data/steps.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { movesDeposit, standingDeposits } from '#shared/nakit/ekstre/deposit.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import { flowOpeningInSteps } from '../../analiz/context/related-lines.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { mizanLinesInSteps } from '../../db/stores/analiz/trial-balance-steps.ts';
import { listBankAccounts } from '../../db/stores/banka/banks.ts';
import { ledgerCodeOn } from '../../db/stores/banka/ledger-codes.ts';
import { type BankStatementRow, listStatementsTouching } from '../../db/stores/nakit/bank-statements.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { type ClassifiedLine, classifyStatement } from '../../nakit/flow-classes/classify.ts';
import { directCashflowToDto } from './transfer.ts';

/** The cash flow of the run's period by the direct method. */
export function* directCashflowInSteps(db: Db, run: AnalysisRunRow): Steps<DirectCashflowDto> {
  const { companyId } = run;
  const { startDate, endDate } = periodOfStoredRun(db, run);
  const result = resultOf(run);
  // Touching the period is enough, so a statement may bring lines from before its start or after
  // its end. They stay in the list, and whatever must hold for the period alone has to compare
  // dates itself.
  const statements = listStatementsTouching(db, companyId, { from: startDate, to: endDate });
  const lines: ClassifiedLine[] = [];
  for (const statement of statements)
    for (const line of yield* classifyStatement(db, statement)) lines.push(line);
  const currentLines = yield* mizanLinesInSteps(db, run.trialBalanceId);
  const opening = yield* flowOpeningInSteps(db, run, result);
  // The build below runs in one go, so this gives the driver one more chance to pause first.
  yield;
  // An account with statements is kept whatever the books say. One without any stays only if it
  // may have existed in the period, so that a bank opened later doesn't show up as a gap.
  const table = buildDirectCashflow({
    periodLabel: run.periodLabel,
    periodStart: startDate,
    periodEnd: endDate,
    accounts: accountsWith(db, { companyId, startDate, endDate }, statements, lines).filter(
      ({ statements: own, ledgerCode }) => own.length > 0 || mayHaveExisted(ledgerCode, currentLines),
    ),
    currentLines,
    openingLines: opening?.lines ?? [],
    indirect: result.cashflow ?? null,
  });
  // The two counts differ in scope: statementCount takes in whole statements, while
  // overriddenCount takes only lines dated within the period, both ends included.
  return directCashflowToDto(table, {
    runId: run.id,
    companyId,
    statementCount: statements.length,
    overriddenCount: lines.filter(
      ({ line: { txDate }, classification }) =>
        classification.overridden && txDate >= startDate && txDate <= endDate,
    ).length,
  });
}

/** An account that was opened later has no place in the period's books, and its statements aren't missing. */
function mayHaveExisted(ledgerCode: string | null, lines: readonly ParsedMizanLine[]): boolean {
  // Both sides of the comparison go through digitKey, since the account's code and the trial
  // balance may write the same code differently.
  const codes = linesUnder(lines, BANK_LEDGER_ACCOUNTS.value).map(({ accountCode }) => digitKey(accountCode));
  // A trial balance of main accounts names no bank.
  const namesBanks = codes.some((code) => !BANK_LEDGER_ACCOUNTS.value.includes(code));
  // Doubt counts as yes: an account without a ledger code, or books that name no bank, can't prove
  // it absent. Otherwise a prefix decides: key 10201 matches a line with key 10201003, but not
  // 10202001.
  return !ledgerCode || !namesBanks || codes.some((code) => code.startsWith(digitKey(ledgerCode)));
}

/** Accounts in use, and closed ones that still have statements of the period. */
function accountsWith(
  db: Db,
  { companyId, ...period }: Pick<FiscalPeriodRow, 'companyId' | 'startDate' | 'endDate'>,
  statements: readonly BankStatementRow[],
  lines: readonly ClassifiedLine[],
): (StatementAccount & { ledgerCode: string | null })[] {
  const statementsOf = Map.groupBy(statements, ({ bankAccountId }) => bankAccountId);
  const accounts = listBankAccounts(db, { companyIds: [companyId] });
  // A deposit's own statement shows the other side.
  const showsDeposits = accounts.some(
    ({ id, accountType }) => accountType === 'vadeli' && statementsOf.has(id),
  );
  // Standing deposits are marked only when no deposit account has a statement here. Marking keeps
  // each line's statementId, so the grouping works the same either way.
  const linesOf = Map.groupBy(
    showsDeposits ? lines : withStandingDeposits(lines, period),
    ({ line }) => line.statementId,
  );
  return accounts
    .filter(({ id, status }) => status === 'aktif' || statementsOf.has(id))
    .map((account) => {
      const { id, label, currency } = account;
      // The ledger code is looked up for the period's first day, because an account's code can
      // depend on the date.
      return {
        id,
        label,
        currency,
        ledgerCode: ledgerCodeOn(account, period.startDate),
        statements: (statementsOf.get(id) ?? []).map((statement) =>
          statementOf(statement, label, linesOf.get(statement.id) ?? []),
        ),
      };
    });
}

/** A deposit over the turn of the year is no money that business spent. */
function withStandingDeposits(
  lines: readonly ClassifiedLine[],
  { startDate, endDate }: Pick<FiscalPeriodRow, 'startDate' | 'endDate'>,
): ClassifiedLine[] {
  // Only unsettled lines qualify: class DIGER, within the period, and neither overridden nor set
  // by a user's rule, so a person's decision is left as it is. The line objects themselves are
  // passed on because they are looked up again below.
  const standing = standingDeposits(
    lines
      .filter(
        ({ line, classification: { flowClass, overridden, userRule } }) =>
          line.txDate >= startDate &&
          line.txDate <= endDate &&
          flowClass === 'DIGER' &&
          !overridden &&
          !userRule &&
          movesDeposit(line.description),
      )
      .map(({ line }) => line),
  );
  // Marked lines get a new classification object, so the caller's lines stay unchanged. Lines that
  // don't qualify remain in the result, in the same order.
  return lines.map(({ line, classification }) => ({
    line,
    classification: standing.has(line) ? { ...classification, isOwnMoney: true } : classification,
  }));
}

/**
 * Null means that the balance isn't known and must stay apart from a balance of 0, which is
 * converted like other amounts.
 */
const amountOrNone = (minor: number | null) => (minor === null ? null : minorToDecimal(minor));

/**
 * The dates that belong to the opening and closing balances take precedence over the statement's
 * period; the period's dates stand in for each one that is null.
 */
const statementOf = (
  { id, periodStart, periodEnd, openingDate, closingDate, openingMinor, closingMinor }: BankStatementRow,
  label: string,
  lines: readonly ClassifiedLine[],
): BankStatement => ({
  id,
  label,
  periodStart: openingDate ?? periodStart,
  periodEnd: closingDate ?? periodEnd,
  opening: amountOrNone(openingMinor),
  closing: amountOrNone(closingMinor),
  lines: lines.map(movementOf),
});

/**
 * An isOwnMoney that was left out becomes false here, so the builder gets a plain boolean.
 */
const movementOf = ({ line, classification }: ClassifiedLine): BankMovement => ({
  txDate: line.txDate,
  amount: minorToDecimal(line.amountMinor),
  balanceAfter: amountOrNone(line.balanceAfterMinor),
  flowClass: classification.flowClass,
  isOwnMoney: classification.isOwnMoney === true,
});
