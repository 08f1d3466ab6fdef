// What a day's columns are to each other, their figures prove: what its turnover holds, what its costs left of that and what a
// till had before and after bring nothing more.
import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import type { Cell, Row } from '../../../../sheets/sheet.ts';
import { isTold, ORDINARY } from '../../ordinary-words.ts';
import { OPENING, RESULT, RETURNED } from '../kinds/words.ts';
import { LEFT, SHARED } from '../orders/kept-back.ts';
import { WITHIN_WAGE } from '../payroll/names.ts';
import { COST_NAMED, numberIn } from './cells.ts';
import {
  ALL_EARNED,
  ALL_SPENT,
  APART,
  BARE,
  bearsCost,
  COSTS_TOTAL,
  FEE,
  isCost,
  isSold,
  isToldPart,
  NO_COST,
  OPENS,
  OTHER_INCOME,
  PAID_SOMEHOW,
  SOME_SPENT,
  TURNOVER,
} from './day-columns.ts';

/** In the place of a heading whose amounts figures prove to be in others. */
export const WITHIN = WITHIN_WAGE;

/** In the place of a heading whose amounts are never more than the turnover, and may be in it: its user is asked. */
export const MAYBE_WITHIN = `${WITHIN}${WITHIN}`;

/** Ends the heading of what was taken off a fee and may be a cost: its user is asked. */
export const MAYBE_COST = `${WITHIN}${WITHIN}gideri`;

/** How many columns are tried with each other. */
const MOST_COLUMNS = 8;

export interface Table {
  texts: readonly string[];
  below: readonly Row[];
  /** The columns of money. */
  money: readonly number[];
}

/** What the figures prove of a list: under which names it is read, and to what its rows come then. */
export interface Proof {
  names: ReadonlyMap<number, Cell>;
  /** The column of all that was earned. */
  whole?: number;
  /** All that was spent, where what is left proves it. */
  costs?: readonly number[];
  /** What makes the turnover may as well be costs and what they left: only what is read otherwise is wrong. */
  isOpen?: boolean;
  /** What else is never more than the turnover, though neither its heading nor a figure tells that it is in it. */
  open: readonly number[];
}

export const sumOf = (row: Row, columns: readonly number[]): Decimal =>
  columns.reduce<Decimal>((sum, column) => sum.plus(numberIn(row, column)), ZERO);

/** All choices among some columns. */
const choicesOf = (columns: readonly number[]): (readonly number[])[] =>
  columns.length > MOST_COLUMNS
    ? []
    : Array.from({ length: 2 ** columns.length }, (_, choice) =>
        columns.filter((_column, bit) => Math.floor(choice / 2 ** bit) % 2),
      );

/** The one choice that makes an equation; none where several do. */
function onlyChoice(
  columns: readonly number[],
  isRight: (choice: readonly number[]) => boolean,
): readonly number[] | null {
  const [only = null, another] = choicesOf(columns).filter(isRight);
  return another === undefined ? only : null;
}

/** The columns that come to the turnover in each row. */
const partsOf = ({ below, money, texts }: Table, whole: number): readonly number[] =>
  onlyChoice(
    money.filter(
      (column) =>
        column !== whole && ![RESULT, RETURNED, LEFT, SHARED].some((name) => name.test(texts[column] ?? '')),
    ),
    (parts) => parts.length > 1 && below.every((row) => sumOf(row, parts).eq(numberIn(row, whole))),
  ) ?? [];

/**
 * Nobody spends all that he takes: only where one of them may be what the others left can these be costs, or where all say that
 * they are and come to the takings by chance.
 */
const mayBeCosts = (parts: readonly string[]): boolean =>
  parts.some(isCost) &&
  (parts.some((text) => !isCost(text) && !isSold(text) && !isTold(text, ORDINARY.received)) ||
    parts.every(bearsCost));

interface Spent {
  /** What the costs left. */
  rest: number;
  costs: readonly number[];
}

/** What was spent, where what it left of the turnover or of its cash proves it. */
function spentOf({ below, money, texts }: Table, wholes: readonly number[]): Spent | null {
  const rest = money.findLast((column) => !wholes.includes(column) && RESULT.test(texts[column] ?? ''));
  if (rest === undefined) return null;
  const others = money.filter((column) => !wholes.includes(column) && column !== rest);
  const isLeft = (whole: number) => (costs: readonly number[]) =>
    costs.some((column) => isCost(texts[column] ?? '')) &&
    below.every((row) => numberIn(row, whole).minus(sumOf(row, costs)).eq(numberIn(row, rest)));
  const [costs] = wholes.flatMap((whole) => {
    const found = onlyChoice(others, isLeft(whole));
    return found ? [found] : [];
  });
  return costs ? { rest, costs } : null;
}

/** With what it opened and closed with a till tells what came and went between: neither is any of it. */
function tillOf({
  below,
  money,
  texts,
}: Table): (Spent & { opening: number; came: readonly number[] }) | null {
  const opening = money.find((column) => [OPENS, OPENING].some((name) => name.test(texts[column] ?? '')));
  const others = money.filter((column) => column !== opening);
  if (opening === undefined) return null;
  for (const rest of others.toReversed()) {
    const text = texts[rest] ?? '';
    if (isCost(text) || TURNOVER.test(text) || (isSold(text) && !RESULT.test(text))) continue;
    const [moved] = choicesOf(others.filter((column) => column !== rest)).flatMap((some) => {
      const [costs = [], came = []] = [true, false].map((side) =>
        some.filter((column) => isCost(texts[column] ?? '') === side),
      );
      const isRight = (row: Row) =>
        numberIn(row, opening).plus(sumOf(row, came)).minus(sumOf(row, costs)).eq(numberIn(row, rest));
      return came.length && below.every(isRight) ? [{ costs, came }] : [];
    });
    if (moved) return { opening, rest, ...moved };
  }
  return null;
}

/** "Kartla Ödenen" is never more than "Toplam Gider", and so a part of it. */
function partOfCosts({ texts, below, money }: Table): Proof | null {
  const textOf = (column: number) => texts[column] ?? '';
  const [whole, another] = money.filter((column) => ALL_SPENT.test(textOf(column)));
  const open = money.filter((column) => column !== whole);
  const part = BARE.test(textOf(whole ?? -1)) ? PAID_SOMEHOW : SOME_SPENT;
  return whole !== undefined &&
    another === undefined &&
    open.length > 0 &&
    open.every((column) => part.test(textOf(column)) && !APART.test(textOf(column))) &&
    below.every((row) => sumOf(row, open).lte(numberIn(row, whole)))
    ? { names: new Map(), whole, open }
    : null;
}

/** "Ücret", "Laboratuvar" and "Kalan": what the fee was lowered by was spent, unless somebody has paid it. */
function costOfFee({ texts, below, money }: Table, fee: number): Proof | null {
  const others = money.filter((column) => column !== fee);
  const rest = others.find((column) => /^kalan$/.test(texts[column] ?? ''));
  const costs = others.filter((column) => column !== rest);
  const text = texts[costs[0] ?? -1] ?? '';
  return rest !== undefined &&
    costs.length === 1 &&
    !isCost(text) &&
    !NO_COST.test(text) &&
    below.every((row) => numberIn(row, fee).minus(sumOf(row, costs)).eq(numberIn(row, rest)))
    ? {
        names: new Map([[rest, WITHIN], ...costs.map((column) => [column, MAYBE_COST] as const)]),
        whole: fee,
        costs,
        open: [],
      }
    : null;
}

/** "Toplam Gider" that no column beside it is a part of: all that was spent holds each cost, and where others are more, they are none. */
function totalOfItsOwn({ texts, below, money }: Table): number | undefined {
  const total = money.find((column) => COSTS_TOTAL.test(texts[column] ?? ''));
  const costs = money.filter((column) => column !== total && isCost(texts[column] ?? ''));
  const areInTotal =
    costs.length > 0 && below.every((row) => sumOf(row, costs).lte(numberIn(row, total ?? -1)));
  return areInTotal ? undefined : total;
}

/** "Paket" is a cost where it makes "Toplam Gider" with the others. */
function partsOfCosts({ texts, below, money }: Table): readonly number[] {
  const total = money.find((column) => COSTS_TOTAL.test(texts[column] ?? ''));
  const isAll = (parts: readonly number[]) =>
    parts.length > 1 && below.every((row) => sumOf(row, parts).eq(numberIn(row, total ?? -1)));
  return total === undefined
    ? []
    : (onlyChoice(
        money.filter((column) => column !== total),
        isAll,
      ) ?? []);
}

/** What a list proves that has no column of all that a day brought: of costs, or of fees with what was spent on them. */
function proofWithoutTurnover(table: Table, tills: ReadonlyMap<number, Cell>): Proof | null {
  const { texts, money } = table;
  const textOf = (column: number) => texts[column] ?? '';
  const ofCosts = partOfCosts(table);
  if (ofCosts) return ofCosts;
  const total = totalOfItsOwn(table);
  if (total !== undefined) return { names: new Map([...tills, [total, 'Gider']]), open: [] };
  const [fee, another] = money.filter((column) => FEE.test(textOf(column)));
  if (fee === undefined || another !== undefined) return null;
  const cost = costOfFee(table, fee);
  if (cost) return cost;
  const spent = spentOf(table, [fee]);
  // All else of a fee than its costs may have been paid by somebody.
  const arePaid = spent?.costs.some(
    (column) => NO_COST.test(textOf(column)) && !COST_NAMED.test(textOf(column)),
  );
  return spent?.costs.length === money.length - 2 && !arePaid
    ? { names: new Map([...tills, [spent.rest, WITHIN]]), whole: fee, costs: spent.costs, open: [] }
    : null;
}

/** What its rows show of a list of days, fees or orders; null where they prove nothing. */
export function proofOf(table: Table): Proof | null {
  const { texts, below } = table;
  const textOf = (column: number) => texts[column] ?? '';
  const isApart = (column: number) =>
    APART.test(textOf(column)) || (OTHER_INCOME.test(textOf(column)) && !isCost(textOf(column)));
  const isAllIncome = table.money.some((column) => ALL_EARNED.test(textOf(column)));
  if (!isAllIncome && table.money.some(isApart)) return null;
  const till = below.length < 2 ? null : tillOf(table);
  const balances = till ? [till.opening, till.rest] : [];
  const money = table.money.filter((column) => !balances.includes(column));
  const names = new Map<number, Cell>(balances.map((column) => [column, WITHIN]));
  const ofTill = balances.length ? { names, open: [] } : null;
  if (money.some((column) => [OPENS, OPENING].some((name) => name.test(textOf(column))))) return ofTill;
  const [whole, another] = money.filter((column) => TURNOVER.test(textOf(column)));
  if (another !== undefined) return ofTill;
  if (whole === undefined)
    return below.length < 2 ? null : (proofWithoutTurnover({ ...table, money }, names) ?? ofTill);
  // A single row may add up by chance: what its headings say holds.
  if (below.length < 2) {
    const open = money.filter((column) => column !== whole && isToldPart(textOf(whole), textOf(column)));
    return {
      names,
      whole,
      open: below.every((row) => sumOf(row, open).lte(numberIn(row, whole))) ? open : [],
    };
  }
  const parts = partsOf({ ...table, money }, whole);
  const ofCash = till?.came.some((column) => column === whole || parts.includes(column)) ? till : null;
  const spent =
    spentOf({ ...table, money: money.filter((column) => !parts.includes(column)) }, [whole]) ??
    spentOf({ ...table, money }, [whole, ...parts]) ??
    ofCash;
  const isOpen = !spent && mayBeCosts(parts.map(textOf));
  const isLetOff = (column: number) => RETURNED.test(textOf(column));
  // A discount was taken off before its sales came to the turnover.
  const within = [...parts, ...(parts.length ? money.filter(isLetOff) : []), ...(spent ? [spent.rest] : [])];
  // Of two names that say nothing one may be what is left of the other.
  const areTold =
    spent !== null || (!isOpen && parts.some((column) => isSold(textOf(column)) || isCost(textOf(column))));
  for (const column of within) names.set(column, areTold || !parts.includes(column) ? WITHIN : MAYBE_WITHIN);
  const others = money.filter(
    (column) => column !== whole && !names.has(column) && !spent?.costs.includes(column),
  );
  const isUnnamed = (column: number) =>
    !isCost(textOf(column)) && !RESULT.test(textOf(column)) && !isLetOff(column);
  const spentTogether = partsOfCosts({ ...table, money: others });
  const open = others.filter(
    (column) =>
      !spentTogether.includes(column) && (isUnnamed(column) || (spent && !bearsCost(textOf(column)))),
  );
  const isUnexplained = !spent && money.some((column) => RESULT.test(textOf(column)) || isLetOff(column));
  // Beside "Satış" services bring money of their own.
  const areOther = BARE.test(textOf(whole)) && open.some((column) => /\bgelir/.test(textOf(column)));
  const isWithin = !areOther && below.every((row) => sumOf(row, open).lte(numberIn(row, whole)));
  const total = totalOfItsOwn({ ...table, money: others });
  if (total !== undefined) names.set(total, 'Gider');
  // Beside what the till paid other costs may stand, or what all of them come to.
  if (spent && !others.every((column) => open.includes(column))) return ofTill;
  return {
    names,
    whole,
    ...(spent && { costs: spent.costs }),
    ...(isOpen && { isOpen }),
    open: isWithin && !isUnexplained ? open : [],
  };
}
