/*
 * Turns the app-wide company choice into what bank screens work with: an id, a label and a reason
 * that blocks new records. While all companies are chosen, the id is undefined, so callers test
 * for that.
 */
import { ALL_COMPANIES, useAppContext } from '#renderer/app/context/app-context.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';

export const NO_COMPANY_REASON = 'Yeni kayıt için üst çubuktan bir şirket seçin.';

/** The company on which a bank screen works. */
export function useBankaScope() {
  const { companyId, company, companies } = useAppContext();
  const allCompanies = companyId === ALL_COMPANIES;
  const companyName = (id: string) => {
    // An id found in neither place gets the general word.
    const known = id === company?.id ? company : companies.find((one) => one.id === id);
    return known ? companyLabel(known) : 'Şirket';
  };
  return {
    companyId: allCompanies ? undefined : companyId,
    allCompanies,
    companies,
    companyName,
    createReason: allCompanies ? NO_COMPANY_REASON : null,
    companyLabel: allCompanies ? 'Tüm şirketler' : companyName(companyId),
  };
}
