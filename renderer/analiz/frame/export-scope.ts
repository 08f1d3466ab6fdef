import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { useAppContext } from '../../app/context/app-context.ts';

/** For a table of the selected company and period: its file has no top bar to say whose figures these are. */
export function useExportScope(detail?: string) {
  const { company, period } = useAppContext();
  return {
    exportScope: [company && companyLabel(company), period?.label, detail].filter(Boolean).join(' · '),
    exportCompanyIds: company && [company.id],
  };
}
