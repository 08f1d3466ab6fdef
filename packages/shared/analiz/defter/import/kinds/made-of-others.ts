// Columns that follow from others: totals, differences, running sums and what went back.

import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { kindNamed } from '../headings/cells.ts';
import { matchColumn, sideOfVat } from '../headings/layout.ts';
import {
  bearsCostsName,
  isAdded,
  isIncome,
  isPlain,
  type KindColumn,
  numberIn,
  sumIn,
  valueIn,
} from './kind-column.ts';
import { holdsAmounts } from './measures.ts';
import { wholesOf } from './paid-parts.ts';
import { RETURNED, TURNOVER } from './words.ts';

const SUMMED = /^(?:toplam|genel|gunluk|haftalik|aylik) /;

/** Columns of what was sent back or let off; where the amount beside them is without it already, they change nothing. */
export function returnedColumns(
  all: readonly Row[],
  headerRow: number,
  counted: readonly KindColumn[],
): KindColumn[] {
  const rows = all.slice(headerRow + 1);
  const headings = Array.from(all[headerRow] ?? [], normalizeImportText);
  return headings.flatMap((text, column) => {
    if (!RETURNED.test(text) || !holdsAmounts(rows, column)) return [];
    const named = kindNamed(text.replace(/\b(?:iade|iskonto|indirim)\w*/, ''));
    const fitting = counted.filter(({ kind }) => !named || kind === named);
    const before = fitting.findLast((one) => one.column < column);
    // Customers send back what was sold, also where its costs stand between; bought goods may have gone back, too.
    const sold = before && !isIncome(before) && fitting.find(isIncome);
    const isEither = sold && before.kind === 'emtia_alis';
    const whole = sold && !isEither ? sold : (before ?? fitting[0]);
    const isLess = headings.some(
      (_, other) =>
        whole &&
        other !== column &&
        other !== whole.column &&
        rows.some((row) => numberIn(row[column])?.gt(0)) &&
        rows.every((row) => (sumIn(row, [whole, { column }]) ?? ZERO).eq(numberIn(row[other]) ?? ZERO)),
    );
    const heading = cellText(all[headerRow]?.[column]);
    return whole && !isLess
      ? [
          {
            ...whole,
            column,
            heading,
            isReturned: true as const,
            ...(isEither && { isAssumed: true as const }),
          },
        ]
      : [];
  });
}

/** What another column has come to by then, though the list may begin amid the year. */
export function isRunningSum(rows: readonly Row[], one: KindColumn, all: readonly KindColumn[]): boolean {
  const filled = rows.filter((row) => !row.some(namesTotal) && numberIn(row[one.column]));
  const amountsIn = (column: number) => filled.map((row) => numberIn(row[column]) ?? ZERO);
  const own = amountsIn(one.column);
  const isCopy = (column: number) => amountsIn(column).every((amount, at) => own[at]?.eq(amount));
  return all.some(({ column }) => {
    if (column === one.column || isCopy(column)) return false;
    const added = amountsIn(column);
    const before = (own[0] ?? ZERO).minus(added[0] ?? ZERO);
    // What was there before proves one row less.
    const fewest = (bearsCostsName(one) ? 3 : 2) + (before.isZero() ? 0 : 1);
    let sum = before;
    return (
      !before.isNegative() &&
      filled.length >= fewest &&
      added.some((amount, at) => at > 0 && !amount.isZero()) &&
      added.every((amount, at) => {
        sum = sum.plus(amount);
        return own[at]?.eq(sum);
      })
    );
  });
}

/** "Gelir" beside "Aidat" and "Bağış" may be what they come to. */
export function isSumOf(rows: readonly Row[], one: KindColumn, all: readonly KindColumn[]): boolean {
  if (!isPlain(one)) return false;
  const amountIn = (row: Row, column: KindColumn) => valueIn(row, column) ?? ZERO;
  const isCopy = (other: KindColumn) =>
    isPlain(other) && rows.every((row) => amountIn(row, other).eq(amountIn(row, one)));
  const others = all.filter((other) => isIncome(other) === isIncome(one) && !isCopy(other));
  return others.length > 0 && rows.every((row) => (sumIn(row, others) ?? ZERO).eq(amountIn(row, one)));
}

/** "Satış" beside "İçki satış" and "Yemek satış", "Toplam satış" behind its parts and "Ciro" are what others come to. */
export function isTotal(rows: readonly Row[], one: KindColumn, all: readonly KindColumn[]): boolean {
  const name = normalizeImportText(one.heading);
  const others = all.filter((other) => other !== one && !isAdded(other));
  const before = others.filter(({ column }) => column < one.column);
  const named = others.filter(({ heading }) => ` ${normalizeImportText(heading)} `.includes(` ${name} `));
  const parts = [
    // Two shops may pay the same rent.
    ...(named.length > 1 ? [named] : []),
    ...(TURNOVER.test(name) ? [others.filter(isIncome)] : []),
    ...(SUMMED.test(name) ? before.map((_, from) => before.slice(from)) : []),
  ];
  return parts.some(
    (some) =>
      some.length > 0 &&
      rows.every((row) => (sumIn(row, some) ?? ZERO).eq(numberIn(row[one.column]) ?? ZERO)),
  );
}

/** "Ciro" or "Fatura" beside what was sold or bought, and its VAT, is both together: the figures prove it. */
export function isWithVat(
  rows: readonly Row[],
  one: KindColumn,
  all: readonly KindColumn[],
  headings: readonly string[],
): boolean {
  const others = all.filter((other) => other !== one && !isAdded(other) && isIncome(other) === isIncome(one));
  return headings.some(
    (heading, vat) =>
      (matchColumn(heading, false) === 'vat' || sideOfVat(heading)) &&
      rows.some((row) => numberIn(row[vat])?.gt(0)) &&
      wholesOf(others).some((base) =>
        rows.every((row) =>
          (sumIn(row, [...base, { column: vat }]) ?? ZERO).eq(numberIn(row[one.column]) ?? ZERO),
        ),
      ),
  );
}

/** "Patron" behind a taxi's takings and costs is what they leave, whatever it is called. */
export function isRest(rows: readonly Row[], one: KindColumn, all: readonly KindColumn[]): boolean {
  const others = all.filter((other) => other !== one && !isAdded(other));
  const [received, spent] = [true, false].map((side) => others.filter((other) => isIncome(other) === side));
  const dated = rows.filter((row) => !row.some(namesTotal) && numberIn(row[one.column]));
  return (
    !isIncome(one) &&
    !bearsCostsName(one) &&
    others.every((other) => other.column < one.column) &&
    new Set(dated.map((row) => String(numberIn(row[one.column])))).size > 1 &&
    dated.every((row) =>
      (sumIn(row, received ?? []) ?? ZERO)
        .minus(sumIn(row, spent ?? []) ?? ZERO)
        .eq(numberIn(row[one.column]) ?? ZERO),
    )
  );
}

/** A column that is in each row what two before it differ by is a result, whatever it is called. */
export function isDifference(rows: readonly Row[], one: KindColumn, all: readonly KindColumn[]): boolean {
  const { column, category, heading } = one;
  const amountIn = (row: Row, at: number) => numberIn(row[at]) ?? ZERO;
  const before = all.filter((other) => other.column < column);
  return (
    // Rent that is what two others differ by is chance, and so is what is named a cost.
    !category &&
    !/\b(?:gideri|masrafi)$/.test(normalizeImportText(heading)) &&
    // The same figures twice, or their sum, prove no more than once.
    new Set(
      rows.flatMap((row) =>
        amountIn(row, column).isZero() || row.some(namesTotal) ? [] : amountIn(row, column).toString(),
      ),
    ).size > (bearsCostsName(one) ? 2 : 1) &&
    before.some((a) =>
      before.some(
        (b) =>
          a !== b &&
          rows.every((row) =>
            amountIn(row, a.column).minus(amountIn(row, b.column)).eq(amountIn(row, column)),
          ),
      ),
    )
  );
}
