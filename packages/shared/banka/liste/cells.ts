// The cells of banks' lists. An unreadable one gives no value; each import says what that means for its line.
import { addDays, isIsoDate } from '../../dates/iso-date.ts';
import { D } from '../../money/decimal.ts';
import { decimalToMinor } from '../../money/minor.ts';
import { currencyCalled, moneyCell } from '../../sheets/money-cell.ts';
import { type Cell, cellText } from '../../sheets/sheet.ts';
import { holdsSeveralNumbers } from '../../text/number-cell.ts';
import { IMPORT_MAX_AMOUNT, IMPORT_MAX_SERIAL_DATE } from './limits.ts';

/** Three digits behind a separator are always thousands. */
const MONEY_FORMS = [
  /^(\d{1,3}(?:\.\d{3})+)(?:,(\d{1,2}))?$/,
  /^(\d{1,3}(?:,\d{3})+)(?:\.(\d{1,2}))?$/,
  /^(\d+)(?:[.,](\d{1,2}))?$/,
];
/** As spreadsheets print a zero. */
const NOTHING = /^[-–—]$/;
/** What a spreadsheet keeps of a number; beyond them a formula leaves noise. */
const SPREADSHEET_DIGITS = 15;

function plainAmount(cell: Cell): string | null {
  if (typeof cell === 'number') return Number.isFinite(cell) ? cell.toPrecision(SPREADSHEET_DIGITS) : null;
  const printed = cellText(moneyCell(cellText(cell)).amount);
  if (NOTHING.test(printed)) return '0';
  if (holdsSeveralNumbers(printed)) return null;
  const text = printed.replace(/[\s'’]/g, '');
  const [, whole, decimals = '0'] = MONEY_FORMS.find((form) => form.test(text))?.exec(text) ?? [];
  return whole ? `${whole.replace(/\D/g, '')}.${decimals}` : null;
}

/** In kuruş; none for a negative amount or one with more than two decimals. */
export function parseImportMoney(cell: Cell): number | null {
  const plain = plainAmount(cell);
  if (!plain) return null;
  const amount = D(plain);
  return amount.lt(0) || amount.decimalPlaces() > 2 || amount.gt(IMPORT_MAX_AMOUNT.value)
    ? null
    : decimalToMinor(amount);
}

/** Spreadsheets count a 29 February 1900, which never was. */
const PHANTOM_DAY = 60;
const YEAR_FIRST = /^(?<year>\d{4})-(?<month>\d\d?)-(?<day>\d\d?)(?:[T ].*)?$/;
const DAY_FIRST = /^(?<day>\d\d?)[./-](?<month>\d\d?)[./-](?<year>\d{4})(?:[ -]\d\d?:.*)?$/;

function dateOf(cell: Cell): string {
  if (typeof cell === 'number') {
    const serial = Math.floor(cell);
    const isDay = serial >= 0 && cell <= IMPORT_MAX_SERIAL_DATE.value && serial !== PHANTOM_DAY;
    return isDay ? addDays('1899-12-31', serial > PHANTOM_DAY ? serial - 1 : serial) : '';
  }
  const text = cellText(cell);
  const { year, month = '', day = '' } = (YEAR_FIRST.exec(text) ?? DAY_FIRST.exec(text))?.groups ?? {};
  return `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
}

/** Empty when the cell holds no day. */
export function parseImportDate(cell: Cell): string {
  const date = dateOf(cell);
  return isIsoDate(date) ? date : '';
}

/** Of a line: as its own cell or its amount says, else as the list does; empty where they contradict each other. */
export function currencyOfLine(cell: Cell, amount: Cell, ofList: string): string {
  const inAmount = moneyCell(amount).currency;
  if (!cellText(cell)) return inAmount ?? ofList;
  const named = parseImportCurrency(cell);
  return inAmount && inAmount !== named ? '' : named;
}

/** Empty when the cell names no currency. */
export const parseImportCurrency = (cell: Cell): string => currencyCalled(cell) ?? '';

export { isTotalLabel } from '../../sheets/list-total.ts';

/** In the order in which the currencies first appear. */
export const importTotalsByCurrency = (lines: readonly { currency: string; amountMinor: number }[]) =>
  Array.from(
    Map.groupBy(lines, ({ currency }) => currency),
    ([currency, own]) => ({
      currency,
      amountMinor: own.reduce((sum, { amountMinor }) => sum + amountMinor, 0),
    }),
  );
