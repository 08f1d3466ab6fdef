// Printed journals give a voucher's number and day once, in a line above its accounts:
// "00001 ---- 05/01/2026 ---- Fiş No: 1".
import { readDate } from '../../sheets/list-cells.ts';
import { normalizeText, type Row } from '../../sheets/sheet.ts';
import { FOLDED_MONTH_NAMES } from '../../text/dates.ts';
import { foldChars } from '../../text/folding.ts';

export interface Voucher {
  txDate: string;
  documentNo: string | null;
  /** Said of a voucher that opens or closes the accounts. */
  carries?: string | undefined;
}

/** What a text says of a voucher that opens or closes the accounts. */
export const carryingVoucher = (folded: string): string | undefined =>
  /\bacilis\b/.test(folded) ? 'Açılış fişi' : /\bkapanis\b/.test(folded) ? 'Kapanış fişi' : undefined;

const DAY = new RegExp(
  [
    String.raw`(?<!\d)(?:\d{1,2}[./-]\d{1,2}[./-]\d{4}|\d{4}-\d\d-\d\d)(?!\d)`,
    String.raw`(?<![\d.])\d{1,2}[./-]\d{1,2}[./-]\d\d(?![\d./])`,
    String.raw`\b\d{1,2} (?:${FOLDED_MONTH_NAMES.join('|')}) \d{4}\b`,
  ].join('|'),
  'g',
);
const NUMBER = /\b(?:fis|madde|yevmiye|mahsup)\w*(?: (?:no|numarasi))?\W{0,3}(\d+)/;
/** "00012-----00012-----MAHSUP-----09/04/2025": the entry's own number stands first. */
const NUMBER_FIRST = /^\W*(\d+) ?-{2,}/;
/** A number and a drawn line on either side of the day. */
const NUMBER_ALONE = /^[^\p{L}\d]*(\d+)[^\p{L}\d]*$/u;
const PAGE_HEAD = /\b(sayfa|rapor|basim|yazdir\w*|donem)\b/;

/** The voucher whose accounts stand below the row; a period has two days, and a page's head speaks of itself. */
export function voucherOfRow(row: Row): Voucher | null {
  const text = foldChars(row.map(normalizeText).filter(Boolean).join(' '));
  const [day, another] = text.match(DAY) ?? [];
  if (!day || another || PAGE_HEAD.test(text)) return null;
  const txDate = readDate(day);
  const rest = text.replace(day, ' ');
  const number = (NUMBER.exec(rest) ?? NUMBER_ALONE.exec(rest) ?? NUMBER_FIRST.exec(rest))?.[1];
  return txDate && number ? { txDate, documentNo: number, carries: carryingVoucher(text) } : null;
}

/** The voucher of the first accounts, where it stands above the headings of their columns. */
export const voucherAbove = (rows: readonly Row[]): Voucher | undefined =>
  rows.map(voucherOfRow).findLast((voucher) => voucher !== null) ?? undefined;

/** Where the lines of vouchers stand, when there are any. */
export function voucherColumn(rows: readonly Row[]): number | undefined {
  const first = rows.find(voucherOfRow);
  const column = first?.findIndex((cell) => normalizeText(cell));
  return column;
}
