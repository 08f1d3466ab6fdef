// Programs tell sales from purchases by a letter, too.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { SPENDING_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { FIRM } from '../../uncounted.ts';
import { sideTold } from '../accounts/both-sides.ts';
import { withColumns } from '../kinds/kind-column.ts';
import { kindNamed } from './cells.ts';
import { BOOK_IMPORT_COLUMN_LABELS, type BookImportMapping } from './columns.ts';
import { datedHeadingsOf, detectBookImportLayout, layoutOf, matchColumn } from './layout.ts';
import { SELLER } from './party-headings.ts';

interface Direction {
  /** Folded headings that say what the letters stand for. */
  named: RegExp;
  words: ReadonlyMap<string, string>;
  /** Money that comes in is income, an invoice that comes in is none. */
  ofInvoices: boolean;
}

const wordsOf = (told: Readonly<Record<string, string>>): ReadonlyMap<string, string> =>
  new Map(Object.entries(told).flatMap(([word, all]) => all.split(' ').map((one) => [one, word] as const)));

const DIRECTIONS: readonly Direction[] = [
  {
    named: /^(?:\w+ )?(?:(?:alis|alim|a) (?:satis|s)|(?:satis|s) (?:alis|alim|a))(?: turu| tipi)?$/,
    words: wordsOf({ Alış: 'a al alis alim', Satış: 's sat satis' }),
    ofInvoices: false,
  },
  {
    named:
      /^(?:\w+ )?(?:(?:giris|gelen|g) (?:cikis|cikan|giden|c)|(?:cikis|cikan|giden|c) (?:giris|gelen|g))(?: turu| tipi)?$/,
    words: wordsOf({ Gelen: 'g giris gelen', Giden: 'c cikis cikan giden' }),
    ofInvoices: true,
  },
];
/** They say what a row is, but not what its letter stands for: both letters together do. */
const KIND = /\b(?:tur|turu|tip|tipi|yon|yonu)$/;

const OF_SIDES = /\byonu?$|^kayit turu$/;

/** "İşlem türü" may call an invoice merely that, while another column tells sales from purchases. */
function withKindTold(sheet: SheetData): SheetData {
  const headerRow = detectBookImportLayout(sheet.rows)?.headerRow ?? 0;
  const headings = sheet.rows[headerRow] ?? [];
  const { kind, documentType } = layoutOf(headings, headerRow).mapping;
  if (kind === undefined) return sheet;
  const invoices = sheet.rows
    .slice(headerRow + 1)
    .filter((row) => /fatura|arsiv/.test(normalizeImportText(row[kind])) && !kindNamed(row[kind] ?? null));
  const isTold = headings.some((cell, column) => {
    const heading = normalizeImportText(cell);
    if (column <= kind || matchColumn(heading, true) !== 'kind') return false;
    const told = invoices.map((row) => kindNamed(row[column] ?? null));
    // Invoices received are of the type "Satış" as well: only a column of both sides tells theirs.
    const isOfSides =
      OF_SIDES.test(heading) ||
      (told.includes('emtia_satis') && told.some((one) => one && SPENDING_KINDS.includes(one)));
    return isOfSides && told.every(Boolean);
  });
  if (!invoices.length || !isTold) return sheet;
  const renamed = documentType === undefined ? BOOK_IMPORT_COLUMN_LABELS.documentType : 'İşlem';
  return { ...sheet, rows: sheet.rows.with(headerRow, headings.with(kind, renamed)) };
}

const SENDER = /^(?:gonderici|gonderen)\b/;
/** A shop has sellers of its own, but they have no title and supply nothing. */
const OWN_SELLER = /^satici(?: (?:adi?|ad soyad|adi soyadi|ismi))?$/;
/** "MHK2025000000009" is of the series "MHK". */
const SERIES = /^([a-z][a-z0-9]{0,2})[ -]?\d{3,}$/;

/** Whether each seller numbers his invoices by himself; those of one shop share its numbers. */
function haveOwnSeries(rows: readonly Row[], seller: number, documentNo = -1): boolean {
  const invoices = rows.flatMap((row) => {
    const [name, number] = [row[seller], row[documentNo]].map(normalizeImportText);
    const series = SERIES.exec(number ?? '')?.[1];
    return name && number ? [{ name, series }] : [];
  });
  const names = new Set(invoices.map(({ name }) => name));
  const bySeries = Map.groupBy(invoices, ({ series }) => series);
  return (
    names.size > 1 &&
    !bySeries.has(undefined) &&
    [...bySeries.values()].every((own) => new Set(own.map(({ name }) => name)).size === 1)
  );
}

/**
 * Whoever sold them calls the invoices that he has sent "Satış": where they have a seller, that is no side of their buyer's. A shop's
 * own sellers are no firms.
 */
export function withInvoiceTypesNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = rows[headerRow] ?? [];
  const texts = Array.from(headings, normalizeImportText);
  const { kind, documentNo } = layoutOf(headings, headerRow).mapping;
  const below = rows.slice(headerRow + 1);
  const seller = texts.findIndex((text) => SELLER.test(text));
  const isFirm = (row: Row) => FIRM.test(normalizeImportText(row[seller]));
  const isSuppliers = seller >= 0 && !OWN_SELLER.test(texts[seller] ?? '');
  const areReceived =
    (texts.some((text) => SENDER.test(text)) ||
      isSuppliers ||
      below.some(isFirm) ||
      haveOwnSeries(below, seller, documentNo)) &&
    !texts.some((text) => /^(?:alici|musteri)\b/.test(text)) &&
    texts.some((text) => /^(?:e )?(?:fatura|belge)\b/.test(text));
  if (kind === undefined || !areReceived) return sheet;
  const types = below.flatMap((row) => kindNamed(row[kind] ?? null) ?? []);
  return types.length && types.every((type) => type === 'emtia_satis')
    ? { ...sheet, rows: rows.with(headerRow, headings.with(kind, 'Fatura Tipi')) }
    : sheet;
}

const MONEY_IN =
  /^(?:(?:para|nakit|kasa|banka) )?(?:giris\w*|giren|gelen|tahsil\w*|alindi|alinan|arti|in|incomes?)(?: (?:havale|eft|fast|swift|transfer|para)\w*)?$/;
const MONEY_OUT =
  /^(?:(?:para|nakit|kasa|banka) )?(?:cikis\w*|cikan|giden|tediye\w*|ode(?:me|ndi|nen)\w*|eksi|out|expenses?)(?: (?:havale|eft|fast|swift|transfer|para)\w*)?$/;
/** What only invoices and lists of goods have. */
const NO_CASH = /\b(?:fatura|kdv|matrah|vkn|ettn|urun|stok|miktar)/;
const MOST_SIDES = 12;

/** A list may name the accounts of the uniform chart. */
const ACCOUNTS = [
  [/^6[047]\d$/, 'Gelir'],
  [/^15\d$/, 'Mal alışı'],
  [/^25\d$/, 'Demirbaş'],
  [/^(?:7\d\d|6[23568]\d)$/, 'Gider'],
] as const;
function sideOfAccount(cell: Cell, heading: string): string | null {
  const [main = ''] = normalizeImportText(cell).split(' ');
  return /\b(?:hesap|kod|kodu)\b/.test(heading)
    ? (ACCOUNTS.find(([code]) => code.test(main))?.[1] ?? null)
    : null;
}

/** Whether a cell says that money came in or went out; letters do so below a heading that has both words. */
function sideOf(cell: Cell, heading: string): 'Gelir' | 'Gider' | null {
  const text = normalizeImportText(cell);
  const sign = cellText(cell).trim();
  const isSpelt = DIRECTIONS[1]?.named.test(heading);
  if (sign === '+' || MONEY_IN.test(text) || (isSpelt && text === 'g')) return 'Gelir';
  if (/^[-–]$/.test(sign) || MONEY_OUT.test(text) || (isSpelt && text === 'c')) return 'Gider';
  return null;
}

/** The side of money that a word alone tells. */
export const moneySide = (word: string): 'Gelir' | 'Gider' | null => sideOf(word, 'g c');

/** What may say for what money came or went. */
const CATEGORY = /^(?:islem|kalem|grup|baslik|konu|cins)(?:i|ler)?(?: (?:adi|cinsi|grubu))?$/;
const CATEGORIES = ['kind', 'expenseCategory', 'incomeCategory'] as const;

/** "Satış", "Mal alımı" and "Kira" below one another: beside what was sold and what was bought, rent is a cost. */
function withCategorySides(sheet: SheetData): SheetData {
  const { headerRow = -1, mapping = {} } = detectBookImportLayout(sheet.rows) ?? {};
  const headings = sheet.rows[headerRow] ?? [];
  const { amount, expenseAmount, description } = mapping;
  if (amount === undefined || expenseAmount !== undefined) return sheet;
  const below = sheet.rows
    .slice(headerRow + 1)
    .filter((row) => cellText(row[amount]) && !row.some(namesTotal));
  const column = headings.findIndex((heading, at) => {
    const isCategory =
      CATEGORIES.some((field) => mapping[field] === at) || CATEGORY.test(normalizeImportText(heading));
    const cells = below.map((row) => row[at] ?? null);
    const sides = cells.map((cell) => sideTold(cell, false));
    return (
      isCategory &&
      at !== description &&
      sides.includes('received') &&
      sides.includes('spent') &&
      // Else each cell tells its own side.
      cells.some((cell) => !kindNamed(cell)) &&
      cells.every((cell, row) => sides[row] || isOrdinaryCost(normalizeImportText(cell)))
    );
  });
  if (column < 0) return sheet;
  const named = { ...sheet, rows: sheet.rows.with(headerRow, headings.with(column, 'Kategori')) };
  const sideOf = (cell: Cell = null) => (kindNamed(cell) ? cell : 'Gider');
  return withColumns(named, headerRow, [
    {
      heading: BOOK_IMPORT_COLUMN_LABELS.kind,
      cellOf: (row) => (cellText(row[column]) ? sideOf(row[column]) : null),
    },
  ]);
}

/** A cash book with one column of amounts tells by another what came in and what went out, whatever it is called. */
export function withCashDirection(sheet: SheetData): SheetData {
  const { headerRow = 0, mapping = {} } = detectBookImportLayout(sheet.rows) ?? {};
  const headings = Array.from(sheet.rows[headerRow] ?? [], normalizeImportText);
  const { date, amount, expenseAmount, description, kind } = mapping;
  if (date === undefined || amount === undefined || expenseAmount !== undefined) return sheet;
  const below = sheet.rows
    .slice(headerRow + 1)
    .filter((row) => cellText(row[amount]) && !row.some(namesTotal));
  const isCash = !headings.some((heading) => NO_CASH.test(heading));
  const toldIn = (column: number, read: (cell: Cell) => boolean | null): boolean => {
    const sides = below.map((row) => read(row[column] ?? null));
    return sides.every((side) => side !== null) && new Set(sides).size > 1;
  };
  const ofMoney = new Map<number, boolean>();
  /** Read once for each column, since it looks at all rows. */
  const isMoney = (at: number): boolean => {
    const is = ofMoney.get(at) ?? (isCash || isOfMoney(below, at));
    ofMoney.set(at, is);
    return is;
  };
  const spelt = (cell: Cell, heading: string, at: number) => {
    const side = sideOf(cell, heading);
    return sideOfAccount(cell, heading) ?? (side && isMoney(at) ? side : null);
  };
  const isReceived = (cell: Cell, heading: string, at: number): boolean | null => {
    const side = spelt(cell, heading, at);
    if (side) return side === 'Gelir';
    const named = kindNamed(cell);
    return named && !SPENDING_KINDS.includes(named);
  };
  const column = headings.findIndex(
    (heading, at) =>
      ![date, amount, description].includes(at) &&
      (kind === undefined || kind === at) &&
      new Set(below.map((row) => cellText(row[at]))).size <= MOST_SIDES &&
      toldIn(at, (cell) => isReceived(cell, heading, at)),
  );
  if (column < 0) return sheet;
  return {
    ...sheet,
    rows: sheet.rows.map((row, at) => {
      if (at === headerRow) return row.with(column, BOOK_IMPORT_COLUMN_LABELS.kind);
      const side = at > headerRow ? spelt(row[column] ?? null, headings[column] ?? '', column) : null;
      return side ? row.with(column, side) : row;
    }),
  };
}

/** Whether "Giriş" and "Çıkış" are of money, though invoices prove it: "Kira" went out, and what was sold came in. */
function isOfMoney(rows: readonly Row[], column: number): boolean {
  const isTold = (row: Row) => {
    const side = sideOf(row[column] ?? null, '');
    return row.some((cell, at) => {
      if (at === column || typeof cell !== 'string') return false;
      const told = sideTold(cell, false) ?? (isOrdinaryCost(normalizeImportText(cell)) ? 'spent' : null);
      return told !== null && side === (told === 'spent' ? 'Gider' : 'Gelir');
    });
  };
  const told = rows.filter(isTold);
  return told.length > 0 && told.length * 2 >= rows.length;
}

/** Spells the letters out where the heading, or one letter beside the other, tells what they mean. */
export const withDirectionSpelt = (sheet: SheetData): SheetData =>
  withWaysApart(withCategorySides(withCashDirection(withKindTold(withLettersSpelt(sheet)))));

const WAY_OF_MONEY =
  /^(?:(?:gelen|giden) )?(?:havale|eft|fast|swift|virman|atm|pos|nakit|kredi karti|banka karti|otomatik odeme|diger|para (?:transferi|cekme|yatirma))(?: (?:islemi|transferi|odemesi))?$/;

/** "İşlem türü" over nothing but "Havale" and "FAST" tells how money moved, and not what a row is. */
function withWaysApart(sheet: SheetData): SheetData {
  const { headerRow = 0, mapping = {} } = detectBookImportLayout(sheet.rows) ?? {};
  const { kind = -1 } = mapping;
  const told = sheet.rows.slice(headerRow + 1).flatMap((row) => normalizeImportText(row[kind]) || []);
  return told.length && told.every((text) => WAY_OF_MONEY.test(text))
    ? {
        ...sheet,
        rows: sheet.rows.with(headerRow, (sheet.rows[headerRow] ?? []).with(kind, 'Ödeme Şekli')),
      }
    : sheet;
}

function withLettersSpelt(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? [], normalizeImportText);
  const below = rows.slice(headerRow + 1);
  const hasInvoices = headings.some((heading) => heading.includes('fatura'));
  const directionOf = (heading: string, column: number): Direction | undefined => {
    const isNamed = DIRECTIONS.some(({ named }) => named.test(heading));
    if (!isNamed && !KIND.test(heading)) return undefined;
    const cells = below
      .map((row) => row[column] ?? null)
      .filter((cell) => cellText(cell) && !namesTotal(cell));
    const texts = new Set(cells.map(normalizeImportText));
    return DIRECTIONS.find(({ named, words, ofInvoices }) => {
      const told = new Set([...texts].map((text) => words.get(text)));
      return (
        !told.has(undefined) &&
        told.size > (named.test(heading) ? 0 : 1) &&
        (!ofInvoices || (hasInvoices && !isOfMoney(below, column)))
      );
    });
  };
  for (const [column, heading] of headings.entries()) {
    const direction = directionOf(heading, column);
    if (!direction) continue;
    const spelt = (cell: Cell): Cell => direction.words.get(normalizeImportText(cell)) ?? cell;
    const isKnown = matchColumn(heading, true) === 'kind';
    return {
      ...sheet,
      rows: rows.map((row, at) => {
        if (at < headerRow || column >= row.length) return row;
        if (at > headerRow) return row.with(column, spelt(row[column] ?? null));
        return isKnown ? row : row.with(column, BOOK_IMPORT_COLUMN_LABELS.kind);
      }),
    };
  }
  return sheet;
}

const OPPOSED: readonly (readonly string[])[] = [
  ['a', 'b'],
  ['c', 'g'],
  ['alacak', 'borc'],
];
const PLACE = /\b(?:blok|sinif|sube|kat|daire|grup|salon)/;

/** A column that parts the rows in two, though its letters don't tell which were received. */
export function partingColumn(
  rows: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
): { heading: string; letters: string } | null {
  const { kind, expenseAmount, amount = -1 } = mapping;
  if (kind !== undefined || expenseAmount !== undefined) return null;
  const used = Object.values(mapping);
  const below = rows.slice(headerRow + 1).filter((row) => cellText(row[amount]) && !row.some(namesTotal));
  for (const [column, heading] of (rows[headerRow] ?? []).entries()) {
    const letters = new Set(below.map((row) => normalizeImportText(row[column])));
    const isOpposed = OPPOSED.some((pair) => pair.join() === [...letters].sort().join());
    if (isOpposed && !used.includes(column) && !PLACE.test(normalizeImportText(heading)))
      return { heading: cellText(heading), letters: [...letters].join(', ').toLocaleUpperCase('tr') };
  }
  return null;
}

const MOVED = [
  /^(?:gelen|giren)(?: (?:para|tutar|havale|eft|fast|transfer)(?:ler)?)?$/,
  /^(?:giden|cikan)(?: (?:para|tutar|havale|eft|fast|transfer)(?:ler)?)?$/,
] as const;

/** "Gelen" and "Giden" are money, also where one of them says "(KDV %10 dahil)"; among invoices they are papers. */
export function withMovesNamed(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = datedHeadingsOf(rows);
  const headings = Array.from(rows[headerRow] ?? []);
  const texts = headings.map(normalizeImportText);
  const nouns = headings.map((heading) => normalizeImportText(cellText(heading).replace(/\(.*\)/, '')));
  const [came = -1, went = -1] = MOVED.map((name) => nouns.findIndex((noun) => name.test(noun)));
  const isRemarked = (column: number) => nouns[column] !== texts[column];
  const areMoney = came >= 0 && went >= 0 && !texts.some((text) => /\b(?:fatura|matrah|vkn|ettn)/.test(text));
  // With a remark on both sides they are known.
  return areMoney && !(isRemarked(came) && isRemarked(went))
    ? {
        ...sheet,
        rows: rows.with(
          headerRow,
          headings.map((heading, column) => {
            if (column !== came && column !== went) return heading;
            return cellText(heading)
              .replace(/^[^(]*/, column === came ? 'Gelir ' : 'Gider ')
              .trim();
          }),
        ),
      }
    : sheet;
}
