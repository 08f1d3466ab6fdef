// A workbook may keep what was sold on one sheet and what was bought on another.
import { hasAmounts, JOINED_SHEETS, withJoinedSheet } from '../../../../sheets/best-sheet.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import {
  type Cell,
  cellText,
  isEmptyRow,
  type Row,
  type SheetData,
  widthOf,
} from '../../../../sheets/sheet.ts';
import { BOOK_IMPORT_COLUMN_LABELS, BOOK_IMPORT_COLUMNS } from '../headings/columns.ts';
import { type BookImportLayout, detectBookImportLayout } from '../headings/layout.ts';

/** Goods that are sent back are still known by their invoice's type, which "Satış" in the row would hide. */
const SIDES: ReadonlyMap<string | undefined, Side> = new Map([
  ['satis', { isIncome: true, told: 'Giden' }],
  ['giden', { isIncome: true, told: 'Giden' }],
  ['gelir', { isIncome: true, told: 'Gelir' }],
  ['alis', { isIncome: false, told: 'Gelen' }],
  ['gelen', { isIncome: false, told: 'Gelen' }],
  ['gider', { isIncome: false, told: 'Gider' }],
]);
const TITLE =
  /^(?:20\d\d )?(satis|giden|alis|gelen|gelir|gider)(?:ler|lar)?(?: (?:e )?(?:fatura|belge|kayit|liste|defter|tablo|sayfa)\w*)*(?: 20\d\d)?$/;
/** "Aidat", "Ocak tahsilatları", "Makbuzlar"; what is called a payment may be that of dues. */
const RECEIVED = /\b(?:gelir|hasilat|giris|tahsilat|aidat|odenti|bagis|makbuz)(?:ler|lar)?i?\b/;
const SPENT = /\b(?:gider|masraf|harcama|cikis)(?:ler|lar)?i?\b/;
/** "Aidat borçları" and "Gider bütçesi" tell of no money that moved, and "Gelir gider" of both sides. */
const OF_NEITHER =
  /\b(?:borc|alacak|tahakkuk|odenme\w+|kalan|butce|plan|tahmin|ozet|icmal|toplam|devir|gelir\w* (?:ve )?gider|giris\w* (?:ve )?cikis)/;

interface Side {
  isIncome: boolean;
  told: string;
  /** What else its name says: "Aidat". None where that is no more than its side. */
  title?: string;
}

export function sideNamed(title: Cell): Side | undefined {
  const folded = normalizeImportText(title);
  const told = TITLE.exec(folded)?.[1];
  if (told || OF_NEITHER.test(folded)) return SIDES.get(told);
  const side = SIDES.get(SPENT.test(folded) ? 'gider' : RECEIVED.test(folded) ? 'gelir' : undefined);
  return side && { ...side, title: cellText(title) };
}

interface ListSheet extends BookImportLayout {
  /** The sheets of the file from which it was made. */
  parts: readonly number[];
  rows: readonly Row[];
  side: Side | undefined;
}

function listIn({ name, rows, parts }: SheetData, index: number): ListSheet | [] {
  const layout = detectBookImportLayout(rows);
  if (!layout || !hasAmounts(rows, layout.headerRow, layout.mapping.amount)) return [];
  const titles = [name, ...rows.slice(0, layout.headerRow).flat()];
  return { ...layout, parts: parts ?? [index], rows, side: titles.map(sideNamed).find(Boolean) };
}

type SidedList = ListSheet & { side: Side };
type ListOf = Pick<ListSheet, 'rows' | 'headerRow' | 'mapping'> & Partial<Pick<ListSheet, 'side'>>;
const headingsOf = ({ rows, headerRow }: ListOf): Row => rows[headerRow] ?? [];
const below = ({ rows, headerRow }: Pick<ListSheet, 'rows' | 'headerRow'>): Row[] =>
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

/** "Daire 3", "D.3 Ali Ak", "3 nolu daire", "A Blok" */
const OF_FLAT =
  /^(?:d|daire|konut|villa|dukkan|kapi|bagimsiz bolum|uye|ogrenci)(?: no)? ?\d{1,4}\b|^\d{1,4} (?:no(?:lu)? )?daire\b|^(?:[a-z] blok|blok [a-z])\b/;
const isOfFlat = ({ name }: Pick<SheetData, 'name'>): boolean => OF_FLAT.test(normalizeImportText(name));

/** A list whose rows also tell what stands in its name. */
function withColumn(rows: readonly Row[], headerRow: number, heading: string, text: string): Row[] {
  const width = widthOf(rows);
  return rows.map((row, at) =>
    at < headerRow || isEmptyRow(row)
      ? row
      : [
          ...Array.from({ length: width }, (_, column) => row[column] ?? null),
          at === headerRow ? heading : text,
        ],
  );
}

/** The sheets that a list has for each flat as one, whose rows name it. */
function flatsJoined(sheets: readonly SheetData[]): SheetData | undefined {
  const named = sheets.map((sheet) => {
    const layout = isOfFlat(sheet) ? detectBookImportLayout(sheet.rows) : null;
    return layout ? { ...sheet, rows: withColumn(sheet.rows, layout.headerRow, 'Daire', sheet.name) } : sheet;
  });
  return withJoinedSheet(named, detectBookImportLayout, isOfFlat)[sheets.length];
}

const amountsIn = ({ mapping: { amount = -1, expenseAmount = -1 }, side, ...list }: SidedList): string[] =>
  below(list).flatMap((row) => cellText(row[side.isIncome ? expenseAmount : amount]) || []);

/**
 * Whether each of them has other money: beside sales, receipts are what came of them. Purchases have a sheet of their own beside
 * other costs, unless one repeats the other, as a list of dues may have the costs that stand on their own sheet, too.
 */
function areApart(lists: readonly SidedList[]): boolean {
  const costs = lists.filter(({ side }) => !side.isIncome);
  const spent = lists.map(amountsIn).filter(({ length }) => length);
  const isRepeated = spent.some((own, at) => {
    const others = new Set(spent.toSpliced(at, 1).flat());
    return own.filter((one) => others.has(one)).length * 2 > own.length;
  });
  return (
    lists.length - costs.length === 1 &&
    costs.length > 0 &&
    (costs.length === 1 || costs.every(({ side }) => !side.title)) &&
    new Set(costs.map(({ side }) => side.told)).size === costs.length &&
    !isRepeated
  );
}

/** Beside the words of another sheet its own name says what its rows are of. */
function withTitle(list: SidedList, others: readonly SidedList[]): SidedList {
  const isDescribed = ({ mapping }: ListOf) =>
    mapping.description !== undefined || mapping.expenseCategory !== undefined;
  const { rows, headerRow, mapping, side } = list;
  if (!side.title || isDescribed(list) || !others.some(isDescribed)) return list;
  return {
    ...list,
    rows: withColumn(rows, headerRow, BOOK_IMPORT_COLUMN_LABELS.description, side.title),
    mapping: { ...mapping, description: widthOf(rows) },
  };
}

/** Lists of one side each as one more sheet, whose rows tell from which they are. */
export function withSidesJoined(sheets: readonly SheetData[]): readonly SheetData[] {
  const flats = flatsJoined(sheets);
  const ofFlats = flats ? [listIn(flats, sheets.length)].flat() : [];
  // A summary beside them holds nothing of its own.
  const sided = [
    ...ofFlats.map((list) => ({ ...list, side: SIDES.get('gelir') })),
    ...sheets.flatMap((sheet, index) => (flats?.parts?.includes(index) ? [] : listIn(sheet, index))),
  ].flatMap(({ side, ...list }) => (side ? { ...list, side } : []));
  const apart = [sided, sided.filter(({ side }) => !side.title)].find(areApart) ?? [];
  const lists = apart.map((list) => withTitle(list, apart));
  const [first, ...others] = lists;
  // A column of their own tells more.
  if (!first || lists.some(({ mapping }) => mapping.kind !== undefined))
    return flats ? [...sheets, flats] : sheets;
  const headings = [...headingsOf(first)];
  const placed = others.map((list) => {
    const known = { ...first, rows: first.rows.with(first.headerRow, headings) };
    const columns = columnsInFirst(known, list);
    for (const [from, to] of columns) headings[to] ??= headingsOf(list)[from] ?? null;
    return { list, columns };
  });
  const kindAt = Math.max(widthOf(first.rows), headings.length);
  const withKind = (row: Row, kind: string): Row => [
    ...Array.from({ length: kindAt }, (_, column) => row[column] ?? null),
    kind,
  ];
  const rows = [
    ...first.rows.slice(0, first.headerRow),
    withKind(headings, BOOK_IMPORT_COLUMN_LABELS.kind),
    ...below(first).map((row) => withKind(row, first.side.told)),
    ...placed.flatMap(({ list, columns }) =>
      below(list).map((row) => {
        const cells: Cell[] = [];
        for (const [from, to] of columns) cells[to] = row[from] ?? null;
        return withKind(cells, list.side.told);
      }),
    ),
  ];
  return [...sheets, { name: JOINED_SHEETS, rows, parts: lists.flatMap(({ parts }) => parts) }];
}
