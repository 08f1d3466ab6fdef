// Twelve columns fit on a page where their months are written short: "Eyl;Eki;Kas", "09/2026;10/2026", "9. ay".
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES, MONTH_NAMES } from '../../../../text/dates.ts';
import { BOOK_IMPORT_DETECTION, layoutOf } from '../headings/layout.ts';

const SHORT = /^([a-z]{3})(?: ?(?:20)?(\d\d))?$/;
const NUMBERED = /^(0?[1-9]|1[0-2])(?: ay| (20\d\d))$/;

/** Which month a heading is short for, and its year. */
function monthOf(cell: Cell): { month: number; year: string } | null {
  const text = normalizeImportText(cell);
  const [, short, shortYear] = SHORT.exec(text) ?? [];
  const [, number, year = ''] = NUMBERED.exec(text.replace(/[./-]/g, ' ')) ?? [];
  const month = short
    ? FOLDED_MONTH_NAMES.findIndex((name) => name.startsWith(short))
    : number
      ? Number(number) - 1
      : -1;
  return month < 0 ? null : { month, year: shortYear ? `20${shortYear}` : year };
}

/** Spells the months of a list that has a column for each, one after the other, and no days. */
export function withMonthsSpelt(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).findIndex((row, at) => {
    const months = row.flatMap((cell) => monthOf(cell)?.month ?? []);
    const isInTurn = months.every((month, index) => !index || month === ((months[index - 1] ?? 0) + 1) % 12);
    return months.length > 1 && isInTurn && layoutOf(row, at).mapping.date === undefined;
  });
  if (headerRow < 0) return sheet;
  const headings = (rows[headerRow] ?? []).map((cell) => {
    const told = monthOf(cell);
    return told ? `${MONTH_NAMES[told.month]} ${told.year}`.trim() : cellText(cell);
  });
  return { ...sheet, rows: rows.with(headerRow, headings) };
}
