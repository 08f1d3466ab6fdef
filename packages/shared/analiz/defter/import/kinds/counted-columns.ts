// Which of the columns count: none that follows from others. And whether those that stand among them are surely costs.
import { isOrdinaryCost } from '../../ordinary-words.ts';
import type { HeadedRows } from './headed-rows.ts';
import { isFlat } from './homes.ts';
import { isAdded, isIncome, isPlain, type KindColumn } from './kind-column.ts';
import {
  isDifference,
  isRest,
  isRunningSum,
  isSumOf,
  isTotal,
  isWithVat,
  returnedColumns,
} from './made-of-others.ts';
import type { Sided } from './sides.ts';
import { TURNOVER } from './words.ts';

const SAYS_SOLD = /\w (?:satis|ciro|hasilat)(?:i|su|lari)?$/;
const NOTHING_SOLD = /^(?:gunluk )?kazanc$|^(?:toplanan )?aidat(?:lar|i|lari)?(?: gelir(?:i|leri))?$/;
const USED_UP = /^(?:un|maya|hammadde|deterjan|poset|ambalaj)\b/;
/** Who sells oil may wash cars as well; a taxi and a building don't. */
const SERVED = /^(?:temizlik|yikama|tamir|bakim|asansor)\b/;

/**
 * Whether what merely stands among the columns was spent. Beside all that was earned "Yemek" is what was eaten, not sold: unless
 * other columns may be parts of the turnover, as "İçecek" is that makes it with "Yemek", or the costs have a column of their own.
 */
function areCosts(
  { headings }: HeadedRows,
  candidates: readonly KindColumn[],
  counted: readonly KindColumn[],
  leftOut: readonly KindColumn[],
): boolean {
  const textOf = ({ column }: KindColumn) => headings[column] ?? '';
  const earned = candidates.filter((one) => isIncome(one) && !isAdded(one));
  const isUsedBeside = (income: RegExp, used: readonly RegExp[]) =>
    counted.every((one) => !one.isAssumed || used.some((name) => name.test(textOf(one)))) &&
    // Who sells flour may sell yeast as well.
    earned.every((one) => income.test(textOf(one)) && !USED_UP.test(textOf(one)));
  // What is left stands behind all costs.
  const isBeforeCost = ({ column }: KindColumn) =>
    counted.some((one) => one.column > column && !one.isReturned && !isIncome(one) && !isPlain(one));
  const isOrdinary = (one: KindColumn) => isOrdinaryCost(textOf(one));
  return (
    (earned.some((one) => isPlain(one) || TURNOVER.test(textOf(one))) ||
      // "Ekmek satışı" says what was sold, "Un" doesn't; nor does a building sell its lift. "Kahve" beside "Çay satışı" may be.
      isUsedBeside(SAYS_SOLD, [USED_UP]) ||
      isUsedBeside(NOTHING_SOLD, [USED_UP, SERVED])) &&
    counted.every((one) => (!one.isAssumed || isOrdinary(one)) && (isIncome(one) || !isPlain(one))) &&
    leftOut.every((one) => isIncome(one) || !(isOrdinary(one) || isBeforeCost(one)))
  );
}

export function countedColumns(
  list: HeadedRows,
  candidates: readonly KindColumn[],
  sided: readonly Sided[],
): KindColumn[] {
  const { rows, headerRow, headings, below } = list;
  const found = sided.map(({ column }) => column);
  const kept = found.filter((one) => !isTotal(below, one, found) && !isWithVat(below, one, found, headings));
  // The rents of three flats and a shop easily make each other.
  const follows = (one: KindColumn) =>
    !isFlat(headings[one.column]) && (isDifference(below, one, kept) || isRunningSum(below, one, kept));
  const own = kept.filter((one) => !follows(one) && !isRest(below, one, kept));
  const all = [...own, ...returnedColumns(rows, headerRow, own)];
  const counted = all.filter((one) => !isSumOf(below, one, all));
  const leftOut = kept.filter((one) => !own.includes(one));
  const told = areCosts(list, candidates, counted, leftOut)
    ? counted.map(({ isAssumed: _, ...one }) => one)
    : counted;
  const mayBeLet = new Set(sided.flatMap((one) => (one.mayBeLet ? one.column.column : [])));
  return told.map((one) => (mayBeLet.has(one.column) ? { ...one, isAssumed: true as const } : one));
}
