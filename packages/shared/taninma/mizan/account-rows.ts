/*
 * Sorts a spreadsheet row into an account line, an unreadable row, a skipped row or an empty one.
 * The checks run in a fixed order: a code must be there, it must start with a digit, and the
 * amounts must parse; balances are worked out just for a row that passes them. Nothing is kept
 * from one row to the next.
 */
import { type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { type Cell, cellText, type Row } from '../../sheets/sheet.ts';
import type { ParsedMizanLine } from '../../tablolar/lines/parsed-mizan.ts';
import { parseNumberTR } from '../../text/number-cell.ts';
import type { MizanColumns } from './header.ts';

/** A row below the headings: an account, one without readable amounts, or none at all. */
export type AccountRow =
  | { kind: 'hesap'; line: ParsedMizanLine; hasAmounts: boolean }
  | { kind: 'okunamadi'; message: string }
  | { kind: 'atlandi'; reason: string }
  | { kind: 'bos' };

const AMOUNT_LABELS = {
  debit: 'Borç',
  credit: 'Alacak',
  debitBalance: 'Borç bakiyesi',
  creditBalance: 'Alacak bakiyesi',
} as const;
type AmountColumn = keyof typeof AMOUNT_LABELS;
const AMOUNT_COLUMNS = ['debit', 'credit', 'debitBalance', 'creditBalance'] as const;

/**
 * An absent key is a cell that gave no value. A zero that was read has its key, since a Decimal
 * object is truthy.
 */
type Amounts = { [column in AmountColumn]?: Decimal };

const LONGEST_QUOTE = 40;
const quote = (text: string) =>
  `"${text.length > LONGEST_QUOTE ? `${text.slice(0, LONGEST_QUOTE)}…` : text}"`;

const cellOf = (row: Row, column: number | undefined): Cell => (column === undefined ? null : row[column]);

function readAmounts(row: Row, columns: MizanColumns): { amounts: Amounts; errors: string[] } {
  const amounts: Amounts = {};
  const errors: string[] = [];
  for (const column of AMOUNT_COLUMNS) {
    const { value, error } = parseNumberTR(cellOf(row, columns[column]));
    if (value) amounts[column] = toMoney(value);
    if (error) errors.push(`${AMOUNT_LABELS[column]}: ${error}`);
  }
  return { amounts, errors };
}

const onItsSide = (net: Decimal) => ({
  debitBalance: net.isNegative() ? ZERO : net,
  creditBalance: net.isNegative() ? net.abs() : ZERO,
});

/**
 * Without a column for each side the turnovers tell the side. A single balance that they don't explain holds the
 * opening balance too and carries its own sign.
 */
function balancesOf(amounts: Amounts, columns: MizanColumns) {
  const { debit = ZERO, credit = ZERO, debitBalance = ZERO, creditBalance = ZERO } = amounts;
  const hasDebit = columns.debitBalance !== undefined;
  const hasCredit = columns.creditBalance !== undefined;
  if (hasDebit && hasCredit) return { debitBalance, creditBalance };
  const turnover = debit.minus(credit);
  const balance = debitBalance.minus(creditBalance);
  // With debit 30, credit 100 and 70 in a lone debit balance column, the sizes match, so the
  // turnover of −70 puts 70 on the credit side. A balance of 120 wouldn't match and would stay on
  // the debit side.
  const isExplained = balance.abs().equals(turnover.abs());
  return onItsSide((hasDebit || hasCredit) && !isExplained ? balance : turnover);
}

/** "100.01 Merkez Kasa" in one cell. */
function splitCodeAndName(text: string): { code: string; name: string } {
  // The name must start with something other than a digit, so "100 01" isn't split. Without a
  // match the whole text is the code and the name stays empty.
  const [, code = text, name = ''] = /^(\d\S*) [-–: ]*([^-–:\s\d].*)$/.exec(text) ?? [];
  return { code, name };
}

export function readAccountRow(row: Row, rowNo: number, columns: MizanColumns): AccountRow {
  const codeText = cellText(cellOf(row, columns.code));
  if (!codeText)
    return row.some((cell) => cellText(cell) !== '')
      ? { kind: 'atlandi', reason: 'Hesap kodu yok.' }
      : { kind: 'bos' };
  if (!/^\d/.test(codeText)) return { kind: 'atlandi', reason: `Hesap satırı değil: ${quote(codeText)}.` };

  const ownName = cellText(cellOf(row, columns.name));
  const { code, name } = ownName ? { code: codeText, name: ownName } : splitCodeAndName(codeText);
  const { amounts, errors } = readAmounts(row, columns);
  // One unreadable amount rejects the whole row, since its balances would otherwise be worked out
  // from zeros.
  if (errors.length) return { kind: 'okunamadi', message: errors.join('; ') };
  const hasAmounts = Object.keys(amounts).length > 0;
  // A name alone is enough to keep the row: its amounts are then zero and hasAmounts is false.
  if (!name && !hasAmounts)
    return { kind: 'atlandi', reason: `Adı ve tutarı olmayan satır: ${quote(codeText)}.` };
  return {
    kind: 'hesap',
    hasAmounts,
    line: {
      rowNo,
      accountCode: code,
      accountName: name,
      debitTotal: amounts.debit ?? ZERO,
      creditTotal: amounts.credit ?? ZERO,
      ...balancesOf(amounts, columns),
    },
  };
}
