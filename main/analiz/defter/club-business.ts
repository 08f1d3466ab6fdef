/*
 * Tells a club when entries in its book look like a lasting trade. Entries are judged one by one,
 * but those that count are listed and summed in a single note, so the result holds one string or
 * none.
 */
import { isClub, isClubsTrade } from '#shared/analiz/defter/clubs-trade.ts';
import { ZERO } from '#shared/money/decimal.ts';
import type { CompanyType } from '#shared/sirket/companies/company-types.ts';
import { formatMoney } from '#shared/text/display.ts';
import { listed, type TaxedEntry } from './untold-tax.ts';

export function clubsBusinessNote(type: CompanyType, entries: readonly TaxedEntry[]): string[] {
  if (!isClub(type)) return [];
  // Only VAT above zero counts as VAT; zero or a negative amount gives hasVat false.
  const sold = entries.filter((entry) => isClubsTrade({ ...entry, hasVat: entry.vat.gt(0) }));
  const sum = sold.reduce((total, { amount }) => total.plus(amount), ZERO);
  return sold.length
    ? [
        `İktisadi işletme görünüyor: ${listed(sold.map(({ description }) => `“${description}”`))} (${formatMoney(sum)}). Dernek ya da vakfın sürekli satış ve hizmet işi, kârı amacına harcansa da, kurumlar vergisi ve KDV öder (KVK md. 2, KDVK md. 1): ona ayrı bir şirket kartı açın, gelirini ve giderini o deftere yazın.`,
      ]
    : [];
}
