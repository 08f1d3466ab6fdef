// Which rows of a staff list are people, and which their sums.
import { readNumber } from '../../../../sheets/list-cells.ts';
import { isTotalRow, mayNameTotal } from '../../../../sheets/list-total.ts';
import { normalizeText, type Row } from '../../../../sheets/sheet.ts';
import { folded } from '../columns/cells.ts';
import { plainHeader } from '../columns/headings.ts';
import type { Columns } from '../columns/layout.ts';
import { cellIn, minorIn } from '../columns/table.ts';
import { namesTaxBase } from '../columns/tax-base.ts';
import { namesDeduction } from '../columns/withheld.ts';
import { isGrossHeading } from '../earnings/gross-headings.ts';
import { isSurname, type Paid } from '../person/surname.ts';

export const HALF_LIRA = 50;

export const nameOf = (row: Row, { name, firstName, surname }: Columns): string =>
  normalizeText(cellIn(row, name)) ||
  [firstName, surname]
    .map((column) => normalizeText(cellIn(row, column)))
    .filter(Boolean)
    .join(' ');

export const paidIn = (row: Row, wageColumn: number, { days }: Columns): Paid => ({
  gross: minorIn(row[wageColumn]) || 0,
  days: readNumber(cellIn(row, days)).value?.toNumber() ?? null,
});

/** "T O P L A M", "Grand Total", "Gen. Top." or "3 kişi" is nobody, if its wage is the sum of the others. */
const mayBeTotal = (name: string, people: number): boolean =>
  !name ||
  /^\d+( (kisi|personel|calisan|sigortali|isci|kayit|adet))+$/.test(folded(name)) ||
  (/^\d+$/.test(name) && Number(name) === people) ||
  mayNameTotal(name);

/** The list's own, whatever it adds up; not its costs. */
export const isListTotal = (row: Row, name: string): boolean =>
  (isTotalRow(row, name) || mayBeTotal(name, 0)) && !/maliyet/.test(folded(name));

/** "Gelir Vergisi", "Toplam SGK": nobody is called as a payroll's columns are, but its sums below the people are. */
function namesSumOfPayroll(name: string): boolean {
  const heading = plainHeader(name);
  const plain = heading.replace(/^toplam |\bisveren /g, '');
  const isFigure = plain !== heading || /(^| )(prim|pay|vergi)$/.test(plain);
  return (
    heading.includes(' ') &&
    (isGrossHeading(plain) ||
      namesTaxBase(plain) ||
      (isFigure && (namesDeduction(plain) || plain === 'maliyet')))
  );
}

/** Whether a wage is the sum of all above it, or under the name of a sum that of the last ones, as a department's is. */
function addsUp(gross: number, name: string, above: readonly Paid[]): boolean {
  let sum = 0;
  return above.toReversed().some((one, at) => {
    sum += one.gross;
    // Each amount may have been rounded to whole lira.
    return (name || at === above.length - 1) && Math.abs(gross - sum) <= (at + 1) * HALF_LIRA;
  });
}

/** Tells a list's sums from its people, row by row. */
export class SumRows {
  readonly #columns: Columns;
  readonly #wageColumn: number;
  readonly #isSure: boolean;
  readonly #above: Paid[] = [];

  /** While it isn't sure which column has the wages, whatever may be a total by its name is one. */
  constructor(columns: Columns, wageColumn: number, isSure: boolean) {
    this.#columns = columns;
    this.#wageColumn = wageColumn;
    this.#isSure = isSure;
  }

  isSum(row: Row): boolean {
    const { name: named, firstName, surname } = this.#columns;
    const name = nameOf(row, this.#columns);
    const paid = paidIn(row, this.#wageColumn, this.#columns);
    const above = this.#above;
    const isTotal =
      (named ?? firstName ?? surname) !== undefined &&
      mayBeTotal(name, above.length) &&
      (!this.#isSure || (paid.gross > 0 && addsUp(paid.gross, name, above)));
    const isSum =
      (isTotalRow(row, name) || namesSumOfPayroll(name) || isTotal) &&
      !isSurname(row, name, [named, firstName, surname], paid, above);
    if (!isSum) above.push(paid);
    return isSum;
  }
}
