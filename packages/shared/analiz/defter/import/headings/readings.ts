// What the columns of a day's takings and costs are: its rows' sums decide, and headings only what no sum does.
import type { Cell } from '../../../../sheets/sheet.ts';
import { READ_AS_COST, READ_AS_INCOME } from '../kinds/kind-column.ts';
import { HOLDS_MEASURES, LANDLORD, MEMBER, OPENING, RESULT, RETURNED } from '../kinds/words.ts';
import { numberIn } from './cells.ts';
import {
  ALL_EARNED,
  ALL_SPENT,
  APART,
  BARE,
  CAME,
  COSTS_TOTAL,
  COUNTED,
  isCost,
  isRest,
  isSold,
  isSpentNamed,
  isToldPart,
  NO_SIDE,
  NUMBERED,
  OPENS,
  OTHER_INCOME,
  PAID_SOMEHOW,
  PLAIN,
  SOLD_AT,
  SOME_SPENT,
  TURNOVER,
  WENT,
} from './day-columns.ts';
import { MAYBE_INCOME, MAYBE_SPENT, MAYBE_WITHIN, WITHIN } from './read-names.ts';
import { type Relation, relationsIn, sumOf, type Table } from './relations.ts';
import { isInsured } from './side-words.ts';
import { sidesByHeadings } from './sides-by-headings.ts';
import { sidesBySums, type Till, tillsIn } from './sides-by-sums.ts';
import { workersShares } from './workers-shares.ts';

/** How a list's columns are read, and to what each of its rows comes then. */
export interface Reading {
  /** Under which headings its columns are read. */
  names: ReadonlyMap<number, Cell>;
  earned?: readonly number[];
  spent?: readonly number[];
  /** What came of the sales: who handed it on has kept the rest. */
  kept?: readonly number[];
  /** On which side these are, its user says. */
  counted?: readonly number[];
  /** What is in the takings may as well be costs and what they left: if its readers take it for that, it is. */
  mayBeSpent?: boolean;
  /** Sums tell it, and not headings alone. */
  isProven?: boolean;
  /** All costs stand in columns of their own, called “Giden” or “Harcanan”. */
  isSaid?: boolean;
  /** “Harcanan” names no cost: what stands beside it does, as beside “Gider”. */
  isNamedAnew?: boolean;
}

/** The one total of a list, and what in its columns may be a part of that. */
function wholeOf({ texts, money, below }: Table, relations: readonly Relation[]) {
  const textOf = (column: number) => texts[column] ?? '';
  const [turnover, another] = money.filter((column) => TURNOVER.test(textOf(column)));
  const [costs, other] = money.filter((column) => ALL_SPENT.test(textOf(column)));
  if (turnover === undefined) {
    const part = BARE.test(textOf(costs ?? -1)) ? PAID_SOMEHOW : SOME_SPENT;
    const open = money.filter((column) => column !== costs);
    const areParts = open.every((column) => part.test(textOf(column)) && !APART.test(textOf(column)));
    return costs !== undefined && other === undefined && areParts ? { whole: costs, open } : null;
  }
  const isApart = (text: string) => APART.test(text) || (OTHER_INCOME.test(text) && !isCost(text));
  const isPart = (column: number) =>
    below.length < 2
      ? isToldPart(textOf(turnover), textOf(column))
      : !isCost(textOf(column)) && !relations.some(([parts]) => parts.includes(column));
  const open = money.filter((column) => column !== turnover && isPart(column));
  const isUnexplained =
    (below.length > 1 &&
      open.some((column) => [RESULT, RETURNED].some((name) => name.test(textOf(column))))) ||
    (!ALL_EARNED.test(textOf(turnover)) && money.some((column) => isApart(textOf(column)))) ||
    // Beside "Satış" services bring money of their own.
    (BARE.test(textOf(turnover)) && open.some((column) => /\bgelir/.test(textOf(column))));
  return another === undefined && !isUnexplained ? { whole: turnover, open } : null;
}

/** A total and what is never more than it, and so a part: where no heading tells that, its user is asked. */
function partsOfWhole(table: Table, relations: readonly Relation[]): Reading[] {
  const { texts, below } = table;
  const { whole = -1, open = [] } = wholeOf(table, relations) ?? {};
  const nameOf = (column: number) =>
    isToldPart(texts[whole] ?? '', texts[column] ?? '') ? WITHIN : MAYBE_WITHIN;
  if (!open.length || !below.every((row) => sumOf(row, open).lte(numberIn(row, whole)))) return [];
  // What no heading places may as well be a cost, where its readers take it for one.
  const sold = open.filter((column) => isSold(texts[column] ?? '') || SOLD_AT.test(texts[column] ?? ''));
  return [sold, open].map((parts) => ({
    [TURNOVER.test(texts[whole] ?? '') ? 'earned' : 'counted']: [whole],
    names: new Map(parts.map((column) => [column, nameOf(column)])),
  }));
}

/** A day's costs and takings as sums or headings tell them of each column. */
function bothSides(table: Table, relations: readonly Relation[], tills: readonly Till[]): Reading | null {
  const { texts, money } = table;
  const textOf = (column: number) => texts[column] ?? '';
  // "Brüt", "Kesinti" and "Net" may be of a wage, of a fee or of what a farmer got: its user tells whose.
  if (money.some((column) => /^brut$/.test(textOf(column))) && texts.some((text) => /\bkesinti/.test(text)))
    return null;
  // A price beside how many were sold is that of one.
  const isOfOne = texts.some((text) => COUNTED.test(text)) && texts.some((text) => /\bfiyat/.test(text));
  if (isOfOne || texts.some((text) => MEMBER.test(text) || LANDLORD.test(text))) return null;
  const isProven = relations.length > 0 || tills.length > 0;
  if (!isProven && isInsured(texts)) return null;
  const sides = isProven ? sidesBySums(table, relations, tills) : sidesByHeadings(table);
  const others = money.filter((column) => !sides?.within.includes(column));
  const isWage = (column: number) => /^maas(?:lar)?$/.test(textOf(column)) && sides?.spent.includes(column);
  const isOther = (column: number) =>
    (!isWage(column) && NO_SIDE.test(textOf(column))) ||
    [RETURNED, OPENING, OPENS, APART, HOLDS_MEASURES].some((one) => one.test(textOf(column))) ||
    // Where nothing else was spent it is no sum of others.
    (COSTS_TOTAL.test(textOf(column)) &&
      others.some((other) => other !== column && isSpentNamed(textOf(other))));
  if (!sides?.earned.length || !(isProven || sides.spent.length) || others.some(isOther)) return null;
  const { earned, spent, within, asked, kept, maybeWithin = [], mayBeSpent } = sides;
  const went = spent.filter((column) => WENT.test(textOf(column)));
  const isOnlyWent = went.length === 1 && spent.length === 1;
  const nameOf = (column: number): string => {
    if (isOnlyWent && spent.includes(column)) return 'Gider';
    if (earned.length === 1 && earned[0] === column && CAME.test(textOf(column))) return 'Gelir';
    if (earned.includes(column)) return asked.includes(column) ? MAYBE_INCOME : READ_AS_INCOME;
    return asked.includes(column) ? MAYBE_SPENT : READ_AS_COST;
  };
  const named = [...earned, ...spent].filter((column) => !PLAIN.test(textOf(column)));
  return {
    earned,
    spent: mayBeSpent ? undefined : spent,
    kept,
    mayBeSpent,
    isProven,
    isNamedAnew: isOnlyWent,
    isSaid: maybeWithin.length > 0 || went.length === spent.length,
    names: new Map([
      ...within.map((column) => [column, WITHIN] as const),
      ...maybeWithin.map((column) => [column, MAYBE_WITHIN] as const),
      ...named.map((column) => [column, nameOf(column)] as const),
    ]),
  };
}

const MANY = 1000;

/** How a list's columns may be read, the likeliest first: its rows must come to what each tells. */
export function readingsOf(given: Table): Reading[] {
  const { texts, below } = given;
  // Nobody gives a thousand lessons a day: "Seans" may be what they brought.
  const isMany = (column: number) =>
    /^(?:adet|seans)$/.test(texts[column] ?? '') && below.every((row) => numberIn(row, column).gte(MANY));
  const isNumber = (column: number) =>
    NUMBERED.test(texts[column] ?? '') &&
    !isMany(column) &&
    below.every((row) => numberIn(row, column).isInteger());
  const money = given.money.filter((column) => !isNumber(column));
  // "Masa" tells which it was, or what its tables brought.
  const places = given.money.filter((column) => isNumber(column) && SOLD_AT.test(texts[column] ?? ''));
  const isSame = (one: number, other: number) =>
    one !== other && below.every((row) => numberIn(row, one).eq(numberIn(row, other)));
  // Where nothing was spent all of it is left.
  const isLeftWhole = (column: number) =>
    money.length > 3 && isRest(texts[column] ?? '') && money.some((other) => isSame(column, other));
  const plain = money.filter((column) => !isLeftWhole(column));
  return [plain, ...(places.length ? [[...money, ...places]] : [])].flatMap((columns) =>
    readingsAmong({ ...given, money: columns, isAllLeft: plain.length < money.length }),
  );
}

function readingsAmong(table: Table): Reading[] {
  const { texts, below } = table;
  const proven = relationsIn(table);
  const tills = tillsIn(table, proven);
  const balances = tills[0]?.balances ?? [];
  const isMoved = (column: number) => !balances.includes(column);
  const moved = { ...table, money: table.money.filter(isMoved) };
  const relations = proven.filter((sides) => sides.flat().every(isMoved));
  // Whatever the others are: a till's balances are neither income nor a cost, and a total that holds no other cost is one.
  const total = moved.money.find((column) => COSTS_TOTAL.test(texts[column] ?? '')) ?? -1;
  const costs = moved.money.filter((column) => column !== total && isCost(texts[column] ?? ''));
  const isOfOthers = costs.length > 0 && below.every((row) => sumOf(row, costs).lte(numberIn(row, total)));
  const names = new Map([
    ...balances.map((column) => [column, WITHIN] as const),
    ...(total >= 0 && !isOfOthers ? [[total, 'Gider'] as const] : []),
  ]);
  const readings = [
    workersShares(moved),
    bothSides(moved, relations, tills),
    ...partsOfWhole(moved, relations),
  ];
  return [...readings, names.size ? { names } : null].flatMap((reading) =>
    reading ? [{ ...reading, names: new Map([...names, ...reading.names]) }] : [],
  );
}
