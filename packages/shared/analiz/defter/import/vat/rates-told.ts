// "Satış (KDV %10 dahil)" beside costs: on which side a column stands has nothing to do with its rate. So the list is read without
// the rates, and their VAT is taken out of what counts.

import { type Decimal, ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { numberIn } from '../headings/cells.ts';
import { headingsRowOf } from '../headings/column-questions.ts';
import { detectBookImportLayout, matchColumn } from '../headings/layout.ts';
import { WITHIN } from '../headings/read-names.ts';
import { isSaidOf, placedIn, withColumnsSaid, withoutUncounted } from '../headings/said-columns.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { VAT_REMARK } from '../kinds/vat-remarks.ts';
import { PAYS_FOR_IT } from '../kinds/words.ts';
import { type RatedColumn, vatIn } from './rated-kinds.ts';
import { rateToldIn } from './vat-headings.ts';

/** More of them nobody has beside each other, and each doubles the sums that are tried. */
const MOST_COLUMNS = 12;

const minorIn = (row: Row, column: number): number => Math.round(numberIn(row, column).toNumber() * 100);

interface Told extends RatedColumn {
  /** Its heading without the rate and its VAT. */
  noun: string;
}

/** Which columns of money count on each side. */
interface Sides {
  money: readonly number[];
  earned: readonly number[];
  spent: readonly number[];
}

const isEntry = (row: Row): boolean => row.some(cellText) && !row.some(namesTotal);
const entriesOf = ({ rows }: SheetData, headerRow: number): Row[] =>
  rows.filter((row, at) => at > headerRow && isEntry(row));
const sumOf = (rows: readonly Row[], columns: readonly number[]): number =>
  rows.reduce((sum, row) => columns.reduce((all, column) => all + minorIn(row, column), sum), 0);

/** The columns that come to what was read on a side in each row: as few without a rate as it takes, and as few at all. */
function summedIn(
  below: readonly Row[],
  columns: readonly number[],
  rated: readonly Told[],
  sums: readonly number[],
): number[] | null {
  if (sums.every((sum) => sum === 0)) return [];
  const isRated = (column: number) => rated.some((one) => one.column === column);
  const ways = Array.from({ length: 2 ** columns.length }, (_, way) =>
    columns.filter((_column, at) => way & (2 ** at)),
  )
    .map((own) => ({
      own,
      others: own.length + own.filter((column) => !isRated(column)).length * MOST_COLUMNS,
    }))
    .sort((one, other) => one.others - other.others);
  const fits = (own: readonly number[]) =>
    below.every((row, at) => own.reduce((sum, column) => sum + minorIn(row, column), 0) === sums[at]);
  return ways.find(({ own }) => fits(own))?.own ?? null;
}

/** The sides of a list as it is read without its rates; null where that isn't known, or each row tells its own. */
function sidesOf(
  sheet: SheetData,
  headerRow: number,
  rated: readonly Told[],
  prepared: SheetData | undefined,
): Sides | null {
  const { mapping } = detectBookImportLayout(prepared?.rows ?? []) ?? {};
  const { amount, expenseAmount, collected } = mapping ?? {};
  // Of what was paid of a fee its own readers know the VAT.
  if (amount === undefined || expenseAmount === undefined || collected !== undefined) return null;
  const rows = sheet.rows.flatMap((row, at) =>
    at > headerRow && !row.some(namesTotal) ? [{ row, read: prepared?.rows[at] ?? [] }] : [],
  );
  const below = rows.map(({ row }) => row);
  const money = Array.from(sheet.rows[headerRow] ?? []).flatMap((heading, column) =>
    cellText(heading) && holdsAmounts(below, column) ? [column] : [],
  );
  if (money.length > MOST_COLUMNS) return null;
  const [earned, spent] = [amount, expenseAmount].map((field) =>
    summedIn(
      below,
      money,
      rated,
      rows.map(({ read }) => minorIn(read, field)),
    ),
  );
  return earned?.length && spent && !earned.some((column) => spent.includes(column))
    ? { money, earned, spent }
    : null;
}

const vatOn = (rated: readonly Told[], own: readonly number[]) => {
  const its = rated.filter(({ column }) => own.includes(column));
  return (row: Row): number => its.reduce<Decimal>((sum, one) => sum.plus(vatIn(one)(row)), ZERO).toNumber();
};

/** With the VAT of each side in a column of its own, and amounts without it. */
function withVatApart(
  sheet: SheetData,
  headerRow: number,
  rated: readonly Told[],
  { earned, spent }: Sides,
): SheetData {
  const named = rated.reduce<Row>(
    (given, { column, noun }) => given.with(column, noun),
    Array.from(sheet.rows[headerRow] ?? []),
  );
  const taxed = withColumns(
    { ...sheet, rows: sheet.rows.with(headerRow, named) },
    headerRow,
    [earned, spent].flatMap((own, at) => {
      const its = rated.filter(({ column }) => own.includes(column));
      // Beside the sum each column's own VAT tells its rate.
      const each = its.map(({ column }) => ({ heading: WITHIN, cellOf: vatOn(rated, [column]) }));
      const sum = { heading: at ? 'Gider KDV' : 'Gelir KDV', cellOf: vatOn(rated, own) };
      return its.length ? [sum, ...(its.length > 1 ? each : [])] : [];
    }),
  );
  const netIn = (row: Row): Row =>
    rated.reduce((net, one) => {
      const whole = numberIn(row, one.column);
      return whole.isZero() ? net : net.with(one.column, whole.minus(vatIn(one)(row)).toNumber());
    }, row);
  return { ...taxed, rows: taxed.rows.map((row, at) => (at > headerRow ? netIn(row) : row)) };
}

/** What a list comes to on both sides as it is read, and its VAT on both. */
function sumsRead({ rows }: SheetData): number[] {
  const { headerRow = 0, mapping = {} } = detectBookImportLayout(rows) ?? {};
  const below = rows.slice(headerRow + 1).filter(isEntry);
  return [mapping.amount, mapping.expenseAmount, mapping.vat, mapping.expenseVat].map((column = -1) =>
    sumOf(below, [column]),
  );
}

const RATE = /%\s?(\d{1,2})\b(?:['’]?l[iıuü]k\b)?|\b(\d{1,2})\s?%/u;
const OF_VAT = /\bkdv(?:\s?['’]?\s?l[iı])?(?!\p{L})/giu;
const TOLD_OTHERWISE =
  /\b(?:matrah\w*|vergi\w*|haric|kdv ?siz|stopaj|tevkifat|oran\w*|iskonto\w*|indirim\w*|komisyon\w*|alis\w*|alim\w*|gider\w*)\b/;

/** The noun and the rate of "%1 KDV'li Satış" and "Gıda (%1)". */
function takingsAtRate(heading: Cell = null): { noun: string; percent: number } | null {
  const text = cellText(heading);
  const [told = '', before, after] = RATE.exec(text) ?? [];
  const percent = Number(before ?? after);
  if (!told || !VAT_RATES.includes(percent) || TOLD_OTHERWISE.test(normalizeImportText(text))) return null;
  const noun = text
    .replace(told, ' ')
    .replace(OF_VAT, ' ')
    .replace(/[(),;:%-]|\s+/g, ' ')
    .trim();
  return { noun: noun || 'Satış', percent };
}

/** What a day's takings are made of at each VAT rate has that in it: customers are told such prices (KDVK md. 20). */
export function withTakingsRated(sheet: SheetData): SheetData {
  const headerRow = headingsRowOf(sheet.rows);
  const headings = Array.from(sheet.rows[headerRow] ?? []);
  const below = entriesOf(sheet, headerRow);
  const money = headings.flatMap((heading, column) =>
    cellText(heading) && (holdsAmounts(below, column) || takingsAtRate(heading)) ? [column] : [],
  );
  const rated = money.flatMap((column) => {
    const told = rateToldIn(headings[column] ?? null) ? null : takingsAtRate(headings[column]);
    return told ? [{ column, ...told }] : [];
  });
  const isRated = (column: number) => rated.some((one) => one.column === column);
  const sumIn = (row: Row) => rated.reduce((sum, { column }) => sum + minorIn(row, column), 0);
  const isTotalled = money.some(
    (column) => !isRated(column) && below.every((row) => minorIn(row, column) === sumIn(row)),
  );
  const isTaxTold = headings.some(
    (heading = null, column) =>
      !isRated(column) &&
      /\b(?:kdv(?! ?(?:dahil|li))|matrah|vergi|stopaj)/.test(normalizeImportText(heading)),
  );
  // A day's takings may have a remark, but neither a customer nor an invoice.
  const isOfCustomers = headings.some((heading) => {
    const text = normalizeImportText(heading);
    return (
      matchColumn(text, true) === 'counterparty' || PAYS_FOR_IT.test(text) || /^(?:e )?fatura\b/.test(text)
    );
  });
  if (rated.length < 2 || !isTotalled || isTaxTold || isOfCustomers) return sheet;
  const named = rated.reduce<Row>(
    (row, { column, noun, percent }) => row.with(column, `${noun} (KDV %${percent} dahil)`),
    headings,
  );
  return { ...sheet, rows: sheet.rows.with(headerRow, named) };
}

/**
 * The list with the VAT of its rates in columns of its own, and each column on the side on which it stands without its rate: itself
 * where that isn't known.
 */
export function withRatesTold(
  sheet: SheetData,
  read: (sheet: SheetData) => SheetData | undefined,
): SheetData {
  const headerRow = headingsRowOf(sheet.rows);
  const headings = Array.from(sheet.rows[headerRow] ?? []);
  const rated = headings.flatMap((heading = null, column) => {
    const told = rateToldIn(heading);
    return told ? [{ column, ...told, noun: told.bare.replace(VAT_REMARK, ' ').trim() }] : [];
  });
  if (isSaidOf(sheet) || !rated.length || !rated.every(({ isWithin }) => isWithin)) return sheet;
  const plain = rated.reduce<Row>((given, { column, bare }) => given.with(column, bare), headings);
  const prepared = read({ ...sheet, rows: sheet.rows.with(headerRow, plain) });
  const sides = sidesOf(sheet, headerRow, rated, prepared);
  if (!sides) return sheet;
  const { money, earned, spent } = sides;
  const net = withVatApart(sheet, headerRow, rated, sides);
  const [below, given] = [entriesOf(net, headerRow), entriesOf(sheet, headerRow)];
  const right = [
    ...[earned, spent].map((own) => sumOf(below, own)),
    ...[earned, spent].map((own) =>
      given.reduce((sum, row) => sum + Math.round(vatOn(rated, own)(row) * 100), 0),
    ),
  ];
  const isRight = (one: SheetData) =>
    sumsRead(read(one) ?? one).every((sum, at) => Math.abs(sum - (right[at] ?? 0)) <= given.length);
  const said = placedIn(
    net.rows,
    money.map((column) => ({
      column,
      side: earned.includes(column) ? 'gelir' : spent.includes(column) ? 'gider' : 'sayilmaz',
    })),
  );
  // As they are called, the columns keep the texts that belong to them.
  return [sheet, withoutUncounted(net, said)].find(isRight) ?? withColumnsSaid(net, said);
}
