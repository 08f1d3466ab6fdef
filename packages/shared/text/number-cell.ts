import { D, type Decimal, roundTo, ZERO } from '../money/decimal.ts';
import { withPlainMinus } from './numbers.ts';

/** What a spreadsheet or text cell says as a number; an empty cell has neither value nor error. */
export interface NumberCell {
  value: Decimal | null;
  error?: string;
}

const CELL_PLACES = 6;
export const CURRENCY_MARKS = /[₺$€£]|TRY|TL/gi;
/** "1'234.50" */
const APOSTROPHES = /(?<=\d)['’](?=\d{3}(?!\d))/g;
/** "1.250,-": no kuruş. */
const NO_DECIMALS = /(?<=\d)[.,][-–—]+$/;
/** "1.250-TL": a dash, no minus. */
const DASH_BEFORE_MARK = /(?<=\d)[-–—](?=TL|TRY|₺)/gi;
const MARKS_OF_NOTHING = ['', '-', '–', '—'];

/** Blanks may group digits, "1 234 567,89"; anything else between them, a new line or a currency too, parts two numbers. */
const DIGITS_APART = /\d(\s|[₺$€£]|TRY|TL)+\d/i;
const GROUPED_BY_BLANKS = /^\D*\d{1,3}([^\S\n\r\t]\d{3})+([.,]\d+)?\D*$/;
export const holdsSeveralNumbers = (text: string): boolean =>
  DIGITS_APART.test(text) && !GROUPED_BY_BLANKS.test(text);

const unreadable = (error: string): NumberCell => ({ value: null, error });

/** A document's number in a column of amounts; no amount that can be stored is as large. */
const LARGEST = D(Number.MAX_SAFE_INTEGER).div(100);

export function parseNumberTR(cell: unknown): NumberCell {
  const read = readNumber(cell);
  return read.value?.abs().gt(LARGEST) ? unreadable('Tutar çok büyük') : read;
}

function readNumber(cell: unknown): NumberCell {
  if (cell === null || cell === undefined) return { value: null };
  if (typeof cell === 'number') {
    if (!Number.isFinite(cell)) return unreadable('Sayısal olmayan değer');
    return { value: cell === 0 ? ZERO : roundTo(D(cell), CELL_PLACES) };
  }
  if (typeof cell !== 'string') return unreadable('Desteklenmeyen hücre türü');
  const text = withPlainMinus(cell);
  if (MARKS_OF_NOTHING.includes(text.trim())) return { value: null };

  if (holdsSeveralNumbers(text)) return unreadable(`Sayı olarak okunamadı: "${cell}"`);
  const { digits, negative } = withoutSigns(
    text
      .replace(DASH_BEFORE_MARK, '')
      .replace(CURRENCY_MARKS, '')
      .replace(APOSTROPHES, '')
      .replace(/\s/g, '')
      .replace(NO_DECIMALS, ''),
  );
  if (!/^[\d.,]+$/.test(digits)) return unreadable(`Sayı olarak okunamadı: "${cell}"`);
  const plain = plainNumber(digits);
  if (plain === null) return unreadable(`Belirsiz sayı biçimi: "${cell}"`);
  if (!/^(\d+\.?\d*|\.\d+)$/.test(plain)) return unreadable(`Sayı olarak okunamadı: "${cell}"`);
  return { value: D(negative ? `-${plain}` : plain) };
}

/** The amount in a cell or a piece of text; none when there is no readable one. */
export const parseAmount = (cell: unknown): Decimal | null => parseNumberTR(cell).value;

/** Accounting programs mark a negative amount by parentheses, a dash in front or a minus behind; some a positive one by a plus. */
function withoutSigns(cell: string): { digits: string; negative: boolean } {
  const text = cell.replace(/^\+(?=[\d.,]+$)|(?<=^[\d.,]+)\+$/, '');
  const inner = text.replace(/^\((.*)\)$/, '$1');
  const digits = inner.replace(/^[-–—]/, '').replace(/[-–—]$/, '');
  return { digits, negative: digits !== text };
}

/** Separators of thousands form groups of three, and a lone 0 begins none: "1.234" is a thousand, "0.125" an eighth. */
function isGrouped(text: string, separator: string): boolean {
  const [first = '', ...groups] = text.split(separator);
  return /^\d{1,3}$/.test(first) && !/^0+$/.test(first) && groups.every((group) => /^\d{3}$/.test(group));
}

/** The digits with a "." before the decimals; none when the separators can't be told apart. */
function plainNumber(text: string): string | null {
  const commas = text.split(',').length - 1;
  const dots = text.split('.').length - 1;
  if (commas && dots) {
    const [mark, separator] = text.lastIndexOf(',') > text.lastIndexOf('.') ? [',', '.'] : ['.', ','];
    const [whole = '', ...decimals] = text.split(mark);
    if (decimals.length === 1 && !isGrouped(whole, separator)) return null;
    return [whole.replaceAll(separator, ''), ...decimals].join('.');
  }
  if (commas > 1) return isGrouped(text, ',') ? text.replaceAll(',', '') : null;
  if (commas) return text.replace(',', '.');
  if (isGrouped(text, '.')) return text.replaceAll('.', '');
  return dots > 1 ? null : text;
}
