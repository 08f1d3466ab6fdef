// All writers read a cell through these functions, so a value prints the same way in every format.
import { D, type Decimal } from '../../money/decimal.ts';
import type { FigureStatus } from '../../money/figure.ts';
import { formatDate, formatDateTime, formatMonth } from '../../text/dates.ts';
import {
  BILGI_BEKLENIYOR,
  EMPTY_VALUE,
  ESTIMATED_MARK,
  formatDays,
  formatInteger,
  formatMoneyMinor,
  formatNumber,
  formatPercent,
  formatRatio,
  HESAPLANAMAZ,
  MINUS_SIGN,
} from '../../text/display.ts';
import type { ReportCell, ReportColumn, ReportColumnType, ReportValue, ValueFormat } from '../document.ts';

/**
 * Stands in for the value of each cell whose status is "eksik", whatever value that cell carries.
 */
export const MISSING_TEXT = BILGI_BEKLENIYOR;
export const PARTIAL_MARK = '*';
export { ESTIMATED_MARK };
export const MAX_INDENT = 6;
export const DEFAULT_REPORT_CURRENCY = 'TRY';

/**
 * Empty also for a "kismi" or "tahmini" cell that has no value to print, so the status can't be
 * read back from the mark.
 */
export type CellMark = '' | typeof PARTIAL_MARK | typeof ESTIMATED_MARK;
export type CellAlign = NonNullable<ReportColumn['align']>;

export interface NormalizedCell {
  value: ReportValue;
  status: FigureStatus;
  note: string | undefined;
  /**
   * Chooses the text for a null value only. A cell that has a value prints it all the same, and
   * the status "eksik" comes first.
   */
  notCalculable: boolean;
  currency: string | undefined;
  bold: boolean;
  indent: number;
  parens: boolean;
}

export interface FormattedCell {
  /** With its mark. */
  text: string;
  mark: CellMark;
  status: FigureStatus;
  missing: boolean;
  bold?: true;
  indent?: number;
}

/**
 * Admits undefined as a member type so that a column without a type can be looked up; it isn't in
 * the set and so counts as text.
 */
const NUMERIC_TYPES: ReadonlySet<ReportColumnType | undefined> = new Set([
  'para',
  'sayi',
  'tamsayi',
  'yuzde',
  'oran',
  'gun',
] as const);

export const isNumericType = (type: ReportColumnType | undefined): boolean => NUMERIC_TYPES.has(type);

export const columnAlign = ({ align, type }: Pick<ReportColumn, 'align' | 'type'>): CellAlign =>
  align ?? (isNumericType(type) ? 'right' : 'left');

/**
 * Gives a bare value and a full record the same shape, so the code after it needs no checks for
 * absent fields. A bare 100 becomes a "kesin" cell that is neither bold nor indented; undefined
 * becomes one whose value is null.
 */
export function normalizeCell(cell: ReportCell): NormalizedCell {
  const record = typeof cell === 'object' && cell !== null ? cell : { value: cell ?? null };
  return {
    value: record.value ?? null,
    status: record.status ?? 'kesin',
    note: record.note,
    notCalculable: record.notCalculable === true,
    currency: record.currency,
    bold: record.bold === true,
    indent: Math.min(MAX_INDENT, Math.max(0, Math.trunc(record.indent || 0))),
    parens: record.parens === true,
  };
}

/**
 * Takes whole minor units, so 1500 means 15,00. Fractions and decimal texts are refused rather
 * than rounded, since a rounded amount would look exact.
 */
export function toMinorBigInt(value: ReportValue): bigint {
  if (typeof value === 'bigint') return value;
  if (typeof value === 'number') {
    // Beyond the safe range a number may already have lost digits, and BigInt would keep the wrong
    // ones. Larger amounts have to come as a bigint or a text.
    if (!Number.isSafeInteger(value)) throw new RangeError('Kuruş değeri güvenli bir tam sayı olmalıdır.');
    return BigInt(value);
  }
  // The pattern is tested on the trimmed text, while BigInt gets the untrimmed one: it skips
  // surrounding whitespace itself, so " -1500 " gives -1500n.
  if (typeof value === 'string' && /^-?\d+$/.test(value.trim())) return BigInt(value);
  throw new RangeError('Para değeri kuruş cinsinden tam sayı olmalıdır.');
}

/** None for what a division by zero leaves. A text that is no number fails: a dash would hide it. */
export function cellDecimal(value: NonNullable<ReportValue>): Decimal | null {
  if (typeof value === 'number' && !Number.isFinite(value)) return null;
  if (typeof value === 'boolean') return D(Number(value));
  return D(typeof value === 'string' ? value.trim() : value);
}

export function formatByType(
  value: NonNullable<ReportValue>,
  type: ReportColumnType,
  currency = DEFAULT_REPORT_CURRENCY,
  decimals?: number,
): string {
  // There is no default case, so under strict null checks a new column type fails to compile until
  // it gets a case here.
  switch (type) {
    case 'para':
      return formatMoneyMinor(toMinorBigInt(value), currency);
    case 'sayi':
      return formatNumber(cellDecimal(value), decimals);
    case 'tamsayi':
      return formatInteger(cellDecimal(value));
    case 'yuzde':
      return formatPercent(cellDecimal(value), decimals);
    case 'oran':
      return formatRatio(cellDecimal(value), decimals);
    case 'gun':
      return formatDays(cellDecimal(value));
    case 'tarih':
      return formatDate(String(value));
    case 'tarihsaat':
      return formatDateTime(String(value));
    case 'ay':
      return formatMonth(String(value));
    case 'metin':
      if (typeof value === 'boolean') return value ? 'Evet' : 'Hayır';
      return String(value);
  }
}

/**
 * The order of the checks matters: "eksik" hides even a value that is present, and null and empty
 * text return before formatting, so neither gets a mark.
 */
function shownValue(cell: NormalizedCell, spec: ValueFormat): Pick<FormattedCell, 'text' | 'mark'> {
  const { value, status } = cell;
  if (status === 'eksik') return { text: MISSING_TEXT, mark: '' };
  if (value === null) return { text: cell.notCalculable ? HESAPLANAMAZ : EMPTY_VALUE, mark: '' };
  // An empty text in a money column would otherwise reach toMinorBigInt and throw.
  if (value === '') return { text: '', mark: '' };
  const plain = formatByType(value, spec.type ?? 'metin', cell.currency ?? spec.currency, spec.decimals);
  // Looks for the sign in the formatted text, so it must be the very MINUS_SIGN that the formatter
  // writes, not a hyphen. −1500 is first "−15,00 ₺", then "(15,00 ₺)"; a positive amount stays as
  // it is.
  const inParens = cell.parens && spec.type === 'para' && plain.startsWith(MINUS_SIGN);
  const text = inParens ? `(${plain.slice(MINUS_SIGN.length)})` : plain;
  // Marks go outside the parentheses: an estimated −1500 with parens prints "~(15,00 ₺)".
  if (status === 'kismi') return { text: text + PARTIAL_MARK, mark: PARTIAL_MARK };
  if (status === 'tahmini') return { text: ESTIMATED_MARK + text, mark: ESTIMATED_MARK };
  return { text, mark: '' };
}

/** `spec` is the cell's column, or its item in a list of labels and values. */
export function formatReportCell(raw: ReportCell, spec: ValueFormat): FormattedCell {
  const cell = normalizeCell(raw);
  const { text, mark } = shownValue(cell, spec);
  // Missing follows from the status alone: an exact cell with a null value prints a dash or the
  // not-calculable text and isn't missing.
  const formatted: FormattedCell = { text, mark, status: cell.status, missing: cell.status === 'eksik' };
  if (cell.bold) formatted.bold = true;
  if (cell.indent) formatted.indent = cell.indent;
  return formatted;
}
