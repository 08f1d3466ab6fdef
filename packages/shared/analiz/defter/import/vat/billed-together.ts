// Labour, material and transport of one bill: what closes each row's total with the VAT of its sum was billed, whatever it is called.
import type { Decimal } from '../../../../money/decimal.ts';
import { ZERO } from '../../../../money/decimal.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { numberIn } from '../headings/cells.ts';
import { matchColumn } from '../headings/layout.ts';
import { WITHIN } from '../headings/read-names.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { RESULT } from '../kinds/words.ts';
import { choicesOf } from './charges-in-total.ts';
import { columnsOf, isReadSo, TAX_NAMED } from './proven-taxes.ts';
import { areNear, type Column, isNear, isNone, LOWERS, less, sumOf, type Values } from './values.ts';

const MOST_COLUMNS = 8;
/** So many parts of a bill may have a rate each. */
const MOST_RATED = 3;
const WITHHELD = /tevkif|stopaj/;

const isTaxed = (base: Values, vat: Values): boolean =>
  vat.every((tax, at) => !tax || VAT_RATES.some((rate) => isNear(((base[at] ?? 0) * rate) / 100, tax)));

/** One rate for each of the parts, in all rows: material may bear another than labour. */
function isTaxedByParts(parts: readonly Values[], vat: Values): boolean {
  const [first, ...others] = parts;
  if (!first) return vat.every((tax) => isNear(tax, 0, MOST_COLUMNS));
  return VAT_RATES.some((rate) =>
    isTaxedByParts(
      others,
      vat.map((tax, at) => tax - ((first[at] ?? 0) * rate) / 100),
    ),
  );
}

/** Each rate's VAT tells its own base, as far as its kuruş do. */
const isTaxedByRates = (base: Values, vats: readonly Column[]): boolean =>
  base.every((value, at) => {
    const taxes = vats.flatMap(({ rate, values }) => (rate && values[at] ? [{ rate, tax: values[at] }] : []));
    const sum = taxes.reduce((all, { rate, tax }) => all + (tax * 100) / rate, 0);
    const rounded = taxes.reduce((all, { rate }) => all + 100 / rate, 0);
    return !taxes.length || isNear(sum, value, rounded);
  });

const signed = (one: Column): Values =>
  LOWERS.test(one.text) ? one.values.map((value) => -Math.abs(value)) : one.values;

/** The columns that make one base, with it and its VAT; null where a single column has it, or nothing proves more. */
function billedIn(read: readonly Column[]) {
  const columns = read.filter(({ values }) => !isNone(values));
  const withheld = columns.filter(({ text }) => WITHHELD.test(text));
  const plain = columns.filter((one) => !withheld.includes(one));
  const vats = plain.filter(({ text }) => TAX_NAMED.test(text));
  const money = plain.filter((one) => !vats.includes(one) && !RESULT.test(one.text));
  const areOfRates = vats.length > 1;
  const isOpen = areOfRates && vats.some(({ rate }) => !rate);
  if (!vats.length || isOpen || money.length > MOST_COLUMNS) return null;
  const rows = vats[0]?.values.length ?? 0;
  const vat = sumOf(
    vats.map(({ values }) => values),
    rows,
  );
  const kept = sumOf(
    withheld.map(({ values }) => values),
    rows,
  );
  const bases = money
    .flatMap(({ values }) => [values, sumOf([values, kept], rows)])
    .map((whole) => less(whole, vat));
  const isOfTotal = (some: readonly Column[]) =>
    bases.some((base) => areNear(base, sumOf(some.map(signed), rows)));
  const isBilled = (some: readonly Column[]) => {
    const [base, own] = [sumOf(some.map(signed), rows), some.map(signed)];
    if (areOfRates) return isTaxedByRates(base, vats);
    // What stands beside a base isn't in it.
    const isWhole = some.some(({ text }) => matchColumn(text, true) === 'amount');
    return isTaxed(base, vat) || (!isWhole && some.length <= MOST_RATED && isTaxedByParts(own, vat));
  };
  // What a platform keeps of a sale bears VAT, too: its payout lacks both.
  const all = choicesOf(money).filter((some) => some.length > 0);
  const isKeptOf = (whole: Column, rest: Column) =>
    all.some(
      (some) =>
        !some.includes(whole) &&
        areNear(less(whole.values, rest.values), sumOf([vat, ...some.map(({ values }) => values)], rows)),
    );
  const isPaidOut = plain.some(
    (rest) => RESULT.test(rest.text) && money.some((whole) => isKeptOf(whole, rest)),
  );
  // Without a total several rows prove by their VAT alone what was billed.
  const parts =
    all.find((some) => isOfTotal(some) && isBilled(some)) ??
    (rows > 1 && !areOfRates && !isPaidOut ? all.find(isBilled) : undefined);
  const isProven = vat.some((tax, at) => tax && (parts ?? []).filter(({ values }) => values[at]).length > 1);
  return parts && isProven ? { parts, base: sumOf(parts.map(signed), rows), vat } : null;
}

/** Adds them up, where the list was read otherwise: a bill's material is no cost of who wrote it. */
export function withBilledTogether(sheet: SheetData, read: SheetData | undefined): SheetData {
  if (isSaidOf(sheet)) return sheet;
  const { headerRow, columns } = columnsOf(sheet);
  const billed = headerRow < 0 ? null : billedIn(columns);
  if (!billed || (read && isReadSo(read, [billed], false))) return sheet;
  const { parts } = billed;
  const sumIn = (row: Row) =>
    parts.reduce<Decimal>((sum, { column, text }) => {
      const value = numberIn(row, column);
      return LOWERS.test(text) ? sum.minus(value.abs()) : sum.plus(value);
    }, ZERO);
  const headings = parts.reduce<Row>(
    (row, { column }) => row.with(column, WITHIN),
    Array.from(sheet.rows[headerRow] ?? []),
  );
  return withColumns({ ...sheet, rows: sheet.rows.with(headerRow, headings) }, headerRow, [
    {
      heading: 'Matrah',
      cellOf: (row) => (parts.some(({ column }) => cellText(row[column])) ? sumIn(row).toNumber() : null),
    },
  ]);
}
