// sums
import { decimalToMinor } from '../../../../money/minor.ts';
import type { JoinedHeadingRules } from '../../../../sheets/joined-headings.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { mayNameTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { payrollIn } from './payroll-list.ts';
import { ROUNDED } from './premium-rates.ts';
import {
  COST,
  EARNED,
  EMPLOYERS,
  EXEMPT,
  GROSS_WAGE,
  INCOME_TAX,
  LOWERS_PREMIUM,
  NET_WAGE,
  OF_STAMP,
  OF_WAGE,
  PAID_TO_WORKER,
  PERSON,
  spelt,
  TOTAL,
  WHEN,
} from './words.ts';

/** As a cell of days is read, in hundredths. */
const MOST_DAYS = 31_00;

export const fieldOf = (heading: Cell) => {
  const text = spelt(heading);
  return [EMPLOYERS, GROSS_WAGE, EARNED, NET_WAGE, ...OF_WAGE, PERSON].find((one) => one.test(text));
};

/** "Kazanç" above "Brüt Ücret" tells nothing, "Damga" above "Vergisi" does. */
export const withTitle = (title: string, own: string): string => {
  const both = `${title} ${own}`;
  return !fieldOf(both) && fieldOf(own) ? own : both;
};

/** A group's heading also stands above what follows the group: "İşçi Kesintileri" above the severance behind them. */
const TELLS_ALONE = [
  PERSON,
  GROSS_WAGE,
  NET_WAGE,
  INCOME_TAX,
  OF_STAMP,
  EXEMPT,
  PAID_TO_WORKER,
  LOWERS_PREMIUM,
  /\bisv(?:eren)?\b/,
  COST,
  /^genel toplam$|\bmatrah/,
  WHEN,
];

/** "SGK" may stand once above "İşçi" and "İşveren", or these above "SGK". */
export const JOINED: JoinedHeadingRules = {
  fieldOf,
  nameOf: (group, own) =>
    TELLS_ALONE.some((one) => one.test(normalizeImportText(own))) ? own : withTitle(group, own),
  nameOfOne: withTitle,
  mayRepeat: true,
  detect: (rows) => {
    const payroll = payrollIn(rows);
    return payroll?.isOfStaff ? payroll : null;
  },
};

/** A sum below the workers is named as a total, whatever stands beside it: no reader takes it for one more of them. */
export function withSumNamed(sheet: SheetData): SheetData {
  const payroll = payrollIn(sheet.rows);
  const [name, ...more] = payroll?.people ?? [];
  if (!payroll || name === undefined) return sheet;
  const ofWages = payroll.amounts.filter((column) =>
    payroll.is(column, GROSS_WAGE, EARNED, NET_WAGE, COST, TOTAL),
  );
  const wages = ofWages.length ? ofWages : payroll.amounts;
  let above: Row[] = [];
  const all: Row[] = [];
  const namedIn = (row: Row) => [name, ...more].map((one) => cellText(row[one])).join(' ');
  const minorIn = (row: Row, column: number) => decimalToMinor(numberIn(row, column));
  // A worker may have no more than his number, and a sum that of its workers.
  const isWorded = (row: Row) => {
    const told = normalizeImportText(namedIn(row)).replace(/\b(?:kisi|personel|calisan|isci|genel)\b/g, '');
    return row.some(mayNameTotal) || ['', `${above.length}`, `${all.length}`].includes(told.trim());
  };
  const days = payroll.texts.indexOf('gun');
  const taxes = payroll.amounts.filter((column) => payroll.is(column, INCOME_TAX));
  const counted = (row: Row) => [...payroll.amounts, days].filter((column) => minorIn(row, column));
  const rows = sheet.rows.map((row, at) => {
    // Rates below the headings are no amounts.
    if (at > payroll.headerRow && row.every((cell) => /^$|%/.test(cellText(cell)))) return [];
    if (at <= payroll.headerRow || !payroll.below.includes(row)) return row;
    const filled = wages.filter((column) => minorIn(row, column));
    const addsUp = (some: readonly Row[], columns: readonly number[]) =>
      some.length > 0 &&
      columns.every((column) => {
        const sum = some.reduce((all, one) => all + minorIn(one, column), 0);
        return Math.abs(sum - minorIn(row, column)) <= ROUNDED * some.length;
      });
    // One worker may earn as much as two others, but neither works for two months nor pays just their taxes: each has an exemption.
    const isBeyondOne = minorIn(row, days) > MOST_DAYS || taxes.some((column) => minorIn(row, column));
    const isSumOf = (some: readonly Row[]) =>
      isWorded(row) ? addsUp(some, filled) : isBeyondOne && some.length > 1 && addsUp(some, counted(row));
    if (!filled.length || ![above, all].some(isSumOf)) {
      above.push(row);
      all.push(row);
      return row;
    }
    above = [];
    return Array.from(row).with(name, 'TOPLAM');
  });
  return { ...sheet, rows };
}
