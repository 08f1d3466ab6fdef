// Which days of a company's accounts its loaded statements show.
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { formatDate, formatMonth } from '#shared/text/dates.ts';
import type { Db } from '../../connection.ts';
import { listBankAccounts } from '../banka/banks.ts';
import { ledgerSpans } from '../belge/taxes-paid.ts';
import { listBankStatementLines } from '../nakit/bank-statement-lines.ts';
import { type BankStatementRow, statementsSince } from '../nakit/bank-statements.ts';

const DAYS_PAID_BEFORE = 7;
/** An account may rest so long between two of its statements; after more days one lacks. */
const DAYS_BETWEEN = 10;

/** An account without any statement for longer than this is no longer used. */
export const DAYS_IN_USE = 62;

/** What stands for a company's ledgers where an account tells which statements show a payment. */
export const ledgerAccount = (companyId: string): string => `muavin ${companyId}`;

interface Span {
  start: string;
  last: string;
  loadedOn: string;
  /** None for a ledger. */
  statement: BankStatementRow | null;
}

/** One that was loaded after its month holds all of it, though its last movement may be earlier. */
function isShown(spans: readonly Span[], day: string): boolean {
  const month = monthOf(day);
  const ofMonth = spans.filter(({ start, last }) => monthOf(start) <= month && month <= monthOf(last));
  const [known = ''] = ofMonth
    .flatMap(({ last, loadedOn }) => [last, loadedOn])
    .sort()
    .reverse();
  return (
    ofMonth.some(({ last, loadedOn }) => day <= last || monthOf(loadedOn) > month) ||
    (known !== '' && spans.some(({ start }) => day < start && start <= addDays(known, DAYS_BETWEEN)))
  );
}

/** A single movement's balance follows no other, so that its statement is stored without what it began with. */
function openingOf(db: Db, { id, lineCount, openingMinor, closingMinor }: BankStatementRow): number | null {
  if (openingMinor !== null || closingMinor === null || lineCount !== 1) return openingMinor;
  const [line] = listBankStatementLines(db, id);
  return line ? closingMinor - line.amountMinor : null;
}

/** Whether an account rested between two statements. One that holds nothing gets what it pays on the same day. */
const hasRested = (db: Db, before: Span, after: Span): boolean =>
  Boolean(before.statement?.closingMinor) &&
  after.statement !== null &&
  before.statement?.closingMinor === openingOf(db, after.statement);

/**
 * Whether no statement shows a day because one was forgotten: the account didn't rest between those before and after it, which
 * were loaded for at least half as long as is missing.
 */
function isForgotten(db: Db, spans: readonly Span[], day: string): boolean {
  const [before] = spans.filter(({ last }) => last < day).sort((a, b) => b.last.localeCompare(a.last));
  const [after] = spans.filter(({ start }) => start > day).sort((a, b) => a.start.localeCompare(b.start));
  if (!before || !after || hasRested(db, before, after)) return false;
  const half = Math.ceil((daysBetween(before.last, after.start) ?? 0) / 2);
  return isShown(spans, addDays(before.last, -half)) || isShown(spans, addDays(after.start, half));
}

export function loadedStatements(db: Db, companyIds: readonly string[], from: string) {
  const statements = statementsSince(db, companyIds, from).map((statement) => ({ ...statement, statement }));
  const ledgers = ledgerSpans(db, [...companyIds].sort()).map((span) => ({
    ...span,
    bankAccountId: ledgerAccount(span.companyId),
    statement: null,
  }));
  const loaded = Map.groupBy([...statements, ...ledgers], ({ bankAccountId }) => bankAccountId);
  const spansOf = (bankAccountId: string): Span[] =>
    (loaded.get(bankAccountId) ?? []).flatMap(({ periodStart, periodEnd, createdAt, statement }) =>
      periodStart && periodEnd
        ? { start: periodStart, last: periodEnd, loadedOn: createdAt.slice(0, 10), statement }
        : [],
    );
  const daysOf = (dueDate: string) => [addDays(dueDate, -DAYS_PAID_BEFORE), dueDate];
  let labels: ReadonlyMap<string, string> | undefined;
  return {
    /** Whether an account's statements, or a company's ledgers, would show what was paid by a day. */
    isLoaded(bankAccountId: string, dueDate: string): boolean {
      const spans = spansOf(bankAccountId);
      return daysOf(dueDate).every((day) => isShown(spans, day));
    },
    /** Whether an account's first statement, or a company's first ledger, holds a day or an earlier one. */
    haveBegunBy: (bankAccountId: string, day: string): boolean =>
      spansOf(bankAccountId).some(({ start }) => start <= day),
    /** Whether the next statement or ledger of a company would show a day: those of the last weeks end before it. */
    isAwaitedFor(companyId: string, day: string, today: string): boolean {
      const accounts = new Set(
        [...loaded.values()].flat().flatMap((one) => (one.companyId === companyId ? one.bankAccountId : [])),
      );
      const [last] = [...accounts]
        .flatMap(spansOf)
        .map((span) => span.last)
        .sort()
        .reverse();
      return last !== undefined && last < day && addDays(last, DAYS_IN_USE) >= today;
    },
    /** Whether a company's ledgers, or all of its accounts with statements, would show what it has paid by a day. */
    isShownFor(companyId: string, dueDate: string): boolean {
      const accounts = new Set(
        statements.flatMap((one) => (one.companyId === companyId ? one.bankAccountId : [])),
      );
      const showsAll = accounts.size > 0 && [...accounts].every((account) => this.isLoaded(account, dueDate));
      return showsAll || this.isLoaded(ledgerAccount(companyId), dueDate);
    },
    /** Names the statement that would show it, and was forgotten between others of the account. */
    missingFor(bankAccountId: string, dueDate: string): string | null {
      if (bankAccountId.startsWith(ledgerAccount(''))) return null;
      const spans = spansOf(bankAccountId);
      const day = daysOf(dueDate).findLast((one) => !isShown(spans, one));
      if (!day || !isForgotten(db, spans, day)) return null;
      labels ??= new Map(listBankAccounts(db, { companyIds }).map(({ id, label }) => [id, label]));
      const month = monthOf(day);
      const isWhole = spans.every(({ start, last }) => monthOf(last) < month || month < monthOf(start));
      const days = isWhole ? formatMonth(month) : `${formatDate(day)} gününü içeren`;
      return `“${labels.get(bankAccountId) ?? 'Banka'}” hesabının ${days} ekstresi`;
    },
  };
}
