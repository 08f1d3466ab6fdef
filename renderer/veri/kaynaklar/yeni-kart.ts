// A source that tells only a firm's name leaves the kind of its books to whoever opens its card.
import { bosKunye } from '#shared/kaynak/kunye/kunye.ts';
import { defteriyle, defterSorulurMu, sirketTuru } from '#shared/kaynak/kunye/sirket-karti.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { NEW_COMPANY } from './sunucu/target.ts';

export interface KartSecimi {
  selected: boolean;
  /** Or `NEW_COMPANY`. */
  companyId: string;
  /**
   * Besides naming the new company, this decides whether the kind of books must be asked for.
   */
  newCompanyName: string;
  defterTuru: BookType | null;
}

/**
 * Three conditions must hold: the row is selected, it opens a new company, and its name alone
 * leaves the book type open.
 */
export const kartDefteriSorulurMu = ({ selected, companyId, newCompanyName }: KartSecimi): boolean =>
  selected && companyId === NEW_COMPANY && defterSorulurMu(bosKunye({ unvan: newCompanyName }));

/**
 * One selected new firm without an answer is enough for the message; null means that nothing is
 * lacking.
 */
export const defterEksigi = (choices: Readonly<Record<string, KartSecimi>>): string | null =>
  Object.values(choices).some((choice) => kartDefteriSorulurMu(choice) && !choice.defterTuru)
    ? 'Yeni firmaların defter türünü seçin; kaynakta yazmıyor.'
    : null;

/**
 * Derives both values from the same record, so the company type takes the chosen books into
 * account. An open book type is returned as undefined, not null.
 */
export function kartTurleri({ newCompanyName, defterTuru }: KartSecimi) {
  const { kunye } = defteriyle(bosKunye({ unvan: newCompanyName }), defterTuru);
  return { companyType: sirketTuru(kunye), bookType: kunye.defterTuru ?? undefined };
}
