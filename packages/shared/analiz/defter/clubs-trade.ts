// What an association or a foundation sells again and again is a business of its own, whatever the profit is for.
import { normalizeImportText } from '../../sheets/list-cells.ts';
import type { CompanyType } from '../../sirket/companies/company-types.ts';
import { type BookEntryKind, SALES_KINDS } from './entries.ts';

const TRADE =
  /\b(?:kantin|bufe|lokal(?!i? kira)|kafeterya|kafe|cafe|cay (?:ocagi|bahcesi)|restoran|lokanta|market|magaza|otopark|hali saha|pansiyon|misafirhane)|\bsatis/;
/** Whoever hires the canteen runs it; what is sold once is no business, nor is a gift or what a member owes. */
const NO_TRADE =
  /\b(?:kira|icar|bagis|yardim|aidat|sponsor|kermes|balo|gece|piyango|davetiye|bilet|hurda|eski|ikinci el|arsa|arac|tasinmaz|gayrimenkul|bina|daire|demirbas|iade|depozito)/;

export const isClub = (type: CompanyType): boolean => type === 'DERNEK' || type === 'VAKIF';

/** Whether an entry of a club's book is what its business sold (KVK md. 2, KDVK md. 1). */
export function isClubsTrade({
  kind,
  description,
  hasVat,
}: {
  kind: BookEntryKind;
  description: string;
  hasVat: boolean;
}): boolean {
  const text = normalizeImportText(description);
  return SALES_KINDS.includes(kind) && (hasVat || (TRADE.test(text) && !NO_TRADE.test(text)));
}
