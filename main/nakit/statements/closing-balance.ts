/*
 * Turns the closing balance of a bank statement into an account balance record, and archives that
 * record again on request. balanceProposal works out whether the balance can be entered and why
 * not; applyBalance runs the same proposal again before it writes, so the screen and the write
 * follow the same rules. The statement row keeps the id of the balance made from it, and the
 * checks for an already entered or outdated balance rest on that link. closingDayOf serves the
 * import, which stores the day that the proposal later reads.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { BalanceProposal, bankStatementsApplyBalance } from '#shared/contracts/nakit/statements.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { balanceSuggestion } from '#shared/nakit/ekstre/matching/suggestions.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { accountBalances, bankAccounts, bankStatements } from '../../db/schema/index.ts';
import {
  type AccountBalanceRow,
  latestCashBalances,
  listAccountBalances,
} from '../../db/stores/nakit/account-balances.ts';
import { movementsOn } from '../../db/stores/nakit/bank-statement-lines.ts';
import type { BankStatementRow } from '../../db/stores/nakit/bank-statements.ts';
import type { HandlerContext } from '../../router/context.ts';
import { changeStatus, requireOwned } from '../../router/guards.ts';
import { validateBalance } from '../records/balances.ts';
import { auditSaved, auditStatus } from '../records/record-writes.ts';
import { assertActive } from './guards.ts';
import type { StatementFile } from './preview.ts';
import { statementSummary } from './views.ts';

/**
 * The link on the statement isn't enough: archiving the balance leaves balanceId in place, so the
 * row's status decides. Once it is archived this gives null, and the same statement can have its
 * balance entered again.
 */
function enteredBalance(ctx: HandlerContext, { balanceId }: BankStatementRow): AccountBalanceRow | null {
  const balance = balanceId ? findById(ctx, accountBalances, balanceId) : null;
  return balance?.status === 'aktif' ? balance : null;
}

/** A balance that was entered for the bank alone stands beside those of its accounts, and is added to them. */
function countedTwice({ db }: HandlerContext, { companyId, bankAccountId, currency }: BankStatementRow) {
  const bankId = findById({ db }, bankAccounts, bankAccountId)?.bankId;
  // A row without an account was entered for the bank as a whole. One with a total of zero adds
  // nothing to the sum, so it gives no warning.
  const ofBank =
    bankId &&
    latestCashBalances(db, { companyIds: [companyId], bankId, currency }).find(
      (balance) => balance.bankAccountId === null && balance.totalMinor !== 0,
    );
  return ofBank
    ? `Bu bankanın ${formatMoneyMinor(ofBank.totalMinor, currency)} bakiyesi ${formatDateTR(ofBank.balanceDate)} tarihinde hesap seçilmeden girilmiş; kapanış bakiyesiyle toplanır. Aynı paraysa o kaydı Bakiye ve Bloke ekranında arşive alın.`
    : null;
}

/** What a bank calls the closing balance of a range that isn't over yet is that of the latest movement, or of the day before. */
export function closingDayOf(
  { format, closingDate, periodEnd }: Pick<StatementFile, 'format' | 'closingDate' | 'periodEnd'>,
  today: string,
): string | null {
  // ISO dates compare correctly as plain strings. On null the import stores no closing day, and
  // balanceProposal falls back to periodEnd.
  if (!closingDate || closingDate > today) return null;
  if (closingDate < today || format === 'mt940') return closingDate;
  // With today 10 March and a CSV closing that day, a periodEnd of 8 March gives 9 March. A
  // periodEnd of 9 or 10 March gives null, as the day before isn't later than the last day the
  // file covers.
  const dayBefore = addDays(today, -1);
  return dayBefore > periodEnd ? dayBefore : null;
}

/** The balance that an earlier statement gave of a day that wasn't over: this one holds more of it. */
function outdatedBalance(
  { db }: HandlerContext,
  { id }: BankStatementRow,
  balance: AccountBalanceRow,
): boolean {
  const held = (statement: Parameters<typeof movementsOn>[1]) =>
    movementsOn(db, statement, balance.balanceDate);
  // A balance entered by hand is never outdated. The comparison is strict: if both statements hold
  // the same for that day, the earlier balance stands and blocks the new one.
  return balance.source === 'ekstre' && held({ id }) > held({ balanceId: balance.id });
}

export function balanceProposal(ctx: HandlerContext, statement: BankStatementRow): BalanceProposal {
  const { companyId, bankAccountId, closingMinor } = statement;
  const closingDate = statement.closingDate ?? statement.periodEnd;
  const suggestion = balanceSuggestion(closingMinor, closingDate, localDateIso(ctx.nowDate));
  // The latest active balance up to the closing day. It serves twice: as an obstacle if it is of
  // that very day, and as the source of the suggested blocked amount. With a limit of one row,
  // this needs the list to give the newest day first.
  const [previous] = listAccountBalances(ctx.db, {
    companyIds: [companyId],
    bankAccountId,
    statuses: ['aktif'],
    to: closingDate ?? undefined,
    limit: 1,
  });
  // Kept as a function because it queries the database: it runs only when the suggestion has no
  // reason of its own. The statement's own balance is tested first, or it would be reported below
  // as some other record of that day.
  const obstacle = () => {
    if (enteredBalance(ctx, statement))
      return 'Bu ekstrenin kapanış bakiyesi zaten Bakiye ve Bloke ekranına girildi.';
    // A balance of an earlier day is no obstacle; two for the same day would be.
    if (!previous || previous.balanceDate !== closingDate) return null;
    if (outdatedBalance(ctx, statement, previous)) return null;
    const known = `Bu hesap için ${formatDateTR(previous.balanceDate)} tarihinde zaten`;
    return previous.source === 'ekstre'
      ? `${known} ekstre kaynaklı bir bakiye kaydı var. Yanlışsa o ekstreyi arşive alın; bakiyesi de onunla arşivlenir.`
      : `${known} elle girilmiş bir bakiye kaydı var. Kaydı düzeltin ya da arşive alın.`;
  };
  const disabledReason = suggestion.disabledReason ?? obstacle();
  return {
    ...suggestion,
    enabled: !disabledReason,
    disabledReason,
    closingMinor,
    closingDate,
    suggestedBlockedMinor: previous?.blockedMinor ?? 0,
    blockedFromPrevious: previous !== undefined,
    warning: countedTwice(ctx, statement),
  };
}

export function applyBalance(input: InputOf<typeof bankStatementsApplyBalance>, ctx: HandlerContext) {
  const statement = requireOwned(ctx, bankStatements, input, 'Ekstre');
  const { id, version, companyId, bankAccountId, currency } = statement;
  assertActive(ctx, statement);
  const { disabledReason, closingMinor, closingDate, suggestedBlockedMinor } = balanceProposal(
    ctx,
    statement,
  );
  // The amount is compared with null, so a closing balance of 0 can be entered.
  if (disabledReason || closingMinor === null || !closingDate) throw new ZvError('DOGRULAMA', disabledReason);
  ctx.assertMonthOpen(companyId, closingDate);
  const reason = 'Ekstrenin kapanış bakiyesi girildi';
  // The proposal lets an active balance of this day through only when outdatedBalance holds for
  // it. Such a row is archived before the new one is saved, so that the two don't stand side by
  // side.
  const [outdated] = listAccountBalances(ctx.db, {
    companyIds: [companyId],
    bankAccountId,
    statuses: ['aktif'],
    from: closingDate,
    to: closingDate,
  });
  if (outdated) archiveBalance(ctx, outdated, reason);
  // An entered blocked amount of 0 is kept, as `??` falls back to the suggestion only when none
  // was given.
  const values = validateBalance(ctx, {
    companyId,
    bankAccountId,
    bankId: null,
    currency,
    note: null,
    balanceDate: closingDate,
    totalMinor: closingMinor,
    blockedMinor: input.blockedMinor ?? suggestedBlockedMinor,
  });
  // The source set here is what later lets a fuller statement replace this balance; see
  // outdatedBalance.
  const balance = saveWithHistory(accountBalances, { ...values, source: 'ekstre' }, ctx.repo, reason);
  auditSaved(ctx, 'account_balances', balance);
  // The statement is saved last because it needs the new balance's id. Its version was read at the
  // start.
  return statementSummary(
    ctx.db,
    saveWithHistory(bankStatements, { id, version, balanceId: balance.id }, ctx.repo, reason),
  );
}

/** A statement's balance can't be archived by itself: it goes with its statement. */
export function archiveBalanceOf(ctx: HandlerContext, statement: BankStatementRow, reason: string): void {
  // A statement whose balance was never entered, or is archived already, needs nothing done.
  const balance = enteredBalance(ctx, statement);
  if (balance) archiveBalance(ctx, balance, reason);
}

function archiveBalance(ctx: HandlerContext, before: AccountBalanceRow, reason: string): void {
  // The month checked is that of the balance itself, before its status changes: a closed month
  // stops the archiving, and with it whatever the caller was doing.
  ctx.assertMonthOpen(before.companyId, before.balanceDate);
  const after = changeStatus(
    ctx,
    accountBalances,
    before,
    { version: before.version, status: 'arsiv', reason },
    ['aktif'],
  );
  auditStatus(ctx, 'account_balances', before, after, reason);
}
