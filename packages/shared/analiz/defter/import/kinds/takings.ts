// What a day brought, told by the ways in which it was paid or by those who part it.

import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row, widthOf } from '../../../../sheets/sheet.ts';
import { VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import {
  isAdded,
  isAllSoldOrSpent,
  isIncome,
  isKnown,
  isPlain,
  type KindColumn,
  numberIn,
  sumIn,
} from './kind-column.ts';
import { holdsAmounts } from './measures.ts';
import { PAID_BY, PLAIN_COST, RESULT, TAKEN_BY } from './words.ts';

const ONE_TOTAL =
  /^(?:\w+ ){0,2}toplam(?:i|lar)?(?: (?:tutar|ucret|bedel|fiyat)i?)?$|^(?:gunluk |haftalik |aylik )?kazanc$/;

/** Who pays for something pays its VAT with it. */
const WITH_VAT = 1 + Math.max(...VAT_RATES) / 100;

/** An agent's customers pay far more than what he earns of it, and members several months at once. */
const WITHIN_PAID = /\b(?:komisyon|prim|aidat)/;

/** On most days more came than the income beside it: this isn't how that was paid, nor how the costs were. */
function isBeside(
  rows: readonly Row[],
  taken: readonly KindColumn[],
  incomes: readonly KindColumn[],
  costs: readonly KindColumn[],
): boolean {
  const days = rows.filter((row) => !row.some(namesTotal) && sumIn(row, taken)?.gt(0));
  // A till's balance goes on from one day to the next.
  const isCarriedOn = (by: 0 | 1) =>
    days.length > 2 &&
    days.every((row, at) => {
      const [before, moving] = [days[at - 1], by ? row : days[at - 1]];
      if (!before || !moving) return true;
      const rest = (sumIn(before, taken) ?? ZERO).plus(sumIn(moving, incomes) ?? ZERO);
      return rest.minus(sumIn(moving, costs) ?? ZERO).eq(sumIn(row, taken) ?? ZERO);
    });
  if (isCarriedOn(0) || isCarriedOn(1)) return false;
  const more = days.filter((row) => {
    const came = sumIn(row, taken) ?? ZERO;
    return came.gt((sumIn(row, incomes) ?? ZERO).times(WITH_VAT)) && !came.eq(sumIn(row, costs) ?? ZERO);
  });
  return more.length * 2 > days.length;
}

/**
 * Before the costs of a day stands what it brought, though its columns say no more than how that was paid. Where they
 * are equal they say how the costs were.
 */
export function withTakings(
  rows: readonly Row[],
  named: readonly KindColumn[],
  headings: readonly string[],
  titles: Row,
): readonly KindColumn[] {
  const own = named.filter((one) => !isAdded(one));
  const [incomes, costs] = [own.filter(isIncome), own.filter((one) => !isIncome(one))];
  const isWithin = (one: KindColumn) =>
    isPlain(one) || isAllSoldOrSpent(one) || WITHIN_PAID.test(normalizeImportText(one.heading));
  if (!own.some(isKnown) || incomes.some(isWithin)) return named;
  const end = costs[0]?.column ?? headings.length;
  const among = (pattern: RegExp): KindColumn[] =>
    headings.flatMap((text, column) =>
      pattern.test(text) && holdsAmounts(rows, column)
        ? [{ column, heading: cellText(titles[column]), kind: 'gelir' as const, category: null }]
        : [],
    );
  const before = (pattern: RegExp) => among(pattern).filter(({ column }) => column < end);
  const ways = among(TAKEN_BY);
  const isSum = (one: KindColumn) =>
    ways.length > 1 && rows.every((row) => (sumIn(row, ways) ?? ZERO).eq(numberIn(row[one.column]) ?? ZERO));
  // Behind the costs it has to be what the ways of payment come to.
  const total = incomes.length
    ? among(ONE_TOTAL).find(isSum)
    : (before(ONE_TOTAL).at(-1) ?? among(ONE_TOTAL).find(isSum));
  const taken = total ? [total] : before(TAKEN_BY);
  // What a marketplace still owes is left of them, not spent.
  const paid = costs.filter(({ column }) => !RESULT.test(headings[column] ?? ''));
  const areCosts = rows.every((row) => (sumIn(row, taken) ?? ZERO).eq(sumIn(row, paid) ?? ZERO));
  if (!taken.length || areCosts || (incomes.length && !isBeside(rows, taken, incomes, paid))) return named;
  const found = total ? taken : taken.map((one) => ({ ...one, isGuessed: true as const }));
  return [...found, ...named].sort((a, b) => a.column - b.column);
}

/** What a day brought may stand before the ways in which it was paid, whatever these are called. */
export function withoutSplit(
  rows: readonly Row[],
  all: readonly KindColumn[],
  headings: readonly string[],
): readonly KindColumn[] {
  const dated = rows.filter((row) => !row.some(namesTotal));
  const width = widthOf(dated);
  const split = all.flatMap((whole) => {
    if (!isIncome(whole) || isAdded(whole) || !dated.some((row) => numberIn(row[whole.column])?.gt(0)))
      return [];
    const lasts = Array.from({ length: width }, (_, column) => column).filter(
      (last) => last > whole.column + 1,
    );
    const last = lasts.find((end) =>
      dated.every((row) => {
        const parts = row
          .slice(whole.column + 1, end + 1)
          .map((_, at) => ({ column: whole.column + 1 + at }));
        return (sumIn(row, parts) ?? ZERO).eq(numberIn(row[whole.column]) ?? ZERO);
      }),
    );
    const parts = all.filter(({ column }) => column > whole.column && column <= (last ?? 0));
    const isPaid = headings.slice(whole.column + 1, (last ?? 0) + 1).some((text) => PAID_BY.test(text));
    const areCosts = parts.some((one) => isKnown(one) || isOrdinaryCost(normalizeImportText(one.heading)));
    return !isPaid || areCosts ? [] : parts;
  });
  return split.length ? all.filter((one) => !split.includes(one)) : all;
}

/** Partners part what is left of income and costs; columns that bear nothing but their names don't spend it. */
export function withoutPartners(rows: readonly Row[], all: readonly KindColumn[]): readonly KindColumn[] {
  const unknown = all.filter((one) => !isKnown(one));
  const named = unknown.filter(({ heading }) => / pay(?:i|lari)?$/.test(normalizeImportText(heading)));
  // Beside "Ali payı" and "Veli payı" a trainee is no partner.
  const partners = named.length > 1 ? named : unknown;
  const isNone = (text: string) => RESULT.test(text) || PLAIN_COST.test(text) || isOrdinaryCost(text);
  // Freight and what a marketplace still owes come to the same, too.
  if (partners.some(({ heading }) => isNone(normalizeImportText(heading)))) return all;
  const known = all.filter((one) => !partners.includes(one) && !isAdded(one));
  // Of a rent alone only its user knows that he is paid it.
  const isOfOne = named.length > 1 && known.length === 1;
  const leftIn = (row: Row) =>
    isOfOne
      ? (sumIn(row, known) ?? ZERO)
      : (sumIn(row, known.filter(isIncome)) ?? ZERO).minus(
          sumIn(
            row,
            known.filter((one) => !isIncome(one)),
          ) ?? ZERO,
        );
  const isParted =
    partners.length > 1 &&
    (isOfOne || known.some(isIncome)) &&
    rows.some((row) => sumIn(row, partners)) &&
    rows.every((row) => leftIn(row).eq(sumIn(row, partners) ?? ZERO));
  return isParted ? all.filter((one) => !partners.includes(one)) : all;
}
