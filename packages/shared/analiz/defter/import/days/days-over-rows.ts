// "Giriş" over days is a day and no money: what stands below a heading tells it, whatever that is called.
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { BOOK_IMPORT_DETECTION, isOfStaff, layoutOf, MONTHLY } from '../headings/layout.ts';

/** They say that they are days. */
const NAMED = /\b(?:tarih|gun|date)/;
/** Of a lease, a price list or a card of somebody: not the day of a sale or a job. */
const OTHER_DAY =
  /\b(?:son|sonraki|gelecek|vade|valor|kontrol|bitis|kapanis|yenileme|hatirlat\w*|dogum|baslangic|basla\w*|gecerlilik|guncelle\w*|yururluk|garanti|odeme|odendi\w*|tahsil\w*|sozlesme|kayit|uyelik|katilim|abonelik|ise|isten|sigorta|sgk)\b/;

/** Of a guest, a car or a thing to be mended. */
const OF_STAY = /^(?:giris|cikis)\b/;

const isDay = (cell: Cell = null): boolean => typeof cell !== 'number' && readDate(cell) !== null;

/** A list's headings name their days; where none says that it is its entries' day, that is the last one which each row has. */
export function withDaysNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex(
      (row, at) =>
        row.filter(cellText).length > 1 &&
        !row.some((cell) => isDay(cell) || readNumber(cell).value) &&
        row.some((cell, column) => cellText(cell) && isDay(rows[at + 1]?.[column])),
    );
  const headings: Row = Array.from(rows[headerRow] ?? []);
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const days = headings.flatMap((heading, column) => {
    const cells = below.flatMap((row) => (cellText(row[column]) ? [row[column]] : []));
    return cellText(heading) && cells.filter(isDay).length * 2 > cells.length ? [column] : [];
  });
  const textOf = (column: number) => normalizeImportText(headings[column]);
  const named = headings.map((heading, column) =>
    days.includes(column) && !NAMED.test(textOf(column)) ? `${cellText(heading)} Tarihi` : heading,
  );
  const texts = named.map(normalizeImportText);
  const known = layoutOf(headings, headerRow).mapping.date;
  const own = days.filter((column) => !OTHER_DAY.test(textOf(column)));
  const isOther = isOfStaff(texts) || texts.some((text) => MONTHLY.test(text));
  const last = own.findLast((column) => below.every((row) => isDay(row[column]))) ?? own[0];
  const day = known === undefined || OF_STAY.test(textOf(known)) ? (isOther ? undefined : last) : undefined;
  const told = day === undefined ? named : named.with(day, 'Tarih');
  return told.every((heading, column) => heading === headings[column])
    ? sheet
    : { ...sheet, rows: rows.with(headerRow, told) };
}
