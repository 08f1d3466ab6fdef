import { readNumber } from './list-cells.ts';
import type { Row, SheetData } from './sheet.ts';

/** The layout of the sheet in which the most headings are known, the first of equals. */
export function bestSheetLayout<Layout extends { matchedCount: number }>(
  sheets: readonly SheetData[],
  detect: (rows: readonly Row[]) => Layout | null,
): (Layout & { sheetIndex: number }) | null {
  const layouts = sheets.flatMap(({ rows }, sheetIndex) => {
    const layout = detect(rows);
    return layout ? [{ ...layout, sheetIndex }] : [];
  });
  return layouts.sort((a, b) => b.matchedCount - a.matchedCount)[0] ?? null;
}

/** Whether a list stands below these headings, and not the headings alone. */
export const hasAmounts = (rows: readonly Row[], headerRow: number, column: number | null | undefined) =>
  typeof column === 'number' &&
  rows.slice(headerRow + 1).some((row) => readNumber(row[column] ?? null).value);

const MOST_NAMED_SHEETS = 3;

/** A workbook may have a sheet for each month or account; one is read. */
export function unreadSheetsWarning(
  sheets: readonly SheetData[],
  read: number,
  what: string,
  holdsList: (rows: readonly Row[]) => boolean,
): string | null {
  const others = sheets.filter(({ rows }, index) => index !== read && holdsList(rows));
  if (!others.length) return null;
  const named = others.slice(0, MOST_NAMED_SHEETS).map(({ name }) => `"${name}"`);
  const more = others.length - named.length;
  return `Yalnız "${sheets[read]?.name}" sayfası okundu; ${named.join(', ')}${more ? ` ve ${more} başka` : ''} sayfada da ${what} var. Onlar da gerekliyse hepsini tek sayfada birleştirip yükleyin.`;
}
