import { HUNDRED } from '../../money/decimal.ts';
import { parseAmount } from '../../text/number-cell.ts';

/** Kuruş; none for no amount, "okunamadi" for a text that is no amount. */
export function tutarMetniniCoz(typed: string): number | null | 'okunamadi' {
  const text = typed.replace(/[₺\s]/g, '').replace(/tl$/i, '');
  if (!text) return null;
  const minor = /^[\d.]*(,\d*)?$/.test(text) ? parseAmount(text)?.times(HUNDRED).toNumber() : undefined;
  return Number.isSafeInteger(minor) ? minor || null : 'okunamadi';
}
