// Each column of amounts counts, follows from others or is named as what doesn't count; the rest is for the user to tell.
import { currencyOfHeading } from '../../../../kur/heading-currency.ts';
import { ZERO } from '../../../../money/decimal.ts';
import { decimalToMinor } from '../../../../money/minor.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { rateColumns } from '../../../../sheets/rate-columns.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { uncountedBy } from '../../uncounted.ts';
import { isFlat, withoutHome } from '../kinds/homes.ts';
import { isReadByKinds, type KindColumn } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { holdsAmounts, isGivenAway } from '../kinds/measures.ts';
import { MAYBE_TOLD_BY_HEAD, NO_KIND, OF_MONTH, PAID_BY, PAID_OR_SOLD, RESULT } from '../kinds/words.ts';
import { DISALLOWED } from '../rows/disallowed-parts.ts';
import { isUndone } from '../rows/row-meaning.ts';
import { COST_NAMED } from './cells.ts';
import type { BookImportMapping } from './columns.ts';
import { detectBookImportLayout, matchColumn } from './layout.ts';

/** Numbers of people, places and papers. */
const IDENTITY =
  /\b(?:vkn|tckn|tc|tel\w*|gsm|iban|ettn|uuid|id|barkod\w*|sicil|hesap|sube|masa|oda|kapi|sinif|puan|dosya|esas|karar|police|ruhsat|parsel|ada)\b/;
const IN_CASH = /\b(?:kasa|nakit|pesin|elden)\b/;
/** Beside sales and costs it may be more of them. */
const MONEY = /\b(?:fark\w*|net|brut|tutar|vergi\w*|odenen|odeme\w*|tahsil\w*|kesinti\w*|pay\w*|sahibine)\b/g;
/** Whole numbers below it are a count. */
const LEAST_AMOUNT_MINOR = 100_00;

/** "Satış %10" without its VAT beside it: whether that is in it the list doesn't tell. */
const OF_RATE = /^(?:% ?\d{1,2} )?((?:satis|alis|alim|gelir|gider|hasilat|ciro)\w*)(?: % ?\d{1,2})?$/;

const FEWEST_APART = 3;
const ROUNDED = 0.02;

/** A column's amounts, in kuruş. */
type Amounts = readonly number[];

/** Whether it is part of what another column adds up, a running sum, or what two others make together. */
export function isDerived(own: Amounts, all: readonly Amounts[]): boolean {
  const others = all.filter((other) => other !== own);
  const isPartOf = (total: Amounts) =>
    all.some((_, first) => {
      const sums = own.map(() => 0);
      return all.slice(first).some((part, at, parts) => {
        for (const [row, value] of part.entries()) sums[row] = (sums[row] ?? 0) + value;
        const added = parts.slice(0, at + 1);
        return (
          at > 0 &&
          added.includes(own) &&
          !added.includes(total) &&
          total.every((value, row) => value === sums[row])
        );
      });
    });
  const isRunningSumOf = (other: Amounts) => {
    let sum = 0;
    return other.every((value, row) => {
      sum += value;
      return sum === own[row];
    });
  };
  // What was in the till the day before, what came in and what went out.
  const isBalanceOf = (one: Amounts, other: Amounts) =>
    // A rent that stays as it is balances nothing.
    own.some((value) => value !== own[0]) &&
    own.every(
      (value, row) => row === 0 || value - (own[row - 1] ?? 0) === (one[row] ?? 0) - (other[row] ?? 0),
    );
  const isOfTwo = (one: Amounts, other: Amounts) => {
    const makes = (result: (a: number, b: number, row: number) => number) =>
      own.every((value, row) => result(one[row] ?? 0, other[row] ?? 0, row) === value);
    return (
      makes((a, b) => a - b) ||
      makes((a, b) => a + b) ||
      // What was there, what came in and what went out.
      others.some((third) => makes((a, b, row) => a + b - (third[row] ?? 0))) ||
      own.every((value, row) => Math.round((value * (one[row] ?? 0)) / 100) === other[row]) ||
      // A base with the VAT of its rate.
      own.every((value, row) => Math.abs(value - (one[row] ?? 0) * (1 + (other[row] ?? 0) / 100_00)) <= 1)
    );
  };
  return others.some(
    (one) =>
      one.every((value, row) => value === own[row]) ||
      isRunningSumOf(one) ||
      others.some((other) => one !== other && (isOfTwo(one, other) || isBalanceOf(one, other))) ||
      isPartOf(one),
  );
}

/**
 * The columns that make the amount and so count already: a cost's materials and labour, and what was kept back of a gross
 * wage, also where that is the amount only together with its employer's shares.
 */
function partsOf(
  amount: number,
  amounts: ReadonlyMap<number, Amounts>,
  open: readonly number[],
): ReadonlySet<number> {
  const columns = [...amounts.keys()];
  const runsTo = (total: number, beside = -1) =>
    columns.flatMap((_, first) => {
      const sums = (amounts.get(total) ?? []).map((_, row) => amounts.get(beside)?.[row] ?? 0);
      for (const [at, column] of columns.slice(first).entries()) {
        if (column === total || column === beside) break;
        for (const [row, value] of (amounts.get(column) ?? []).entries())
          sums[row] = (sums[row] ?? 0) + value;
        if (
          (at > 0 || beside >= 0) &&
          sums.some(Boolean) &&
          sums.every((sum, row) => sum === amounts.get(total)?.[row])
        )
          return columns.slice(first, first + at + 1);
      }
      return [];
    });
  const wages = columns.flatMap((gross) => {
    const own = gross === amount ? [] : runsTo(amount, gross);
    return own.length && own.every((column) => open.includes(column))
      ? [gross, ...own, ...runsTo(gross)]
      : [];
  });
  return new Set([...runsTo(amount), ...wages]);
}

/** Columns of amounts beside those that were read, of which nothing tells that they don't count. */
export function openColumns(
  all: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
  kinds: readonly KindColumn[],
): { column: number; heading: string }[] {
  const headings = all[headerRow] ?? [];
  const rows = all
    .slice(headerRow + 1)
    .filter((row) => row.some(cellText) && !row.some(namesTotal) && !isUndone(row));
  const isByKinds = isReadByKinds(headings, mapping, kinds);
  const counted = new Set([
    ...Object.values(mapping),
    ...rateColumns(headings).map(({ column }) => column),
    ...(isByKinds ? kinds.map(({ column }) => column) : []),
  ]);
  const { amount = -1, vat = -1 } = mapping;
  const amountIn = (row: Row, column: number) => readNumber(row[column] ?? null).value?.toNumber() ?? 0;
  /** What was paid by card is none of the cash that came in, nor of an amount that it exceeds. */
  const isWithin = (way: string, column: number) =>
    (IN_CASH.test(way) || !IN_CASH.test(normalizeImportText(headings[amount]))) &&
    rows.every(
      (row) =>
        amountIn(row, column) <= Math.abs(amountIn(row, amount) + amountIn(row, vat)) + ROUNDED ||
        !amountIn(row, amount),
    );
  const texts = Array.from(headings, normalizeImportText);
  const isOpen = (column: number) => {
    const text = withoutHome(normalizeImportText(headings[column]))
      .replace(/ kdv dahil$/, '')
      .replace(OF_RATE, '$1')
      .replace(/^(duzeltil|revize|guncel)\w* (?:tutar|bedel|fiyat)i?$/, '$1')
      .replace(MAYBE_TOLD_BY_HEAD, '')
      .replace(/.+/, (flat) => (isFlat(flat) ? 'kira' : flat));
    return !(
      !text ||
      counted.has(column) ||
      OF_MONTH.test(text) ||
      IDENTITY.test(text) ||
      (!isByKinds && (amount < 0 ? PAID_BY : PAID_OR_SOLD).test(text) && isWithin(text, column)) ||
      DISALLOWED.test(text) ||
      NO_KIND.test(isByKinds ? text.replace(MONEY, ' ') : text) ||
      uncountedBy(text) ||
      isGivenAway(text, texts) ||
      matchColumn(text, false) ||
      (currencyOfHeading(cellText(headings[column])) ?? 'TRY') !== 'TRY'
    );
  };
  const open = headings.flatMap((_, column) =>
    isOpen(column) && holdsAmounts(rows, column) ? [column] : [],
  );
  if (!open.length) return [];
  const amounts = new Map(
    headings.flatMap((heading, column) =>
      cellText(heading) && holdsAmounts(rows, column)
        ? [[column, rows.map((row) => Math.round((readNumber(row[column]).value?.toNumber() ?? 0) * 100))]]
        : [],
    ),
  );
  // What was paid in cash and by card makes the amount with its VAT.
  const [bases, taxes] = [amounts.get(amount), amounts.get(vat)];
  if (bases && taxes)
    amounts.set(
      headings.length,
      bases.map((base, row) => base + (taxes[row] ?? 0)),
    );
  const filled = [...amounts].filter(([, values]) => values.some(Boolean));
  const unexplainedBy = (isKnown: (column: number) => boolean) =>
    open.flatMap((column) => {
      const own = amounts.get(column) ?? [];
      const text = normalizeImportText(headings[column]);
      const isCount =
        !COST_NAMED.test(text) &&
        own.every((value) => value % 100 === 0 && Math.abs(value) < LEAST_AMOUNT_MINOR);
      const others = filled.flatMap(([at, values]) => (at === column || isKnown(at) ? [values] : []));
      // Of a car that isn't sold yet nothing is left.
      const settled = own.flatMap((value, row) => (value || !RESULT.test(text) ? [row] : []));
      const among = (values: Amounts) => settled.map((row) => values[row] ?? 0);
      const rest = among(own);
      const all = others.map((values) => (values === own ? rest : among(values)));
      return isCount || isDerived(rest, all) ? [] : [{ column, heading: cellText(headings[column]) }];
    });
  const found = unexplainedBy(() => true);
  // A total is what its parts make, but not all of them can come from each other.
  if (found.length || isByKinds || open.length < FEWEST_APART) return found;
  const parts = partsOf(amount, amounts, open);
  return unexplainedBy((column) => !open.includes(column)).filter(({ column }) => !parts.has(column));
}

/**
 * Whoever loads a list again for a column that it was asked about has the others in the book already: their amounts are
 * neither these nor their former ones.
 */
export function besideOpenColumn(
  rows: readonly Row[],
  headerRow: number,
  { amount = -1 }: BookImportMapping,
): (entry: { amountMinor: number; sourceRef?: string | null }) => boolean {
  const first = detectBookImportLayout(rows)?.mapping ?? {};
  const columns =
    first.amount === undefined || first.amount === amount
      ? []
      : openColumns(rows, headerRow, first, kindColumns(rows, headerRow)).map(({ column }) => column);
  if (!columns.includes(amount)) return () => false;
  const amountsIn = (some: readonly number[]) =>
    new Set(
      rows
        .slice(headerRow + 1)
        .flatMap((row) => some.map((column) => decimalToMinor(readNumber(row[column]).value ?? ZERO))),
    );
  const own = amountsIn([amount]);
  const others = amountsIn([first.amount ?? -1, ...columns]);
  return ({ amountMinor, sourceRef }) =>
    Boolean(sourceRef) && others.has(amountMinor) && !own.has(amountMinor);
}
