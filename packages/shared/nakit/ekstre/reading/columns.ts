import { readDate } from '../../../sheets/list-cells.ts';
import { valueKey } from '../../../text/folding.ts';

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

const DEBIT = /borc|cikan|gider|giden/;
const CREDIT = /alacak|giren|gelir|yatan|gelen/;
const AMOUNT = /tutar|miktar/;

export const namesDate = (cell: string): boolean => cell.toLocaleLowerCase('tr').includes('tarih');

/** "B", "Borç" or "Giden" beside an amount. */
export function isMoneyOut(side: string): boolean {
  const word = valueKey(side);
  return word === 'b' || DEBIT.test(word);
}

/** The columns that a row names; none when they aren't enough for a statement. */
export function statementColumns(cells: readonly string[]): StatementColumns | null {
  const date = cells.findIndex(namesDate);
  // A row that holds a date tells of the period, whatever its words.
  if (date < 0 || cells.some(readDate)) return null;
  const headings = cells.map(valueKey);
  const taken = new Set([date]);
  const take = (fits: (heading: string) => boolean) => {
    const column = headings.findIndex((heading, index) => !taken.has(index) && fits(heading));
    taken.add(column);
    return column;
  };
  const takeMoney = (fits: (heading: string) => boolean) =>
    take((heading) => !/bakiye|aralig/.test(heading) && fits(heading));

  const balance = take((heading) => heading.includes('bakiye'));
  const amount = takeMoney((heading) => AMOUNT.test(heading) && DEBIT.test(heading) === CREDIT.test(heading));
  const side = takeMoney(
    (heading) => /^b ?[/-] ?a$/.test(heading) || (DEBIT.test(heading) && CREDIT.test(heading)),
  );
  const debit = takeMoney((heading) => DEBIT.test(heading));
  const credit = takeMoney((heading) => CREDIT.test(heading));
  if (amount < 0 && (debit < 0 || credit < 0)) return null;

  const counterparty = take((heading) => /karsi|gonderen|alici|unvan/.test(heading));
  const explained = take((heading) => heading.includes('aciklama'));
  const description =
    explained >= 0
      ? explained
      : take((heading) => heading.includes('islem') && !/tarih|saat|bakiye/.test(heading));
  return { date, description, amount, side, debit, credit, balance, counterparty };
}
