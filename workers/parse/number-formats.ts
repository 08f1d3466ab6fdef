import { currenciesIn } from '#shared/sheets/money-cell.ts';
import type { Cell } from '#shared/sheets/sheet.ts';

/** Formats that a workbook doesn't describe since every program knows them; 18 to 21 and 45 to 47 are times. */
const isBuiltInDate = (id: number) =>
  (id >= 14 && id <= 17) || id === 22 || (id >= 27 && id <= 36) || (id >= 50 && id <= 58);

/** A day or a year in the format, not within quotes, colours or escapes. */
const showsDate = (code: string) => /[dy]/i.test(code.replace(/"[^"]*"|\\.|_.|\[[^\]]*\]/g, ''));

/** Of these the currency is that of the computer on which they are shown. */
const isOfRegion = (id: number) => (id >= 5 && id <= 8) || (id >= 37 && id <= 44);

/** "[$€-407] #,##0.00", '#,##0.00 "USD"' */
function foreignCurrencyOf(code: string): string | null {
  const [positive = ''] = code.split(';');
  // "_€" is a gap as wide as the sign.
  const shown = positive.replace(/_./g, ' ').replace(/\[\$?([^\]-]*)[^\]]*\]/g, ' $1 ');
  const [currency, another] = currenciesIn(shown);
  return currency && currency !== 'TRY' && another === undefined ? currency : null;
}

/** What a format makes of its numbers: days, amounts in a currency other than the lira, or nothing else. */
export type NumberFormat = 'day' | { currency: string } | null;

/** `code` is the workbook's own description. */
export function numberFormat(id: number, code: string | undefined): NumberFormat {
  if (code === undefined ? isBuiltInDate(id) : showsDate(code)) return 'day';
  const currency = code === undefined || isOfRegion(id) ? null : foreignCurrencyOf(code);
  return currency ? { currency } : null;
}

const DAY_MS = 86_400_000;
/** Day 0; the first day after the 29 February 1900 that spreadsheets invented is 61. */
const EPOCH = Date.UTC(1899, 11, 30);
const DAYS_TO_1904 = 1462;
const LAST_DAY = 2_958_465;

/** What a spreadsheet keeps of a number; beyond them a formula leaves noise. */
const DIGITS = 15;

/** A number as its cell shows it: an amount names its currency only there. */
export function shownNumber(number: number, format: NumberFormat | undefined, from1904: boolean): Cell {
  if (format === 'day') return dateOfDay(number, from1904);
  const plain = String(Number(number.toPrecision(DIGITS)));
  return format && number && !plain.includes('e') ? `${plain.replace('.', ',')} ${format.currency}` : number;
}

/** The ISO date of a day number; a number that is no day stays a number. */
function dateOfDay(day: number, from1904: boolean): string | number {
  const days = from1904 ? day + DAYS_TO_1904 : day;
  if (!(days >= 1 && days < LAST_DAY + 1)) return day;
  const shifted = days < 60 ? days + 1 : days;
  return new Date(EPOCH + Math.floor(shifted) * DAY_MS).toISOString().slice(0, 10);
}
