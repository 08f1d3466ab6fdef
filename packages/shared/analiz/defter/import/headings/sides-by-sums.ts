// On which side a day's columns stand, as far as its rows add up: parts of its takings, what its costs left, a till's balances.
import type { Row } from '../../../../sheets/sheet.ts';
import { isTold, ORDINARY } from '../../ordinary-words.ts';
import { HOLDS_MEASURES, OPENING, PAID_BY, RESULT, RETURNED } from '../kinds/words.ts';
import { COST_NAMED, numberIn } from './cells.ts';
import {
  ALL_SPENT,
  APART,
  BANKED,
  bearsCost,
  CAME,
  FEE,
  HANDED_ON,
  isCost,
  isEarnedNamed,
  isRest,
  isSold,
  isSpentNamed,
  OPENS,
  PAID,
  PRICE,
  RECEIVED,
  TURNOVER,
  WENT,
} from './day-columns.ts';
import { type Relation, sumOf, type Table } from './relations.ts';

/** What was earned and spent, what is only a part or the rest of it, and of what only its user knows its side. */
export interface Sides {
  earned: readonly number[];
  spent: readonly number[];
  within: readonly number[];
  /** Those of which neither sums nor headings tell it. */
  asked: readonly number[];
  /** They may be in what was earned: whoever handed on the rest hasn't taken them off. */
  maybeWithin?: readonly number[];
  /** These may as well be costs and what they left, if its readers take them for that. */
  mayBeSpent?: boolean;
  /** What came of the sales: who handed it on has kept the rest. */
  kept?: readonly number[];
}

/** Whether a column is for what was sold, of which somebody has handed on no more than others hold. */
export const isPriceOf = ({ texts, below }: Table, column: number, received: readonly number[]): boolean =>
  PRICE.test(texts[column] ?? '') &&
  received.every((one) => RECEIVED.test(texts[one] ?? '')) &&
  below.every((row) => sumOf(row, received).lte(numberIn(row, column))) &&
  below.some((row) => sumOf(row, received).lt(numberIn(row, column)));

/** Whether columns never hold more than others, and all of it in some row: they tell what was paid of these, or how. */
export function arePaidOf({ below }: Table, paid: readonly number[], owed: readonly number[]): boolean {
  const isAll = (row: Row) => sumOf(row, paid).eq(sumOf(row, owed)) && !sumOf(row, owed).isZero();
  return paid.length > 0 && below.every((row) => sumOf(row, paid).lte(sumOf(row, owed))) && below.some(isAll);
}

export interface Till extends Sides {
  /** What was in it before and after. */
  balances: readonly number[];
}

/** What was earned, where its costs and what they left are all that stands on the other side. */
function withRest(table: Table, [whole, parts]: Relation): Sides | null {
  const textOf = (column: number) => table.texts[column] ?? '';
  // Beside nothing but costs "Kasa" is what they left, and no till of several.
  const isLeft = (column: number) =>
    RESULT.test(textOf(column)) && parts.every((other) => other === column || isSpentNamed(textOf(other)));
  const rest = parts.findLast((column) => isRest(textOf(column))) ?? parts.findLast(isLeft);
  const banked = parts.filter((column) => column !== rest && BANKED.test(textOf(column)));
  const spent = parts.filter((column) => column !== rest && !banked.includes(column));
  const isSale = (text: string) => !isSpentNamed(text) || (FEE.test(text) && !COST_NAMED.test(text));
  const paid = spent.filter((column) => PAID.test(textOf(column)));
  // Of a fee it may have been paid by who owes it, and so it was of a sale of which nothing is left.
  const mayBePaid =
    paid.length > 0 &&
    (whole.some((column) => FEE.test(textOf(column)) && !CAME.test(textOf(column))) ||
      arePaidOf(table, paid, whole));
  const areCosts = spent.every(
    (column) => WENT.test(textOf(column)) || !(isEarnedNamed(textOf(column)) || isRest(textOf(column))),
  );
  return rest !== undefined &&
    spent.length + banked.length > 0 &&
    areCosts &&
    !mayBePaid &&
    whole.some((one) => isSale(textOf(one)))
    ? {
        earned: whole,
        spent,
        within: [...banked, rest],
        asked: spent.filter((column) => !isSpentNamed(textOf(column))),
      }
    : null;
}

/**
 * Nobody spends all that he takes: only where one of them may be what the others left can these be costs, or where all say that
 * they are and come to the takings by chance.
 */
const mayBeCosts = (parts: readonly string[]): boolean =>
  parts.some(isCost) &&
  (parts.some((text) => !isCost(text) && !isEarnedNamed(text) && !isTold(text, ORDINARY.received)) ||
    parts.every(bearsCost));

/** All takings, and the parts that come to them; what its costs left of them proves that none of these is a cost. */
function withParts({ texts }: Table, [whole, parts]: Relation, lefts: readonly Sides[]): Sides | null {
  const textOf = (column: number) => texts[column] ?? '';
  const [total = -1, another] = whole;
  const known = lefts.filter(({ earned }) => String(earned) === String(whole));
  const isCostAndRest = known.some(({ spent, within }) =>
    parts.every((column) => spent.includes(column) || within.includes(column)),
  );
  const areCosts =
    isCostAndRest ||
    (!known.length &&
      parts.some(
        (column) =>
          WENT.test(textOf(column)) ||
          COST_NAMED.test(textOf(column)) ||
          (isRest(textOf(column)) && !PAID_BY.test(textOf(column))),
      ));
  // "Dünden devreden" and "Bugün" make what is in the till.
  const areOther = parts.some((column) =>
    [OPENING, OPENS, RETURNED, APART, HOLDS_MEASURES].some((name) => name.test(textOf(column))),
  );
  return another === undefined &&
    !areCosts &&
    !areOther &&
    [TURNOVER, CAME].some((one) => one.test(textOf(total)))
    ? { earned: whole, spent: [], within: parts, asked: [] }
    : null;
}

/** All that changed a till between its opening and its closing is what a day brought and cost. */
export const tillsIn = ({ texts }: Table, relations: readonly Relation[]): Till[] =>
  relations.flatMap(([opened, closed]) => {
    const textOf = (column: number) => texts[column] ?? '';
    const isClosing = (text: string) =>
      !isCost(text) && !TURNOVER.test(text) && (!isSold(text) || RESULT.test(text));
    const opening = opened.find((column) => [OPENS, OPENING].some((name) => name.test(textOf(column))));
    const closing = closed.findLast((column) => isClosing(textOf(column)));
    const earned = opened.filter((column) => column !== opening);
    const spent = closed.filter((column) => column !== closing);
    return opening !== undefined &&
      closing !== undefined &&
      earned.length &&
      !earned.some((column) => isCost(textOf(column))) &&
      spent.every((column) => isCost(textOf(column)))
      ? [{ balances: [opening, closing], earned, spent, within: [], asked: [] }]
      : [];
  });

/** Among what stands beside the takings and what is left of them, what is never more than they are: their parts. */
function partsBeside({ texts, below }: Table, whole: readonly number[], beside: readonly number[]) {
  const [turnover = -1, another] = whole;
  const parts = beside.filter((column) => !bearsCost(texts[column] ?? ''));
  return another === undefined &&
    TURNOVER.test(texts[turnover] ?? '') &&
    below.every((row) => sumOf(row, parts).lte(numberIn(row, turnover)))
    ? parts
    : [];
}

/** The sides that sums tell, with the columns beside them. */
export function sidesBySums(
  table: Table,
  relations: readonly Relation[],
  tills: readonly Till[],
): Sides | null {
  const textOf = (column: number) => table.texts[column] ?? '';
  const lefts = [...relations.flatMap((way) => withRest(table, way) ?? []), ...tills];
  const [all] = relations.flatMap((way) => withParts(table, way, lefts) ?? []);
  const isOnly = relations.length / 2 + tills.length === 1;
  const left = lefts.find(({ earned }) => isOnly || String(earned) === String(all?.earned));
  if (!isOnly && !(all && left)) return null;
  const parts = isOnly ? [] : (all?.within ?? []);
  const known = left ? { ...left, within: [...parts, ...left.within] } : all;
  if (!known) return null;
  const counted = [...known.earned, ...known.spent, ...known.within];
  // A discount was taken off before its sales came to all that was taken.
  const letOff = all ? table.money.filter((column) => RETURNED.test(textOf(column))) : [];
  const others = table.money.filter((column) => ![...counted, ...letOff].includes(column));
  if (left) {
    const within = partsBeside(table, left.earned, others);
    const beside = others.filter((column) => !within.includes(column));
    // "Yakıt" may be in "Giderler".
    const mayBeTotal = beside.length > 0 && left.spent.some((column) => ALL_SPENT.test(textOf(column)));
    const sale = beside.find((column) => isPriceOf(table, column, left.earned));
    const costs = beside.filter((column) => column !== sale);
    if (mayBeTotal || !costs.every((column) => isSpentNamed(textOf(column)))) return null;
    if (sale !== undefined)
      return {
        ...known,
        earned: [sale],
        spent: [...left.spent, ...costs],
        within: [...known.within, ...left.earned],
        kept: left.earned,
      };
    const isHandedOn = left.within.some((column) => HANDED_ON.test(textOf(column)));
    const whole = { ...known, within: [...known.within, ...within, ...letOff] };
    return isHandedOn ? { ...whole, maybeWithin: costs } : { ...whole, spent: [...left.spent, ...costs] };
  }
  // All of its parts are known: nothing else is in it.
  const mayBeCost = (text: string) => WENT.test(text) || !(isEarnedNamed(text) || isRest(text));
  // Of two names that say nothing one may be what is left of the other.
  const isNamed = (text: string) => isCost(text) || isEarnedNamed(text);
  const mayBeSpent = !table.isAllLeft && !others.length && mayBeCosts(known.within.map(textOf));
  const areTold =
    others.length > 0 || (!mayBeSpent && known.within.some((column) => isNamed(textOf(column))));
  // Of what a lawyer collected he may keep his fee alone.
  const isOwn = others.length > 0 || known.earned.some((column) => TURNOVER.test(textOf(column)));
  return isOwn && others.every((column) => mayBeCost(textOf(column)))
    ? {
        ...known,
        within: areTold ? [...known.within, ...letOff] : letOff,
        maybeWithin: areTold ? [] : known.within,
        mayBeSpent,
        spent: others,
        asked: others.filter((column) => !isSpentNamed(textOf(column))),
      }
    : null;
}
