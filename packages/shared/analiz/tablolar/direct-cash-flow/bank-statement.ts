import { isValidIsoDate } from '../../../dates/iso-date.ts';
import { type Decimal, toMoney } from '../../../money/decimal.ts';
import type { CashFlowClassCode } from '../cash-flow-classes.ts';
import { sumOf } from '../lines/sums.ts';

export interface BankMovement {
  txDate: string;
  /** Money in is positive. */
  amount: Decimal;
  /** As the bank printed it after the movement. */
  balanceAfter: Decimal | null;
  flowClass: CashFlowClassCode;
  /** It only changed its account or its currency. */
  isOwnMoney?: boolean;
}

export interface BankStatement {
  id: string;
  label: string | null;
  periodStart: string | null;
  periodEnd: string | null;
  opening: Decimal | null;
  closing: Decimal | null;
  /** In the order of the file. */
  lines: readonly BankMovement[];
}

export interface DateRange {
  from: string;
  to: string;
}

/** Movements of one day keep the order in which they happened; many banks list the newest first. */
export function inDateOrder(lines: readonly BankMovement[]): BankMovement[] {
  // A year's movements share some hundred days: each day is read once.
  const days = new Set([...new Set(lines.map(({ txDate }) => txDate))].filter(isValidIsoDate));
  const readable = lines.filter(({ txDate }) => days.has(txDate));
  const [first, last] = [readable.at(0), readable.at(-1)];
  if (first && last && first.txDate > last.txDate) readable.reverse();
  return readable.sort((a, b) => Number(a.txDate > b.txDate) - Number(a.txDate < b.txDate));
}

/** The days that a statement covers; none when neither its period nor its lines tell them. */
export function statementRange({ periodStart, periodEnd, lines }: BankStatement): DateRange | null {
  const ordered = periodStart && periodEnd ? [] : inDateOrder(lines);
  const from = periodStart ?? ordered.at(0)?.txDate;
  const to = periodEnd ?? ordered.at(-1)?.txDate;
  return from && to && from <= to ? { from, to } : null;
}

const amountOf = ({ amount }: BankMovement) => amount;

export function balanceAtStartOf(
  { opening, lines }: BankStatement,
  range: DateRange,
  day: string,
): Decimal | null {
  const ordered = inDateOrder(lines);
  if (opening && range.from <= day) {
    const earlier = ordered.filter(({ txDate }) => txDate < day);
    return toMoney(opening.plus(sumOf(earlier, amountOf)));
  }
  const next = ordered.find(({ txDate }) => txDate >= day);
  return next?.balanceAfter?.minus(next.amount) ?? null;
}

export function reportedBalanceAtEndOf(
  { closing, lines }: BankStatement,
  range: DateRange,
  day: string,
): Decimal | null {
  const past = inDateOrder(lines).filter(({ txDate }) => txDate <= day);
  const lastPrinted = past.findLastIndex(({ balanceAfter }) => balanceAfter !== null);
  const printed = past[lastPrinted]?.balanceAfter;
  if (printed) return toMoney(printed.plus(sumOf(past.slice(lastPrinted + 1), amountOf)));
  return range.to <= day ? closing : null;
}
