/*
 * Turns typed rows into the same outcome that a read file gives. Each row yields either a line or
 * its errors, the amounts are then brought to money, and a balancing entry is added where result
 * accounts leave the sides unequal. The result goes through `finalize` together with the errors of
 * the rejected rows.
 */
import { tekduzenAccount } from '../../analiz/tablolar/chart/accounts.ts';
import type { ParsedMizan, ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { sumBalances } from '../../analiz/tablolar/lines/sums.ts';
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { parseNumberTR } from '../../text/number-cell.ts';
import { RESULT_ACCOUNTS, withBalancingEntry } from './beyanname/balancing-entry.ts';
import { mizanOf } from './converters.ts';
import { inMoney } from './exact-amounts.ts';
import { finalize } from './finalize.ts';
import type { ParseHints, ParseOutcome } from './outcome.ts';

type TypedAmount = string | number | null | undefined;

/** A row as a user typed it, or as a period column of a spread template holds it. */
export interface ManualRow {
  accountCode: string;
  accountName: string;
  debitBalance: TypedAmount;
  creditBalance: TypedAmount;
}

/**
 * A blank amount is zero and no error. An unreadable one also returns zero, but that value is
 * never used, because `readRow` drops a row with errors.
 */
function readAmount(side: 'Borç' | 'Alacak', amount: TypedAmount, errors: string[]): Decimal {
  if (amount === null || amount === undefined || String(amount).trim() === '') return ZERO;
  const { value, error } = parseNumberTR(amount);
  if (!value) errors.push(`${side}: ${error ?? 'okunamadı'}`);
  return value ?? ZERO;
}

function readRow(row: ManualRow, rowNo: number): { line: ParsedMizanLine } | { errors: string[] } {
  const code = row.accountCode.trim();
  // "100" and "1000" pass; "100.01" and "12345" don't, and their amounts are then not read at all.
  if (!/^\d{1,4}$/.test(code))
    return { errors: [`Hesap kodu 1-4 haneli rakam olmalıdır ("${row.accountCode}").`] };
  const errors: string[] = [];
  const debit = readAmount('Borç', row.debitBalance, errors);
  const credit = readAmount('Alacak', row.creditBalance, errors);
  // Checked after both sides were read, so that a row with two bad amounts reports both.
  if (errors.length) return { errors };
  const balances = { debitBalance: debit, creditBalance: credit };
  const accountName = row.accountName.trim() || tekduzenAccount(code)?.name || code;
  // The typed balances serve as turnovers, too, since a row has no others.
  return {
    line: { rowNo, accountCode: code, accountName, debitTotal: debit, creditTotal: credit, ...balances },
  };
}

export const typedBalancingLabel = (name: string): string => `Dönem sonucu (dengeleme kaydı — ${name})`;

/** Reads typed rows; a row with an error gives no line. */
export function parseManualEntry(
  rows: readonly ManualRow[],
  name = 'Elle giriş',
  hints: ParseHints = {},
): ParseOutcome {
  const parseErrors: ParsedMizan['parseErrors'] = [];
  const lines: ParsedMizanLine[] = [];
  for (const [index, row] of rows.entries()) {
    // Counts rejected rows as well, so that a number points to the row as entered.
    const rowNo = index + 1;
    const read = readRow(row, rowNo);
    if ('line' in read) lines.push(read.line);
    else parseErrors.push(...read.errors.map((message) => ({ rowNo, message })));
  }
  // Rows that agree are a trial balance before its closing, and one without the period's result is that with an error.
  const own = inMoney(lines, hints.exact);
  // Summed after `inMoney`, as the comparison below is exact and has no tolerance.
  const { debit, credit } = sumBalances(own);
  const holdsResult = own.some(({ accountCode }) =>
    RESULT_ACCOUNTS.some((account) => accountCode.startsWith(account)),
  );
  const closed =
    debit.equals(credit) || !holdsResult ? [...own] : withBalancingEntry(own, typedBalancingLabel(name));
  // `parseErrors` has to follow the spread, or a list from `mizanOf` would replace it.
  return finalize({ ...mizanOf(closed, name), parseErrors }, 'ELLE', {
    docNote: name,
    companyNaceCode: hints.companyNaceCode,
    companyType: hints.companyType,
  });
}
