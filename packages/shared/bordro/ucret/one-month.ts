// Whoever retires during a month and goes on working has two wages in it, with premiums of their own, and one tax.
import { daysInMonth } from '../../dates/months.ts';
import { foldText } from '../../text/folding.ts';

interface Wage {
  name: string;
  sgdp?: boolean;
  days?: number | null;
}

const FULL_MONTH = 30;

export const hasBothPremiums = (wages: readonly Wage[]): boolean =>
  new Set(wages.map(({ sgdp = false }) => sgdp)).size > 1;

/** Rows of one name that pay both premiums and make no more than a month are one person's: each of them with its name. */
export function sharedMonths<Row extends Wage>(
  rows: readonly Row[],
  period: string,
): ReadonlyMap<Row, string> {
  const month = Math.max(FULL_MONTH, daysInMonth(period));
  const named = rows.filter(({ name }) => name.trim());
  return new Map(
    [...Map.groupBy(named, ({ name }) => foldText(name.trim()))].flatMap(([key, wages]) => {
      const days = wages.reduce((sum, wage) => sum + (wage.days || month), 0);
      return hasBothPremiums(wages) && days <= month ? wages.map((wage) => [wage, key] as const) : [];
    }),
  );
}
