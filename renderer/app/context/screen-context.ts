import { calistirmaYokNedeni } from '#shared/analiz/no-run-reason.ts';
import { ALL_COMPANIES, useAppContext } from './app-context.ts';
import { useUrlFilters } from './url-filters.ts';

/** What a screen is about: the company and period of the top bar, and the run of its address. */
export function useBaglam() {
  const { companyId, periodId } = useAppContext();
  const [{ calistirma }] = useUrlFilters();
  const allCompanies = companyId === ALL_COMPANIES;
  return {
    companyId: allCompanies ? undefined : companyId,
    periodId: periodId ?? undefined,
    runId: typeof calistirma === 'string' ? calistirma : undefined,
    allCompanies,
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
  periodId: string | undefined,
  requestedId: string | undefined,
): { run: R | undefined; mevcutDonemler: string[]; neden: string | undefined } {
  const mevcutDonemler = [...new Set(runs.map(({ periodLabel }) => periodLabel).reverse())];
  const run =
    runs.find(({ id }) => id === requestedId) ??
    runs.find((candidate) => periodId === undefined || candidate.periodId === periodId);
  return { run, mevcutDonemler, neden: run ? undefined : calistirmaYokNedeni(mevcutDonemler) };
}
