// Wages that a list has in words, or not at all because they stayed the same.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { namesExtra } from '../columns/extras.ts';
import type { Layout } from '../columns/layout.ts';
import { isGrossHeading, RAISED } from '../earnings/gross-headings.ts';

const MINIMUM_WAGE = /^(brut )?(asgari|asg)( (brut )?(ucret(li)?|maas|ucr?))?( brut)?$/;
const THOUSANDS = /^(\d{1,3}(?:[.,]\d{1,2})?) ?bin(?: ?(?:tl|lira|₺))?$/i;

const ENGLISH = /^(?!0)\d{1,3}(,\d{3})+(?: ?(?:tl|₺|try))?$/i;

/** Beside the new wage: "Eski Maaş", "Mevcut Ücret". */
const BEFORE = /^(eski|mevcut|simdiki|devreden) /;
export const wageBeforeRaise = (headings: readonly string[]): number =>
  headings.findIndex((heading) => !RAISED.includes(heading) && isGrossHeading(heading.replace(BEFORE, '')));

/**
 * "Asgari ücret" is the month's least one, "60 bin" is 60.000, and below a new wage an empty cell leaves the old one.
 * `leastGross` is in kuruş, 0 where it isn't known.
 */
export function withWordedWages(
  rows: readonly Row[],
  { headerRow, headings, columns }: Pick<Layout, 'headerRow' | 'headings' | 'columns'>,
  leastGross: number,
): readonly Row[] {
  const raised = headings.findIndex((heading) => RAISED.includes(heading));
  const before = raised < 0 ? -1 : wageBeforeRaise(headings);
  const wageIn = (cell: Cell): Cell => {
    const text = cellText(cell);
    const [, thousands] = THOUSANDS.exec(text) ?? [];
    if (thousands) return Number(thousands.replace(',', '.')) * 1000;
    return leastGross && MINIMUM_WAGE.test(normalizeImportText(text)) ? leastGross / 100 : cell;
  };
  const isWage = (column: number) => isGrossHeading(headings[column] ?? '');
  // No wage has three decimals: "60,000" groups its digits as the English do, and so does the whole list.
  const isEnglish = rows.some(
    (row, at) => at > headerRow && row.some((cell, column) => isWage(column) && ENGLISH.test(cellText(cell))),
  );
  const plain = (cell: Cell) =>
    isEnglish && ENGLISH.test(cellText(cell)) ? cellText(cell).replaceAll(',', '') : cell;
  return rows.map((given, at) => {
    if (at <= headerRow) return given;
    const row = given.map(plain);
    const worded = row.map((cell, column) => {
      const isExtra = namesExtra(headings[column] ?? '');
      // No bonus, no day missing.
      if ((isExtra || column === columns.missingDays) && /^yok$/i.test(cellText(cell))) return null;
      return typeof cell === 'string' && (isExtra || isWage(column)) ? wageIn(cell) : cell;
    });
    const old = wageIn(row[before] ?? null);
    const isUnchanged = before >= 0 && !cellText(row[raised]) && readNumber(old).value?.gt(0);
    if (isUnchanged) worded[raised] = old;
    return Array.from(worded, (cell) => cell ?? null);
  });
}
