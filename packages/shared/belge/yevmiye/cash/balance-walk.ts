import type { Movements } from '../trial-balance-totals.ts';

export interface CashDay extends Movements {
  txDate: string;
  lines: number;
}

export interface DayBalance extends CashDay {
  /** At the end of the day. */
  balance: number;
}

/** The account's balance after each day with movements; the days come in order. */
export function walkBalance(days: readonly CashDay[]): DayBalance[] {
  let balance = 0;
  return days.map((day) => {
    balance += day.debitMinor - day.creditMinor;
    return { ...day, balance };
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
