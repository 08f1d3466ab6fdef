import { calistirmaYokNedeni } from '#shared/analiz/no-run-reason.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { ALL_COMPANIES, useAppContext } from './app-context.ts';
import { useUrlFilters } from './url-filters.ts';

/** What a screen is about: the company and period of the top bar, and the run of its address. */
export function useBaglam() {
  const { companyId, periodId, periods } = useAppContext();
  const [{ calistirma }] = useUrlFilters();
  const allCompanies = companyId === ALL_COMPANIES;
  return {
    companyId: allCompanies ? undefined : companyId,
    periodId: periodId ?? undefined,
    runId: typeof calistirma === 'string' ? calistirma : undefined,
    allCompanies,
    periods,
  };
}

interface Run {
  id: string;
  periodId: string | null;
  periodLabel: string;
}

/** Chooses the run that a screen shows: the requested one, else the period's newest. Runs come newest first. */
export function baglamdakiCalistirma<R extends Run>(
  runs: readonly R[],
  {
    periodId,
    runId,
    periods,
  }: Pick<ReturnType<typeof useBaglam>, 'periodId' | 'runId'> & {
    periods: readonly Pick<FiscalPeriod, 'id' | 'label'>[];
  },
): { run: R | undefined; mevcutDonemler: string[]; neden: string | undefined } {
  // A run keeps the name that its period had; here each period stands once, by its present one.
  const labelOf = (run: R) => periods.find(({ id }) => id === run.periodId)?.label ?? run.periodLabel;
  const newest = runs.filter(
    (run, index) => runs.findIndex(({ periodId: of }) => of === run.periodId) === index,
  );
  const mevcutDonemler = [...new Set(newest.map(labelOf).reverse())];
  const run =
    runs.find(({ id }) => id === runId) ??
    runs.find((candidate) => periodId === undefined || candidate.periodId === periodId);
  return { run, mevcutDonemler, neden: run ? undefined : calistirmaYokNedeni(mevcutDonemler) };
}
