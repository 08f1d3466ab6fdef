import { addDays } from '../../../dates/iso-date.ts';
import type { Movements } from '../trial-balance-totals.ts';

export interface CashDay extends Movements {
  txDate: string;
  lines: number;
}

export interface DayBalance extends CashDay {
  /** At the end of the day. */
  balance: number;
}

/**
 * The account's balance after each day with movements, and on each day after it on which the account stayed below zero:
 * until money came in, at most until the journal's last day. The days come in order.
 */
export function walkBalance(days: readonly CashDay[], lastDay: string | null = null): DayBalance[] {
  let balance = 0;
  return days.flatMap((day, index) => {
    balance += day.debitMinor - day.creditMinor;
    const walked: DayBalance[] = [{ ...day, balance }];
    if (balance >= 0) return walked;
    const next = days[index + 1]?.txDate ?? (lastDay && addDays(lastDay, 1));
    if (next)
      for (let txDate = addDays(day.txDate, 1); txDate < next; txDate = addDays(txDate, 1))
        walked.push({ txDate, debitMinor: 0, creditMinor: 0, lines: 0, balance });
    return walked;
  });
}

export const isNegativeDay = ({ balance }: DayBalance): boolean => balance < 0;

/** The first of the days with the lowest or, for -1, the highest balance. */
export const extremeDay = (days: readonly DayBalance[], direction: 1 | -1): DayBalance | undefined =>
  days.reduce<DayBalance | undefined>(
    (found, day) => (found && (day.balance - found.balance) * direction >= 0 ? found : day),
    undefined,
  );

export interface CashMonth extends Movements {
  /** Year-month. */
  month: string;
  lines: number;
  closing: number;
  lowest: number;
  negativeDays: number;
}

const sum = (days: readonly DayBalance[], amountOf: (day: DayBalance) => number) =>
  days.reduce((total, day) => total + amountOf(day), 0);

export function monthsOf(days: readonly DayBalance[]): CashMonth[] {
  const byMonth = Map.groupBy(days, ({ txDate }) => txDate.slice(0, 7));
  return [...byMonth].map(([month, ofMonth]) => ({
    month,
    debitMinor: sum(ofMonth, ({ debitMinor }) => debitMinor),
    creditMinor: sum(ofMonth, ({ creditMinor }) => creditMinor),
    lines: sum(ofMonth, ({ lines }) => lines),
    closing: ofMonth.at(-1)?.balance ?? 0,
    lowest: Math.min(...ofMonth.map(({ balance }) => balance)),
    negativeDays: ofMonth.filter(isNegativeDay).length,
  }));
}
