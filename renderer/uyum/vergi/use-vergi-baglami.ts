import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { useAppContext } from '../../app/context/app-context.ts';

export interface VergiBaglami {
  /** None calculates for no company. */
  companyId: string | null;
  companyLabel: string;
}

export function useVergiBaglami(): VergiBaglami {
  const { company } = useAppContext();
  return company
    ? { companyId: company.id, companyLabel: companyLabel(company) }
    : { companyId: null, companyLabel: 'Şirketten bağımsız (Tüm şirketler görünümü)' };
}
