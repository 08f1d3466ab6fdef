// Sessions may have a column of days each: as many as a row has, times their fee, are what it comes to.
import { readDate } from '../../../../sheets/list-cells.ts';
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { holdsAmounts } from '../kinds/measures.ts';

const isDay = (row: Row, column: number): boolean => {
  const cell = row[column] ?? null;
  return typeof cell !== 'number' && readDate(cell) !== null;
};

/** Names the fee of one session and the sum of all, where the days prove them. */
export function withSessionsSummed(sheet: SheetData): SheetData {
  const { headerRow, headings, texts, below, day } = datedTable(sheet);
  const days = [...texts.keys()].filter(
    (column) => texts[column] && column !== day && below.some((row) => isDay(row, column)),
  );
  if (headerRow < 0 || days.length < 2 || below.length < 2) return sheet;
  const money = [...texts.keys()].filter((column) => texts[column] && holdsAmounts(below, column));
  const countIn = (row: Row) => days.filter((column) => isDay(row, column)).length;
  const isSum = (fee: number, whole: number) =>
    below.some((row) => countIn(row) > 1) &&
    below.every((row) => numberIn(row, fee).times(countIn(row)).eq(numberIn(row, whole))) &&
    below.some((row) => !numberIn(row, whole).isZero());
  for (const fee of money)
    for (const whole of money)
      if (fee !== whole && isSum(fee, whole)) {
        const named = headings.with(fee, 'Birim fiyat').with(whole, 'Tutar');
        return { ...sheet, rows: sheet.rows.with(headerRow, named) };
      }
  return sheet;
}
