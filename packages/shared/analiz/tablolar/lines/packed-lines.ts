import { ZERO } from '../../../money/decimal.ts';
import { decimalToMinor, minorToDecimal } from '../../../money/minor.ts';
import type { ParsedMizanLine } from './parsed-mizan.ts';

type PackedLine = [
  id: string,
  rowNo: number,
  accountCode: string,
  accountName: string,
  debitTotalMinor: number,
  creditTotalMinor: number,
  debitBalanceMinor: number,
  creditBalanceMinor: number,
];

/** Stored lines as texts in bytes: as records or strings, their way to a thread would hold up the window. */
export type PackedLines = Uint8Array<ArrayBuffer>[];

export const isPacked = (lines: readonly unknown[] | null | undefined): lines is PackedLines =>
  lines?.[0] instanceof Uint8Array;

export const unpackLines = (packed: string): Required<ParsedMizanLine>[] => {
  const lines: PackedLine[] = JSON.parse(packed);
  return lines.map(([id, rowNo, accountCode, accountName, ...amounts]) => {
    const [debitTotal, creditTotal, debitBalance, creditBalance] = amounts;
    return {
      id,
      rowNo,
      accountCode,
      accountName,
      debitTotal: minorToDecimal(debitTotal),
      creditTotal: minorToDecimal(creditTotal),
      debitBalance: minorToDecimal(debitBalance),
      creditBalance: minorToDecimal(creditBalance),
    };
  });
};

/** Lines that were never stored, such as the sums of a group of companies, have no id. */
export const packedText = (lines: readonly ParsedMizanLine[]): string =>
  JSON.stringify(
    lines.map(
      ({ id = '', rowNo, accountCode, accountName, debitTotal, creditTotal, ...balances }): PackedLine => [
        id,
        rowNo,
        accountCode,
        accountName,
        decimalToMinor(debitTotal ?? ZERO),
        decimalToMinor(creditTotal ?? ZERO),
        decimalToMinor(balances.debitBalance),
        decimalToMinor(balances.creditBalance),
      ],
    ),
  );
