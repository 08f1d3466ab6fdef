import { createContext, useContext } from 'react';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { useAppContext } from '../../app/context/app-context.ts';

/** The run that a screen shows: it may be of another period than the top bar names. */
export const ShownRun = createContext<AnalysisRunSummary | null>(null);

/** For a table of the selected company and period: its file has no top bar to say whose figures these are. */
export function useExportScope(detail?: string) {
  const { company, period } = useAppContext();
  const run = useContext(ShownRun);
  const exportPeriod = run?.periodLabel ?? period?.label;
  return {
    exportScope: [company && companyLabel(company), exportPeriod, detail].filter(Boolean).join(' · '),
    exportPeriod,
    exportRunId: run?.id,
    exportCompanyIds: company && [company.id],
  };
}
