// How a payroll without a gross wage is told to a book's reader.
import { decimalToMinor } from '../../../../money/minor.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { reliefsIn } from './employers-part.ts';
import { GROSS, TAX_OF_WAGES, WAGE_BESIDE_SHARES, WITHIN_WAGE, withCostNamed } from './names.ts';
import { costBesideNet, grossOfNet, mayHaveMore, netWageIn, sumsOfPaid, transferredOf } from './net-wages.ts';
import { areSame, type Payroll, sumsOf } from './payroll-list.ts';
import { subsetsOf } from './subsets.ts';
import { EMPLOYERS, EXEMPT, INCOME_TAX, OF_STAMP, OF_WAGE, PAID_OF_NET, PREMIUM } from './words.ts';

/** With the gross wage that its parts come to, where the employer's shares stand apart from it. */
export function withGrossAdded(sheet: SheetData, payroll: Payroll): SheetData | null {
  const { headerRow, below, people, is } = payroll;
  const wage = people.length ? netWageIn(payroll) : null;
  if (!wage?.premiums.length || costBesideNet(payroll, wage) !== null || mayHaveMore(payroll, wage))
    return null;
  const { column, taxes, premiums } = wage;
  const proven = grossOfNet(payroll, wage);
  const own = premiums.filter((one) => is(one, /\bisci\b/));
  const areApart = premiums.every((one) => own.includes(one) || is(one, EMPLOYERS));
  const areEmployers = proven.every((one) => one?.areOfBoth === false);
  // Worker's premiums alone leave nothing of the employer's to stand apart. Otherwise either the
  // headings must tell whose each premium is, or each row's proof must say that its premiums
  // aren't of both.
  if (own.length === premiums.length || !(areApart || areEmployers)) return null;
  const told = sumsOf(payroll, [column, ...taxes, ...own]);
  // Net, taxes and the worker's premiums make the gross: 33.058,42 + 941,58 + 6.000,00 =
  // 40.000,00. Where no heading names the worker's part, the gross proven for the row comes first,
  // and net with taxes stands in only if there is none.
  const gross = told.map((value, row) => (own.length ? value : (proven[row]?.gross ?? value)) / 100);
  // Keyed by the row objects themselves: replacing the heading row below leaves the other rows the
  // same objects, so the lookup can still find them.
  const ofRow = new Map(below.map((row, at) => [row, gross[at]]));
  const sum = gross.reduce((all, value) => all + value, 0);
  const sums = sumsOfPaid(payroll, wage);
  const headings = Array.from(sheet.rows[headerRow] ?? []).map((heading, at) =>
    sums.includes(at) ? WITHIN_WAGE : heading,
  );
  // A row that names a total gets the sum of the gross wages above; a row that is neither a
  // worker's nor a total stays empty.
  return withColumns({ ...sheet, rows: sheet.rows.with(headerRow, headings) }, headerRow, [
    { heading: GROSS, cellOf: (row) => ofRow.get(row) ?? (row.some(namesTotal) ? sum : null) },
  ]);
}

/**
 * Without a gross wage the net one is a cost beside its premium, and so are the taxes that were withheld from it (GVK md. 40/1-2).
 */
export function withNetWagesNamed(sheet: SheetData, payroll: Payroll): SheetData {
  const { headerRow, amounts, people, isOfStaff, is, valuesIn } = payroll;
  const wage = netWageIn(payroll);
  if (!wage) return sheet;
  const { column: net, nets, taxes, premiums } = wage;
  // Only a single income tax column can carry the name of the withheld tax; with two of them
  // another is set, and neither is named so.
  const [tax = -1, another] = taxes.filter((column) => is(column, INCOME_TAX));
  const cost = costBesideNet(payroll, wage);
  if (cost !== null) {
    const headings = Array.from(sheet.rows[headerRow] ?? []).map((heading, column) => {
      if (column === cost.column) return 'Tutar';
      if (column === tax && another === undefined) return TAX_OF_WAGES;
      // Without parts that tell what the cost consists of, each amount column beside it is taken
      // as within it, lest it count a second time.
      const isWithin =
        [...nets, ...cost.parts].includes(column) ||
        is(column, PREMIUM, INCOME_TAX, OF_STAMP) ||
        !cost.parts.length;
      return amounts.includes(column) && isWithin ? WITHIN_WAGE : heading;
    });
    const named = { ...sheet, rows: sheet.rows.with(headerRow, headings) };
    return withCostNamed(named, headerRow, `${GROSS} ve işveren payı`);
  }
  // Without premiums the net amount counts as a wage only if a staff list with people calls it
  // maas; otherwise the sheet goes back unchanged.
  const isSalary = isOfStaff && people.length > 0 && is(net, /\bmaas/);
  if (!(premiums.length || isSalary) || mayHaveMore(payroll, wage)) return sheet;
  const { whole } = transferredOf(payroll, wage);
  const reliefs = reliefsIn(payroll);
  // An advance is paid of the net wage, as what was left to pay proves; else the user is asked.
  const advances = amounts.filter((column) => is(column, PAID_OF_NET));
  // For example 30.000 net, an advance of 5.000 and 25.000 left to pay: the advance is then within
  // the wage.
  const isLeft = nets.some(
    (left) => left !== net && areSame(valuesIn(net), sumsOf(payroll, [left, ...advances])),
  );
  // What was paid by bank and in cash, or as a bonus, makes the wage.
  const others = amounts.filter((column) => column !== net && !is(column, PREMIUM, ...OF_WAGE));
  const parts = subsetsOf(people.length ? others : []).find(
    (some) => some.length > 1 && areSame(valuesIn(net), sumsOf(payroll, some)),
  );
  const headings = Array.from(sheet.rows[headerRow] ?? []).map((heading, column) => {
    // The net column must be named before nets is tested, which may hold it too and would hide the
    // wage.
    if (column === net) return WAGE_BESIDE_SHARES;
    if (parts?.includes(column)) return WITHIN_WAGE;
    if (nets.includes(column) || column === whole || is(column, /\bmatrah/)) return WITHIN_WAGE;
    if (advances.includes(column)) return isLeft ? WITHIN_WAGE : '';
    if (reliefs.includes(column)) return whole === undefined ? '' : WITHIN_WAGE;
    if (!premiums.includes(column)) return heading;
    return premiums.length === 1 ? 'SGK primi gideri' : `${cellText(heading)} gideri`;
  });
  const named = { ...sheet, rows: sheet.rows.with(headerRow, headings) };
  if (!taxes.length || another !== undefined || amounts.some((column) => is(column, EXEMPT))) return named;
  // The column added below carries net and taxes together, so the net column gives up its name
  // here; with both, the wage would count twice.
  const taxed = headings.map((heading, column) => {
    if (column === tax) return TAX_OF_WAGES;
    return column === net || taxes.includes(column) ? WITHIN_WAGE : heading;
  });
  // Added in kuruş and divided only at the end, so that fractions don't drift: 33.058,42 + 888,68
  // + 52,90 = 34.000,00.
  const wageIn = (row: Row) =>
    [net, ...taxes].reduce((sum, column) => sum + decimalToMinor(numberIn(row, column)), 0) / 100;
  return withColumns({ ...sheet, rows: sheet.rows.with(headerRow, taxed) }, headerRow, [
    { heading: WAGE_BESIDE_SHARES, cellOf: (row) => (row.some(cellText) ? wageIn(row) : null) },
  ]);
}
