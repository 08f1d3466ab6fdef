/*
 * Turns the top bar's selection into what a single-company tool needs: an id, a label and, where
 * no company is known, the reason to show.
 */
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { ALL_COMPANIES, useAppContext } from './app-context.ts';

export const NO_COMPANY_REASON =
  'Bu araç tek bir şirket için çalışır. Üst çubuktan bir şirket seçin; "Tüm şirketler" görünümünde hesap yapılamaz.';

export const NO_COMPANY_REPORT_REASON = 'Rapor için üst çubuktan bir şirket seçin.';

export interface CompanyScope {
  companyId: string | undefined;
  allCompanies: boolean;
  companyLabel: string;
  /** Why an action that needs one company can't run. */
  companyReason: string | null;
}

/** The company for which a tool works. */
export function useCompanyScope(): CompanyScope {
  const { companyId, company } = useAppContext();
  const allCompanies = companyId === ALL_COMPANIES;
  // An id whose company record is absent counts as unknown too: it is still passed on, but with
  // the label 'Şirket' and a reason.
  const known = allCompanies ? null : company;
  const unknownLabel = allCompanies ? 'Tüm şirketler' : 'Şirket';
  return {
    companyId: allCompanies ? undefined : companyId,
    allCompanies,
    companyLabel: known ? companyLabel(known) : unknownLabel,
    companyReason: known ? null : NO_COMPANY_REASON,
  };
}
