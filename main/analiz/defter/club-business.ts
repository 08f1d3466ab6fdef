// What an association or a foundation sells again and again is a business of its own, whatever the profit is for.
import { SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import type { CompanyType } from '#shared/sirket/companies/company-types.ts';
import { formatMoney } from '#shared/text/display.ts';
import { listed, type TaxedEntry } from './untold-tax.ts';

const TRADE =
  /\b(?:kantin|bufe|lokal(?!i? kira)|kafeterya|kafe|cafe|cay (?:ocagi|bahcesi)|restoran|lokanta|market|magaza|otopark|hali saha|pansiyon|misafirhane)|\bsatis/;
/** Whoever hires the canteen runs it; what is sold once is no business, nor is a gift or what a member owes. */
const NO_TRADE =
  /\b(?:kira|icar|bagis|yardim|aidat|sponsor|kermes|balo|gece|piyango|davetiye|bilet|hurda|eski|ikinci el|arsa|arac|tasinmaz|gayrimenkul|bina|daire|demirbas|iade|depozito)/;

export function clubsBusinessNote(type: CompanyType, entries: readonly TaxedEntry[]): string[] {
  if (type !== 'DERNEK' && type !== 'VAKIF') return [];
  const sold = entries.filter(({ kind, description, vat }) => {
    const text = normalizeImportText(description);
    return SALES_KINDS.includes(kind) && (vat.gt(0) || (TRADE.test(text) && !NO_TRADE.test(text)));
  });
  const sum = sold.reduce((total, { amount }) => total.plus(amount), ZERO);
  return sold.length
    ? [
        `İktisadi işletme görünüyor: ${listed(sold.map(({ description }) => `“${description}”`))} (${formatMoney(sum)}). Dernek ya da vakfın sürekli satış ve hizmet işi, kârı amacına harcansa da, kurumlar vergisi ve KDV öder (KVK md. 2, KDVK md. 1): ona ayrı bir şirket kartı açın, gelirini ve giderini o deftere yazın.`,
      ]
    : [];
}
