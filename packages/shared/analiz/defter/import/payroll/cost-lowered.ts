// A report of what workers cost has the cost before the state's relief, the relief and what is left of it: “Teşviksiz Maliyet;SGK Teşviki;
// Teşvikli Maliyet”. Where nothing else tells the employer's shares, only what is left is the cost.
import type { SheetData } from '../../../../sheets/sheet.ts';
import { WITHIN_WAGE } from './names.ts';
import { payrollIn } from './payroll-list.ts';
import { ROUNDED } from './premium-rates.ts';
import { COST, EMPLOYERS_SHARES, LOWERS_PREMIUM, PREMIUM } from './words.ts';

export function withCostLowered<Sheet extends Pick<SheetData, 'rows'>>(sheet: Sheet): Sheet {
  const payroll = payrollIn(sheet.rows);
  if (!payroll) return sheet;
  const { headerRow, amounts, is, valuesIn } = payroll;
  const costs = amounts.filter((column) => is(column, COST));
  const reliefs = amounts.filter((column) => is(column, LOWERS_PREMIUM) && !costs.includes(column));
  const isTold = amounts.some((column) => is(column, EMPLOYERS_SHARES, PREMIUM) && !reliefs.includes(column));
  if (isTold || costs.length !== 2 || reliefs.length !== 1) return sheet;
  const [relief = -1] = reliefs;
  const isLeft = (whole: number, left: number) =>
    valuesIn(relief).some(Boolean) &&
    valuesIn(whole).every(
      (value, row) =>
        Math.abs(value - Math.abs(valuesIn(relief)[row] ?? 0) - (valuesIn(left)[row] ?? 0)) <= ROUNDED,
    );
  const [one = -1, other = -1] = costs;
  const pair = isLeft(one, other) ? [one, other] : isLeft(other, one) ? [other, one] : null;
  const [whole = -1, left = -1] = pair ?? [];
  const headings = sheet.rows[headerRow] ?? [];
  return pair
    ? {
        ...sheet,
        rows: sheet.rows.with(
          headerRow,
          headings.with(whole, WITHIN_WAGE).with(relief, WITHIN_WAGE).with(left, 'Toplam Maliyet'),
        ),
      }
    : sheet;
}
