/*
 * Works out which days of a period an account's statements cover, which movements count and which
 * balances hold at the edges. Statements that touch the period are sorted by their start; the day
 * count and the removal of repeated movements both walk them in that order. Accounts in another
 * currency or without a fitting statement get an uncovered result with a note. Dates are ISO
 * strings throughout, so comparing them as text compares them in time.
 */
import { addDays, daysBetween } from '../../../dates/iso-date.ts';
import { type Decimal, moneyEquals } from '../../../money/decimal.ts';
import {
  type BankMovement,
  type BankStatement,
  balanceAtStartOf,
  type DateRange,
  inDateOrder,
  reportedBalanceAtEndOf,
  statementRange,
} from './bank-statement.ts';

export interface StatementAccount {
  id: string;
  label: string;
  currency: string;
  statements: readonly BankStatement[];
}

/** "doviz": an account in another currency, which a table in lira can't hold. */
export const COVERAGE_STATES = ['tam', 'kismi', 'yok', 'doviz'] as const;
export type CoverageState = (typeof COVERAGE_STATES)[number];

export interface CoverageAccount {
  accountId: string;
  label: string;
  currency: string;
  state: CoverageState;
  /**
   * Days within the period, each counted once however many statements hold it.
   */
  coveredDays: number;
  periodDays: number;
  /**
   * The books can raise an account to full coverage without changing these two dates, so they may
   * span less than the covered days.
   */
  coveredFrom: string | null;
  coveredTo: string | null;
  lineCount: number;
  note: string | null;
  /** By the statements, on the first and the last covered day. */
  opening: Decimal | null;
  /**
   * Null when the statements give no balance for that day.
   */
  closing: Decimal | null;
}

/** What counts of a statement in the period. */
export interface CountedStatement {
  id: string;
  label: string | null;
  lines: readonly BankMovement[];
}

export interface AccountCoverage {
  account: CoverageAccount;
  statements: readonly CountedStatement[];
}

/**
 * Pairs a statement with its range, so that the range is known to exist in the steps after the
 * filter.
 */
interface CoveringStatement {
  statement: BankStatement;
  range: DateRange;
}

export const TABLE_CURRENCY = 'TRY';

/** Both dates included. */
export const daysOf = ({ from, to }: DateRange): number => (daysBetween(from, to) ?? -1) + 1;

export const isCovered = ({ state }: CoverageAccount): boolean => state === 'tam' || state === 'kismi';

function earlier(a: string, b: string): string {
  if (a < b) return a;
  return b;
}

const later = (a: string, b: string): string => (earlier(a, b) === a ? b : a);

/**
 * Statements with the same start compare as 0 and keep their given order.
 */
const byStart = (a: CoveringStatement, b: CoveringStatement) =>
  Number(a.range.from > b.range.from) - Number(a.range.from < b.range.from);

export function coverageOf(
  { id, label, currency, statements }: StatementAccount,
  period: DateRange,
): AccountCoverage {
  const periodDays = daysOf(period);
  const uncovered = (state: CoverageState, note: string): AccountCoverage => ({
    account: {
      accountId: id,
      label,
      currency,
      state,
      periodDays,
      note,
      coveredDays: 0,
      coveredFrom: null,
      coveredTo: null,
      lineCount: 0,
      opening: null,
      closing: null,
    },
    statements: [],
  });
  // Checked before the statements are looked at, so an account in another currency never adds
  // amounts to the table, even if its statements cover the whole period.
  if (currency !== TABLE_CURRENCY)
    return uncovered('doviz', `${currency} hesabı; TL tabloya yalnız TL hesapların ekstreleri girer.`);

  const covering = statements
    .flatMap((statement) => {
      // A statement without a usable range is left out. Both ends are inclusive, so sharing a
      // single day with the period is enough.
      const range = statementRange(statement);
      return range && range.from <= period.to && range.to >= period.from ? [{ statement, range }] : [];
    })
    .sort(byStart);
  const first = covering[0];
  if (!first) return uncovered('yok', 'Bu döneme ait ekstre yok.');

  // The last statement by start needn't be the last by end: one from the 1st to the 31st outlasts
  // one from the 10th to the 20th. The closing balance must come from the one that ends latest; on
  // a tie the later in order is taken.
  const last = covering.reduce((latest, one) => (one.range.to >= latest.range.to ? one : latest), first);
  // Both ends are cut to the period, as a statement may begin before it or run on after it.
  const coveredFrom = later(first.range.from, period.from);
  const coveredTo = earlier(last.range.to, period.to);
  const coveredDays = daysCovered(covering, { from: coveredFrom, to: coveredTo });
  const counted = countedOnce(covering, period);
  const full = coveredDays === periodDays;
  return {
    account: {
      accountId: id,
      label,
      currency,
      coveredDays,
      periodDays,
      coveredFrom,
      coveredTo,
      state: full ? 'tam' : 'kismi',
      lineCount: counted.reduce((sum, { lines }) => sum + lines.length, 0),
      note: full ? null : `Ekstreler dönemin ${periodDays} gününden ${coveredDays} gününü kapsıyor.`,
      opening: balanceAtStartOf(first.statement, first.range, coveredFrom),
      // A statement that goes on past the period may tell the balance of that day by its opening one.
      closing:
        reportedBalanceAtEndOf(last.statement, last.range, coveredTo) ??
        balanceAtStartOf(last.statement, last.range, addDays(coveredTo, 1)),
    },
    statements: counted,
  };
}

/** Days in which statements overlap count once. */
function daysCovered(covering: readonly CoveringStatement[], { from, to }: DateRange): number {
  let days = 0;
  // The first day not yet counted. It moves on only when a statement adds days.
  let next = from;
  let previous: CoveringStatement | null = null;
  for (const one of covering) {
    const isGap = one.range.from > next;
    // A gap is counted as covered when the balances on both sides agree. With statements for the
    // 1st to 10th and the 21st to 31st, equal balances make the second one start at the 11th and
    // give 31 days in all; otherwise it starts at the 21st and the total is 21.
    const start = isGap && !(previous && continues(previous, one)) ? one.range.from : next;
    const end = earlier(one.range.to, to);
    // The statement lies wholly within days already counted, so it must not move the next day
    // back.
    if (start > end) continue;
    days += daysOf({ from: start, to: end });
    next = addDays(end, 1);
    previous = one;
  }
  return days;
}

/** A statement's period runs from its first to its last movement: nothing moved between two with the same balance. */
function continues(previous: CoveringStatement, { statement, range }: CoveringStatement): boolean {
  const closing = reportedBalanceAtEndOf(previous.statement, previous.range, previous.range.to);
  const opening = balanceAtStartOf(statement, range, range.from);
  // An unknown balance on either side proves nothing, so the gap stays uncovered.
  return closing !== null && opening !== null && moneyEquals(closing, opening);
}

/**
 * Without a printed balance, movements of the same day and amount share a key; counting how often
 * each key occurs keeps them apart.
 */
const movementKey = ({ txDate, amount, balanceAfter }: BankMovement) =>
  `${txDate}|${amount}|${balanceAfter ?? ''}`;

/** The period's movements; one that an earlier statement already holds isn't counted again. */
function countedOnce(covering: readonly CoveringStatement[], period: DateRange): CountedStatement[] {
  // The highest number of times any single earlier statement held each key.
  const seen = new Map<string, number>();
  return covering.map(({ statement: { id, label, lines } }) => {
    const own = new Map<string, number>();
    const counted = inDateOrder(lines).filter((line) => {
      if (line.txDate < period.from || line.txDate > period.to) return false;
      const key = movementKey(line);
      // Equal lines within one statement are separate movements. If an earlier statement held a
      // key twice, this one's first two are repeats and a third is counted.
      const times = (own.get(key) ?? 0) + 1;
      own.set(key, times);
      return times > (seen.get(key) ?? 0);
    });
    // Merged only after the whole statement is read, so its lines aren't compared with themselves.
    // The maximum is kept, not the sum, because overlapping statements repeat the same movements.
    for (const [key, times] of own) seen.set(key, Math.max(times, seen.get(key) ?? 0));
    return { id, label, lines: counted };
  });
}
