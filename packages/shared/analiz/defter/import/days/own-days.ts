// Whoever buys and sells single things has both in one row, each with a day of its own.
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { BOOK_IMPORT_DETECTION, matchColumn } from '../headings/layout.ts';
import { RESULT } from '../kinds/words.ts';

const BOUGHT_ON = /^(?:(?:alis|alim)(?: fatura(?:si)?)?|satin alma) tarihi$/;
const SOLD_ON = /^satis(?: fatura(?:si)?)? tarihi$/;
const BOUGHT_FOR = /^(?:alis|alim)\b(?!.* tarihi$)/;
const SOLD_FOR = /^(?:satis|satildigi|satilan)\b/;

/** Parts such rows: what was bought and spent stands on the day of the purchase, what was sold below it on its own. */
export function withSalesOnTheirDay(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const textsOf = (row: Row) => {
    const texts = Array.from(row, normalizeImportText);
    // Beside what a thing cost and the day of its sale, the other day is that of its purchase.
    return texts.some((text) => BOUGHT_FOR.test(text))
      ? texts.map((text) => text.replace(/^tarih$/, 'alis tarihi'))
      : texts;
  };
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row) => [BOUGHT_ON, SOLD_ON].every((day) => textsOf(row).some((text) => day.test(text))));
  if (headerRow < 0) return sheet;
  const texts = textsOf(rows[headerRow] ?? []);
  const [boughtOn, soldOn] = [BOUGHT_ON, SOLD_ON].map((day) => texts.findIndex((text) => day.test(text)));
  const below = rows.slice(headerRow + 1).filter((row) => row.some(cellText) && !row.some(namesTotal));
  const holdsMoney = (column: number) =>
    column !== boughtOn && column !== soldOn && below.some((row) => readNumber(row[column]).value);
  const sold = [...texts.keys()].filter((at) => SOLD_FOR.test(texts[at] ?? '') && holdsMoney(at));
  const bought = texts.some((text, at) => BOUGHT_FOR.test(text) && holdsMoney(at));
  // Nothing tells whose VAT it is.
  const hasTax = texts.some((text) => ['vat', 'vatRate'].includes(matchColumn(text, false) ?? ''));
  if (boughtOn === undefined || soldOn === undefined || !sold.length || (bought && hasTax)) return sheet;
  const isOfBoth = (at: number) => !holdsMoney(at) || /\b(?:no|yil\w*|model|km)\b/.test(texts[at] ?? '');
  const part = (row: Row, day: number, isOwn: (at: number) => boolean): Row =>
    texts.map((text, at) =>
      at === boughtOn
        ? row[day]
        : at === soldOn || RESULT.test(text) || !(isOfBoth(at) || isOwn(at))
          ? null
          : row[at],
    );
  const headings = (rows[headerRow] ?? []).map((heading, at) =>
    at === boughtOn ? 'Tarih' : at === soldOn || RESULT.test(texts[at] ?? '') ? null : heading,
  );
  const ofSales = below
    .filter((row) => [soldOn, ...sold].some((at) => cellText(row[at])))
    .map((row) => part(row, soldOn, (at) => sold.includes(at) || !bought));
  const ofPurchases = rows
    .slice(headerRow + 1)
    .map((row) => (bought && below.includes(row) ? part(row, boughtOn, (at) => !sold.includes(at)) : []));
  return { ...sheet, rows: [...rows.slice(0, headerRow), headings, ...ofPurchases, ...ofSales] };
}
