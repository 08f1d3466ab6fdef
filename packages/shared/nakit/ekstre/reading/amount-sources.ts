// Where a statement's amounts may stand: in one column, or in one for each side.
import { parseImportCurrency } from '../../../banka/liste/cells.ts';
import { namedCurrency } from '../../../kur/heading-currency.ts';
import { namesTotal } from '../../../sheets/list-total.ts';
import { foldText, valueKey } from '../../../text/folding.ts';
import {
  amountColumns,
  balanceColumns,
  isBesideAmount,
  type StatementColumns,
  sideColumns,
  sideOf,
  sidesOf,
} from './columns.ts';
import { isUnreadable, moneyOut, readMinor } from './parsed.ts';
import type { StatedSums } from './stated-sums.ts';
import { OF_SIDES, sideOfHeading } from './unsigned.ts';

/** The dated rows of a table, as they stand below their headings. */
export interface StatementTable {
  headings: readonly string[];
  columns: StatementColumns;
  rows: readonly { txDate: string; cells: readonly string[] }[];
  /** The numbers outside of them: an opening balance may be among these. */
  others: readonly number[];
  titles: readonly (readonly string[])[];
  stated: StatedSums;
  /** Of a credit card: what is owed on it stands among its movements. */
  isCard: boolean;
}

/** By row; none where no amount stands. */
export type Amounts = readonly (number | null)[];

/** Where the amounts may stand: in one column, or in one for each side. */
export interface Source {
  columns: readonly number[];
  /** Signed as the headings and the words beside them say. */
  amounts: Amounts;
  /** By row: what it says of the side, in whatever words. */
  marks: readonly string[];
}

/** What the columns of a table hold. */
export interface Figures {
  table: StatementTable;
  amountsIn: (column: number) => Amounts;
  /** By row: the word for its side, and the side that it names. */
  words: readonly string[];
  sides: readonly ReturnType<typeof sideOf>[];
  /** The columns called a balance, and those of them that hold the account's own. */
  named: readonly number[];
  own: readonly number[];
  /** All columns of numbers, and those that are called no balance. */
  numbers: readonly number[];
  free: readonly number[];
}

export const MOST_WORDS_FOR_SIDES = 3;
const MOST_NUMBER_COLUMNS = 12;

export const LEFT = /\bkalan/;
const NO_CODE = /^(?!.*\b(no|numarasi|kodu|sira|referans|ref)\b)/;

export const isHit = (
  amount: number | null | undefined,
  change: number | null | undefined,
): change is number => Boolean(change) && Math.abs(amount ?? 0) === Math.abs(change ?? 0);

/** The column that names each row's side, whatever its heading. */
function sideColumn({ headings, columns, rows }: StatementTable): number {
  if (columns.side >= 0) return columns.side;
  return headings.findIndex((heading, column) => {
    const words = rows.map(({ cells }) => cells[column] ?? '');
    // Single letters may be anything's.
    const mayBeLetters =
      !heading || /^[a-z] [a-z]$/.test(foldText(heading)) || OF_SIDES.test(foldText(heading));
    return (
      column !== columns.description &&
      (mayBeLetters || words.some((word) => word.length > 1)) &&
      new Set(words).size <= MOST_WORDS_FOR_SIDES &&
      sidesOf(words) !== null
    );
  });
}

export function figuresIn(table: StatementTable): Figures {
  const { headings, columns, rows } = table;
  const known = new Map<number, Amounts>();
  const amountsIn = (column: number): Amounts => {
    const amounts = known.get(column) ?? rows.map(({ cells }) => readMinor(cells[column] ?? ''));
    known.set(column, amounts);
    return amounts;
  };
  const side = sideColumn(table);
  const words = rows.map(({ cells }) => valueKey(cells[side]));
  const { named, own } = balanceColumns(headings);
  const numbers = [...headings.keys()]
    .filter((column) => column !== columns.date && amountsIn(column).some(Boolean))
    .slice(0, MOST_NUMBER_COLUMNS);
  const free = numbers.filter((column) => !named.includes(column));
  return { table, amountsIn, words, sides: sidesOf(words) ?? words.map(sideOf), named, own, numbers, free };
}

/** Payments in whatever sign a bank prints them; where both signs stand, those of the fewer were taken back. */
function paymentsOf(amounts: Amounts): Amounts {
  const negative = amounts.filter((amount) => (amount ?? 0) < 0).length;
  const positive = amounts.filter((amount) => (amount ?? 0) > 0).length;
  if (!negative || !positive) return amounts.map((amount) => amount && moneyOut(amount));
  return amounts.map((amount) => amount && (negative > positive ? amount : -amount));
}

export function inOneColumn({ table, amountsIn, words, sides }: Figures, column: number): Source {
  const texts = table.rows.map(({ cells }) => cells[column] ?? '');
  // Where receipts alone have a sign, the others are payments.
  const arePlusesMarked =
    texts.some((text) => text.includes('+')) && !texts.some((text) => /[-−(]/.test(text));
  // Codes that look like sides, but are none.
  const isContradicted = amountsIn(column).some((amount, row) => (amount ?? 0) < 0 && sides[row] === 'in');
  const paid = paymentsOf(
    amountsIn(column).map((amount, row) => (sides[row] === 'out' && !isContradicted ? amount : null)),
  );
  return {
    columns: [column],
    marks: isContradicted ? words.map(() => '') : words,
    amounts: amountsIn(column).map((amount, row) =>
      amount !== null && arePlusesMarked && !texts[row]?.includes('+')
        ? moneyOut(amount)
        : (paid[row] ?? amount),
    ),
  };
}

/** A row on whose both sides money stands moved the difference; other columns only hold one of two. */
export function inTwoColumns(
  { table: { rows }, amountsIn }: Figures,
  [debit, credit]: readonly [number, number],
  areSides: boolean,
): Source {
  const out = paymentsOf(amountsIn(debit));
  const into = paymentsOf(amountsIn(credit)).map((paid) => paid && -paid);
  const isUnread = (cell = '') => /\p{L}/u.test(cell) && isUnreadable(cell);
  return {
    columns: [debit, credit],
    marks: out.map((amount) => (amount ? 'out' : 'in')),
    amounts: out.map((amount, row) => {
      if (areSides && [debit, credit].some((column) => isUnread(rows[row]?.cells[column]))) return null;
      return amount ? amount + (areSides ? (into[row] ?? 0) : 0) : into[row] || (amount ?? into[row] ?? null);
    }),
  };
}

/** Beside what was paid in several currencies the column that differs from it in all but the account's own. */
function inAccountCurrency({ table: { headings, rows }, amountsIn }: Figures, column: number): number {
  const amounts = amountsIn(column);
  const currencies = [...headings.keys()]
    .map((at) => rows.map(({ cells }) => parseImportCurrency(cells[at])))
    .filter((codes) => codes.every(Boolean) && new Set(codes).size > 1);
  const isConverted = (other: number) => {
    const converted = amountsIn(other);
    return currencies.some((codes) => {
      const areEqual = codes.map((_, row) => isHit(amounts[row], converted[row]));
      const ownCodes = new Set(codes.filter((_, row) => areEqual[row]));
      return (
        ownCodes.size === 1 &&
        codes.every((code, row) => Boolean(converted[row]) && areEqual[row] === ownCodes.has(code))
      );
    });
  };
  if (!currencies.length) return column;
  return [...headings.keys()].find((other) => other !== column && isConverted(other)) ?? column;
}

/** The currency that a column's heading names. */
const currencyOf = ({ table }: Figures, column = -1) => namedCurrency(table.headings[column] ?? '');

/** A card's purchases may stand beside what the month asks for of them: all of it, or an instalment. */
function isPartOf(figures: Figures, part: Source, whole: Source): boolean {
  const sizes = part.amounts.map((amount, row) => [Math.abs(amount ?? 0), Math.abs(whole.amounts[row] ?? 0)]);
  return (
    currencyOf(figures, whole.columns[0]) === currencyOf(figures, part.columns[0]) &&
    sizes.every(([own = 0, all = 0]) => own <= all && Boolean(own) === Boolean(all)) &&
    [true, false].every((areEqual) => sizes.some(([own, all]) => own && (own === all) === areEqual))
  );
}

/** The columns called an amount, and those that hold a part of one. */
function amountsNamed(figures: Figures, onSides: readonly Source[], feesIn: readonly number[]): Source[] {
  const { headings } = figures.table;
  /** The same amounts in one column tell less than on their sides. */
  const isOnSides = ({ amounts }: Source) =>
    onSides.some((other) =>
      amounts.every((amount, row) => Math.abs(amount ?? 0) === Math.abs(other.amounts[row] ?? 0)),
    );
  const plainest = amountColumns(headings);
  const whole = plainest
    .filter((column) => !onSides.length || !isBesideAmount(headings[column] ?? ''))
    .map((column) => inOneColumn(figures, inAccountCurrency(figures, column)))
    .filter((source) => !isOnSides(source));
  if (onSides.length) return whole;
  const isAmount = (column: number) =>
    !isBesideAmount(headings[column] ?? '') &&
    !LEFT.test(foldText(headings[column] ?? '')) &&
    !feesIn.includes(column) &&
    !plainest.includes(column) &&
    !whole.some(({ columns: [own] }) => own === column);
  const parts = figures.free.filter(isAmount).map((column) => inOneColumn(figures, column));
  return [...whole, ...parts.filter((part) => whole.some((source) => isPartOf(figures, part, source)))];
}

/** Two columns of which each row fills one are its sides, whatever their headings. */
function halvesAmong(
  figures: Figures,
  columns: readonly number[],
  feesIn: readonly number[],
): (readonly [number, number])[] {
  const { table, amountsIn, free } = figures;
  const isHalf = (own: number, other: number) =>
    other !== own &&
    !feesIn.includes(other) &&
    NO_CODE.test(foldText(table.headings[other] ?? '')) &&
    currencyOf(figures, own) === currencyOf(figures, other) &&
    table.rows.every(
      ({ cells }, row) =>
        cells.some(namesTotal) || Boolean(amountsIn(own)[row]) !== Boolean(amountsIn(other)[row]),
    );
  return columns.flatMap((own) =>
    free.flatMap((other) =>
      isHalf(own, other) ? [own < other ? ([own, other] as const) : ([other, own] as const)] : [],
    ),
  );
}

/** Payments first; both ways where their headings don't tell. */
function halfSides(headings: readonly string[], a: number, b: number): [number, number][] {
  const [first, second] = [a, b].map((column) => sideOfHeading(headings[column] ?? ''));
  const ways: [number, number][] = [
    [a, b],
    [b, a],
  ];
  if (first === second) return ways;
  return first === 'out' || second === 'in' ? ways.slice(0, 1) : ways.slice(1);
}

/** Where headings let the amounts stand, and what is left of that where no balance proves any of it. */
export function sourcesIn(
  figures: Figures,
  feesIn: readonly number[],
): { named: Source[]; plainest: Source[] } {
  const { headings } = figures.table;
  const onSides = sideColumns(headings).map((sides) => inTwoColumns(figures, sides, true));
  const single = amountsNamed(figures, onSides, feesIn);
  const columns = single.length ? single.flatMap((one) => one.columns) : figures.free;
  const [half] = onSides.length ? [] : halvesAmong(figures, columns, feesIn);
  if (half) {
    const halves = halfSides(headings, ...half).map((sides) => inTwoColumns(figures, sides, true));
    return { named: halves, plainest: halves };
  }
  const named = [...single, ...onSides];
  return { named, plainest: single.length ? single : named };
}
