// Sales and purchases that are told by their VAT rates.
import { VAT_RATES } from '../../../../sheets/vat-rates.ts';
import { type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import { kindNamed } from '../headings/cells.ts';
import { TURNOVER } from './words.ts';

const OF_SIDE =
  /^(?:(?:mal|emtia|urun) )?(?:satis|alis|alim)(?:i|lar|lari)?(?: tutari)?(?: kdv (?:haric|dahil))?$/;

const AT_RATE = new RegExp(`(?:% ?(?:${VAT_RATES.join('|')})|\\b(?:${VAT_RATES.join('|')}) ?%)(?!\\d)`);

/**
 * "Satış %1" and "Satış %20" are what was sold where a list has no VAT, and no "Satış" of which they may be parts.
 */
export function withoutRates(headings: readonly string[]): readonly string[] {
  if (headings.some((text) => /\b(?:matrah|vergi|kdv(?! (?:haric|dahil)))/.test(text))) return headings;
  const whole = headings.filter((text) => !AT_RATE.test(text));
  const isWhole = (kind: BookEntryKind) =>
    whole.some((text) => kindNamed(text) === kind || (SALES_KINDS.includes(kind) && TURNOVER.test(text)));
  return headings.map((text) => {
    const side = text.replace(AT_RATE, ' ').replace(/ +/g, ' ').trim();
    const kind = side !== text && OF_SIDE.test(side) ? kindNamed(side) : null;
    return kind && !isWhole(kind) ? side : text;
  });
}
