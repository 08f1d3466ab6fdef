import type { Company } from '#shared/contracts/companies.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';

/** The filters of the table as the screen's address holds them. */
export interface CompanyFilters {
  ara?: string;
  /** The role in the group. */
  tur?: string;
  defter?: string;
  durum?: string;
}

export function filterCompanies(
  companies: readonly Company[],
  { ara, tur, defter, durum }: CompanyFilters,
): Company[] {
  const sought = normalizeForSearch(ara);
  return companies.filter(
    ({ groupRole, bookType, status, code, name, taxNo, taxOffice }) =>
      (!tur || groupRole === tur) &&
      (!defter || bookType === defter) &&
      (!durum || status === durum) &&
      normalizeForSearch([code, name, taxNo ?? '', taxOffice ?? ''].join(' ')).includes(sought),
  );
}
