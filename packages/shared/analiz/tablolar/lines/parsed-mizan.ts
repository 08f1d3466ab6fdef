import type { Decimal } from '../../../money/decimal.ts';

/** One account of a trial balance; amounts are rounded to money. */
export interface ParsedMizanLine {
  /** The stored line, when it was read back. */
  id?: string;
  /** From 1: the row of the source, or the place after renumbering. */
  rowNo: number;
  accountCode: string;
  accountName: string;
  /** The period's turnover. */
  debitTotal?: Decimal;
  creditTotal?: Decimal;
  /** The closing balance. */
  debitBalance: Decimal;
  creditBalance: Decimal;
}

/** What was read from a file, a declaration or typed rows, as a trial balance. */
export interface ParsedMizan {
  lines: ParsedMizanLine[];
  /** The accounting program that made the file. */
  kaynakProgram: string | null;
  totalDebit: Decimal;
  totalCredit: Decimal;
  totalDebitBalance: Decimal;
  totalCreditBalance: Decimal;
  zeroBalanceLines: number;
  /** `total`: the row only repeats accounts that were read, so nothing is lost with it. */
  skippedRows: { rowNo: number; reason: string; total?: true }[];
  parseErrors: { rowNo: number; message: string }[];
  sheetName: string | null;
  /** From 1. */
  headerRowNo: number | null;
  /** Column key ("code", "debit" …) to column index from 0. */
  columns: Record<string, number>;
}
