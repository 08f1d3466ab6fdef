// What was kept back of a wage before it was paid: an advance had been paid already and is a cost, days that weren't worked are none.
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { WAGE_BESIDE_SHARES, WITHIN_WAGE } from './names.ts';
import { type Kurus, type Payroll, sumsOf } from './payroll-list.ts';
import { OWN_PREMIUMS, ROUNDED } from './premium-rates.ts';
import { subsetsOf } from './subsets.ts';
import { COST, EARNED, EMPLOYERS, INCOME_TAX, PREMIUM, TOTAL } from './words.ts';

/** What was paid of a wage, or for its worker. */
export const PAID_BEFORE = /\b(?:avans\w*|icra\w*|haciz\w*|nafaka\w*|borc\w*|bes|taksit\w*)\b/;
export const UNEARNED =
  /\b(?:ceza\w*|devamsiz\w*|gelmedi\w*|calismadi\w*|eksik gun\w*|ucretsiz izin\w*|gec kalma\w*)\b/;
export const KEPT = /\bkesinti\w*/;
const PAID_OUT = /^(?:net|ele gecen|eline gecen|oden\w+|kalan|verilen)\b/;
const DAYS_OF_MONTH = 30;
const ROUND_MINOR = 100_00;
const MOST_BESIDES = 4;

interface PaidWage {
  wage: number;
  /** Earned beside it. */
  besides: readonly number[];
  /** What nobody has earned. */
  unearned: readonly number[];
  /** What may be either. */
  open: readonly number[];
}

/** Asks of amounts whether they are what wages lack for days missed. Some count the days that were worked, others those that weren't. */
export function missedReader(
  below: readonly Row[],
  counts: readonly number[],
  wage: Kurus,
): (kept: Kurus) => boolean {
  const missedIn = [(days: number) => days, (days: number) => DAYS_OF_MONTH - days];
  const isMissed = (value: number, missed: number, row: number) =>
    Math.abs(value - ((wage[row] ?? 0) * missed) / DAYS_OF_MONTH) <= ROUNDED;
  const filled = counts.filter((count) => below.some((row) => numberIn(row, count).gt(0)));
  return (kept) =>
    filled.some((count) => {
      const days = below.map((row) => numberIn(row, count).toNumber());
      return missedIn.some((missedOf) =>
        kept.every((value, row) => isMissed(value, missedOf(days[row] ?? 0), row)),
      );
    });
}

/** A wage of which a list proves what was kept back until it was paid; null without a deduction that may be no cost. */
export function paidWageIn(payroll: Payroll): PaidWage | null {
  const { texts, below, people, isOfStaff, is, valuesIn } = payroll;
  // "Gelmediği gün" counts days.
  const isCount = (column: number) => below.every((row) => numberIn(row, column).lte(DAYS_OF_MONTH + 1));
  const amounts = payroll.amounts.filter((column) => !isCount(column));
  const kept = amounts.filter(
    (column) => is(column, PAID_BEFORE, UNEARNED, KEPT) && valuesIn(column).some(Boolean),
  );
  const hasPremiums = amounts.some((column) => is(column, PREMIUM, INCOME_TAX, EMPLOYERS, COST));
  if (!people.length || hasPremiums || !kept.some((column) => is(column, UNEARNED, KEPT))) return null;
  // A patient's or a customer's fee may have been lowered, too.
  const wages = amounts.filter(
    (column) => is(column, EARNED, /^net (?:maas|ucret)/) && (isOfStaff || is(column, /\bmaas/)),
  );
  const others = amounts.filter((column) => !kept.includes(column) && !wages.includes(column));
  const paid = [...others.filter((column) => is(column, PAID_OUT)), ...wages];
  const besides = others.filter((column) => !is(column, PAID_OUT, TOTAL)).slice(0, MOST_BESIDES);
  const isPaid = (wage: number, more: readonly number[], rest: number) => {
    const told = sumsOf(payroll, [rest, ...kept]);
    return (
      rest !== wage &&
      sumsOf(payroll, [wage, ...more]).every((value, row) => Math.abs(value - (told[row] ?? 0)) <= ROUNDED)
    );
  };
  const found = wages.flatMap((wage) =>
    subsetsOf(besides).flatMap((more) =>
      paid.some((rest) => isPaid(wage, more, rest)) ? [{ wage, besides: more }] : [],
    ),
  )[0];
  if (!found) return null;
  const wage = valuesIn(found.wage);
  const isOfDays = missedReader(below, [...texts.keys()].filter(isCount), wage);
  const unearned = kept.filter((column) => is(column, UNEARNED) || isOfDays(valuesIn(column)));
  const own = OWN_PREMIUMS.reduce((sum, rate) => sum + rate, 0);
  // Premiums are kept back of each wage, and nobody misses as many days as all others. With their taxes they are no round sums.
  const arePremiums = (column: number) =>
    valuesIn(column).every((value, row) => value >= (wage[row] ?? 0) * own - ROUNDED) &&
    valuesIn(column).some(
      (value, row) => value % ROUND_MINOR !== 0 || Math.abs(value - (wage[row] ?? 0) * own) <= ROUNDED,
    );
  const open = kept.filter(
    (column) => !unearned.includes(column) && !is(column, PAID_BEFORE) && !arePremiums(column),
  );
  return unearned.length || open.length ? { ...found, unearned, open } : null;
}

/** The list with what its workers have earned, less the days on which they didn't work. */
export function withUnearnedOff(sheet: SheetData, payroll: Payroll): SheetData {
  const { headerRow, below, amounts } = payroll;
  const found = paidWageIn(payroll);
  if (!found) return sheet;
  const { wage, besides, unearned } = found;
  const [earned, off] = [[wage, ...besides], unearned].map((columns) => sumsOf(payroll, columns));
  const ofRow = new Map(below.map((row, at) => [row, ((earned?.[at] ?? 0) - (off?.[at] ?? 0)) / 100]));
  const headings = Array.from(sheet.rows[headerRow] ?? []).map((heading, column) =>
    amounts.includes(column) ? WITHIN_WAGE : heading,
  );
  return withColumns({ ...sheet, rows: sheet.rows.with(headerRow, headings) }, headerRow, [
    { heading: WAGE_BESIDE_SHARES, cellOf: (row) => ofRow.get(row) ?? null },
  ]);
}
