// Jobs and what they cost may stand below each other on one page, the second list under a title or headings of its own.
import { ZERO } from '../../../../money/decimal.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import {
  type Cell,
  cellText,
  isEmptyRow,
  type Row,
  type SheetData,
  widthOf,
} from '../../../../sheets/sheet.ts';
import type { BookEntryKind } from '../../entries.ts';
import { namesGoodsOrCost } from '../../ordinary-words.ts';
import { kindNamed as kindOfHeading, numberIn } from '../headings/cells.ts';
import { layoutOf, matchColumn } from '../headings/layout.ts';
import { isSaidOf } from '../headings/said-columns.ts';
import { PAYS_FOR_IT } from '../kinds/words.ts';
import { kindOfTitle } from './sections.ts';
import { isSpent, kindNamed } from './tables-beside.ts';

/** "İŞLER", "Yaptığım işler", "Randevular", "Kestiğim faturalar" */
export const WORK =
  /^(?:yap(?:ilan|tigim|tigimiz) )?(?:is|hizmet|randevu|seans|ders|cekim|sefer|musteri)(?:ler|lar)(?:i|im)?$|^(?:kes|duzenle|sat|kazan)(?:di|ti)(?:gim|gimiz|klarim)\b/;
const SPENT = /^(?:al|ode|harca)di(?:gim|gimiz|klarim)\b/;
const JOB = /^(?:yapilan )?(?:is|islem|hizmet)$|^(?:is bedeli|kazanc|ucret|alinan)i?$/;
/** "Malzeme alımları", "Ocak giderleri": a note among the rows ends otherwise. */
const SIDE =
  /\b(?:gelir|hasilat|satis|gider|masraf|harcama|alis|alim)(?:lar|ler)(?:i|im|imiz)?$|^(?:gelir|gider|masraf|harcama)$/;
/** Of invoices and dues the payments stand below. */
const PAYMENTS = /\b(?:odeme|tahsilat)/;

const textsIn = (row: Row): Cell[] => row.filter(cellText);
const isValue = (cell: Cell): boolean => readNumber(cell).value !== null || readDate(cell) !== null;
const isTitle = (row: Row): boolean => textsIn(row).length === 1 && !textsIn(row).some(isValue);
export const isHeadings = (row: Row): boolean =>
  textsIn(row).length > 1 &&
  !row.some(isValue) &&
  row.some((cell) => matchColumn(normalizeImportText(cell), true) === 'date');

function sideOfTitle(title: Cell): BookEntryKind | null {
  const text = normalizeImportText(title);
  if (WORK.test(text)) return 'gelir';
  if (SPENT.test(text)) return 'gider';
  return kindNamed(title) ?? (SIDE.test(text) ? kindOfHeading(title) : null);
}

interface Table {
  /** Where its title stands, and what it says. */
  titled: number;
  title: Cell;
  /** None where it goes on under those above. */
  headed: number;
  headings: Row;
  /** By their place on the page. */
  rows: ReadonlyMap<number, Row>;
}

/** Every row of headings begins a table, and every title that tells a side. */
function tablesIn(rows: readonly Row[]): Table[] {
  const first = rows.findIndex(isHeadings);
  if (first < 0) return [];
  const tables: (Table & { rows: Map<number, Row> })[] = [];
  let titled = rows.slice(0, first).findLastIndex(isTitle);
  const begin = (headed: number) => {
    const title = rows[titled]?.find(cellText) ?? null;
    tables.push({ titled, title, headed, headings: rows[headed] ?? [], rows: new Map() });
    titled = -1;
  };
  for (const [at, row] of rows.entries()) {
    if (at < first || isEmptyRow(row)) continue;
    const title = rows[titled]?.find(cellText) ?? null;
    if (isHeadings(row)) {
      // Pages and months repeat the headings.
      if (String(row) !== String(tables.at(-1)?.headings) || sideOfTitle(title)) begin(at);
      titled = -1;
    } else if (isTitle(row) && !row.some(namesTotal)) titled = at;
    else {
      if (SIDE.test(normalizeImportText(title))) begin(-1);
      titled = -1;
      tables.at(-1)?.rows.set(at, row);
    }
  }
  return tables.filter((table) => table.rows.size);
}

const TITLES: Readonly<Partial<Record<BookEntryKind, string>>> = {
  emtia_satis: 'SATIŞLAR',
  emtia_alis: 'ALIŞLAR',
  gelir: 'GELİRLER',
};
const titleOf = (kind: BookEntryKind): string => TITLES[kind] ?? 'GİDERLER';

/** What a table's title, its headings or its rows tell of its side. */
function sideOf({ title, headings, rows }: Table): BookEntryKind | null {
  const told = sideOfTitle(title);
  if (told) return told;
  const texts = headings.map(normalizeImportText);
  if (texts.some((text) => PAYS_FOR_IT.test(text) || JOB.test(text))) return 'gelir';
  const named = texts.map(kindOfHeading).find(Boolean);
  if (named) return isSpent(named) ? 'gider' : 'gelir';
  const below = [...rows.values()];
  const areCosts = below.filter((row) => row.some((cell) => namesGoodsOrCost(normalizeImportText(cell))));
  return areCosts.length * 2 > below.length ? 'gider' : null;
}

const OF_BILLS = ['documentNo', 'vat', 'vatRate', 'vatWithheld', 'withholding'] as const;
/** Its further columns are placed by their own names. */
const isOfBills = ({ headings }: Pick<Table, 'headings'>): boolean => {
  const { mapping } = layoutOf(headings, 0);
  return OF_BILLS.some((field) => mapping[field] !== undefined);
};

interface Places {
  day: number;
  /** The one that its rows come to, where there are several. */
  amount: number;
  isOnly: boolean;
  texts: readonly number[];
}

/** Where a table has its days, its amounts and its words; null where it is no list of those. */
function placesIn({ headings, rows }: Table): Places | null {
  const below = [...rows.values()].filter((row) => !row.some(namesTotal));
  const columns = [...Array(widthOf(below)).keys()];
  const areAll = (column: number, is: (cell: Cell) => boolean) => {
    const cells = below.flatMap((row) => (cellText(row[column]) ? [row[column] ?? null] : []));
    return cells.length > 0 && cells.every(is);
  };
  const day = columns.find((column) => areAll(column, (cell) => readDate(cell) !== null)) ?? -1;
  const sumIn = (column: number) => below.reduce((sum, row) => sum.plus(numberIn(row, column)), ZERO);
  const amounts = columns.filter(
    (column) => column !== day && areAll(column, (cell) => readNumber(cell).value !== null),
  );
  const [most = -1] = amounts.toSorted((a, b) => sumIn(b).comparedTo(sumIn(a)));
  const texts = columns.filter(
    (column) => column !== day && !amounts.includes(column) && below.some((row) => cellText(row[column])),
  );
  const { amount } = layoutOf(headings, 0).mapping;
  const isOnly = amount !== undefined && (amounts.length === 1 || isOfBills({ headings }));
  return day < 0 || most < 0 ? null : { day, amount: amount ?? most, isOnly, texts };
}

/** Titles that every reader knows, in the place of others or in an empty row above the headings. */
function withTitles(sheet: SheetData, tables: readonly Table[]): SheetData {
  const titles = new Map<number, Row>();
  for (const table of tables) {
    const side = sideOf(table);
    const at = table.titled < 0 ? table.headed - 1 : table.titled;
    const isFree = table.titled >= 0 || (at >= 0 && isEmptyRow(sheet.rows[at] ?? []));
    if (side && isFree && !kindOfTitle(table.title)) titles.set(at, [titleOf(side)]);
  }
  return titles.size ? { ...sheet, rows: sheet.rows.map((row, at) => titles.get(at) ?? row) } : sheet;
}

type Sided = Table & { side: BookEntryKind; places: Places };

const sidedOf = (table: Table): Sided | [] => {
  const [side, places] = [sideOf(table), placesIn(table)];
  return side && places ? { ...table, side, places } : [];
};

/**
 * Puts the other tables under the columns of the first. Where that has several amounts, what is on the other side gets a column
 * of its own; else titles tell the side of each row.
 */
export function withTablesBelow(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const [one, ...others] = isSaidOf(sheet) ? [] : tablesIn(rows);
  const places = one ? placesIn(one) : null;
  const sided = others.flatMap(sidedOf);
  if (!one || one.headed < 0 || !places || sided.length < others.length) return sheet;
  const ofOne = sideOf(one);
  const isOther = ({ side }: Sided) => isSpent(side) !== isSpent(ofOne);
  const isPaid = others.some(({ title }) => PAYMENTS.test(normalizeImportText(title)));
  if (isPaid || !sided.some(isOther)) return sheet;
  if (others.some(isOfBills)) return withTitles(sheet, [one, ...others]);
  const isAlike = (other: Sided) =>
    (other.headed < 0 || String(one.headings) === String(other.headings)) &&
    places.amount === other.places.amount &&
    kindOfTitle(other.title) !== null;
  if (places.isOnly && sided.every(isAlike)) return sheet;
  const width = widthOf(rows);
  const apart = places.isOnly ? places.amount : width;
  const { description } = layoutOf(one.headings, 0).mapping;
  const own = places.isOnly ? places.texts : description === undefined ? [] : [description];
  const [text = width + 1] = own;
  const placed = (row: Row, other: Sided): Row => {
    const { day, amount, texts } = other.places;
    const cells = Array.from<Cell>({ length: width + 2 }).fill(null);
    cells[places.day] = row[day] ?? null;
    cells[isOther(other) ? apart : places.amount] = row[amount] ?? null;
    for (const [at, column] of texts.entries()) {
      const place = own[at] ?? own.at(-1) ?? text;
      cells[place] = [cells[place], row[column]].filter(cellText).join(' ') || null;
    }
    return cells;
  };
  const titles = new Map<number, Row>();
  for (const { titled, headed, side } of sided) {
    titles.set(titled, []);
    titles.set(headed < 0 ? titled : headed, places.isOnly ? [titleOf(side)] : []);
  }
  if (ofOne && places.isOnly) titles.set(one.titled, [titleOf(ofOne)]);
  const headings = Array.from({ length: width + 2 }, (_, column): Cell => one.headings[column] ?? null);
  if (!places.isOnly) headings[apart] = isSpent(ofOne) ? 'Gelir' : 'Gider';
  if (text > width) headings[text] = 'Açıklama';
  titles.set(one.headed, headings);
  const cells = new Map(
    sided.flatMap((other) => [...other.rows].map(([at, row]) => [at, placed(row, other)])),
  );
  return { ...sheet, rows: rows.map((row, at) => titles.get(at) ?? cells.get(at) ?? row) };
}
