import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { useAppContext } from '../../app/context/app-context.ts';

export interface VergiBaglami {
  /** None calculates for no company. */
  companyId: string | null;
  companyLabel: string;
  periodId: string | null;
}

export function useVergiBaglami(): VergiBaglami {
  const { company, period } = useAppContext();
  return company
    ? { companyId: company.id, companyLabel: companyLabel(company), periodId: period?.id ?? null }
    : { companyId: null, companyLabel: 'Şirketten bağımsız (Tüm şirketler görünümü)', periodId: null };
}
