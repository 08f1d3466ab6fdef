import { ZvError } from '../../errors/zv-error.ts';
import {
  CURRENCY_HEADINGS,
  columnCurrencies,
  currencyOfHeading,
  currencyOfTitles,
  headingWithoutCurrency,
  mayHold,
  namedCurrency,
} from '../../kur/heading-currency.ts';
import { minorToDecimal } from '../../money/minor.ts';
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { totalDoubts } from '../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../sheets/sheet.ts';
import { statedUnit } from '../../sheets/stated-unit.ts';
import { formatMoneyMinor, formatNumber } from '../../text/display.ts';
import { foldText } from '../../text/folding.ts';
import { parseImportMoney } from './cells.ts';
import { IMPORT_HEADER_SCAN_ROWS } from './limits.ts';

/** Columns by their fields, and under `header` the row of the headings; from 0, and -1 or nothing for none. */
export type Mapping = Readonly<Record<string, number>>;

/** The headings of each field, normalised. */
export type HeaderLabels = Readonly<Record<string, readonly string[]>>;

export const labels = (listed: string): string[] => listed.split(', ');

export const BANK_LABELS = labels(
  'banka, banka adi, banka ismi, banka unvani, bankalar, kurum, finans kurulusu, bank',
);
export const CURRENCY_LABELS = [...CURRENCY_HEADINGS, 'doviz', 'dvz'];
export const DUE_LABELS = labels(
  'vade, vade tarihi, vadesi, odeme tarihi, odeme vadesi, son odeme tarihi, due date',
);
export const AMOUNT_LABELS = labels(
  'tutar, tutari, odeme tutari, odenecek tutar, meblag, amount, kalan tutar, acik tutar, bakiye, kalan, kalan bakiye, acik bakiye, guncel bakiye, kalan borc, acik borc, risk, risk tutari, risk bakiyesi, guncel risk, kalan risk, balance, outstanding, outstanding amount, outstanding balance',
);

export const isMapped = (mapping: Mapping, field: string): boolean => (mapping[field] ?? -1) >= 0;

export const isLabel = (cell: Cell, known: readonly string[] = []): boolean =>
  known.includes(normalizeImportText(cell));

/** The rows among which the headings are looked for, normalised. */
export const headRows = (rows: readonly Row[]): string[][] =>
  rows.slice(0, IMPORT_HEADER_SCAN_ROWS.value).map((row) => Array.from(row, normalizeImportText));

export const mappingOf = (headings: readonly string[], header: number, known: HeaderLabels): Mapping => ({
  header,
  ...Object.fromEntries(
    Object.entries(known).map(([field, names]) => [
      field,
      headings.findIndex((heading) => names.includes(heading)),
    ]),
  ),
});

/** What is still open, rather than what it once was. */
const OPEN_AMOUNT = /bakiye|kalan|acik|risk|balance|outstanding/;
export const isOpenAmount = (heading: Cell): boolean => OPEN_AMOUNT.test(foldText(cellText(heading)));

/**
 * The column of the amounts that belong to the lines' currencies: of several that fit the open one, and beside a column
 * in lira the one in the other currency.
 */
export function amountColumn(rows: readonly Row[], header: number, known: readonly string[]): number {
  const headings = rows[header] ?? [];
  const nameOf = (heading: Cell) =>
    headingWithoutCurrency(cellText(heading)).replace(/^(doviz|dvz) (?=tutar|bakiye|kalan|risk)/, '');
  const columns = headings.flatMap((heading, column) =>
    isLabel(heading, known) || known.includes(nameOf(heading)) ? [column] : [],
  );
  const currencies = columnCurrencies(headings, columns, rows.slice(header + 1));
  const isForeign = (column: number) => (currencies.get(column) ?? 'TRY') !== 'TRY';
  // Less than its amount may be payable of an invoice.
  const isPayable = (column: number) => /^odenecek/.test(nameOf(headings[column]));
  return (
    bestOf(
      columns,
      (column) =>
        1 +
        4 * Number(isForeign(column)) +
        2 * Number(isOpenAmount(headings[column])) +
        Number(isPayable(column)),
    ) ?? -1
  );
}

/**
 * Where each row of a debt that is paid in parts names the whole of it, the column of these parts: they add up to it. Else
 * the column of the amounts.
 */
export function partsColumn(
  rows: readonly Row[],
  { header = -1, amount = -1, reference = -1 }: Mapping,
): number {
  const minorIn = (row: Row, column: number) => parseImportMoney(row[column]) ?? 0;
  const owed = rows.slice(header + 1).filter((row) => minorIn(row, amount) && cellText(row[reference]));
  const debts = [...Map.groupBy(owed, (row) => cellText(row[reference])).values()];
  if (debts.every((own) => own.length === 1)) return amount;
  const columns = [...(rows[header] ?? []).keys()].filter(
    (column) => column !== amount && column !== reference,
  );
  return (
    columns.find((column) =>
      debts.every((own) => {
        const sum = own.reduce((whole, row) => whole + minorIn(row, column), 0);
        return own.every((row) => minorIn(row, column) > 0 && minorIn(row, amount) === sum);
      }),
    ) ?? amount
  );
}

/** Whether a list's own totals are those of the rows that were read of it; sums of several currencies tell nothing. */
export function ownTotalWarnings(
  rows: readonly Row[],
  header: number,
  columns: readonly number[],
  lines: readonly { sourceRow: number; currency: string }[],
): string[] {
  const [currency = '', another] = new Set(lines.map((line) => line.currency));
  if (another !== undefined) return [];
  const read = (column: number) =>
    new Map(
      lines.map(({ sourceRow }) => [sourceRow - 1, parseImportMoney(rows[sourceRow - 1]?.[column]) ?? 0]),
    );
  const totals = columns.map((column) => ({
    label: `“${cellText(rows[header]?.[column])}”`,
    column,
    amounts: read(column),
  }));
  return totalDoubts(rows, header, totals, (minor) =>
    currency ? formatMoneyMinor(minor, currency) : formatNumber(minorToDecimal(minor), 2),
  ).map((doubt) => `${doubt} Dosyada eksik ya da fazla satır olabilir.`);
}

/** What the sheet's name and the rows above its headings say. */
export const titlesOf = ({ name, rows }: SheetData, header = -1): string[] => [
  name,
  ...rows.slice(0, Math.max(header, 0)).flat().map(cellText),
];

/** In which currency the column of amounts is where the lines don't tell: its heading says so, or the title. */
export function statedCurrency(sheet: SheetData, { header, amount }: Mapping): string | null {
  const heading = cellText(sheet.rows[header ?? -1]?.[amount ?? -1]);
  const ofTitle = currencyOfTitles(titlesOf(sheet, header));
  return (
    currencyOfHeading(heading) ??
    (ofTitle && mayHold(namedCurrency(heading) ?? undefined, ofTitle) ? ofTitle : null)
  );
}

/** Whether the column says to hold lira though the line is in another currency. */
export const isLiraFor = (currency: string, heading: Cell): boolean =>
  currency !== '' && currency !== 'TRY' && currencyOfHeading(cellText(heading)) === 'TRY';

const SCALES = { bin: 1000, milyon: 1_000_000 };

/** Brings an amount to whole lira where the list says that its lira are thousands or millions. */
export function unitReader(rows: readonly Row[]): (minor: number | null, currency: string) => number | null {
  const unit = statedUnit(rows);
  return (minor, currency) => minor && minor * ((currency === 'TRY' && unit && SCALES[unit]) || 1);
}

/** The earliest of those with the highest score; a score of 0 doesn't count. */
export function bestOf<Item>(items: readonly Item[], score: (item: Item) => number): Item | undefined {
  const scores = items.map(score);
  const best = Math.max(0, ...scores);
  return best ? items[scores.indexOf(best)] : undefined;
}

export const NO_MAPPING: Mapping = { header: -1 };

export function assertDistinctColumns({ header: _, ...fields }: Mapping, message: string): void {
  const columns = Object.values(fields).filter((column) => column >= 0);
  if (new Set(columns).size < columns.length) throw new ZvError('DOGRULAMA', message);
}

export function assertLineCount(lines: readonly unknown[], most: number, message: string): void {
  if (lines.length > most) throw new ZvError('DOGRULAMA', message);
}

/** What was extended or amended has its new day or amount in a column of its own: "Vade" and "Revize Vade". */
const CHANGED =
  /^(revize|yeni|guncel|uzatilan|uzatilmis|temditli|tadilli|ertelenen|revised|new|amended|extended) /;
const MAY_CHANGE = ['due', 'amount'];
const stemOf = (heading: string) =>
  heading
    .replace(/\b(akreditif|l ?c|tarihi|date)\b/g, '')
    .replace(/s?i\b/g, '')
    .trim();

function changedColumn(headings: readonly string[], column: number): number {
  const own = headings[column];
  return own && !CHANGED.test(own)
    ? headings.findIndex(
        (heading) => CHANGED.test(heading) && stemOf(heading.replace(CHANGED, '')) === stemOf(own),
      )
    : -1;
}

/** The rows below the headings, each with its place and its cells by their fields, as they were last changed. */
export function bodyRows({ name, rows }: SheetData, mapping: Mapping) {
  const first = (mapping.header ?? -1) + 1;
  const headings = Array.from(rows[first - 1] ?? [], normalizeImportText);
  const changed = new Map(MAY_CHANGE.map((field) => [field, changedColumn(headings, mapping[field] ?? -1)]));
  return rows.slice(first).map((row, index) => ({
    place: { key: `${name}:${first + index + 1}`, sheet: name, sourceRow: first + index + 1 },
    row,
    cell(field: string): Cell {
      const newer = row[changed.get(field) ?? -1];
      return /[1-9]/.test(cellText(newer)) ? newer : row[mapping[field] ?? -1];
    },
  }));
}
