import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { cellText, isEmptyRow, normalizeHeader, type Row } from '../../sheets/sheet.ts';
import { accountAbove } from '../muavin/account-rows.ts';
import { detectLedgerLayout, LEDGER_SAMPLE_ROWS } from '../muavin/layout.ts';
import { dayOfLine } from '../muavin/rows.ts';
import { voucherOfRow } from '../muavin/voucher-rows.ts';

const MOST_ROWS = 2000;
/** An account of the chart of accounts; banks' account numbers have longer parts. */
const CHART_CODE = /^[1-9]\d\d(?:[.\-/ ][\p{L}\d]{1,6})*$/u;

const isChartCode = (code: string | null | undefined) => CHART_CODE.test(code ?? '');

const LEAST_SHARE = 0.15;

/**
 * Whether what reads like a trial balance is a journal that prints its dates once for each voucher, or not at all: it
 * names the same accounts again and again, in no order, each line on one side. A trial balance that repeats some, for
 * branches or currencies, begins anew only a few times.
 */
export function readsLikeJournal(lines: readonly ParsedMizanLine[]): boolean {
  if (
    lines.some(
      ({ debitTotal, creditTotal }) => debitTotal?.isZero() === false && creditTotal?.isZero() === false,
    )
  )
    return false;
  const codes = lines.map(({ accountCode }) => accountCode);
  const least = Math.max(2, codes.length * LEAST_SHARE);
  const repeated = codes.length - new Set(codes).size;
  const backwards = codes.filter((code, index) => code < (codes[index - 1] ?? '')).length;
  return repeated >= least && backwards >= least;
}

/**
 * Whether a table is a journal or a ledger: dated movements, each in an account. A trial balance may tell the day of
 * each account's last movement, too, but names no account twice.
 */
export function movementKind(rows: readonly Row[]): 'YEVMIYE' | 'MUAVIN' | null {
  const layout = detectLedgerLayout(rows);
  if (!layout) return null;
  const { headerRow, mapping } = layout;
  const textAt = (row: Row, column = -1) => cellText(row[column]);
  const below = rows.slice(headerRow + 1, headerRow + 1 + MOST_ROWS);
  // A printed journal has the day of its first voucher in a line above its accounts or above their headings.
  const isFilled = (row: Row) => !isEmptyRow(row);
  const around = [rows.slice(0, headerRow).findLast(isFilled), below.find(isFilled)];
  if (around.some((row) => row && voucherOfRow(row)) && mapping.accountCode !== undefined) return 'YEVMIYE';
  const isDated = (row: Row) => dayOfLine(row[mapping.date ?? -1]) !== null;
  if (!below.some(isDated)) return null;
  if (mapping.accountCode === undefined) {
    // A trial balance may name an account beside the day of its last movement.
    const undated = rows.slice(0, LEDGER_SAMPLE_ROWS).filter((row) => !isDated(row));
    return isChartCode(accountAbove(undated, mapping)?.accountCode) ? 'MUAVIN' : null;
  }

  // The account may stand once, above its movements.
  let above = '';
  const lines = below.flatMap((row) => {
    above = textAt(row, mapping.accountCode) || above;
    return isDated(row) ? [{ code: above, voucher: textAt(row, mapping.documentNo) }] : [];
  });
  if (lines.filter(({ code }) => isChartCode(code)).length * 2 < lines.length) return null;
  const hasBalances = rows[headerRow]?.some((cell) => /bakiye|kalan/.test(normalizeHeader(cell)));
  const isRepeated = new Set(lines.map(({ code }) => code)).size < lines.length;
  if (!isRepeated && (hasBalances || !lines.some(({ voucher }) => voucher))) return null;
  return lines.some(
    ({ code, voucher }, index) =>
      voucher && voucher === lines[index - 1]?.voucher && code !== lines[index - 1]?.code,
  )
    ? 'YEVMIYE'
    : 'MUAVIN';
}
