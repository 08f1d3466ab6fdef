import { normalizeForSearch } from '../../text/folding.ts';
import { type CompanyType, companyTypeOn, type DatedCard } from './company-types.ts';

/** "Ada Derneği İkt. İşl.", "Ada Vakfı Kantin İşletmesi", but not "İşletme Mezunları Derneği". */
const OF_BUSINESS = /\b(?:isletme(?:si)?|isl)\b(?!.*\b(?:dernegi|vakfi)\b)/;

const OF_ASSOCIATION = /\b(?:dernegi|vakfi)\b/;

/** Whether a company is what an association or a foundation trades with: it pays corporate tax (KVK md. 1 and 2), they don't. */
export function isAssociationsBusiness(type: CompanyType, name: string): boolean {
  const folded = normalizeForSearch(name);
  const isAssociations =
    type === 'DIGER' ? OF_ASSOCIATION.test(folded) : type === 'DERNEK' || type === 'VAKIF';
  return isAssociations && OF_BUSINESS.test(folded);
}

/** As what a company is taxed on a day: a business of an association lives of no dues, whatever its card calls it. */
export function taxedTypeOn(card: DatedCard & { name: string }, day: string): CompanyType {
  const type = companyTypeOn(card, day);
  return isAssociationsBusiness(type, card.name) ? 'DIGER' : type;
}
