// "Başlangıç" and "Bitiş": what a week brought counts on its last day, whatever the list calls that.
import { daysBetween } from '../../../../dates/iso-date.ts';
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { BOOK_IMPORT_DETECTION, layoutOf } from '../headings/layout.ts';

/** Not "Giriş tarihi" and "Çıkış tarihi" of a guest or a worker. */
const NAMES_DAY = /\b(?:hafta|gun|donem|basla|bitis|ilk|son|pazar|tarih(?:ten|e)\b)/;
const WITHOUT_YEAR = /^(\d{1,2})[./](\d{1,2})$/;
/** A contract lasts longer. */
const LONGEST = 31;
const YEAR = 366;

/** "05.01" has the year of its list. */
const dayIn = (cell: Cell | undefined): string | null =>
  readDate(typeof cell === 'string' ? cell.trim().replace(WITHOUT_YEAR, '$1.$2.2024') : (cell ?? null));

function arePeriods(below: readonly Row[], first: number): boolean {
  const periods = below.filter((row) => cellText(row[first]) && cellText(row[first + 1]));
  return (
    periods.length > 0 &&
    periods.every((row) => {
      const [from, to] = [dayIn(row[first]), dayIn(row[first + 1])];
      const days = (from && to && daysBetween(from, to)) || 0;
      // The year may turn between them.
      return days !== 0 && days + (days < 0 ? YEAR : 0) < LONGEST;
    })
  );
}

const slashed = (cell: Cell): Cell =>
  typeof cell === 'string' ? cell.trim().replace(WITHOUT_YEAR, '$1/$2') : cell;

/** "Ay Sonu", "Haftanın son günü": nothing but a time. */
const OF_TIME = /^(?:(?:ay|hafta|gun|donem|son|bitis|kapanis)(?:i|u|in|un|nin|si|sonu)?(?: |$))+$/;

/** Names the only column of days, where its heading tells no more than a time. */
export function withPlainDaysNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  for (const [at, row] of rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).entries()) {
    const below = rows.slice(at + 1).filter((one) => one.some(cellText) && !one.some(namesTotal));
    const column = row.findIndex(
      (cell, own) =>
        OF_TIME.test(normalizeImportText(cell)) &&
        below.length > 0 &&
        below.every((one) => readDate(one[own] ?? null)),
    );
    if (column >= 0)
      return layoutOf(row, at).mapping.date === undefined
        ? { ...sheet, rows: rows.with(at, Array.from(row).with(column, 'Tarih')) }
        : sheet;
  }
  return sheet;
}

/** Names the last day of short periods where no other column tells a day. */
export function withPeriodsEnded(sheet: SheetData): SheetData {
  const { rows } = sheet;
  for (const [at, row] of rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).entries()) {
    const isNamed = (column: number) => NAMES_DAY.test(normalizeImportText(row[column]));
    const first = row.findIndex(
      (_, column) => isNamed(column) && isNamed(column + 1) && arePeriods(rows.slice(at + 1), column),
    );
    if (first < 0) continue;
    if (layoutOf(row, at).mapping.date !== undefined) return sheet;
    const spelt = (cell: Cell, column: number) =>
      column === first || column === first + 1 ? slashed(cell) : cell;
    return {
      ...sheet,
      rows: rows.map((one, index) => {
        if (index === at) return one.with(first + 1, 'Tarih');
        return index > at ? one.map(spelt) : one;
      }),
    };
  }
  return sheet;
}
