import type { Decimal } from '../../../money/decimal.ts';
import { type SourceRef, src } from '../../../money/source-ref.ts';
import type { ParsedMizanLine } from './parsed-mizan.ts';

/** A trial-balance line as the source of a figure, with what it contributes. */
export function mizanRef(
  { accountCode, accountName }: Pick<ParsedMizanLine, 'accountCode' | 'accountName'>,
  amount: Decimal,
): SourceRef {
  const code = accountCode.trim();
  return src('mizan', code, `${code} ${accountName}`.trim(), { amount });
}

/** A statement line as the source of a figure. */
export const tabloRef = (itemCode: string, label: string, amount: Decimal): SourceRef =>
  src('tablo', itemCode, label, { amount });

/** The label without the account code in front of it. */
export const stripCode = (label: string, code: string): string =>
  label.startsWith(code) ? label.slice(code.length).trim() : label.trim();
