// Who is let go gets his severance with his last wage: a cost of its own, for which no premiums are paid.
import { type Kurus, type Payroll, sumsOf } from './payroll-list.ts';
import { isPartOf, OWN_PREMIUMS, ROUNDED } from './premium-rates.ts';
import { INCOME_TAX, NO_PART, OF_STAMP, SEVERANCE } from './words.ts';

/** The columns of severance that stand beside the wages, as the premiums prove: those are paid for the wages alone. */
export function severanceBeside(
  payroll: Payroll,
  wages: Kurus,
  insured: Kurus,
  known: readonly number[],
  cost: Kurus | null,
): readonly number[] {
  const { amounts, is, valuesIn } = payroll;
  const columns = amounts.filter(
    (column) =>
      is(column, SEVERANCE) &&
      !is(column, NO_PART, OF_STAMP, INCOME_TAX) &&
      !known.includes(column) &&
      valuesIn(column).some(Boolean),
  );
  const paid = sumsOf(payroll, columns);
  const isInsured = (row: number) =>
    amounts.some((column) => isPartOf(valuesIn(column)[row] ?? 0, insured[row] ?? 0, OWN_PREMIUMS));
  // A wage may have it in it beside all that premiums are paid for.
  const isWithin = (value: number, row: number) => (wages[row] ?? 0) - value >= (insured[row] ?? 0) - ROUNDED;
  const isBeside = paid.every(
    (value, row) =>
      !value ||
      (!isWithin(value, row) &&
        (value > (wages[row] ?? 0) || isInsured(row)) &&
        (cost === null || (cost[row] ?? 0) < (wages[row] ?? 0) + value)),
  );
  return isBeside ? columns : [];
}
