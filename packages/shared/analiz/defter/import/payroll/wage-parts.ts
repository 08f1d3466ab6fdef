// A payroll may print the month's wage, overtime and bonuses beside each other and their sum nowhere. The premiums are legal shares of
// just that sum, and prove it.
import { ZERO } from '../../../../money/decimal.ts';
import { withJoinedHeadings } from '../../../../sheets/joined-headings.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { toldBelow } from './foot.ts';
import { GROSS, WITHIN_WAGE } from './names.ts';
import { payrollIn, sumsOf } from './payroll-list.ts';
import { isPartOf, OWN_PREMIUMS, PENSIONERS_OWN } from './premium-rates.ts';
import { subsetsOf } from './subsets.ts';
import { JOINED } from './sum-rows.ts';
import {
  COST,
  EXEMPT,
  INCOME_TAX,
  LOWERS_PREMIUM,
  NET_WAGE,
  NO_PART,
  OF_EMPLOYER,
  PAID_OF_NET,
  SEVERANCE,
} from './words.ts';

const NO_WAGE = [
  COST,
  EXEMPT,
  INCOME_TAX,
  LOWERS_PREMIUM,
  NET_WAGE,
  NO_PART,
  OF_EMPLOYER,
  PAID_OF_NET,
  SEVERANCE,
];
const MOST_PARTS = 6;
const [OF_AGE = 0, OF_UNEMPLOYMENT = 0] = OWN_PREMIUMS;
/** One column may have both. */
const RATES = [OF_AGE, OF_AGE + OF_UNEMPLOYMENT];

/** The list with the gross wage that its parts come to, where no column has it. */
export function withWagePartsSummed(given: SheetData): SheetData {
  const sheet = withJoinedHeadings(given, JOINED);
  const payroll = payrollIn(sheet.rows);
  if (!payroll?.isOfStaff) return given;
  const { headerRow, below, amounts, is, valuesIn } = payroll;
  const isWage = (columns: readonly number[]) => {
    const wages = sumsOf(payroll, columns);
    return amounts.some(
      (premium) =>
        !columns.includes(premium) &&
        RATES.some(
          (rate) =>
            valuesIn(premium).some((value, row) => value && isPartOf(value, wages[row] ?? 0, [rate])) &&
            valuesIn(premium).every((value, row) => isPartOf(value, wages[row] ?? 0, [rate, PENSIONERS_OWN])),
        ),
    );
  };
  if (amounts.some((column) => isWage([column]))) return given;
  const parts = amounts.filter((column) => !is(column, ...NO_WAGE)).slice(0, MOST_PARTS);
  const found = subsetsOf(parts).find((some) => some.length > 1 && isWage(some));
  if (!found) return given;
  // Another branch's list has them, too.
  const own = String(sheet.rows[headerRow]);
  const rows = sheet.rows.map((row) =>
    String(row) === own ? Array.from(row, (cell, at) => (found.includes(at) ? WITHIN_WAGE : cell)) : row,
  );
  const told = toldBelow(sheet.rows, headerRow);
  const wageIn = (row: Row) => {
    if (found.every((column) => row[column] === WITHIN_WAGE)) return GROSS;
    return below.includes(row) || (row.some(namesTotal) && !told.has(row))
      ? found.reduce((sum, column) => sum.plus(numberIn(row, column)), ZERO).toNumber()
      : null;
  };
  return withColumns({ ...sheet, rows }, headerRow, [{ heading: GROSS, cellOf: wageIn }]);
}
