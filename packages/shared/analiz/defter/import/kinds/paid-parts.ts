// Columns that hold no amount of their own, but a part that was paid or what is left of another.

import { ZERO } from '../../../../money/decimal.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { uncountedBy } from '../../uncounted.ts';
import { WITHHELD_SHARES } from '../withheld/withheld-tax.ts';
import {
  bearsCostsName,
  isAdded,
  isIncome,
  type KindColumn,
  numberIn,
  sumIn,
  TOLERATED,
} from './kind-column.ts';
import { OPENING, OWES, PAID_BY, PAYER } from './words.ts';

const KEPT_BACK =
  /\b(?:stopaj|kesinti|tevkifat|komisyon|(?<!\b(?:emlak|temizlik|cop|tasitlar|reklam) )vergi)/;

/** An instalment pays back what was lent: it is the sum of that and of its interest beside it, wherever it stands itself. */
export function isInstalment(rows: readonly Row[], one: KindColumn, headings: readonly string[]): boolean {
  const { column } = one;
  const lent = headings.findIndex((heading) => uncountedBy(heading) === 'borc');
  if (isIncome(one) || lent < 0 || lent === column || !rows.some((row) => numberIn(row[column])))
    return false;
  const isSumOf = (from: number, last: number) =>
    (column < from || column > last) &&
    rows.every((row) => {
      const parts = headings.slice(from, last + 1).map((_heading, at) => ({ column: from + at }));
      return (sumIn(row, parts) ?? ZERO).eq(numberIn(row[column]) ?? ZERO);
    });
  return headings.some(
    (_, from) =>
      from <= lent && headings.some((_heading, last) => last >= lent && last > from && isSumOf(from, last)),
  );
}

/** What a till holds in the evening is what it opens with the next day. */
export function isTillBalance(
  rows: readonly Row[],
  { column }: KindColumn,
  headings: readonly string[],
): boolean {
  const days = rows.filter((row) => !row.some(namesTotal) && numberIn(row[column]));
  const amountIn = (row: Row | undefined, at: number) => numberIn(row?.[at]) ?? ZERO;
  const isCarriedTo = (from: number, to: number) =>
    days.every((row, at) => at === 0 || amountIn(days[at - 1], from).eq(amountIn(row, to)));
  const isMoving = (at: number) =>
    days.every((row) => amountIn(row, at).gt(0)) &&
    new Set(days.map((row) => amountIn(row, at).toString())).size === days.length;
  return (
    days.length > 1 &&
    isMoving(column) &&
    headings.some(
      (heading, other) =>
        other !== column &&
        // One evening alone may be chance.
        (days.length > 2 || OPENING.test(heading)) &&
        isMoving(other) &&
        (isCarriedTo(column, other) || isCarriedTo(other, column)),
    )
  );
}

/** Of a job's price; "Ödenen" may as well have been spent. */
const RECEIVED_OF =
  /^(?:alinan(?: (?:para|odeme|tutar|ucret|bedel|nakit|avans|kapora|pesinat|tahsilat)\w*)?$|(?:tahsil\w*|kapora|pesinat)\b)/;

const STILL_OWED = /^(?:kalan|bakiye|borc)\b/;

/** Of a fee a part was paid, and the rest is owed: it is no other amount, unless its heading names a cost. */
export function isPaidPart(
  rows: readonly Row[],
  one: KindColumn,
  all: readonly KindColumn[],
  headings: readonly string[],
): boolean {
  const { column } = one;
  const isCost = bearsCostsName(one) && !PAID_BY.test(headings[column] ?? '');
  const ofPeople = !isCost && headings.some((text) => PAYER.test(text) || OWES.test(text));
  return (
    receivedOf(rows, column, headings) !== null ||
    (ofPeople &&
      all.some(
        (whole) => whole.column < column && !isAdded(whole) && isPaidOf(rows, column, whole.column, headings),
      ))
  );
}

/** Whether what was paid and what is still owed make an amount. */
function isPaidOf(rows: readonly Row[], paid: number, whole: number, headings: readonly string[]): boolean {
  const dated = rows.filter((row) => !row.some(namesTotal));
  // A patient pays the VAT of the fee, too.
  const taxes = headings.flatMap((heading, column) => (/^kdv\b/.test(heading) ? [[{ column }]] : []));
  return headings.some(
    (heading, owed) =>
      STILL_OWED.test(heading) &&
      dated.some((row) => numberIn(row[paid])?.gt(0)) &&
      [[], ...taxes].some((tax) =>
        dated.every((row) =>
          (sumIn(row, [{ column: paid }, { column: owed }]) ?? ZERO).eq(
            sumIn(row, [{ column: whole }, ...tax]) ?? ZERO,
          ),
        ),
      ),
  );
}

/** The column of the price of which "Alınan" is the part that has come. */
export function receivedOf(rows: readonly Row[], paid: number, headings: readonly string[]): number | null {
  if (!RECEIVED_OF.test(headings[paid] ?? '')) return null;
  const whole = headings.findIndex((_, column) => column < paid && isPaidOf(rows, paid, column, headings));
  return whole < 0 ? null : whole;
}

/** What is left of others' goods goes to them. */
const TO_OWNER = /^(?:uretici|mustahsil|ciftci|mal sahib|ev sahib)\w* /;

/** Of a card's takings the bank passes on what its charges leave. */
const COST_OF_BANK = /\b(?:masraf|gider|ucret)(?:i|lari|leri)?$/;

const ARRIVED = /^(?:(?:banka|hesa[bp])\w* )+(?:gecen|yatan|yatirilan|gelen|aktarilan)\b/;

const isMoreThanTax = (rows: readonly Row[], tax: number, whole: readonly KindColumn[]): boolean =>
  rows.some((row) =>
    numberIn(row[tax])?.gt((sumIn(row, whole) ?? ZERO).times(WITHHELD_SHARES[0] ?? 0).plus(TOLERATED)),
  );

/** It bears the name of what was earned itself. */
const OWN_INCOME = /^(?!net\b|kalan\b).*\b(?:gelir|satis|hasilat)(?:i|leri|lari)$/;

/** "Ele geçen" is what is left of the rent beside it, not earned again. */
export const isLeftOf = (
  rows: readonly Row[],
  { column, kind, category }: KindColumn,
  all: readonly KindColumn[],
  headings: readonly string[],
): boolean => {
  const text = headings[column] ?? '';
  const hasArrived = ARRIVED.test(text);
  if (
    // A bank's charges that happen to be what a commission leaves of the freight are a cost.
    (kind !== null && !SALES_KINDS.includes(kind)) ||
    (category !== null && category !== 'kira' && !hasArrived) ||
    TO_OWNER.test(text) ||
    OWN_INCOME.test(text)
  )
    return false;
  const wholes = wholesOf(
    all.filter(
      (whole) =>
        whole.column !== column &&
        !isAdded(whole) &&
        // A doctor's own rent isn't left of what he earned.
        (category === null || category === whole.category || hasArrived),
    ),
  );
  return headings.some(
    (heading, kept) =>
      (KEPT_BACK.test(heading) || (hasArrived && COST_OF_BANK.test(heading))) &&
      rows.some((row) => numberIn(row[kept])?.gt(0)) &&
      wholes.some(
        (whole) =>
          // No more than its share is withheld of a rent: another shop's may be as much as both leave.
          !(category === 'kira' && !/komisyon/.test(heading) && isMoreThanTax(rows, kept, whole)) &&
          rows.every((row) =>
            (sumIn(row, [{ column }, { column: kept }]) ?? ZERO).eq(sumIn(row, whole) ?? ZERO),
          ),
      ),
  );
};

/** Each column, and all of them together: two shops' rents may have one "Ele geçen". */
export const wholesOf = (all: readonly KindColumn[]): (readonly KindColumn[])[] => [
  ...all.map((one) => [one]),
  ...(all.length > 1 ? [all] : []),
];
