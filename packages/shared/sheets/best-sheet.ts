import { FOLDED_MONTH_NAMES } from '../text/dates.ts';
import { formatInteger } from '../text/display.ts';
import { foldText } from '../text/folding.ts';
import { readNumber } from './list-cells.ts';
import { isEmptyRow, normalizeHeader, type Row, type SheetData } from './sheet.ts';

/** The layout of the sheet in which the most headings are known, the first of equals. */
export function bestSheetLayout<Layout extends { matchedCount: number }>(
  sheets: readonly SheetData[],
  detect: (rows: readonly Row[]) => Layout | null,
): (Layout & { sheetIndex: number }) | null {
  const layouts = sheets.flatMap(({ rows }, sheetIndex) => {
    const layout = detect(rows);
    return layout ? [{ ...layout, sheetIndex }] : [];
  });
  const isJoined = ({ sheetIndex }: { sheetIndex: number }) => Number(Boolean(sheets[sheetIndex]?.parts));
  return layouts.sort((a, b) => b.matchedCount - a.matchedCount || isJoined(b) - isJoined(a))[0] ?? null;
}

/** Whether a list stands below these headings, and not the headings alone. */
export const hasAmounts = (rows: readonly Row[], headerRow: number, column: number | null | undefined) =>
  typeof column === 'number' &&
  rows.slice(headerRow + 1).some((row) => readNumber(row[column] ?? null).value);

export interface SheetPart {
  name: string;
  rows: readonly Row[];
  headerRow: number;
}

const MONTH_NAMES = FOLDED_MONTH_NAMES.join('|');
const MONTH = new RegExp(
  `^(20\\d\\d )?(${MONTH_NAMES}|0?[1-9]|1[0-2])( ayi)?( 20\\d\\d)?$|^(${MONTH_NAMES}) 2\\d$`,
);
/** "Ocak 2025", "Ocak 25", "01", "2025-01". Others, such as "Ocak alış", may hold sales and purchases. */
export const isOfMonth = ({ name }: Pick<SheetPart, 'name'>): boolean => MONTH.test(foldText(name));

export const JOINED_SHEETS = 'Bütün sayfalar';

/**
 * A list that was written on a sheet for each month or account, as one more sheet behind them. `isPart` tells those
 * that may be joined, `above` what has to stand above a sheet's rows. Sheets that repeat others stay alone.
 */
export function withJoinedSheet(
  sheets: readonly SheetData[],
  detect: (rows: readonly Row[]) => { headerRow: number } | null,
  isPart: (part: SheetPart) => boolean = isOfMonth,
  above: (part: SheetPart, isFirst: boolean) => readonly Row[] = () => [],
): readonly SheetData[] {
  if (sheets.length < 2) return sheets;
  const found = sheets.flatMap(({ name, rows }, index) => {
    const layout = detect(rows);
    const part = layout && { index, name, rows, headerRow: layout.headerRow };
    return part && rows.length > part.headerRow + 1 && isPart(part) ? [part] : [];
  });
  const headingsOf = ({ rows, headerRow }: SheetPart) => String(rows[headerRow]?.map(normalizeHeader));
  const [parts = []] = [...Map.groupBy(found, headingsOf).values()].sort((a, b) => b.length - a.length);
  if (parts.length < 2) return sheets;
  const seen = new Set<string>();
  const joined: Row[] = [];
  for (const part of parts) {
    const below = part.rows.slice(part.headerRow + 1).filter((row) => !isEmptyRow(row));
    // Of the months to come a sheet has but its headings and an empty total.
    const texts = below
      .filter((row) => row.some((cell) => readNumber(cell).value?.isZero() === false))
      .map(String);
    if (texts.filter((text) => seen.has(text)).length * 2 > texts.length) return sheets;
    for (const text of texts) seen.add(text);
    const isFirst = part === parts[0];
    joined.push(...above(part, isFirst));
    for (const row of isFirst ? part.rows : below) joined.push(row);
  }
  return [...sheets, { name: JOINED_SHEETS, rows: joined, parts: parts.map(({ index }) => index) }];
}

const MOST_NAMED_SHEETS = 3;

/** It repeats what stands on the other sheets: "Özet", "2025 Genel Toplam", "Yıllık icmal". */
const SUMMARY = /\b(?:ozet|icmal|toplam)/;
export const namesSummary = ({ name }: Pick<SheetData, 'name'>): boolean => SUMMARY.test(foldText(name));

/** A workbook may have a sheet for each month or account; one is read. */
export const unreadSheets = (sheets: readonly SheetData[], read: number): SheetData[] =>
  sheets.filter(({ parts }, index) => index !== read && !parts && !sheets[read]?.parts?.includes(index));

export function unreadSheetsWarning(
  sheets: readonly SheetData[],
  read: number,
  what: string,
  holdsList: (rows: readonly Row[], name: string) => boolean,
): string | null {
  const others = unreadSheets(sheets, read).filter(
    (sheet) => !namesSummary(sheet) && holdsList(sheet.rows, sheet.name),
  );
  if (!others.length) return null;
  const named = others.slice(0, MOST_NAMED_SHEETS).map(({ name }) => `"${name}"`);
  const more = others.length - named.length;
  return `Yalnız "${sheets[read]?.name}" sayfası okundu; ${named.join(', ')}${more ? ` ve ${more} başka` : ''} sayfada da ${what} var. Onlar da gerekliyse ${sheets.some(({ parts }) => parts?.includes(read)) ? `"${JOINED_SHEETS}" seçeneğini kullanın` : 'hepsini tek sayfada birleştirip yükleyin'}.`;
}

/** A filter leaves only some rows in sight; those that it hides are read, too. */
export function hiddenRowsDoubt(sheets: readonly SheetData[], read: number): string | null {
  const parts = sheets[read]?.parts ?? [read];
  const count = parts.reduce((sum, part) => sum + (sheets[part]?.hiddenRows?.length ?? 0), 0);
  return count
    ? `Dosyada süzgeçle ya da elle gizlenmiş ${formatInteger(count)} satır var; onlar da okundu. Yalnız görünen satırlar gerekliyse onları yeni bir dosyaya kopyalayıp yükleyin.`
    : null;
}
