import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ALL_COMPANIES, useAppContext } from '../../app/context/app-context.ts';
import { baglamdakiCalistirma, useBaglam } from '../../app/context/screen-context.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';

/** The company and period of the top bar as analysis screens name them. */
export function useAnalizScope() {
  const { companyId, periodId, company } = useAppContext();
  return {
    companyId,
    periodId,
    allCompanies: companyId === ALL_COMPANIES,
    companyLabel: company ? `${company.code} · ${company.name}` : 'Tüm şirketler',
  };
}

type LabelledRun = Pick<
  AnalysisRunSummary,
  'id' | 'periodId' | 'periodLabel' | 'runNo' | 'startedAt' | 'finishedAt'
>;

/** "2025 · sürüm 2 · 14.03.2026 10:25" */
export const runLabel = ({ periodLabel, runNo, startedAt, finishedAt }: LabelledRun): string =>
  `${periodLabel} · sürüm ${runNo} · ${formatDateTime(finishedAt ?? startedAt)}`;

export const SUPERSEDED_LABEL = 'Eski sürüm';

/** A later run of its period has taken its place. */
export const isSuperseded = (run: LabelledRun, runs: readonly LabelledRun[]): boolean =>
  runs.some(({ periodId, runNo }) => periodId === run.periodId && runNo > run.runNo);

/** The mark comes first, where a narrow field doesn't cut it off. */
export const runOptions = (runs: readonly LabelledRun[]) =>
  runs.map((run) => ({
    value: run.id,
    label: isSuperseded(run, runs) ? `${SUPERSEDED_LABEL} · ${runLabel(run)}` : runLabel(run),
  }));

export interface RunSelection {
  /** The company's runs, the latest period first. */
  runs: readonly AnalysisRunSummary[];
  run: AnalysisRunSummary | null;
  loading: boolean;
  error: Error | null;
  retry(): void;
  setRunId(id: string): void;
  /** Why no run is chosen. */
  neden: string | null;
  /** Labels of the periods that have runs, oldest first. */
  mevcutDonemler: readonly string[];
}

/** The run that an analysis screen shows: that of the address, else the latest of the selected period. */
export function useRunSelection(): RunSelection {
  const baglam = useBaglam();
  const { companyId } = baglam;
  const [filters, setFilters] = useUrlFilters();
  const list = useApiQuery(
    'analiz.calistirmalar',
    { companyId: companyId ?? '' },
    { enabled: companyId !== undefined },
  );
  const runs = list.data ?? [];
  const { run, neden, mevcutDonemler } = baglamdakiCalistirma(runs, baglam);
  return {
    runs,
    run: run ?? null,
    loading: list.isLoading,
    error: list.error,
    retry: () => void list.refetch(),
    setRunId: (id) => setFilters({ ...filters, calistirma: id }),
    neden: neden ?? null,
    mevcutDonemler,
  };
}
