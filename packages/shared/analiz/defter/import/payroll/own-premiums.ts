// What workers pay themselves of their premiums: legal shares of each wage, which a list tells in one column or in two.
import { type Kurus, type Payroll, sumsOf } from './payroll-list.ts';
import { OWN_PREMIUMS, PENSIONERS_OWN, ROUNDED } from './premium-rates.ts';
import { subsetsOf } from './subsets.ts';
import { COUNTED, EMPLOYERS, PREMIUM } from './words.ts';

export const partOf = (wage: number, rates: readonly number[]): number =>
  rates.reduce((sum, rate) => sum + Math.round(wage * rate), 0);

/** The columns that have them; none where no figures prove it. */
export function ownPremiumsIn(payroll: Payroll, wages: Kurus): readonly number[] {
  const { amounts, is, valuesIn } = payroll;
  const columns = amounts.filter(
    (column) =>
      is(column, PREMIUM, /\bisci\b/) && !is(column, EMPLOYERS, COUNTED) && valuesIn(column).some(Boolean),
  );
  const areOwn = (some: readonly number[]) =>
    some.length > 0 &&
    sumsOf(payroll, some).every((minor, row) =>
      [OWN_PREMIUMS, [PENSIONERS_OWN]].some(
        (rates) => Math.abs(minor - partOf(wages[row] ?? 0, rates)) <= ROUNDED,
      ),
    );
  return subsetsOf(columns).find(areOwn) ?? [];
}

export function ownPremiumsTold(payroll: Payroll, wages: Kurus): Kurus | null {
  const columns = ownPremiumsIn(payroll, wages);
  return columns.length ? sumsOf(payroll, columns) : null;
}
