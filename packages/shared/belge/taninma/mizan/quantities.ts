import { cellText } from '../../../sheets/sheet.ts';
import { foldChars } from '../../../text/folding.ts';
import { isContraItem, sideOfItem } from '../kalemler/statement-line.ts';
import type { Account, Table } from './accounts.ts';
import { amountOf, type Unit } from './amounts.ts';
import { headingText, namesAmount } from './header.ts';

/** A column of amounts, one for each account. */
export interface Column {
  at: number;
  /** Folded. */
  heading: string;
  side: Sign | 0;
  /** Not a number where a cell can't be read. */
  amounts: Float64Array;
}
type Sign = 1 | -1;

/** One column with signs, or one for each side. */
export interface Quantity {
  columns: readonly Column[];
  heading: string;
  /** Debit less credit of each account. */
  net: Float64Array;
  debit: Float64Array;
  credit: Float64Array;
  /** Some account that counts has amounts on both sides. Parents may also sum the balances of both. */
  isGross: boolean;
  /** The two sides of the accounts that count agree. */
  isBalanced: boolean;
}

const without = (amounts: Float64Array): Float64Array => amounts.map((amount) => amount || 0);

export function sumOf(amounts: Float64Array, places: readonly number[]): number {
  let sum = 0;
  for (const place of places) sum += amounts[place] || 0;
  return sum;
}

/** In kuruş: programs round each balance. */
const ROUNDING = 2;
export const isNear = (one: number, other: number, { kurus }: Unit): boolean =>
  Math.abs(one - other) <= ROUNDING * kurus;

/** The account's usual side: contra accounts stand on the other one. */
export const normalSign = (accountCode: string, accountName: string): Sign =>
  sideOfItem(accountCode, isContraItem(accountCode, accountName)) === 'borc' ? 1 : -1;

function usualSigns(accounts: readonly Account[]): Float64Array {
  const known = new Map<string, Sign>();
  return Float64Array.from(accounts, ({ main, name }) => {
    const key = name.includes('(-)') ? `${main}-` : main;
    const sign = known.get(key) ?? normalSign(main, name);
    known.set(key, sign);
    return sign;
  });
}

export function sideOfHeading(heading: string): Sign | 0 {
  const of = (debit: RegExp, credit: RegExp): Sign | 0 => {
    const isDebit = debit.test(heading);
    return isDebit === credit.test(heading) ? 0 : isDebit ? 1 : -1;
  };
  return of(/\bborc/, /\balacak/) || (/borc|alacak/.test(heading) ? 0 : of(/(^| )b$|^b /, /(^| )a$|^a /));
}

const SIDE_CELL = /^(\(?[ab]\)?|borc|alacak|)$/;
/** Whole numbers below it are counts, levels and branches where others have kuruş. */
const LARGEST_COUNT = 10_000;

/** The columns of amounts, those with their sides in a column beside them with signs. */
export function columnsOf({ accounts, headings, code, name }: Table, unit: Unit): Column[] {
  const free = [...headings.keys()].filter((at) => at !== code && at !== name);
  const sides = free.filter((at) => {
    const texts = accounts.map(({ row }) => foldChars(cellText(row[at])));
    return texts.some(Boolean) && texts.every((text) => SIDE_CELL.test(text));
  });
  const found = free.flatMap((at): Column[] => {
    const heading = headingText(headings[at]);
    const side = sideOfHeading(heading);
    const amounts = Float64Array.from(accounts, ({ row }) => amountOf(row[at], unit));
    const filled = amounts.filter(Boolean).length;
    const unread = amounts.filter(Number.isNaN).length;
    // One side may be empty; a merged heading covers an empty column beside that of its amounts.
    const isOwn =
      side !== 0 &&
      (unread > 0 || headings.indexOf(headings[at] ?? '') === headings.lastIndexOf(headings[at] ?? ''));
    return filled > unread || isOwn ? [{ at, heading, side, amounts }] : [];
  });
  const lira = 100 * unit.kurus;
  const isSmall = ({ amounts }: Column) =>
    !amounts.some((amount) => amount % lira !== 0 || Math.abs(amount) >= LARGEST_COUNT * lira);
  const isCount = (own: Column) => !own.side && !namesAmount(own.heading) && isSmall(own);
  const columns = found.every(isSmall) ? found : found.filter((own) => !isCount(own));
  for (const { at, side, amounts } of columns) {
    const distance = (letters: number) => Math.abs(letters - at - 0.1);
    const [letters] = sides.toSorted((one, other) => distance(one) - distance(other));
    if (letters === undefined || side) continue;
    for (const [index, { row }] of accounts.entries())
      if (/^\(?a/i.test(cellText(row[letters]))) amounts[index] = -Math.abs(amounts[index] ?? 0);
  }
  return columns;
}

const withoutSide = (heading: string) => heading.replace(/\b(borc|alacak)[a-z]*|\b[ab]\b/g, '').trim();

function pairOf(one: Column, other: Column, leaves: readonly number[], isBalanced: boolean): Quantity {
  const [debits, credits] = one.side === -1 ? [other, one] : [one, other];
  const debit = without(debits.amounts);
  // Programs print credits with a minus, too, where their column tells the side already.
  const isNegative =
    credits.amounts.filter((amount) => amount < 0).length > 1 &&
    !credits.amounts.some((amount) => amount > 0);
  const credit = without(credits.amounts).map((amount) => (isNegative ? -amount : amount));
  return {
    columns: [debits, credits],
    heading: `${debits.heading} ${credits.heading}`,
    net: debit.map((amount, at) => amount - (credit[at] ?? 0)),
    debit,
    credit,
    isGross: leaves.some((at) => debit[at] !== 0 && credit[at] !== 0),
    isBalanced,
  };
}

const UNUSUAL_SHARE = 0.7;

/** One column for both sides: the way to sign it that makes them equal. */
function singleOf(
  column: Column,
  accounts: readonly Account[],
  leaves: readonly number[],
  known: readonly Quantity[],
  unit: Unit,
): Quantity {
  const { amounts, side, heading } = column;
  const own = without(amounts);
  const usual = usualSigns(accounts);
  const ways: readonly (() => Float64Array)[] = [
    () => own,
    () => own.map((amount, at) => (/^[3-6]/.test(accounts[at]?.main ?? '') ? -amount : amount)),
    () => own.map((amount, at) => Math.abs(amount) * (usual[at] ?? 1)),
    () => own.map((amount, at) => amount * (usual[at] ?? 1)),
    // As the turnovers beside it lead.
    ...known.map(
      ({ net }) =>
        () =>
          own.map((amount, at) => Math.abs(amount) * (Math.sign(net[at] ?? 0) || (usual[at] ?? 1))),
    ),
  ];
  const isFilled = leaves.some((place) => own[place]);
  const unusualIn = (signed: Float64Array) =>
    leaves.filter((place) => (signed[place] ?? 0) * (usual[place] ?? 1) < 0).length;
  let net: Float64Array | undefined;
  for (const way of side || !isFilled ? [] : ways) {
    const signed = way();
    if (!isNear(sumOf(signed, leaves), 0, unit)) continue;
    const filled = leaves.filter((place) => signed[place]).length;
    // Some lists print what is owed with a plus and assets with a minus.
    net = unusualIn(signed) > filled * UNUSUAL_SHARE ? signed.map((amount) => -amount) : signed;
    break;
  }
  const zeros = new Float64Array(own.length);
  return {
    columns: [column],
    heading,
    net: net ?? (side ? own.map((amount) => amount * side) : likeliest(own, ways.slice(0, 3), unusualIn)),
    debit: zeros,
    credit: zeros,
    isGross: false,
    isBalanced: net !== undefined,
  };
}

/** Where no way makes the sides equal: with a minus somewhere the signs are the file's own, else the accounts tell them. */
function likeliest(
  own: Float64Array,
  [asPrinted, bySection, byAccount]: readonly (() => Float64Array)[],
  unusualIn: (signed: Float64Array) => number,
): Float64Array {
  if (!own.some((amount) => amount < 0)) return byAccount?.() ?? own;
  const printed = asPrinted?.() ?? own;
  const ways = [printed, printed.map((amount) => -amount), bySection?.() ?? own];
  return ways.reduce((best, way) => (unusualIn(way) < unusualIn(best) ? way : best));
}

/** What the columns hold together: two with equal sums are the two sides of one quantity. */
export function quantitiesOf(
  columns: readonly Column[],
  accounts: readonly Account[],
  leaves: readonly number[],
  unit: Unit,
): Quantity[] {
  const found: Quantity[] = [];
  const free = new Set(columns);
  const sums = new Map(columns.map((own) => [own, Math.abs(sumOf(own.amounts, leaves))]));
  const pair = (isPartner: (one: Column, other: Column) => boolean, isBalanced: boolean) => {
    for (const one of columns) {
      const other =
        free.has(one) && columns.find((next) => next.at > one.at && free.has(next) && isPartner(one, next));
      if (!other) continue;
      free.delete(one);
      free.delete(other);
      found.push(pairOf(one, other, leaves, isBalanced));
    }
  };
  const isOpposite = (one: Column, other: Column) =>
    one.side ? other.side === -one.side : !other.side && other.heading === one.heading;
  pair((one, other) => {
    const sum = sums.get(one) ?? 0;
    return sum > 0 && isOpposite(one, other) && isNear(sum, sums.get(other) ?? 0, unit);
  }, true);
  const isSided = (one: Column, other: Column) => one.side !== 0 && isOpposite(one, other);
  pair((one, other) => isSided(one, other) && withoutSide(one.heading) === withoutSide(other.heading), false);
  pair(isSided, false);
  const turnovers = found.filter(({ isGross, isBalanced }) => isGross && isBalanced);
  for (const column of free) found.push(singleOf(column, accounts, leaves, turnovers, unit));
  return found;
}
