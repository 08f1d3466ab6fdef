/*
 * Reads an amount typed in Turkish notation and gives either decimal text or a reason for the
 * user.
 */
import { parseNumberTR } from '#shared/text/number-cell.ts';

export type AmountInput = { ok: true; value: string } | { ok: false; empty: boolean; reason: string };

const refused = (reason: string, empty = false): AmountInput => ({ ok: false, empty, reason });

/** The typed amount as plain decimal text. */
export function parseAmountInput(text: string): AmountInput {
  const typed = text.trim();
  if (!typed) return refused('Çevrilecek tutarı yazın.', true);
  // Letters and signs stop here, so '-5' is refused before parsing and a zero check is enough
  // later.
  if (!/^[\d.,\s]+$/.test(typed))
    return refused('Tutar yalnız rakam, binlik ayırıcı nokta ve ondalık virgül içerebilir (ör. 1.000,50).');
  const { value } = parseNumberTR(typed);
  if (!value) return refused('Tutar okunamadı; 1.000,50 biçiminde yazın.');
  if (value.isZero()) return refused('Tutar sıfırdan büyük olmalıdır.');
  // toFixed() without places keeps all digits and avoids exponent notation.
  return { ok: true, value: value.toFixed() };
}
