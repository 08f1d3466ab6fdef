// Amounts and dates go into cells as numbers; how they read is the business of the cell's format.
import { isIsoDate } from '#shared/dates/iso-date.ts';
import { D, type Decimal } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import type { ReportColumnType, ValueFormat } from '#shared/rapor/document.ts';
import {
  type CellAlign,
  type CellMark,
  cellDecimal,
  DEFAULT_REPORT_CURRENCY,
  ESTIMATED_MARK,
  formatByType,
  type NormalizedCell,
  toMinorBigInt,
} from '#shared/rapor/print/cell-format.ts';

const CURRENCY_FORMATS: ReadonlyMap<string, string> = new Map([
  ['TRY', '#,##0.00\\ "₺"'],
  ['EUR', '#,##0.00\\ "€"'],
  ['GBP', '#,##0.00\\ "£"'],
]);
export const RATIO_UNIT = ' kat';
const MS_PER_MINUTE = 60_000;
const MS_PER_DAY = 86_400_000;

const places = (decimals: number) => (decimals > 0 ? `.${'0'.repeat(decimals)}` : '');
const decimalsFormat = (decimals: number) => `#,##0${places(decimals)}`;

/** Of a code only letters and signs remain: a quote or a semicolon would end its part of the format. */
export const currencyOf = (cell: Pick<NormalizedCell, 'currency'>, column: ValueFormat): string =>
  (cell.currency ?? column.currency ?? '').toUpperCase().replace(/[^\p{L}\p{Sc}]/gu, '') ||
  DEFAULT_REPORT_CURRENCY;

export function numberFormatFor({ type, decimals }: ValueFormat, currency: string): string {
  switch (type) {
    case 'para': {
      const amount = CURRENCY_FORMATS.get(currency) ?? `#,##0.00\\ "${currency}"`;
      return `${amount};[Red]\\-${amount}`;
    }
    case 'sayi':
      return decimalsFormat(decimals ?? 2);
    case 'tamsayi':
      return '#,##0';
    case 'yuzde':
      return `0${places(decimals ?? 1)}%`;
    case 'oran':
      return `${decimalsFormat(decimals ?? 2)}"${RATIO_UNIT}"`;
    case 'gun':
      return '#,##0" gün"';
    case 'tarih':
      return 'dd.mm.yyyy';
    case 'tarihsaat':
      return 'dd.mm.yyyy hh:mm';
    case 'ay':
    case 'metin':
    case undefined:
      return 'General';
  }
}

/** Marks every part of a format; a part's colour has to stay in front, and two texts side by side become one. */
export function withMark(format: string, mark: CellMark): string {
  if (!mark) return format;
  const marked = (part: string) =>
    mark === ESTIMATED_MARK
      ? part.replace(/^(\[\w+\])?/, `$1"${mark}  "`)
      : `${part}"${mark}"`.replace('""', '');
  return format.split(';').map(marked).join(';');
}

/** "%18,6", "−1.250,00 ₺", "1,33" */
const WRITTEN_NUMBER = /^(%?)(−?)([\d.]+)(?:,(\d+))?(?: ([₺€£$]))?$/;
const CURRENCY_SIGNS: Readonly<Record<string, string>> = { '₺': 'TRY', '€': 'EUR', '£': 'GBP', $: 'USD' };

/**
 * What a text says as a number: a column whose rows differ in their unit holds its amounts as texts, and a workbook is
 * to calculate with them. Without a unit it is one only in a column of numbers; elsewhere it may be a code.
 */
export function writtenNumber(text: string, align: CellAlign): (ValueFormat & { value: string }) | null {
  const [, percent, minus = '', whole, fraction = '', sign = ''] = WRITTEN_NUMBER.exec(text) ?? [];
  if (!whole || !(percent || sign || (fraction && align === 'right'))) return null;
  const number = `${minus && '-'}${whole.replaceAll('.', '')}.${fraction || '0'}`;
  const type = percent ? 'yuzde' : sign ? 'para' : 'sayi';
  const read = {
    type,
    value: percent ? D(number).dividedBy(100).toFixed() : sign ? number.replace('.', '') : number,
    decimals: fraction.length,
    currency: CURRENCY_SIGNS[sign] ?? DEFAULT_REPORT_CURRENCY,
  } as const;
  return formatByType(read.value, type, read.currency, read.decimals) === text ? read : null;
}

export function withParens(format: string): string {
  const [positive] = format.split(';');
  return `${positive};(${positive})`;
}

/** The exact value of a cell in a numeric column, money in lira; none is never zero. */
export function exactValue(
  { value, status }: NormalizedCell,
  type: ReportColumnType | undefined,
): Decimal | null {
  if (value === null || value === '' || status === 'eksik') return null;
  return type === 'para' ? minorToDecimal(toMinorBigInt(value)) : cellDecimal(value);
}

export const excelNumber = (cell: NormalizedCell, type: ReportColumnType | undefined): number | null =>
  exactValue(cell, type)?.toNumber() ?? null;

/** Excel counts a 29 February 1900: what lies before it, and a year of five digits, it shows as another day or none. */
const DAYS = { unixEpoch: 25_569, first: 61, last: 2_958_465 };

/**
 * The number of a day, the hour being its fraction; none for what is no date to Excel. Its dates know no time zone: the
 * local time that the program shows is written.
 */
export function excelDate(text: string, withTime: boolean): number | null {
  const moment = new Date(text);
  if (Number.isNaN(moment.getTime())) return null;
  const offset = !withTime && isIsoDate(text) ? 0 : moment.getTimezoneOffset() * MS_PER_MINUTE;
  const days = (moment.getTime() - offset) / MS_PER_DAY + DAYS.unixEpoch;
  const shown = withTime ? days : Math.floor(days);
  return shown >= DAYS.first && shown < DAYS.last + 1 ? shown : null;
}
