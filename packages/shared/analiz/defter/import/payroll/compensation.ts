// A severance pay or a bonus may have a list of its own: no wage stands there, and what was withheld leaves what was paid.
import { cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { LAST_SLIP } from './leaving-pay.ts';
import { TAX_OF_WAGES, WITHIN_WAGE, withCostNamed } from './names.ts';
import { areSame, type Payroll, sumsOf } from './payroll-list.ts';
import { subsetsOf } from './subsets.ts';
import { BESIDE_WAGE, INCOME_TAX, NET_WAGE, NO_PART, OF_STAMP, PREMIUM } from './words.ts';

const GROSS = /^br[üu]t /iu;

/** The list with what its workers got beside their wages as costs; null where its figures don't prove it. */
export function withCompensationNamed(sheet: SheetData, payroll: Payroll): SheetData | null {
  const { headerRow, amounts, people, is, valuesIn } = payroll;
  const nets = amounts.filter((column) => is(column, NET_WAGE));
  const others = amounts.filter((column) => !nets.includes(column) && !is(column, NO_PART));
  const withheld = others.filter((column) => is(column, INCOME_TAX, OF_STAMP, PREMIUM));
  const [tax, another] = withheld.filter((column) => is(column, INCOME_TAX));
  const kept = sumsOf(payroll, withheld);
  // Who works for a public office is paid his fee less the stamp tax, too: only the words tell it from a bonus.
  if (!people.length || !withheld.some((column) => is(column, OF_STAMP)) || another !== undefined)
    return null;
  const paid = subsetsOf(
    others.filter((column) => is(column, BESIDE_WAGE) && !withheld.includes(column)),
  ).find((some) => {
    const left = sumsOf(payroll, some).map((value, row) => value - (kept[row] ?? 0));
    return some.length > 0 && nets.some((net) => areSame(valuesIn(net), left));
  });
  if (!paid) return null;
  const headings = Array.from(sheet.rows[headerRow] ?? []).map((heading, column) => {
    if (column === tax) return TAX_OF_WAGES;
    if (paid.includes(column)) return `${cellText(heading).replace(GROSS, '')} gideri`;
    return amounts.includes(column) ? WITHIN_WAGE : heading;
  });
  const named = { ...sheet, rows: sheet.rows.with(headerRow, headings) };
  return paid.every((column) => is(column, /\btazminat/))
    ? withCostNamed(named, headerRow, LAST_SLIP)
    : named;
}
