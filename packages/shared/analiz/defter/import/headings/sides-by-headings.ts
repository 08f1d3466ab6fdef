// On which side a day's columns stand where no sum tells it: whoever has a column for his costs writes none into the others.
import { PAID_BY } from '../kinds/words.ts';
import { COST_NAMED, numberIn } from './cells.ts';
import {
  ALL_INCOME,
  ALL_SPENT,
  ALSO_SOLD,
  AT_TABLES,
  BILLED,
  CAME,
  FEE,
  GOODS,
  isAllSpent,
  isEarnedNamed,
  isOfStaff,
  isRest,
  isSpentNamed,
  OTHER_COST,
  PAID,
  PRICE,
  REST,
  SOLD_AT,
  TOTAL,
  TURNOVER,
  WENT,
} from './day-columns.ts';
import { sumOf, type Table } from './relations.ts';
import { arePaidOf, isPriceOf, type Sides } from './sides-by-sums.ts';

/** The sides that headings tell: whoever has a column for his costs writes none into the others. */
export function sidesByHeadings({ texts, money, below }: Table): Sides | null {
  const textOf = (column: number) => texts[column] ?? '';
  const named = money.filter((column) => isSpentNamed(textOf(column)));
  const others = money.filter((column) => !named.includes(column));
  const isUnknown = (column: number) =>
    ![SOLD_AT, REST].some((one) => one.test(textOf(column))) && !isEarnedNamed(textOf(column));
  // A kiosk that writes down what it spent sells bread as it sells cigarettes.
  const areGoods =
    named.some((column) => isAllSpent(textOf(column))) && others.length > 0 && others.every(isUnknown);
  // Beside all that came stands what was spent.
  const [all, another] = others.filter((column) => CAME.test(textOf(column)));
  const isBesideAll = (column: number) =>
    all !== undefined && another === undefined && !named.length && isUnknown(column);
  const spent = money.filter((column) =>
    named.includes(column) ? !(areGoods && GOODS.test(textOf(column))) : isBesideAll(column),
  );
  const taken = money.filter((column) => !spent.includes(column));
  const received = taken.filter((column) =>
    taken.some((sale) => isPriceOf({ texts, money, below }, sale, [column])),
  );
  const earned = taken.filter((column) => !received.includes(column));
  const isAny = (columns: readonly number[], ...names: readonly RegExp[]) =>
    columns.some((column) => names.some((name) => name.test(textOf(column))));
  const isTaken = (column: number) =>
    [CAME, TURNOVER, SOLD_AT, PRICE].some((name) => name.test(textOf(column)));
  const isBalance = (column: number) =>
    below.length > 1 &&
    below.every((row, at) => {
      const before = numberIn(below[at - 1] ?? [], column);
      const came = sumOf(
        row,
        earned.filter((other) => other !== column),
      );
      return !at || before.plus(came).minus(sumOf(row, spent)).eq(numberIn(row, column));
    });
  const paid = spent.filter((column) => PAID.test(textOf(column)));
  const ways = earned.filter((column) => PAID_BY.test(textOf(column)));
  // Whoever pays a staff has earned it in what stands beside it.
  const ofStaff = spent.filter((column) => isOfStaff(textOf(column)));
  const paysStaff =
    ofStaff.length > 0 &&
    earned.length === 1 &&
    below.every((row) => sumOf(row, ofStaff).lte(sumOf(row, earned)));
  const isUnclear =
    arePaidOf({ texts, money, below }, paid, earned) ||
    (ways.length === earned.length && arePaidOf({ texts, money, below }, ways, spent)) ||
    earned.some((column) => (isRest(textOf(column)) && !isTaken(column)) || isBalance(column)) ||
    money.some(
      (column) => FEE.test(textOf(column)) && !CAME.test(textOf(column)) && !SOLD_AT.test(textOf(column)),
    ) ||
    // Beside "Gelir" and "Gider" it is what came of them.
    (texts.some((text) => ALL_SPENT.test(text)) && isAny(earned, ALL_INCOME)) ||
    (below.length < 2 && !paysStaff && (earned.length > 1 || !isAny(spent, WENT, COST_NAMED))) ||
    (earned.length > 1 && isAny(earned, TURNOVER)) ||
    isAny(spent, OTHER_COST) ||
    // "Toplam" and "Faturalı" may both be of what was bought, and a garage sells parts and work.
    (isAny(earned, TOTAL) &&
      !spent.every((column) => WENT.test(textOf(column)) && !PAID.test(textOf(column)))) ||
    isAny(earned, BILLED) ||
    // All that came in holds the labour, too; what goods were sold for doesn't.
    (!paysStaff &&
      isAny(spent, ALSO_SOLD) &&
      !earned.every((column) => [CAME, PAID_BY, SOLD_AT].some((name) => name.test(textOf(column))))) ||
    // A tea house sells tea beside what its tables bring.
    (earned.every((column) => AT_TABLES.test(textOf(column))) &&
      spent.every((column) => GOODS.test(textOf(column))));
  return !isUnclear && (isAny(spent, WENT, COST_NAMED) || earned.every(isTaken) || paysStaff)
    ? {
        earned,
        spent,
        within: [],
        asked: [
          ...earned.filter((column) => !isEarnedNamed(textOf(column))),
          // Who sells toast may sell tea as well.
          ...spent.filter(
            (column) => !named.includes(column) || (GOODS.test(textOf(column)) && earned.some(isUnknown)),
          ),
        ],
        maybeWithin: received,
      }
    : null;
}
