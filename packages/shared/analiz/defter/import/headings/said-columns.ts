// What a list's user says of its columns holds against their names and figures.
import { currencyOfHeading } from '../../../../kur/heading-currency.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { statedUnit } from '../../../../sheets/stated-unit.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { VAT_REMARK } from '../kinds/vat-remarks.ts';
import { RETURNED } from '../kinds/words.ts';
import { withFailuresUndone } from '../orders/sold-orders.ts';
import { rateToldIn } from '../vat/vat-headings.ts';
import { headingKey, headingsRowOf } from './column-questions.ts';
import { BOOK_IMPORT_DETECTION, datedHeadingsOf, holdsVat } from './layout.ts';

export const SAID_SIDES = ['gelir', 'gider', 'sayilmaz'] as const;
export type SaidSide = (typeof SAID_SIDES)[number];

/** A space that no user types stands before the word. */
const ENDINGS = { gelir: '\u202fgeliri', gider: '\u202fgideri' } as const;
const ENDING = /\u202f(geliri|gideri)$/;

/** The side that its user has told of a column. */
export const sideSaid = (heading: Cell): 'gelir' | 'gider' | null => {
  const [, word] = ENDING.exec(cellText(heading)) ?? [];
  return word ? (word === 'geliri' ? 'gelir' : 'gider') : null;
};

/** Whether its user has told what a sheet's columns are: then no figures need to prove it. */
export const isSaidOf = ({ rows }: SheetData): boolean =>
  rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).some((row) => row.some((cell) => sideSaid(cell)));

export const ownNameOf = (heading: Cell): string => cellText(heading).replace(ENDING, '');

/** What a list's user says of a column, by its place among those that have a heading. */
export interface SaidColumn {
  place: number;
  side: SaidSide;
}

/** The columns that have a heading, in their order. */
export function placesIn(rows: readonly Row[]): number[] {
  // Beside days "Nişan" is no April, and "Eylül" who works there.
  const isDated = datedHeadingsOf(rows) >= 0;
  return Array.from(rows[headingsRowOf(rows)] ?? []).flatMap((heading = null, column) =>
    headingKey(heading) || (isDated && cellText(heading)) ? [column] : [],
  );
}

/** What is said of some columns, by their places. */
export function placedIn(
  rows: readonly Row[],
  columns: readonly { column: number; side: SaidSide }[],
): SaidColumn[] {
  const places = placesIn(rows);
  return columns.flatMap(({ column, side }) => {
    const place = places.indexOf(column);
    return place < 0 ? [] : { place, side };
  });
}

/** What was said of a list, by its columns. */
export function sidesSaid(rows: readonly Row[], said: readonly SaidColumn[] = []): Map<number, SaidSide> {
  const places = said.length ? placesIn(rows) : [];
  return new Map(
    said.flatMap(({ place, side }) => {
      const column = places[place];
      return column === undefined ? [] : [[column, side] as const];
    }),
  );
}

/** "Usta payı" becomes "Usta payı gideri"; what counts for nothing is left out. */
export function withColumnsSaid(sheet: SheetData, said: readonly SaidColumn[] = []): SheetData {
  const sides = sidesSaid(sheet.rows, said);
  if (!sides.size) return sheet;
  const headerRow = headingsRowOf(sheet.rows);
  // An order that failed is told by names that no reader sees any more.
  const { rows } = withFailuresUndone(sheet);
  const changed = (row: Row, at: number): Row =>
    row.map((cell, column) => {
      const side = sides.get(column);
      if (side === 'sayilmaz') return null;
      return side && at === headerRow ? `${cellText(cell)}${ENDINGS[side]}` : cell;
    });
  return { ...sheet, rows: rows.map((row, at) => (at < headerRow ? row : changed(row, at))) };
}

/** As its user has it, but without what he says counts for nothing. */
export const withoutUncounted = (sheet: SheetData, said: readonly SaidColumn[] = []): SheetData =>
  withColumnsSaid(
    sheet,
    said.filter(({ side }) => side === 'sayilmaz'),
  );

/** A month, a rate, a currency: what else a heading tells of its amounts. */
const TELLS_MORE = new RegExp(`%|\\b(?:20\\d\\d|${FOLDED_MONTH_NAMES.join('|')})\\b`);
const HIDDEN = /Q([a-z]+)z(?!\p{L})/gu;

/** "Toplam Ciro" and " (KDV %20 dahil)", which goes on saying what VAT is in it. */
function partedNoun(noun: string): [string, string] {
  const plain = (rateToldIn(noun)?.bare ?? noun).replace(VAT_REMARK, ' ').trim();
  return plain && noun.startsWith(plain) ? [plain, noun.slice(plain.length)] : [noun, ''];
}

const letters = (at: number): string =>
  `${at < 26 ? '' : letters(Math.floor(at / 26) - 1)}${String.fromCharCode(97 + (at % 26))}`;

/** Whatever the columns that its user has told of are called, no reader takes them for something else. */
export function withoutNamesSaid(
  sheets: readonly SheetData[],
  read: (sheets: readonly SheetData[]) => readonly SheetData[],
): readonly SheetData[] {
  if (!sheets.some(isSaidOf)) return read(sheets);
  const names = new Map<string, string>();
  // The sheets of a year have the same columns.
  const hidden = (cell: Cell, column: number): Cell => {
    const heading = cellText(cell);
    const [noun, remark] = partedNoun(ownNameOf(heading));
    const tellsMore =
      [TELLS_MORE, RETURNED].some((name) => name.test(normalizeImportText(noun))) ||
      holdsVat(noun) ||
      currencyOfHeading(noun) ||
      statedUnit([[noun]]);
    if (!sideSaid(cell) || tellsMore) return cell;
    const own = `${column} ${noun}`;
    const name = names.get(own) ?? letters(names.size);
    names.set(own, name);
    return `Q${name}z${remark}${heading.slice(noun.length + remark.length)}`;
  };
  const withCells = (some: readonly SheetData[], change: (cell: Cell, column: number) => Cell) =>
    some.map((sheet) => ({ ...sheet, rows: sheet.rows.map((row) => row.map(change)) }));
  const prepared = read(withCells(sheets, hidden));
  const nouns = new Map([...names].map(([own, name]) => [name, own.slice(own.indexOf(' ') + 1)]));
  const shown = (cell: Cell): Cell =>
    typeof cell === 'string' ? cell.replace(HIDDEN, (all, name: string) => nouns.get(name) ?? all) : cell;
  return withCells(prepared, shown);
}
