// A pupil's or a member's "Kayıt Tarihi" is the day on which he was registered, not that of his lesson.
import { monthOf } from '../../../../dates/months.ts';
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { BOOK_IMPORT_DETECTION, ENTERED_ON, layoutOf, MONTHLY } from '../headings/layout.ts';
import { PAYER } from '../kinds/words.ts';

const DAY = /\b(?:tarih|gun)(?:i|u)?$/;
/** What is still to come, and when money came. */
const OTHER_DAY =
  /\b(?:son|sonraki|gelecek|vade|valor|kontrol|bitis|yenileme|hatirlat\w*|dogum|baslangic|gecerlilik|odeme|tahsil\w*)\b/;

/** Where a list goes through one month by its only other day, and not by the registrations, that is the entries'. */
export function withRegistrationsUnnamed(sheet: SheetData, { today }: { today: string }): SheetData {
  const { rows } = sheet;
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => row.some((cell) => normalizeImportText(cell) === ENTERED_ON));
  const headings = rows[headerRow] ?? [];
  const texts = Array.from(headings, normalizeImportText);
  const registered = texts.indexOf(ENTERED_ON);
  const [other, another] = texts.flatMap((text, column) =>
    column !== registered && DAY.test(text) && !OTHER_DAY.test(text) ? [column] : [],
  );
  if (registered < 0 || other === undefined || another !== undefined) return sheet;
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const daysIn = (column: number) => below.flatMap((row) => readDate(row[column]) ?? []);
  const days = daysIn(other);
  const [month, more] = new Set(days.map(monthOf));
  const isOfMonth =
    month !== undefined &&
    more === undefined &&
    days.length === below.length &&
    days.every((day) => day <= today);
  return isOfMonth && daysIn(registered).some((day) => monthOf(day) !== month)
    ? { ...sheet, rows: rows.with(headerRow, headings.with(registered, null).with(other, 'Tarih')) }
    : sheet;
}

const REGISTERED = /\b(?:kayit|uyelik|katilim|abonelik)\b.*\btarihi?$/;

/**
 * Whether the day beside a month's fees is that on which each of their payers was registered, mostly in other months. A list of
 * registrations that goes on may have its month in its file's name.
 */
export function areRegistrations(
  rows: readonly Row[],
  headerRow: number,
  column: number,
  month: string,
  isTitled: boolean,
): boolean {
  const texts = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const { documentNo, kind, expenseAmount } = layoutOf(rows[headerRow] ?? [], headerRow).mapping;
  const days = rows.slice(headerRow + 1).flatMap((row) => readDate(row[column] ?? null) ?? []);
  const before = days.filter((day) => monthOf(day) < month);
  return (
    REGISTERED.test(texts[column] ?? '') &&
    texts.some((text) => (isTitled && PAYER.test(text)) || MONTHLY.test(text)) &&
    [documentNo, kind, expenseAmount].every((one) => one === undefined) &&
    days.every((day) => monthOf(day) <= month) &&
    before.length * 2 > days.length
  );
}
