// What the money of a job's row is: its price, what was paid of that, what is left, and what the work cost. The rows prove it.
import type { Row, SheetData } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { datedTable } from '../headings/equations.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { TOLERATED } from '../kinds/kind-column.ts';
import { holdsAmounts, holdsWholeMeasures } from '../kinds/measures.ts';
import { DUES, MEMBER, NAMED_COST, PAYS_FOR_IT } from '../kinds/words.ts';

const PAID =
  /^(?:on odeme|kapora|kaparo|pesinat|avans|(?:musteriden )?alinan|alindi|oden(?:en|di|digi)|tahsil(?:at|at tutari)?|tahsil (?:edilen|edildi)|yatan|gelen)(?: (?:tutar|ucret|para|miktar|avans|kapora)i?)?$/;
const OWED = /^(?:kalan|kaldi|bakiye|borc|kalan (?:borc|tutar|bakiye|odeme|ucret|para))(?:u|i)?$/;
/** Who gave it, only what is left of the price tells. */
const GIVEN = /^(?:ver(?:di|digi|ilen)|al(?:dim|digim)|odedi)$/;
/** A till's takings less what was paid out of them. */
const TAKINGS = /\b(?:ciro|hasilat|satis|gelir|kasa)/;
const COUNT = /\b(?:ade[td]\w*|sayi\w*|miktar\w*|saat\w*|seans)\b(?! (?:ucret|bedel)i$)/;
const PIECES = new RegExp(`${COUNT.source}|\\bparca\\b`);
const UNIT = /\b(?:birim\w*|tanesi|fiyati)\b/;
const NUMBERED = /\b(?:no|numara\w*|sira|km|gsm|cep)\b/;
/** Taxes have readers of their own, and so has what was paid for a client or for a flat. */
const OTHERWISE = /\b(?:kdv|stopaj|tevkifat|matrah)\b|^(?:muvekkil|kiraci)\b/;
/** And what each worker or seller got, but not what a day's work cost. */
const OF_OTHERS = /\b(?:maas|vergi)\b|^(?:personel|calisan|isci|tedarikci|satici|firma|cari)\b/;

export interface JobMoney {
  price: number;
  /** What was paid of the price, and what is left of it; -1 without such a column. */
  paid: number;
  owed: number;
  /** How many there were, and what each of them cost. */
  counted: readonly number[];
  costs: readonly number[];
}

type Columns = Pick<ReturnType<typeof datedTable>, 'texts' | 'below' | 'day'>;

/** Whether so many pieces at that price come to an amount in each row. */
export const isProduct = (below: readonly Row[], count: number, unit: number, whole: number): boolean =>
  below.every((row) =>
    numberIn(row, count).times(numberIn(row, unit)).minus(numberIn(row, whole)).abs().lte(TOLERATED),
  );

/** Pieces and the price of one, which make another amount in each row. */
function countedIn(
  { below }: Pick<Columns, 'below'>,
  money: readonly number[],
  textOf: (column: number) => string,
): number[] {
  const isWhole = (count: number, unit: number, whole: number) => isProduct(below, count, unit, whole);
  const isProven = (count: number, unit: number) =>
    UNIT.test(textOf(unit)) || below.some((row) => !numberIn(row, count).eq(1));
  for (const count of money.filter((column) => PIECES.test(textOf(column))))
    for (const unit of money.filter((column) => column !== count && isProven(count, column)))
      if (money.some((whole) => whole !== count && whole !== unit && isWhole(count, unit, whole)))
        return [count, unit];
  return [];
}

const FEW = 100;
const MANY_TIMES = 10;

/** So many parcels or carpets there were, whatever they are called: each row has a small whole number beside much more money. */
export const arePieces = (
  { texts, below }: Pick<Columns, 'texts' | 'below'>,
  money: readonly number[],
  column: number,
): boolean =>
  holdsWholeMeasures(below, column, texts[column] ?? '') ||
  below.every((row) => {
    const number = numberIn(row, column);
    const isSmall = number.gt(0) && number.lt(FEW) && number.isInteger();
    return isSmall && money.some((other) => numberIn(row, other).gte(number.times(MANY_TIMES)));
  });

/** Null where some money is none of these, or the rows contradict it. */
export function jobMoneyIn(
  { texts, below, day }: Columns,
  isCost: (column: number) => boolean,
  /** The price, where it is known. */
  { whole = -1, mayBePieces }: { whole?: number; mayBePieces(column: number): boolean } = {
    mayBePieces: () => false,
  },
): JobMoney | null {
  if (texts.some((text) => [OTHERWISE, DUES, MEMBER].some((one) => one.test(text)))) return null;
  const textOf = (column: number) => texts[column] ?? '';
  const all = [...texts.keys()].filter(
    (column) =>
      column !== day && textOf(column) && !NUMBERED.test(textOf(column)) && holdsAmounts(below, column),
  );
  const counted = countedIn({ below }, all, textOf);
  const pieces = all.filter((column) => mayBePieces(column) && arePieces({ texts, below }, all, column));
  const money = all.filter(
    (column) => ![...counted, ...pieces].includes(column) && !COUNT.test(textOf(column)),
  );
  const costs = money.filter(isCost);
  if (texts.some((text, column) => OF_OTHERS.test(text) && !costs.includes(column))) return null;
  const parts = money.filter((column) => column !== whole);
  const [owed = -1, anotherOwed] = parts.filter((column) => OWED.test(textOf(column)));
  const [paid = -1, anotherPaid] = parts.filter(
    (column) => PAID.test(textOf(column)) || (owed >= 0 && GIVEN.test(textOf(column))),
  );
  const [price = -1, another] = money.filter((column) => ![...costs, paid, owed].includes(column));
  const isOther = [another, anotherPaid, anotherOwed].some((column) => column !== undefined);
  // An older job may be paid in a row without a price.
  const isPaidOf = (row: Row) =>
    numberIn(row, price).isZero() ||
    (owed < 0
      ? numberIn(row, paid).lte(numberIn(row, price))
      : numberIn(row, paid).plus(numberIn(row, owed)).eq(numberIn(row, price)));
  const isSo = (paid < 0 && owed < 0) || below.every(isPaidOf);
  return price < 0 || isOther || !isSo
    ? null
    : { price, paid, owed, counted: [...counted, ...pieces], costs };
}

/** What a job is worth, in words that say nothing of staff. */
const PRICE = /^(?:(?:toplam|genel|satis|is|isin) )*(?:tutar|fiyat|bedel)i?$|^(?:toplam|para)$/;
const FEE = /^(?:toplam )?ucreti?$/;
const CUSTOMER = /^(?:ad soyad|isim|kime)\b/;

/** Names a job's price, pieces and payment as any list would: "Para", "Tanesi", "Avans". */
export function withJobMoneyNamed(sheet: SheetData): SheetData {
  const table = datedTable(sheet);
  const { headerRow, headings, texts, below } = table;
  const job =
    headerRow < 0 || isSaidOf(sheet)
      ? null
      : jobMoneyIn(table, (column) => NAMED_COST.test(texts[column] ?? ''));
  if (!job || job.costs.length) return sheet;
  const { price, paid, owed, counted } = job;
  const name = texts[price] ?? '';
  // What was collected was asked for, whatever that is called.
  const isCollected =
    /^tahsil/.test(texts[paid] ?? '') &&
    below.some((row) => !numberIn(row, paid).isZero() && numberIn(row, paid).eq(numberIn(row, price)));
  const isOfCustomers = texts.some((text) => PAYS_FOR_IT.test(text) || CUSTOMER.test(text));
  const isParted = paid >= 0 && owed >= 0 && !TAKINGS.test(name);
  const isWork = isCollected || (FEE.test(name) && (isParted || counted.length > 0 || isOfCustomers));
  const isTold = paid >= 0 || owed >= 0 || counted.length > 0 || name === 'para';
  if (!isTold || (!isWork && !PRICE.test(name) && !(isParted && isOfCustomers))) return sheet;
  const names = new Map([
    [price, FEE.test(name) ? 'Ücret' : 'Tutar'],
    [paid, 'Ödenen'],
    [owed, 'Kalan'],
    [counted[0] ?? -1, 'Adet'],
    [counted[1] ?? -1, 'Birim Fiyat'],
  ]);
  const named = headings.map((heading, column) => names.get(column) ?? heading);
  return { ...sheet, rows: sheet.rows.with(headerRow, named) };
}
