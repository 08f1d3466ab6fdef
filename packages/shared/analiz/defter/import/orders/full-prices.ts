// "Liste fiyatı" beside "İndirimli": two prices of the same goods, of which only the lower one was to be paid.
import { ONE, ZERO } from '../../../../money/decimal.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { numberIn, readRate } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { WITHIN } from '../headings/read-names.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { TOLERATED } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { nounOf, withNoun } from '../kinds/vat-remarks.ts';
import { isDiscount } from './discounts.ts';
import { isOrderList } from './order-prices.ts';

const MONEY = '(?:fiyat|tutar|bedel|ucret)i?';
const LOWERED = new RegExp(
  `^(?:(?:satis|urun) )?(?:indirimli|iskontolu|kampanyali)(?: (?:satis |urun )?(?:${MONEY}|satis|toplam))?$`,
);
const FULL = new RegExp(`^(?:liste|etiket|normal|katalog|piyasa|eski|ilk)(?: (?:satis )?${MONEY})?$`);
const PRICE = new RegExp(
  `^(?:(?:satis|urun|yeni|son) )*${MONEY}$|^(?:satis|satilan|toplam|ciro|hizmet bedeli)$`,
);
const SOLD = new RegExp(`${PRICE.source}|^(?:alinan|odenen|odenecek|net)$`);
/** By which rate or amount it is lower; a discount that says so has readers of its own. */
const OFF =
  /^(?:(?:indirim|iskonto)(?:su|i)? ?(?:%|oran\w*|yuzde\w*)|% ?(?:indirim|iskonto)|(?:kampanya|kupon|promosyon)\w*(?: tutari)?)$/;
/** Of one piece each; their own reader multiplies them. */
const COUNTED = /\b(?:ade[td]\w*|miktar\w*)\b/;

interface Prices {
  full: number;
  asked: number;
  /** What came off; -1 without such a column. */
  off: number;
}

function pricesIn({ headings, below }: ReturnType<typeof datedTable>): Prices | null {
  const texts = headings.map(nounOf);
  const among = (name: RegExp) =>
    texts.flatMap((text, column) => (name.test(text) && holdsAmounts(below, column) ? [column] : []));
  const isNoMore = (full: number, asked: number) =>
    below.every((row) => numberIn(row, asked).lte(numberIn(row, full)));
  const off = texts.findIndex((text) => OFF.test(text));
  const isOff = ({ full, asked }: Prices) =>
    // Where nothing came off, the last one is what was asked for.
    (full < asked || below.some((row) => !numberIn(row, off).isZero())) &&
    below.every((row) => {
      const [whole, share] = [numberIn(row, full), readRate(row[off] ?? null).value ?? ZERO];
      return [whole.minus(numberIn(row, off)), whole.times(ONE.minus(share))].some((left) =>
        left.minus(numberIn(row, asked)).abs().lte(TOLERATED),
      );
    });
  const pairs = (fulls: readonly number[], prices: readonly number[]) =>
    fulls.flatMap((full) =>
      prices.flatMap((asked) => (full !== asked && isNoMore(full, asked) ? [{ full, asked, off }] : [])),
    );
  const [fulls, prices, lowered] = [among(FULL), among(PRICE), among(LOWERED)];
  const proven = off < 0 ? [] : pairs([...fulls, ...prices], among(SOLD)).filter(isOff);
  const named = lowered.length ? pairs([...fulls, ...prices], lowered) : pairs(fulls, among(SOLD));
  const [found, another] = proven.length ? proven : named;
  return found && !another ? found : null;
}

/** Leaves out the full price; where nothing came off it, the lower one may be empty. */
export function withFullPricesUnnamed(sheet: SheetData): SheetData {
  const table = datedTable(sheet);
  const { headerRow, headings, texts, below } = table;
  const isElsewhere =
    headings.some(isDiscount) || texts.some((text) => COUNTED.test(text)) || isOrderList(headings);
  const found = headerRow < 0 || isSaidOf(sheet) || isElsewhere ? null : pricesIn(table);
  if (!found) return sheet;
  const { full, asked, off } = found;
  const noun = nounOf(headings[asked]);
  const whole = PRICE.test(nounOf(headings[full])) ? cellText(headings[full]) : 'Fiyat';
  const name = PRICE.test(noun) ? headings[asked] : withNoun(headings[asked], whole);
  const isFilled = below.every((row) => cellText(row[asked]));
  const priced = (row: Row): Row => {
    const own = cellText(row[asked]) ? row[asked] : row[full];
    // A total of the lower prices alone is none.
    const price = isFilled || below.includes(row) ? own : null;
    return Array.from({ length: Math.max(row.length, asked + 1) }, (_, column) => {
      if (column === asked) return price;
      return column === full || column === off ? null : row[column];
    });
  };
  const named = headings.map((heading, column) => {
    if (column === asked) return name;
    return column === full || column === off ? WITHIN : heading;
  });
  return {
    ...sheet,
    rows: sheet.rows.map((row, at) => (at === headerRow ? named : at > headerRow ? priced(row) : row)),
  };
}
