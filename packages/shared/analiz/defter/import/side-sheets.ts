// A workbook may keep what was sold on one sheet and what was bought on another.
import { hasAmounts, JOINED_SHEETS } from '../../../sheets/best-sheet.ts';
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { cellText, isEmptyRow, type Row, type SheetData, widthOf } from '../../../sheets/sheet.ts';
import { BOOK_IMPORT_COLUMN_LABELS, BOOK_IMPORT_COLUMNS } from './columns.ts';
import { type BookImportLayout, detectBookImportLayout } from './layout.ts';

/** Goods that are sent back are still known by their invoice's type, which "Satış" in the row would hide. */
const SIDES: ReadonlyMap<string | undefined, { isIncome: boolean; told: string }> = new Map([
  ['satis', { isIncome: true, told: 'Giden' }],
  ['giden', { isIncome: true, told: 'Giden' }],
  ['gelir', { isIncome: true, told: 'Gelir' }],
  ['alis', { isIncome: false, told: 'Gelen' }],
  ['gelen', { isIncome: false, told: 'Gelen' }],
  ['gider', { isIncome: false, told: 'Gider' }],
]);
const TITLE =
  /^(?:20\d\d )?(satis|giden|alis|gelen|gelir|gider)(?:ler|lar)?(?: (?:e )?(?:fatura|belge|kayit|liste|defter|tablo|sayfa)\w*)*(?: 20\d\d)?$/;

interface ListSheet extends BookImportLayout {
  index: number;
  rows: readonly Row[];
  side: { isIncome: boolean; told: string } | undefined;
}

function listIn({ name, rows }: SheetData, index: number): ListSheet | [] {
  const layout = detectBookImportLayout(rows);
  if (!layout || !hasAmounts(rows, layout.headerRow, layout.mapping.amount)) return [];
  const titles = [name, ...rows.slice(0, layout.headerRow).flat()];
  const words = titles.map((title) => TITLE.exec(normalizeImportText(title))?.[1]);
  return { ...layout, index, rows, side: SIDES.get(words.find(Boolean)) };
}

type ListOf = Pick<ListSheet, 'rows' | 'headerRow' | 'mapping'> & Partial<Pick<ListSheet, 'side'>>;
const headingsOf = ({ rows, headerRow }: ListOf): Row => rows[headerRow] ?? [];
const below = ({ rows, headerRow }: ListSheet): Row[] =>
  rows.slice(headerRow + 1).filter((row) => !isEmptyRow(row));

/** For each column of the second list the one that holds the same in the first; what that lacks follows behind. */
export function columnsInFirst(first: ListOf, second: ListOf): ReadonlyMap<number, number> {
  const headings = headingsOf(first).map(normalizeImportText);
  const columns = new Map<number, number>();
  // A sheet of dues has its receipts and its expenses in a column each; the other sheet's are one of them.
  const { expenseAmount, expenseVat, ...plain } = first.mapping;
  const isSpent = expenseAmount !== undefined && second.side?.isIncome === false;
  const known =
    isSpent && second.mapping.expenseAmount === undefined
      ? { ...plain, amount: expenseAmount, ...(expenseVat !== undefined && { vat: expenseVat }) }
      : first.mapping;
  for (const field of BOOK_IMPORT_COLUMNS) {
    const [own, same] = [second.mapping[field], known[field]];
    if (own !== undefined && same !== undefined) columns.set(own, same);
  }
  const taken = new Set([...columns.values(), ...Object.values(first.mapping)]);
  let behind = widthOf(first.rows);
  for (const [column, heading] of headingsOf(second).entries()) {
    if (columns.has(column) || !cellText(heading)) continue;
    const same = headings.indexOf(normalizeImportText(heading));
    const place = same < 0 || taken.has(same) ? behind++ : same;
    taken.add(place);
    columns.set(column, place);
  }
  return columns;
}

/** The two lists as one more sheet, whose rows tell from which they are. */
export function withSidesJoined(sheets: readonly SheetData[]): readonly SheetData[] {
  // A summary beside them holds nothing of its own.
  const [first, second, third] = sheets.flatMap(listIn).filter(({ side }) => side);
  if (!first?.side || !second?.side || third || first.side.isIncome === second.side.isIncome) return sheets;
  // A column of their own tells more.
  if (first.mapping.kind !== undefined || second.mapping.kind !== undefined) return sheets;
  const columns = columnsInFirst(first, second);
  const kindAt = Math.max(widthOf(first.rows), ...[...columns.values()].map((column) => column + 1));
  const placed = (row: Row): Row => {
    const cells = Array.from<Row[number]>({ length: kindAt }).fill(null);
    for (const [from, to] of columns) cells[to] = row[from];
    return cells;
  };
  const withKind = (row: Row, kind: string): Row => [
    ...row,
    ...Array.from<null>({ length: kindAt - row.length }).fill(null),
    kind,
  ];
  const headings = placed(headingsOf(second)).map((heading, column) => headingsOf(first)[column] ?? heading);
  const { told: ofFirst } = first.side;
  const { told: ofSecond } = second.side;
  const rows = [
    ...first.rows.slice(0, first.headerRow),
    withKind(headings, BOOK_IMPORT_COLUMN_LABELS.kind),
    ...below(first).map((row) => withKind(row, ofFirst)),
    ...below(second).map((row) => withKind(placed(row), ofSecond)),
  ];
  return [...sheets, { name: JOINED_SHEETS, rows, parts: [first.index, second.index] }];
}
