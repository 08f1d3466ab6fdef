// A page may have two tables beside each other, each with days and amounts of its own: receipts and expenses, or two months.
import { normalizeImportText, readDate } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, isEmptyRow, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { BOOK_ENTRY_KIND_DEFS, type BookEntryKind } from '../../entries.ts';
import { monthsEnd, type PeriodDays } from '../days/month-ends.ts';
import { numberIn } from '../headings/cells.ts';
import {
  BOOK_IMPORT_COLUMN_LABELS,
  BOOK_IMPORT_COLUMNS,
  type BookImportColumn,
} from '../headings/columns.ts';
import { BOOK_IMPORT_DETECTION, isAmountReceived, layoutOf, matchColumn } from '../headings/layout.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { kindOfTitle } from './sections.ts';
import { sideNamed } from './side-sheets.ts';

interface Table {
  headings: Row;
  below: readonly Row[];
  /** What stands above it or, without a title, what its headings say. */
  title: string;
  kind: BookEntryKind | null;
  /** The last day of the month that its title names. */
  month: string | null;
}

/** The row of headings that names the same day twice, and where the second table begins. */
function besideIn(rows: readonly Row[]): { at: number; start: number } | null {
  for (const [at, row] of rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).entries()) {
    const texts = Array.from(row, normalizeImportText);
    const [first, second, third] = texts.flatMap((text, column) =>
      matchColumn(text, true) === 'date' ? [column] : [],
    );
    if (first === undefined || second === undefined || third !== undefined || texts[first] !== texts[second])
      continue;
    const isEmpty = (column: number) => rows.slice(at).every((one) => !cellText(one[column]));
    const gap = texts.findLastIndex((_, column) => column > first && column < second && isEmpty(column));
    // Without one, both begin as many columns before their day.
    return { at, start: gap < 0 ? second - first + texts.findIndex(Boolean) : gap + 1 };
  }
  return null;
}

/** "SATIŞLAR", "EKİM GİDERLERİ", "ÇIKAN PARA" */
export function kindNamed(title: Cell): BookEntryKind | null {
  const isIncome = sideNamed(title)?.isIncome ?? isAmountReceived(title);
  return kindOfTitle(title) ?? (isIncome === null ? null : isIncome ? 'gelir' : 'gider');
}

export const isSpent = (kind: BookEntryKind | null) => kind === 'gider' || kind === 'emtia_alis';

/** Whether two tables are told apart: one of an unknown side is what its user says of the list. */
const areApart = ([one, other]: readonly Pick<Table, 'kind' | 'month'>[]): boolean =>
  one?.month && other?.month
    ? one.month !== other.month
    : (one?.kind ?? other?.kind ?? null) !== null &&
      isSpent(one?.kind ?? null) !== isSpent(other?.kind ?? null);

/** Both tables, by the titles above them or by what their headings say. */
function tablesOf(
  rows: readonly Row[],
  period: PeriodDays,
): { at: number; titled: number; tables: Table[] } | null {
  const { at, start } = besideIn(rows) ?? { at: -1, start: 0 };
  const halves = (row: Row = []): Row[] => [row.slice(0, start), row.slice(start)];
  const headings = halves(rows[at]);
  const told = (cells: Row): Pick<Table, 'title' | 'kind' | 'month'> => {
    const titles = cells.filter(cellText);
    const title = titles.find(kindNamed) ?? titles[0] ?? null;
    const month = /\p{L}/u.test(cellText(title)) ? readDate(monthsEnd(title, period) ?? null) : null;
    return { title: cellText(title), kind: kindNamed(title), month };
  };
  const above = rows.slice(0, Math.max(at, 0));
  const titled = above.findLastIndex((row) => {
    const titles = halves(row);
    return titles.every((half) => half.some(cellText)) && areApart(titles.map(told));
  });
  // "Satış" over texts or amounts is no title of goods.
  const ofHeadings = (half: Row): ReturnType<typeof told> => {
    const { kind, ...side } = told(half);
    return { ...side, kind: kind && (isSpent(kind) ? kind : 'gelir'), month: null };
  };
  const sides = titled < 0 ? headings.map(ofHeadings) : halves(rows[titled]).map(told);
  if (at < 0 || !areApart(sides)) return null;
  const tables = sides.map((side, half) => ({
    ...side,
    headings: headings[half] ?? [],
    below: rows.slice(at + 1).map((row) => halves(row)[half] ?? []),
  }));
  return { at, titled, tables };
}

/** What each column of a table holds: a field of an entry, or whatever its heading says. */
function fieldsOf({ headings, below }: Table): Map<string, number> {
  const { mapping } = layoutOf(headings, 0);
  const known = new Set(Object.values(mapping));
  const others = [...headings.keys()].filter((column) => cellText(headings[column]) && !known.has(column));
  const [amounts, texts] = [true, false].map((isAmount) =>
    others.filter((column) => holdsAmounts(below, column) === isAmount),
  );
  const fields = new Map<string, number>(Object.entries(mapping));
  const [amount = -1, another] = amounts ?? [];
  if (!fields.has('amount') && amount >= 0 && another === undefined) fields.set('amount', amount);
  const [text = -1] = texts ?? [];
  if (!fields.has('description') && text >= 0) fields.set('description', text);
  const placed = new Set(fields.values());
  for (const column of others)
    if (!placed.has(column)) fields.set(normalizeImportText(headings[column]), column);
  return fields;
}

const PAID = /^(?:oden|odeme|tediye)/;
const TELLING = ['counterparty', 'documentNo', 'description'];

/** A job or a bill with the day on which it was paid, and how much of it: no second table. */
function arePayments(
  [own, paid]: readonly Table[],
  [ofOwn, ofPaid]: readonly Map<string, number>[],
): boolean {
  if (!own || !paid || !ofOwn || !ofPaid) return false;
  const [owed = -1, settled = -1] = [ofOwn, ofPaid].map((fields) => fields.get('amount'));
  return (
    TELLING.some((field) => ofOwn.has(field)) &&
    !TELLING.some((field) => ofPaid.has(field)) &&
    // Beside money that came in others were paid.
    !isAmountReceived(own.headings[owed] ?? null) &&
    PAID.test(normalizeImportText(paid.headings[settled])) &&
    own.below.every((row, at) => numberIn(paid.below[at] ?? [], settled).lte(numberIn(row, owed)))
  );
}

const isField = (name: string): name is BookImportColumn =>
  BOOK_IMPORT_COLUMNS.some((field) => field === name);

/** Puts the second table below the first, in its columns, and tells the side or the month of each row. */
export function withTablesStacked(sheet: SheetData, period: PeriodDays): SheetData {
  const { rows } = sheet;
  const { at, titled, tables } = tablesOf(rows, period) ?? { at: -1, titled: -1, tables: [] };
  const fields = tables.map(fieldsOf);
  const areTables = fields.every((one) => one.has('amount') && one.has('date'));
  if (at < 0 || !areTables || (titled < 0 && arePayments(tables, fields))) return sheet;
  const isNamed = fields.map((own) => own.has('description') || own.has('counterparty'));
  const names = [
    ...new Set([
      ...fields.flatMap((own) => [...own.keys()]),
      ...(isNamed.includes(false) ? ['description'] : []),
    ]),
  ];
  const headingOf = (field: string): Cell => {
    const own = tables.flatMap(
      ({ headings }, table) => cellText(headings[fields[table]?.get(field) ?? -1]) || [],
    );
    const [known = null, another] = new Set(own);
    if (
      !isField(field) ||
      (another === undefined && matchColumn(normalizeImportText(known), false) === field)
    )
      return known;
    return field === 'amount' ? 'Tutar' : BOOK_IMPORT_COLUMN_LABELS[field];
  };
  const placed = tables.flatMap(({ below, title, kind, month }, table) => {
    const own = fields[table] ?? new Map<string, number>();
    const cellOf = (row: Row, field: string): Cell => {
      const cell = row[own.get(field) ?? -1] ?? null;
      if (field === 'date' && month && /^\d{1,2}$/.test(cellText(cell)))
        return readDate(`${month.slice(0, 8)}${cellText(cell).padStart(2, '0')}`) ?? cell;
      return field === 'description' && !isNamed[table] && cellText(row[own.get('date') ?? -1])
        ? title
        : cell;
    };
    return below.flatMap((row) => {
      // The first table's rows keep their numbers.
      if (isEmptyRow(row)) return table ? [] : [[]];
      return [[...names.map((field) => cellOf(row, field)), kind && BOOK_ENTRY_KIND_DEFS[kind].label]];
    });
  });
  const isSided = tables.some(({ kind }) => kind);
  const above = rows.slice(0, at).map((row, index) => (index === titled ? [] : row));
  return {
    ...sheet,
    rows: [...above, [...names.map(headingOf), isSided ? BOOK_IMPORT_COLUMN_LABELS.kind : null], ...placed],
  };
}
