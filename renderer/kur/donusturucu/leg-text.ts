/*
 * Writes one rate of a conversion as a line of text. Crypto prices carry a clock time, which needs
 * now; currency rates carry a date.
 */
import { type ConverterLeg, FX_SIDE_LABELS, TRY_CODE } from '#shared/kur/converter.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatNumber } from '#shared/text/display.ts';
import { formatClock } from '../clock-text.ts';
import { formatPrice } from '../price-text.ts';

/** A rate that a conversion used: "1 USD = 41,9277 TL · TCMB döviz satış · 14.01.2026". */
export function legText({ kind, unit, asset, quote, source, side, asOf }: ConverterLeg, now: Date): string {
  if (kind === 'crypto')
    return `1 ${asset} = ${formatPrice(quote)} ${TRY_CODE} · ${source} · ${formatClock(asOf, now)}`;
  // Empty parts are dropped before joining, so a leg without a side leaves no trailing space.
  const origin = [source === 'manuel' ? 'elle girilen' : source, side && FX_SIDE_LABELS[side]]
    .filter(Boolean)
    .join(' ');
  return `${unit} ${asset} = ${formatNumber(quote, 4)} ${TRY_CODE} · ${origin} · ${formatDateTR(asOf)}`;
}
