import type { FieldIssue } from '#shared/errors/field-issues.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { parseNumberTR } from '#shared/text/number-cell.ts';

/** Beyond it a stored amount would no longer be exact to the kuruş. */
export const LARGEST_AMOUNT = fromMinor(Number.MAX_SAFE_INTEGER);

/** A typed amount; what can't be taken is noted at its field and counts as none. */
export function amountOf(typed: string, path: string, issues: FieldIssue[]): Decimal {
  if (!typed.trim()) return ZERO;
  const { value, error } = parseNumberTR(typed);
  const refusal = value ? refusalOf(value) : `Tutar okunamadı: ${error ?? typed}`;
  if (refusal) issues.push({ path, message: refusal });
  return refusal || !value ? ZERO : value;
}

function refusalOf(amount: Decimal): string | null {
  if (amount.isNegative() && !amount.isZero()) return 'Tutar negatif olamaz; ters yöndeki sütuna yazın.';
  return amount.greaterThan(LARGEST_AMOUNT) ? 'Tutar çok büyük.' : null;
}
