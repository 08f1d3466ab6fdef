/*
 * Turns the accounts recognised in a table into the lines, totals and row notes of the parsed
 * trial balance. In one pass each account becomes a line, a parse error or a skipped row, and the
 * remaining rows are skipped with a reason. Amounts stay plain numbers in arrays indexed by the
 * account's place until they are converted to money. The totals run over the accounts that became
 * lines, parents included, while the leaves handed in only decide which lines count.
 */
import type { ParsedMizan, ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { cellText } from '../../../sheets/sheet.ts';
import { MAIN_LENGTH, type Table } from './accounts.ts';
import { amountError, moneyOf, type Unit } from './amounts.ts';
import type { Closing } from './closing.ts';
import { type LeafSelection, leafNote, yaprakHesaplariSec } from './leaf-selection.ts';
import { type Quantity, sumOf } from './quantities.ts';
import type { MizanTotals } from './totals.ts';

export interface Lines extends MizanTotals, Pick<ParsedMizan, 'lines' | 'skippedRows' | 'parseErrors'> {
  /**
   * Which of `lines` count; the lines and the totals beside it still hold the parents.
   */
  counting: LeafSelection;
}

/**
 * Looked up by a column's side: 1 is debit, -1 credit and 0 a balance of either side.
 */
const AMOUNT_LABELS = { '1': 'Borç', '-1': 'Alacak', '0': 'Bakiye' } as const;
const LONGEST_QUOTE = 40;
const quote = (text: string) =>
  `"${text.length > LONGEST_QUOTE ? `${text.slice(0, LONGEST_QUOTE)}…` : text}"`;

/** Some programs print a balance on both sides; turnovers leave one. */
const sidesOf = ({ columns, isGross, net, debit, credit }: Quantity) =>
  columns.length > 1 && !isGross
    ? { debit, credit }
    : { debit: net.map((amount) => Math.max(amount, 0)), credit: net.map((amount) => Math.max(-amount, 0)) };

/** The accounts that count; where the figures don't prove them, by their codes alone. */
function countingOf(
  lines: readonly ParsedMizanLine[],
  secilen: readonly ParsedMizanLine[],
  isProven: boolean,
): LeafSelection {
  // `secilen` is a subset of `lines`, so equal lengths mean that no account was left out.
  if (secilen.length === lines.length)
    return { secilen, atlananSayisi: 0, hiyerarsikMi: false, aciklama: null };
  if (!isProven) return yaprakHesaplariSec(lines);
  // Compares by identity, so `secilen` must hold the very objects of `lines`, not copies.
  const own = new Set(secilen);
  // Counts distinct codes: a parent printed as heading and again as subtotal is one account left
  // out.
  const parents = new Set(lines.flatMap((line) => (own.has(line) ? [] : [line.accountCode]))).size;
  return { secilen, atlananSayisi: parents, hiyerarsikMi: true, aciklama: leafNote(parents) };
}

/** All accounts, parents too, with their turnovers and closing balances; each other row with the reason. */
export function linesOf(
  { accounts, others, code }: Table,
  { closing, turnover }: Closing,
  leaves: readonly number[],
  unit: Unit,
  isProven: boolean,
): Lines {
  // A column may serve both as closing balance and as turnover; without the Set its unreadable
  // amount would be reported twice.
  const read = [...new Set([...closing.columns, ...(turnover?.columns ?? [])])];
  const balances = sidesOf(closing);
  const lines: ParsedMizanLine[] = [];
  const places: number[] = [];
  const skippedRows: ParsedMizan['skippedRows'] = [];
  const parseErrors: ParsedMizan['parseErrors'] = [];
  const isLeaf = new Set(leaves);
  for (const [at, { row, rowNo, code: accountCode, name: accountName, main }] of accounts.entries()) {
    // NaN marks an unreadable amount and never equals 0, so such an account can't pass as zero.
    const isZero = read.every(({ amounts }) => amounts[at] === 0);
    // A printed "0,00" is an amount, a blank cell is none; only the cell's text tells them apart.
    const isEmpty = isZero && read.every((column) => !cellText(row[column.at]));
    const unread = isZero ? [] : read.filter(({ amounts }) => Number.isNaN(amounts[at]));
    // Comes first so that an unreadable amount in a class or group row raises no error.
    if (main.length < MAIN_LENGTH)
      skippedRows.push({ rowNo, reason: 'Hesap sınıfı ya da grubu toplamı.', total: true });
    else if (unread.length)
      parseErrors.push({
        rowNo,
        message: `${quote(accountCode)} hesabı, ${unread
          .map((column) => `${AMOUNT_LABELS[column.side]}: ${amountError(row[column.at])}`)
          .join('; ')}`,
      });
    else if (isEmpty && !accountName)
      skippedRows.push({ rowNo, reason: `Adı ve tutarı olmayan satır: ${quote(accountCode)}.` });
    else if (isEmpty && !isLeaf.has(at))
      skippedRows.push({ rowNo, reason: 'Tutarı olmayan üst hesap başlığı.' });
    else {
      // Grows in step with `lines`: places[n] is the account behind lines[n], which the totals and
      // the choice of leaves rely on.
      places.push(at);
      lines.push({
        rowNo,
        accountCode,
        accountName,
        debitTotal: moneyOf(turnover?.debit[at], unit),
        creditTotal: moneyOf(turnover?.credit[at], unit),
        debitBalance: moneyOf(balances.debit[at], unit),
        creditBalance: moneyOf(balances.credit[at], unit),
      });
    }
  }
  for (const { row, rowNo } of others) {
    const text = cellText(row[code]);
    skippedRows.push({ rowNo, reason: text ? `Hesap satırı değil: ${quote(text)}.` : 'Hesap kodu yok.' });
  }
  const total = (amounts: Float64Array | undefined) => moneyOf(amounts && sumOf(amounts, places), unit);
  return {
    lines,
    totalDebit: total(turnover?.debit),
    totalCredit: total(turnover?.credit),
    totalDebitBalance: total(balances.debit),
    totalCreditBalance: total(balances.credit),
    zeroBalanceLines: places.filter((at) => !balances.debit[at] && !balances.credit[at]).length,
    skippedRows: skippedRows.sort((a, b) => a.rowNo - b.rowNo),
    parseErrors,
    counting: countingOf(
      lines,
      lines.filter((_, at) => isLeaf.has(places[at] ?? -1)),
      isProven,
    ),
  };
}
