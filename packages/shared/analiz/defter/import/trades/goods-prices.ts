// What goods had cost, and what they were sold for, whatever their owner calls it.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedHeadingsOf } from '../headings/layout.ts';
import { holdsAmounts } from '../kinds/measures.ts';

const SOLD_FOR = /^(?:satis|satilan|sattigim)( fiyati?)?$/;
const BOUGHT_FOR =
  /^(?:(?:bana|bize|mal|urun) )?(?:gelis|alis|aldigim)i?( fiyati?)?$|^toptan (?:alis )?fiyati?$/;
const BOUGHT_OR_TAKEN = new RegExp(`${BOUGHT_FOR.source}|^alinan( fiyati)?$`);
const PRICE = /^(?:tutar|fiyat|bedel)i?$/;
const MOST_TIMES = 3;

/** Beside what goods had cost, "Tutar" is what they were sold for where it is somewhat more: pieces would make it many times that. */
const isSaleOf = (rows: readonly Row[], bought: number, price: number): boolean => {
  const below = rows.filter((row) => row.some(cellText) && !row.some(namesTotal));
  const isMore = (row: Row) => numberIn(row, price).gt(numberIn(row, bought));
  return (
    below.filter(isMore).length * 2 > below.length &&
    below.every((row) => numberIn(row, price).lte(numberIn(row, bought).times(MOST_TIMES))) &&
    !below.every((row) => numberIn(row, price).mod(numberIn(row, bought)).isZero())
  );
};

/** Names what goods had cost and what they were sold for as any shop does: "Alış" and "Satış", or the prices of one. */
export function withTradeSpelt(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const columnOf = (name: RegExp) => texts.findIndex((text) => name.test(text));
  const named = columnOf(SOLD_FOR);
  // "Alınan" alone may be money.
  const bought = columnOf(/^(?:satilan|sattigim)/.test(texts[named] ?? '') ? BOUGHT_OR_TAKEN : BOUGHT_FOR);
  const below = rows.slice(headerRow + 1);
  const amounts = texts.flatMap((_, column) => (holdsAmounts(below, column) ? [column] : []));
  const neutral = amounts.length === 2 && / fiyati?$/.test(texts[bought] ?? '') ? columnOf(PRICE) : -1;
  const sold = named < 0 && neutral >= 0 && isSaleOf(below, bought, neutral) ? neutral : named;
  if (bought < 0 || sold < 0 || texts.some((text) => /^perakende\b/.test(text))) return sheet;
  const noun = (column: number) => (/ fiyati?$/.test(texts[column] ?? '') ? ' Fiyatı' : '');
  const spelt = headings.with(bought, `Alış${noun(bought)}`).with(sold, `Satış${noun(sold)}`);
  return { ...sheet, rows: rows.with(headerRow, spelt) };
}
