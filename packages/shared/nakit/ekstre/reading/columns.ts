import { headingWithoutCurrency } from '../../../kur/heading-currency.ts';
import { readDate } from '../../../sheets/list-cells.ts';
import { foldText, valueKey } from '../../../text/folding.ts';

/** Counted from 0; -1 for a column that the table lacks. */
export interface StatementColumns {
  date: number;
  description: number;
  amount: number;
  /** "B" or "A" beside an amount that may have no sign. */
  side: number;
  debit: number;
  credit: number;
  balance: number;
  counterparty: number;
}

const DEBIT = /borc|cikan|cikis|gider|giden|cekilen/;
const CREDIT = /alacak|giren|giris|gelir|yatan|yatirilan|gelen/;
const AMOUNT = /tutar|miktar|meblag/;
const SIDE = /^(b ?[/-] ?a|\+ ?\/ ?-|((islem|hareket) )?yonu?)$/;

/** Also as older programs write it, without a dot on the capital: "ISLEM TARIHI". */
export const namesDate = (cell: string): boolean => foldText(cell).includes('tarih');
const isTurkishDate = (cell: string | undefined) => cell?.toLocaleLowerCase('tr').includes('tarih');

/** "B", "-", "Borç" or "Giden" beside an amount; none when the word tells no side. */
export function sideOf(cell: string): 'in' | 'out' | null {
  const word = valueKey(cell);
  const [out, into] = [DEBIT.test(word), CREDIT.test(word)];
  if (/^[-−b]$/.test(word) || (out && !into)) return 'out';
  return /^[+a]$/.test(word) || (into && !out) ? 'in' : null;
}

/** The letters of two sides, payments first: "D" and "C", or "Ç" and "G". */
const SIDE_LETTERS = ['ba', 'dc', 'cg'];

/** What the words of one column say of their sides; none when one of them says nothing. */
export function sidesOf(words: readonly string[]): ('in' | 'out')[] | null {
  const letters = [...new Set(words.map(valueKey))].sort().join('');
  const pair = SIDE_LETTERS.find((known) => letters === [...known].sort().join(''));
  const sides = words.map((word) => (pair ? (valueKey(word) === pair[0] ? 'out' : 'in') : sideOf(word)));
  return sides.every((side) => side !== null) ? sides : null;
}

/** How little a heading fits its field: the plainest has the field, whatever stands left of it. */
type Doubt = (heading: string) => number;

/** A value date isn't the day of the movement. */
const dateDoubt: Doubt = (heading) => {
  if (/valor|valoru|vade|deger/.test(heading)) return 2;
  return /^tarih|islem|hareket/.test(heading) ? 0 : 1;
};
const FEE = /komisyon|masraf|ucret|vergi|bsmv|kdv|stopaj|kesinti|kkdf/;
/** Fees and equivalents stand beside the amount that moved. */
const amountDoubt: Doubt = (heading) => {
  if (FEE.test(heading) || /faiz|karsilig|bloke|limit|kur\b/.test(heading)) return 2;
  return /^((islem|hareket|net|doviz|dvz|yerel) )?(tutar|tutari|miktar|miktari|meblag|meblagi)$/.test(heading)
    ? 0
    : 1;
};
/** Blocked money, fees and limits aren't what moved where columns for both sides say so. */
export const isBesideAmount = (heading: string): boolean => amountDoubt(headingWithoutCurrency(heading)) > 1;

/** What the account held before each movement, not what it left. */
export const isBalanceBefore = (heading: string): boolean =>
  /\b(onceki|oncesi|ilk)\b/.test(foldText(heading));
/** What may still be drawn is no balance. */
const balanceDoubt: Doubt = (heading) =>
  isBalanceBefore(heading) ||
  /kullanilabilir|ek hesap|kredili|limit|bloke|karsilig|musait|serbest/.test(heading)
    ? 1
    : 0;

/** Those of the columns that fit a field best. */
function surest(cells: readonly string[], columns: readonly number[], doubt: Doubt): number[] {
  const doubts = columns.map((column) => doubt(headingWithoutCurrency(cells[column] ?? '')));
  return columns.filter((_, at) => doubts[at] === Math.min(...doubts));
}

const columnsWith = (cells: readonly string[], fits: (heading: string) => boolean): number[] =>
  cells.flatMap((cell, column) => (fits(valueKey(cell)) ? [column] : []));

const isMoney = (heading: string) => !/bakiye|aralig|tarih|saat/.test(heading);

/** Every column that could hold the signed amount as well as the others. */
export const amountColumns = (cells: readonly string[]): number[] =>
  surest(
    cells,
    columnsWith(
      cells,
      (heading) => isMoney(heading) && AMOUNT.test(heading) && DEBIT.test(heading) === CREDIT.test(heading),
    ),
    amountDoubt,
  );

/** The columns of fees that a bank may take beside the amount. */
export const feeColumns = (cells: readonly string[]): number[] =>
  columnsWith(
    cells,
    (heading) => isMoney(heading) && FEE.test(heading) && !/\b(no|numarasi|oran|orani)\b/.test(heading),
  );

/** The columns of payments, each with its receipts: a table may have them in two currencies. */
export function sideColumns(cells: readonly string[]): [debit: number, credit: number][] {
  const ofSide = (own: RegExp, other: RegExp) =>
    columnsWith(cells, (heading) => isMoney(heading) && own.test(heading) && !other.test(heading));
  const credits = ofSide(CREDIT, DEBIT);
  return ofSide(DEBIT, CREDIT).flatMap((debit, at) => {
    const credit = credits[at];
    return credit === undefined ? [] : [[debit, credit]];
  });
}

/** The columns of balances, and those of them that hold the account's own. */
export function balanceColumns(cells: readonly string[]): { named: number[]; own: number[] } {
  const named = columnsWith(cells, (heading) => heading.includes('bakiye'));
  return { named, own: named.filter((column) => !balanceDoubt(headingWithoutCurrency(cells[column] ?? ''))) };
}

/** The columns that a row names; none when they aren't enough for a statement. Balances may tell its amounts. */
export function statementColumns(cells: readonly string[], balanceIsEnough = false): StatementColumns | null {
  const dates = cells.flatMap((cell, column) => (namesDate(cell) ? [column] : []));
  const inTurkish = dates.filter((column) => isTurkishDate(cells[column]));
  const [date] = surest(cells, inTurkish.length ? inTurkish : dates, dateDoubt);
  // A row that holds a date tells of the period, whatever its words.
  if (date === undefined || cells.some(readDate)) return null;
  const headings = cells.map(valueKey);
  const taken = new Set([date]);
  const take = (fits: (heading: string) => boolean) => {
    const column = headings.findIndex((heading, index) => !taken.has(index) && fits(heading));
    taken.add(column);
    return column;
  };
  const takeMoney = (fits: (heading: string) => boolean) =>
    take((heading) => isMoney(heading) && fits(heading));

  const { named, own } = balanceColumns(cells);
  const balance = own[0] ?? named[0] ?? -1;
  const [amount = -1] = amountColumns(cells);
  taken.add(balance).add(amount);
  const side = takeMoney((heading) => SIDE.test(heading) || (DEBIT.test(heading) && CREDIT.test(heading)));
  const debit = takeMoney((heading) => DEBIT.test(heading));
  const credit = takeMoney((heading) => CREDIT.test(heading));
  if (amount < 0 && (debit < 0 || credit < 0) && !(balanceIsEnough && balance >= 0)) return null;

  const counterparty = take((heading) => /karsi(?!lig)|gonderen|alici|unvan/.test(heading));
  const explained = take((heading) => heading.includes('aciklama'));
  const description =
    explained >= 0
      ? explained
      : take((heading) => heading.includes('islem') && !/tarih|saat|bakiye/.test(heading));
  return { date, description, amount, side, debit, credit, balance, counterparty };
}
