// What a payroll's wages cost their employer, and where it tells that: the whole of it, his shares beside the wages, or what he and his
// workers pay together.

import type { Row } from '../../../../sheets/sheet.ts';
import { costIn, type EmployersPart, employersPart, premiumsOfBoth } from './employers-part.ts';
import type { GrossWage } from './gross-wage.ts';
import { besideMonthsWage } from './leaving-pay.ts';
import { areSame, type Kurus, type Payroll, sumsOf } from './payroll-list.ts';
import { severanceBeside } from './severance-column.ts';
import { taxesLeftOut, withheldTax } from './withheld-tax.ts';
import { COST, TOTAL, WAGE } from './words.ts';

export interface CostOfWages {
  /** Each gross wage with what was paid beside it. */
  whole: Kurus;
  /** The column that has all that a worker costs; −1 without one. */
  total: number;
  shares: EmployersPart | null;
  ofBoth: ReturnType<typeof premiumsOfBoth>;
  /** Whether the payroll tells what the employer pays besides. */
  isTold: boolean;
  /** The income tax that was withheld from each wage. */
  tax: Kurus | null;
  /** The stamp duty is in it. */
  isTaxWhole: boolean;
  /** What to call a payroll without any month's wage. */
  beside: string | null;
  severance: readonly number[];
}

export const isAboveWage = ({ valuesIn }: Payroll, column: number, wages: Kurus): boolean =>
  valuesIn(column).some((value, row) => value > (wages[row] ?? 0));

export function costOfWages(payroll: Payroll, wage: GrossWage, rows: readonly Row[]): CostOfWages {
  const { amounts, people, isOfStaff, is, valuesIn } = payroll;
  const { column: gross, besides, kept, insured } = wage;
  const part = employersPart(payroll, wage);
  const whole = sumsOf(payroll, [gross, ...besides]);
  const isSumOf = (column: number, ...parts: readonly Kurus[]) =>
    valuesIn(column).every(
      (value, row) => value === parts.reduce((sum, values) => sum + (values[row] ?? 0), 0),
    );
  const isWhole = (column: number) => part !== null && isSumOf(column, whole, part.values);
  const told = amounts.find((column) => is(column, COST, TOTAL) && isWhole(column)) ?? costIn(payroll, wage);
  // A total may have in it what the state pays, or lack what was paid beside the wage.
  const isOther =
    part !== null &&
    !isWhole(told) &&
    [whole, valuesIn(gross)].some((wages) =>
      [[], [part.relief]].some((relief) => isSumOf(told, wages, part.values, ...relief)),
    );
  const total = isOther ? -1 : told;
  const isOpen =
    told < 0 &&
    amounts.some(
      (column) =>
        !areSame(valuesIn(column), valuesIn(gross)) &&
        (is(column, COST) || (is(column, TOTAL) && isAboveWage(payroll, column, whole))),
    );
  const shares = total < 0 && !isOpen ? part : null;
  // A month's gross fees may have a premium of any size beside them.
  const areWages = isOfStaff || is(gross, WAGE);
  const ofBoth = areWages && total < 0 && !shares ? premiumsOfBoth(payroll, wage) : null;
  const isTold = total >= 0 || shares !== null || ofBoth !== null;
  const own = isOfStaff ? withheldTax(payroll, { kept, whole }, ofBoth?.columns) : null;
  const ofBothTaxes = !own && isOfStaff && people.length ? taxesLeftOut(payroll, whole, insured) : null;
  const beside = besideMonthsWage(payroll, whole, rows);
  const known = [...besides, ...(kept?.parts ?? [])];
  return {
    whole,
    total,
    shares,
    ofBoth,
    isTold,
    tax: own ?? ofBothTaxes,
    isTaxWhole: ofBothTaxes !== null,
    beside,
    severance:
      isTold && people.length && !beside
        ? severanceBeside(payroll, whole, insured, known, total < 0 ? null : valuesIn(total))
        : [],
  };
}
