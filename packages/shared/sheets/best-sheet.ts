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
