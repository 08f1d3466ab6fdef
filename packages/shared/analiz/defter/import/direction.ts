// Programs tell sales from purchases by a letter, too.
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { namesTotal } from '../../../sheets/list-total.ts';
import { type Cell, cellText, type SheetData } from '../../../sheets/sheet.ts';
import { SPENDING_KINDS } from '../entries.ts';
import { kindNamed } from './cells.ts';
import { BOOK_IMPORT_COLUMN_LABELS } from './columns.ts';
import { BOOK_IMPORT_DETECTION, detectBookImportLayout, layoutOf, matchColumn } from './layout.ts';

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

/** Spells the letters out where the heading, or one letter beside the other, tells what they mean. */
export const withDirectionSpelt = (sheet: SheetData): SheetData => withKindTold(withLettersSpelt(sheet));

function withLettersSpelt(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = rows
    .slice(0, BOOK_IMPORT_DETECTION.maxScanRows)
    .findIndex((row, at) => row.length > 2 && layoutOf(row, at).mapping.date !== undefined);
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
        !told.has(undefined) && told.size > (named.test(heading) ? 0 : 1) && (hasInvoices || !ofInvoices)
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
