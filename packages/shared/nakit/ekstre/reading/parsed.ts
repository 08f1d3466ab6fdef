import { toMinor } from '../../../money/minor.ts';
import { moneyCell } from '../../../sheets/money-cell.ts';
import { cellText } from '../../../sheets/sheet.ts';
import { parseAmount, parseNumberTR } from '../../../text/number-cell.ts';

export interface ParsedMovement {
  /** Among the lines of the text that aren't blank; in MT940 among the movements. */
  rowNo: number;
  txDate: string;
  description: string;
  counterparty: string | null;
  /** Money in is positive. */
  amountMinor: number;
  balanceAfterMinor: number | null;
}

export interface SkippedRow {
  rowNo: number;
  message: string;
}

export interface EkstreParseResult {
  format: 'CSV' | 'MT940';
  /** In the order of the file. */
  lines: ParsedMovement[];
  /** A code, `FOREIGN`, or none where the file doesn't tell. */
  currency: string | null;
  /** The last four digits of the account that it names. */
  accountEnd: string | null;
  /** What stands above the movements, where a table names whose account it is. */
  titles: readonly string[];
  openingMinor: number | null;
  closingMinor: number | null;
  /** The first day for which the file says that it was made: its first movement may be later. */
  openingDate: string | null;
  /** The day of the closing balance, where the file states it: a quiet account's last movement is older. */
  closingDate: string | null;
  periodStart: string;
  periodEnd: string;
  errors: SkippedRow[];
  /** Sentences on what the file's own sums contradict. */
  doubts: string[];
  /** Its amounts were taken for receipts, though nothing tells their sides. */
  isGuess: boolean;
}

/** One of several ways to read a table, with what tells it from the others. */
export interface StatementReading extends EkstreParseResult {
  label: string;
  /** As its amounts or their heading name it. */
  amountCurrency: string | null;
  /** The sheet or the account, where the file holds the statements of several. */
  part: string | null;
}

/** The text is no statement; the message tells its user why. */
export class EkstreFormatError extends Error {
  override name = 'EkstreFormatError';
}

export const NO_DESCRIPTION = 'Banka hareketi';

/** "67.810,90 A", "15,75 (B)" */
const SIDE_BEHIND = /(?<=\d) ?\(?([BA])\)?$/;

/** Without the account's currency and the side, which statements write beside an amount. */
export const bareAmount = (text: string): string => cellText(moneyCell(text).amount).replace(SIDE_BEHIND, '');

/** What can't be read isn't nothing: a zero beside it must not hide it. */
export const isUnreadable = (cell: string | undefined): boolean =>
  Boolean(parseNumberTR(bareAmount(cell ?? '')).error);

/** Rounded to kuruş: a balance that a formula gave carries the noise of binary fractions. */
export function readMinor(text: string): number | null {
  const amount = parseAmount(bareAmount(text));
  const minor = amount && Number(toMinor(amount));
  if (!Number.isSafeInteger(minor)) return null;
  return minor && SIDE_BEHIND.exec(text.trim())?.[1] === 'B' ? moneyOut(minor) : minor;
}

/** A Turkish IBAN, also in groups of four or with its middle masked. */
const IBAN = /TR(?:[ -]?[\d*X]){20}((?:[ -]?\d){4})(?!\d)/gi;

/** Of the one IBAN in a text; none when it names several. */
export function ibanEndOf(text: string): string | null {
  const ends = new Set(Array.from(text.matchAll(IBAN), ([, end = '']) => end.replace(/\D/g, '')));
  const [only = null, another] = ends;
  return another ? null : only;
}

/** Branch and number, where it is no IBAN: the IBAN ends with them. */
export function accountEndOf(account: string): string | null {
  const digits = (account.split('/').at(-1) ?? '').replace(/\D/g, '');
  return ibanEndOf(account) ?? (/[1-9]\d{3}/.test(digits) ? digits.slice(-4) : null);
}

export const moneyOut = (minor: number): number => 0 - Math.abs(minor);

export function periodOfMovements(lines: readonly ParsedMovement[], whenNone: string) {
  const dates = [...new Set(lines.map(({ txDate }) => txDate))].sort();
  const [periodStart, periodEnd] = [dates.at(0), dates.at(-1)];
  if (!periodStart || !periodEnd) throw new EkstreFormatError(whenNone);
  return { periodStart, periodEnd };
}
