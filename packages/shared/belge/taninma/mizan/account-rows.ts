import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { type Decimal, moneyEquals, toMoney, ZERO } from '../../../money/decimal.ts';
import { type Cell, cellText, type Row } from '../../../sheets/sheet.ts';
import { foldChars } from '../../../text/folding.ts';
import { type NumberCell, parseNumberTR } from '../../../text/number-cell.ts';
import type { MizanColumns } from './header.ts';

/** A row below the headings: an account, one without readable amounts, or none at all. */
export type AccountRow =
  | { kind: 'hesap'; line: ParsedMizanLine; hasAmounts: boolean; opening: Decimal; balance: Decimal | null }
  | { kind: 'okunamadi'; message: string }
  | { kind: 'atlandi'; reason: string; isSubtotal?: boolean }
  | { kind: 'bos' };

const AMOUNT_LABELS = {
  debit: 'Borç',
  credit: 'Alacak',
  debitBalance: 'Borç bakiyesi',
  creditBalance: 'Alacak bakiyesi',
  openingDebit: 'Devir',
  openingCredit: 'Devir',
} as const;
type AmountColumn = keyof typeof AMOUNT_LABELS;
const ALL_AMOUNTS = [
  'debit',
  'credit',
  'debitBalance',
  'creditBalance',
  'openingDebit',
  'openingCredit',
] as const;

type Amounts = { [column in AmountColumn]?: Decimal };

const LONGEST_QUOTE = 40;
const quote = (text: string) =>
  `"${text.length > LONGEST_QUOTE ? `${text.slice(0, LONGEST_QUOTE)}…` : text}"`;

const cellOf = (row: Row, column: number | undefined): Cell => (column === undefined ? null : row[column]);

/** "1.500,00 (A)", "Alacak 1.500,00", "1,500.00 CR": a balance with its side. */
const SIDE_MARK =
  /(?<=\d) ?\(?(a|b|alacak|bor[çc]|cr|dr)\)?$|^\(?(a|b|alacak|bor[çc]|cr|dr)\)?[ :]*(?=[-\d])/iu;

export const withoutSideMark = (text: string): string => text.replace(SIDE_MARK, '');

/** A sheet with one column for all balances may name the side behind the amount or in a column of its own. */
function signedBalance(row: Row, columns: MizanColumns): NumberCell {
  const cell = cellOf(row, columns.debitBalance);
  const mark = SIDE_MARK.exec(cellText(cell));
  const read = parseNumberTR(mark ? withoutSideMark(cellText(cell)) : cell);
  const side = mark?.[1] ?? mark?.[2] ?? cellText(cellOf(row, columns.side));
  return read.value && /^\(?(a|cr)/i.test(side) ? { value: read.value.abs().negated() } : read;
}

function readAmounts(
  row: Row,
  columns: MizanColumns,
  exact: boolean,
): { amounts: Amounts; errors: string[] } {
  const amounts: Amounts = {};
  const errors: string[] = [];
  for (const column of ALL_AMOUNTS) {
    const isOnlyBalance = column === 'debitBalance' && columns.creditBalance === undefined;
    const { value, error } = isOnlyBalance
      ? signedBalance(row, columns)
      : parseNumberTR(cellOf(row, columns[column]));
    if (value) amounts[column] = exact ? value : toMoney(value);
    if (error) errors.push(`${AMOUNT_LABELS[column]}: ${error}`);
  }
  return { amounts, errors };
}

export const onItsSide = (net: Decimal) => ({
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
  const isExplained = moneyEquals(balance.abs(), turnover.abs());
  const isSigned = !isExplained || balance.isNegative();
  return onItsSide((hasDebit || hasCredit) && isSigned ? balance : turnover);
}

/** "100.01 Merkez Kasa", "100/KASA" or "100: Kasa" in one cell. */
function splitCodeAndName(text: string): { code: string; name: string } {
  const [, code = text, name = ''] =
    /^(\d+(?:[^\p{L}\d\s]+\d+)*)[^\p{L}\d\s]+(\p{L}[^\d]*\p{L}.*)$/u.exec(text) ??
    /^(\d\S*?)[.:;,/-]* [-–: ]*([^-–:\s\d].*)$/.exec(text) ??
    [];
  return { code, name };
}

/** "100 Kasa Toplamı" below the accounts that it sums. */
const isSubtotal = (codeText: string) =>
  /\D$/.test(codeText) && /\b(toplami?|yekunu?)\W*$/.test(foldChars(codeText));

/** "KASA (100)" names its account behind. */
const CODE_BEHIND = /^(?![1-9]\d\d(?!\d))(.*\p{L}.*\S)\s*\(([1-9]\d\d[\d./ -]*)\)$/su;

/** The cell of an account, its code first. */
export const accountText = (cell: Cell): string => cellText(cell).replace(CODE_BEHIND, '$2 $1');

/** Amounts are rounded to money unless they are to be exact. */
export function readAccountRow(row: Row, rowNo: number, columns: MizanColumns, exact = false): AccountRow {
  const codeText = accountText(cellOf(row, columns.code));
  if (!codeText)
    return row.some((cell) => cellText(cell) !== '')
      ? { kind: 'atlandi', reason: 'Hesap kodu yok.' }
      : { kind: 'bos' };
  if (!/^\d/.test(codeText) || isSubtotal(codeText))
    return {
      kind: 'atlandi',
      reason: `Hesap satırı değil: ${quote(codeText)}.`,
      isSubtotal: /^\d/.test(codeText),
    };

  const ownName = cellText(cellOf(row, columns.name));
  const { code: writtenCode, name } = ownName
    ? { code: codeText, name: ownName }
    : splitCodeAndName(codeText);
  // "0100.01": some programs fill the code up.
  const code = writtenCode.replace(/^0+(?=[1-9]\d\d)/, '');
  const { amounts, errors } = readAmounts(row, columns, exact);
  if (errors.length) return { kind: 'okunamadi', message: `${quote(code)} hesabı, ${errors.join('; ')}` };
  const hasAmounts = Object.keys(amounts).length > 0;
  if (!name && !hasAmounts)
    return { kind: 'atlandi', reason: `Adı ve tutarı olmayan satır: ${quote(codeText)}.` };
  return {
    kind: 'hesap',
    hasAmounts,
    balance: columns.creditBalance === undefined ? (amounts.debitBalance ?? null) : null,
    opening: amounts.openingCredit
      ? (amounts.openingDebit ?? ZERO).minus(amounts.openingCredit)
      : (amounts.openingDebit ?? ZERO),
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
