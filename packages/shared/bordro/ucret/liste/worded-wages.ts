// Wages that a list has in words, or not at all because they stayed the same.
import { normalizeImportText, readNumber } from '../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../sheets/sheet.ts';
import { isGrossHeading, RAISED } from './earnings.ts';
import type { Layout } from './layout.ts';

const MINIMUM_WAGE = /^(brut )?(asgari|asg)( (brut )?(ucret(li)?|maas|ucr?))?( brut)?$/;
const THOUSANDS = /^(\d{1,3}(?:[.,]\d{1,2})?) ?bin(?: ?(?:tl|lira|₺))?$/i;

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
  { headerRow, headings }: Pick<Layout, 'headerRow' | 'headings'>,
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
  return rows.map((row, at) => {
    if (at <= headerRow) return row;
    const worded = row.map((cell, column) =>
      typeof cell === 'string' && isGrossHeading(headings[column] ?? '') ? wageIn(cell) : cell,
    );
    const old = wageIn(row[before] ?? null);
    const isUnchanged = before >= 0 && !cellText(row[raised]) && readNumber(old).value?.gt(0);
    if (isUnchanged) worded[raised] = old;
    return Array.from(worded, (cell) => cell ?? null);
  });
}
