// Whether the numbers of a column are money, or measures, counts and codes: their figures tell.

import { ONE, ZERO } from '../../../../money/decimal.ts';
import { readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { CATEGORY_SYNONYMS, COST_NAMED, kindNamed, synonymLookup } from '../headings/cells.ts';
import { numberIn, TOLERATED } from './kind-column.ts';
import { NAMED_COST, PAID_BY, TURNOVER } from './words.ts';

/** Whether a column holds amounts and nothing else. */
export function holdsAmounts(rows: readonly Row[], column: number): boolean {
  const cells = rows.map((row) => row[column] ?? null).filter((cell) => cellText(cell).replace(/^-$/, ''));
  // "01" is a code, and eleven digits are somebody's number.
  return (
    cells.length > 0 &&
    cells.every((cell) => readNumber(cell).value && !/^0\d+$|^\d{10,}$/.test(cellText(cell)))
  );
}

const LONGEST_BILL = 1_000_000;

/** "Belge" or "Sipariş" may hold the documents' running numbers. */
function countsUp(rows: readonly Row[], column: number, heading: string): boolean {
  if (/^(?:belge|siparis|evrak|islem)$/.test(heading)) return true;
  if (kindNamed(heading) || synonymLookup(CATEGORY_SYNONYMS, heading)) return false;
  const numbers = rows.flatMap((row) => (row.some(namesTotal) ? [] : (numberIn(row[column]) ?? [])));
  // The newest may stand first.
  return (
    numbers.length > 1 &&
    [ONE, ONE.neg()].some((step) =>
      numbers.every((number, at) => at === 0 || number.minus(numbers[at - 1] ?? ZERO).eq(step)),
    )
  );
}

/** "Ağırlık", "Araç Sınıfı" and "Terminal" over whole numbers. */
const MEASURED_WHOLE =
  /(?:^| )(?:agirlik|agirligi|ebat|ebati|sure|suresi|sure (?:dk|dakika|saat|gun)|sinif|sinifi|terminal|irsaliye|hacim|m3)$/;

/** They may as well be what was sold there or of that. */
const MAYBE_MEASURED =
  /^(?:seans|ders|sayfa|dis|raf|porsiyon|sayac|koli|palet|cuval|puan|sube|gise|kapi|bolge|istasyon|cihaz|masa|hat|guzergah)$/;

const FEW = 100;

const COUNTER = /^sayac$/;

/** A minibus drives the same one each day. */
const LINE = /^(?:hat|guzergah)$/;

/** Which of them a guest had. */
const ROOM = /^(?:oda|dolap|kabin|bungalov|yatak|sezlong)$/;

const MOST_LINES = 1000;

/** How many there were, unless it is what they came to. */
const BILLS = /^adisyon(?:lar)?$/;

const LEAST_BILL = 10;

const GIVEN_AWAY = /^ikram(?:lar)?(?: (?:edilen|tutari?|bedeli?|toplami?))?$/;

const OF_CAFE = /^(?:adisyon|masa|kuver|garson|paket|kahvalti|mutfak|icecek)/;

/**
 * What a café gave away was bought already, and nobody paid for it. Beside the costs of an office it may be the tea that its
 * visitors got.
 */
export const isGivenAway = (text: string, headings: readonly string[]): boolean =>
  GIVEN_AWAY.test(text) &&
  headings.some(
    (one) => TURNOVER.test(one) || PAID_BY.test(one) || SALES_KINDS.some((kind) => kind === kindNamed(one)),
  ) &&
  (headings.some((one) => OF_CAFE.test(one)) ||
    !headings.some(
      (one) =>
        one !== text &&
        (COST_NAMED.test(one) || synonymLookup(CATEGORY_SYNONYMS, one) || isOrdinaryCost(one)),
    ));

/** Numbers of a column by which nobody paid: measures and codes, which their figures tell from money. */
export function holdsWholeMeasures(rows: readonly Row[], column: number, heading: string): boolean {
  const isMeasured = MEASURED_WHOLE.test(heading);
  if (!isMeasured && ![MAYBE_MEASURED, BILLS, ROOM].some((name) => name.test(heading))) return false;
  const numbers = rows.flatMap((row) => (row.some(namesTotal) ? [] : (numberIn(row[column]) ?? [])));
  if (ROOM.test(heading)) return numbers.every((number) => number.isInteger() && number.lt(MOST_LINES));
  if (BILLS.test(heading)) {
    const isSmall = (row: Row) =>
      row.some(
        (cell) => !readDate(cell) && numberIn(cell)?.gte((numberIn(row[column]) ?? ZERO).times(LEAST_BILL)),
      );
    return (
      numbers.every((number) => number.isInteger()) &&
      rows.every((row) => row.some(namesTotal) || isSmall(row))
    );
  }
  // It only goes on, and so may the takings of a few days.
  const isRunning =
    COUNTER.test(heading) &&
    numbers.length > 2 &&
    numbers.every((number, at) => number.gte(numbers[at - 1] ?? ZERO));
  const isLine =
    LINE.test(heading) &&
    numbers.length > 1 &&
    numbers.every((number) => number.eq(numbers[0] ?? ZERO) && number.lt(MOST_LINES));
  return (
    numbers.every((number) => number.isInteger()) &&
    (isMeasured || isLine || isRunning || numbers.every((number) => number.lt(FEW)))
  );
}

const MOST_COUNTED = 10;

const LEAST_PRICE = 500;

/** "Seans" beside fees is how many there were. */
function isCount(rows: readonly Row[], column: number, heading: string): boolean {
  if (kindNamed(heading) || synonymLookup(CATEGORY_SYNONYMS, heading)) return false;
  const dated = rows.filter((row) => !row.some(namesTotal) && numberIn(row[column])?.isZero() === false);
  return (
    dated.length > 0 &&
    dated.every((row) => {
      const number = numberIn(row[column]) ?? ZERO;
      return (
        number.isInteger() &&
        number.lt(MOST_COUNTED) &&
        row.some((cell) => numberIn(cell)?.gt(LEAST_PRICE) && !readDate(cell))
      );
    })
  );
}

/** "Özel Tur" and "Sefer" over large amounts are what they brought, neither a type nor how many there were. */
export const DRIVEN = /\b(?:tur|sefer)(?:u|i|lar|ler|lari|leri)?\b/;

export const arePrices = (rows: readonly Row[], column: number): boolean =>
  rows.every((row) => {
    const amount = numberIn(row[column]);
    return !amount || amount.isZero() || amount.gte(LEAST_PRICE);
  });

/** "Telefon" is a number to call or the bill for it. */
const holdsPhoneNumbers = (rows: readonly Row[], column: number, heading: string): boolean =>
  /\b(?:tel|telefon|gsm|cep)\b/.test(heading) &&
  rows.some((row) => numberIn(row[column])?.gt(LONGEST_BILL) && !row.some(namesTotal));

/** By a receipt's number nothing is multiplied: 100 of the second receipt make no 200. */
const NUMBERED = /\b(?:no|numara\w*|sira|seri|makbuz|fis|belge|evrak|fatura|kod\w*)\b/;

const NAMED_INCOME = /\bgelir(?:i|ler|leri)?$/;

/** Whether it is a quantity or a price: with another column it makes a third. */
function isFactor(rows: readonly Row[], column: number, headings: readonly string[]): boolean {
  // 100 of advertising times 10 of VAT are a sale of 1.000 by chance.
  const isMoney = (at: number) =>
    [NAMED_COST, NAMED_INCOME, /\bkdv\b(?!.*\boran)/].some((money) => money.test(headings[at] ?? ''));
  if (isMoney(column)) return false;
  const filled = rows.filter((row) => !row.some(namesTotal) && numberIn(row[column])?.gt(0));
  const others = [...headings.keys()].filter((other) => other !== column);
  const isProduct = (by: number, whole: number) =>
    filled.every((row) => {
      const [one, factor, product] = [column, by, whole].map((at) => numberIn(row[at]));
      return (
        one && factor?.gt(ONE) && product?.gt(one) && one.times(factor).minus(product).abs().lte(TOLERATED)
      );
    });
  return (
    filled.length > 0 &&
    others.some(
      (by) =>
        !isMoney(by) &&
        !NUMBERED.test(headings[by] ?? '') &&
        others.some((whole) => whole !== by && isProduct(by, whole)),
    )
  );
}

/** Whether the numbers of a column are amounts of money. */
export function holdsMoney(rows: readonly Row[], column: number, headings: readonly string[]): boolean {
  const text = headings[column] ?? '';
  return (
    holdsAmounts(rows, column) &&
    !holdsPhoneNumbers(rows, column, text) &&
    !countsUp(rows, column, text) &&
    !holdsWholeMeasures(rows, column, text) &&
    !isCount(rows, column, text) &&
    !isFactor(rows, column, headings)
  );
}
