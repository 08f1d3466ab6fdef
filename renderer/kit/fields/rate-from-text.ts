import { D, decimalText, HUNDRED, ONE } from '#shared/money/decimal.ts';

/**
 * A rate as people type it, given as a fraction. "20", "%20" and "1" are percentages; only a value below
 * one without a percent sign is the fraction itself.
 */
export function rateFromText(text: string): string | null {
  const digits = text.replace('%', '').replace(',', '.').trim();
  if (!/^\d+(\.\d+)?$/.test(digits)) return null;
  const value = D(digits);
  const isPercentage = text.includes('%') || value.gte(ONE);
  const fraction = isPercentage ? value.div(HUNDRED) : value;
  return fraction.gt(ONE) ? null : decimalText(fraction);
}
