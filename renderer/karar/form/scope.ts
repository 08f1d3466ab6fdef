import { ALL_COMPANIES, useAppContext } from '#renderer/app/context/app-context.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';

export const NO_COMPANY_REASON =
  'Bu araç tek bir şirket için çalışır. Üst çubuktan bir şirket seçin; "Tüm şirketler" görünümünde hesap yapılamaz.';

export interface KararScope {
  companyId: string | undefined;
  allCompanies: boolean;
  companyLabel: string;
  /** Why a tool that needs a company can't run. */
  companyReason: string | null;
  defaultCurrency: string;
}

/** The company for which a decision tool works. */
export function useKararScope(): KararScope {
  const { companyId, company } = useAppContext();
  const allCompanies = companyId === ALL_COMPANIES;
  const known = allCompanies ? null : company;
  const unknownLabel = allCompanies ? 'Tüm şirketler' : 'Şirket';
  return {
    companyId: allCompanies ? undefined : companyId,
    allCompanies,
    companyLabel: known ? companyLabel(known) : unknownLabel,
    companyReason: known ? null : NO_COMPANY_REASON,
    defaultCurrency: known?.defaultCurrency || 'TRY',
  };
}
