import { type Cell, cellText, type Row } from '../../../sheets/sheet.ts';
import { foldChars } from '../../../text/folding.ts';

/** In the order in which a heading is offered to them. */
export const MIZAN_COLUMNS = [
  'code',
  'name',
  'side',
  'openingDebit',
  'openingCredit',
  'debitBalance',
  'creditBalance',
  'debit',
  'credit',
] as const;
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
  code: [/\b(hesap|hes|muhasebe|muh) (kod|no|num)/, /^(kod|kodu|hesap)$/],
  name: [
    /\b(hesap|hesabin|hes|muhasebe|muh) (adi?\b|isi?m|aciklama|tanim|unvan)/,
    /^(adi?|isim|ismi)$/,
    /^(aciklama|tanim|unvan)/,
  ],
  side: [/^(bakiye )?b a$/, /^bakiye (turu|tipi|yonu)$/],
  openingDebit: [/\bborc/, /^\S+( bakiye(si)?)?$/],
  openingCredit: [/\balacak/],
  debitBalance: [/\bborc.* (bakiye|kalan)/, /\b(bakiye|kalan).* (borc|b$)/, /^b (bakiye|kalan)/, /^bakiye$/],
  creditBalance: [/\balacak.* (bakiye|kalan)/, /\b(bakiye|kalan).* (alacak|a$)/, /^a (bakiye|kalan)/],
  debit: [/^(?!.*\b(bakiye|kalan|alacak)).*\bborc/],
  credit: [/^(?!.*\b(bakiye|kalan|borc)).*\balacak/],
};

/** Amounts of another period or in another unit. */
const OTHER_AMOUNTS = /\b(onceki|doviz|dovizli|usd|eur|miktar)\b/;
/** Such a heading names an opening balance or nothing. */
const OPENING = /\b(devir|devreden|acilis)\b/;

function headingText(cell: Cell): string {
  const text = cellText(cell);
  if (text.length > LONGEST_HEADING) return '';
  return foldChars(text)
    .replace(/[^a-z0-9]+/g, ' ')
    .trim();
}

const TURNOVER = /\b(borc|alacak)/;
const TOTAL = /\b(toplam|genel|kumulatif)/;

/**
 * Without balances the turnovers must hold the whole period: where a month's stand beside the totals up to its end, only
 * the totals do.
 */
function wholeTurnovers(headings: readonly string[]): readonly string[] {
  const totals = headings.filter((text) => TOTAL.test(text));
  const hasBoth = ['borc', 'alacak'].every((side) => totals.some((text) => text.includes(side)));
  if (!hasBoth || headings.some((text) => /\b(bakiye|kalan)/.test(text))) return headings;
  return headings.map((text) =>
    TURNOVER.test(text) && !TOTAL.test(text) && !OPENING.test(text) ? '' : text,
  );
}

/** Of "2024 Borç" beside "2025 Borç" only the later year is the trial balance's own. */
function ofLatestYear(headings: readonly string[]): readonly string[] {
  const yearOf = (text: string) =>
    OPENING.test(text)
      ? undefined
      : text
          .match(/\b20\d\d\b/g)
          ?.map(Number)
          .at(-1);
  const latest = Math.max(...headings.map((text) => yearOf(text) ?? 0));
  return headings.map((text) => ((yearOf(text) ?? latest) < latest ? '' : text));
}

/** Each heading takes the first free column key that it matches. */
export function detectHeaderInRow(row: Row): MizanColumns {
  const columns: MizanColumns = {};
  const headings = row.map(headingText).map((text) => (OTHER_AMOUNTS.test(text) ? '' : text));
  for (const [index, text] of wholeTurnovers(ofLatestYear(headings)).entries()) {
    if (!text) continue;
    const isOpening = OPENING.test(text);
    const key = MIZAN_COLUMNS.find(
      (column) =>
        column.startsWith('opening') === isOpening &&
        columns[column] === undefined &&
        HEADER_PATTERNS[column].some((pattern) => pattern.test(text)),
    );
    if (key) columns[key] = index;
  }
  return columns;
}

/** "Bakiye" merged above "Borç" and "Alacak" reads as "Bakiye Borç" and "Bakiye Alacak". */
function stackedHeadings(upper: Row, lower: Row): Row {
  let group = '';
  return Array.from({ length: Math.max(upper.length, lower.length) }, (_, index) => {
    const above = cellText(upper[index]);
    const own = cellText(lower[index]);
    group = above || group;
    return own ? `${group} ${own}` : above;
  });
}

const keyCount = (columns: MizanColumns) => Object.keys(columns).length;

/** "Borç | Alacak | Borç | Alacak": only the row above tells which are meant. */
const isRepeated = (row: Row) => {
  const texts = row.map(headingText).filter((text) => TURNOVER.test(text));
  return new Set(texts).size < texts.length;
};

const isMizanHeader = ({ code, debit, debitBalance }: MizanColumns) =>
  code !== undefined && (debit !== undefined || debitBalance !== undefined);

function headerAt(rows: readonly Row[], index: number): MizanColumns {
  const row = rows[index] ?? [];
  const own = detectHeaderInRow(row);
  const above = rows[index - 1];
  if (!above) return own;
  const stacked = detectHeaderInRow(stackedHeadings(above, row));
  const gain = keyCount(stacked) - keyCount(own);
  return gain > 0 || (gain === 0 && isRepeated(row)) ? stacked : own;
}

export function detectMizanHeader(rows: readonly Row[]): MizanHeader | undefined {
  const last = Math.min(rows.length, HEADER_SEARCH_ROWS);
  for (let index = 0; index < last; index++) {
    const columns = headerAt(rows, index);
    if (!isMizanHeader(columns)) continue;
    const below = index + 1 < last ? headerAt(rows, index + 1) : {};
    return isMizanHeader(below) && keyCount(below) > keyCount(columns)
      ? { rowNo: index + 2, columns: below }
      : { rowNo: index + 1, columns };
  }
  return undefined;
}
