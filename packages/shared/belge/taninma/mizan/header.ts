import { type Cell, cellText, type Row } from '../../../sheets/sheet.ts';
import { foldChars } from '../../../text/folding.ts';

/** In the order in which a heading is offered to them. */
export const MIZAN_COLUMNS = ['code', 'name', 'debitBalance', 'creditBalance', 'debit', 'credit'] as const;
export type MizanColumn = (typeof MIZAN_COLUMNS)[number];
/** Column indexes from 0. */
export type MizanColumns = { [column in MizanColumn]?: number };

export interface MizanHeader {
  /** From 1; of a heading written over two rows the lower one. */
  rowNo: number;
  columns: MizanColumns;
}

const HEADER_SEARCH_ROWS = 15;
/** Longer texts are titles and notes; they would also make the patterns slow. */
const LONGEST_HEADING = 80;

/** The texts are folded and hold letters, digits and single spaces only. */
export const HEADER_PATTERNS: Readonly<Record<MizanColumn, readonly RegExp[]>> = {
  code: [
    /\b(hesap|hes|hs|muhasebe|muh) (kod|kd|no|num)/,
    /^(kod|kodu|hesap)$/,
    /^(defteri )?(kebir|muavin)( \w+)?$/,
    /^ana hesap( \w+)?$/,
  ],
  name: [
    /\b(hesap|hesabin|hes|hs|muhasebe|muh) (adi?\b|isi?m|aciklama|tanim|unvan)/,
    /^(adi?|isim|ismi)$/,
    /^(aciklama|tanim|unvan)/,
  ],
  debitBalance: [/\bborc.* (bakiye|kalan)/, /\b(bakiye|kalan).* (borc|b$)/, /^b (bakiye|kalan)/, /^bakiye$/],
  creditBalance: [/\balacak.* (bakiye|kalan)/, /\b(bakiye|kalan).* (alacak|a$)/, /^a (bakiye|kalan)/],
  debit: [/^(?!.*\b(bakiye|kalan|alacak)).*\bborc/],
  credit: [/^(?!.*\b(bakiye|kalan|borc)).*\balacak/],
};

/** Old books, reports for foreign owners and tables of databases say the same in other words. */
const OTHER_WORDS: readonly (readonly [RegExp, string])[] = [
  [/\bhesap(?=(kod|ad|no|isim|ism)[a-z]*\b)/g, 'hesap '],
  [/\b(borc|alacak)(?=(bakiye|toplam|tutar))/g, '$1 '],
  [/\b(bakiye|toplam)(?=(borc|alacak)\b)/g, '$1 '],
  [/\b(zimmet|debit)\b/g, 'borc'],
  [/\b(matlup|credit)\b/g, 'alacak'],
  [/\balacagi\b/g, 'alacak'],
  [/\baccount (code|no|number)\b/g, 'hesap kodu'],
  [/\baccount (name|description)\b/g, 'hesap adi'],
  [/\btrial balance\b/g, 'mizan'],
  [/\bbalance\b/g, 'bakiye'],
  [/\bopening\b/g, 'acilis'],
  [/\bclosing\b/g, 'kapanis'],
];

/** "B O R Ç", "H E S A P  K O D U" */
const withoutGaps = (text: string): string =>
  text.replace(/(?<!\S)\p{L}(?: \p{L}){2,}(?!\S)/gu, (letters) => letters.replaceAll(' ', ''));

export function headingText(cell: Cell): string {
  const text = cellText(cell);
  if (text.length > LONGEST_HEADING) return '';
  const folded = foldChars(withoutGaps(text))
    .replace(/[^a-z0-9]+/g, ' ')
    .trim();
  return OTHER_WORDS.reduce((heading, [word, own]) => heading.replace(word, own), folded);
}

export const isHeadingOf = (key: MizanColumn, heading: string): boolean =>
  HEADER_PATTERNS[key].some((pattern) => pattern.test(heading));

const AMOUNT = /\b(borc\w*|alacak\w*|bakiye\w*|kalan\w*|tutar\w*|devir|net)\b/;
export const namesAmount = (heading: string): boolean => AMOUNT.test(heading);

/** Each heading takes the first free column key that it matches. */
export function detectHeaderInRow(row: Row): MizanColumns {
  const columns: MizanColumns = {};
  for (const [index, cell] of row.entries()) {
    const text = headingText(cell);
    const key =
      text && MIZAN_COLUMNS.find((column) => columns[column] === undefined && isHeadingOf(column, text));
    if (key) columns[key] = index;
  }
  return columns;
}

const isMizanHeader = ({ code, debit, debitBalance }: MizanColumns) =>
  code !== undefined && (debit !== undefined || debitBalance !== undefined);

/** The first row that heads a trial balance, with the row above it or alone. */
export function detectMizanHeader(rows: readonly Row[]): MizanHeader | undefined {
  for (const [index, row] of rows.slice(0, HEADER_SEARCH_ROWS).entries()) {
    const above = rows[index - 1] ?? [];
    const width = Math.max(row.length, above.length);
    const both = Array.from({ length: width }, (_, column) => row[column] || above[column]);
    const columns = [row, both].map(detectHeaderInRow).find(isMizanHeader);
    if (columns) return { rowNo: index + 1, columns };
  }
  return undefined;
}
