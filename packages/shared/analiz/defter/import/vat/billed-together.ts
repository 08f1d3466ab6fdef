// Labour, material and transport of one bill: what closes each row's total with the VAT of its sum was billed, whatever it is called.
import type { Decimal } from '../../../../money/decimal.ts';
import { ZERO } from '../../../../money/decimal.ts';
import { cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { numberIn } from '../headings/cells.ts';
import { WITHIN } from '../headings/read-names.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { RESULT } from '../kinds/words.ts';
import { choicesOf } from './charges-in-total.ts';
import {
  areNear,
  type Column,
  columnsOf,
  isNear,
  isNone,
  isReadSo,
  LOWERS,
  less,
  sumOf,
  TAX_NAMED,
  type Values,
} from './proven-taxes.ts';

const MOST_COLUMNS = 8;
const WITHHELD = /tevkif|stopaj/;

const isTaxed = (base: Values, vat: Values): boolean =>
  vat.every((tax, at) => !tax || VAT_RATES.some((rate) => isNear(((base[at] ?? 0) * rate) / 100, tax)));

const signed = (one: Column): Values =>
  LOWERS.test(one.text) ? one.values.map((value) => -Math.abs(value)) : one.values;

/** The columns that make one base, with it and its VAT; null where a single column has it, or nothing proves more. */
function billedIn(read: readonly Column[]) {
  const columns = read.filter(({ values }) => !isNone(values));
  const withheld = columns.filter(({ text }) => WITHHELD.test(text));
  const plain = columns.filter((one) => !withheld.includes(one));
  const [vat, another] = plain.filter(({ text }) => TAX_NAMED.test(text));
  const money = plain.filter((one) => one !== vat && !RESULT.test(one.text));
  if (!vat || another || money.length > MOST_COLUMNS) return null;
  const rows = vat.values.length;
  const kept = sumOf(
    withheld.map(({ values }) => values),
    rows,
  );
  const bases = money
    .flatMap(({ values }) => [values, sumOf([values, kept], rows)])
    .map((whole) => less(whole, vat.values))
    .filter((base) => isTaxed(base, vat.values));
  const parts = choicesOf(money).find((some) => {
    const sum = sumOf(some.map(signed), rows);
    return some.length > 0 && bases.some((base) => areNear(base, sum));
  });
  const isProven = vat.values.some(
    (tax, at) => tax && (parts ?? []).filter(({ values }) => values[at]).length > 1,
  );
  return parts && isProven ? { parts, base: sumOf(parts.map(signed), rows), vat: vat.values } : null;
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
