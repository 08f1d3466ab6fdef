/*
 * Frames a compliance screen around one analysis run: header, run picker, warnings, notices for
 * the empty states, and the content drawn from the run. useUyumRunSelection loads the runs of the
 * company and works out the current one; UyumRunPage turns the outcome into what is visible.
 * Choosing another run writes it to the URL filters, and the selection follows from there, so no
 * component state holds the run.
 */
import type { ReactNode } from 'react';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import type { UyumRun, UyumScreen } from '#shared/contracts/uyum/run.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { LoadingContent } from '../../analiz/frame/analysis-page.tsx';
import { DefterTuruUyarisi } from '../../analiz/frame/book-type-warning.tsx';
import { YeniMizanRozeti } from '../../analiz/frame/new-draft-badge.tsx';
import { DonemdeAnalizYok } from '../../analiz/frame/no-analysis.tsx';
import { runOptions } from '../../analiz/frame/run-selection.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { baglamdakiCalistirma, useBaglam } from '../../app/context/screen-context.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';

/** The run of the address, else the latest of the selected period. */
export function useUyumRunSelection(ekran?: UyumScreen) {
  const baglam = useBaglam();
  const { companyId } = baglam;
  const [filters, setFilters] = useUrlFilters();
  // The query waits until a company is defined; until then the empty id merely fills the payload.
  const list = useApiQuery(
    'uyum.calistirmalar',
    { companyId: companyId ?? '', ekran },
    { enabled: companyId !== undefined },
  );
  // An empty list while loading or after an error lets the selection below run without a special
  // case. It also means that an empty list alone doesn't prove there are no runs, which is why
  // loading and error are returned beside it.
  const runs = list.data ?? [];
  return {
    ...baglamdakiCalistirma(runs, baglam),
    runs,
    loading: list.isLoading,
    error: list.error,
    retry: () => void list.refetch(),
    // Spreads the present filters so that picking a run keeps the others.
    setRunId: (id: string) => setFilters({ ...filters, calistirma: id }),
  };
}

interface Props {
  title: string;
  description: string;
  screen: UyumScreen;
  /** The report whose general evaluation stands above the screen. */
  degerlendirme?: string;
  /**
   * Called with a run only, as is children, so neither has to deal with its absence.
   */
  actions?(run: UyumRun): ReactNode;
  /** What a screen has to show of a company without a run, in place of why there is none. */
  runYok?: ReactNode;
  children(run: UyumRun): ReactNode;
}

/** The frame of a compliance screen that shows one analysis run. */
export function UyumRunPage({ title, description, screen, degerlendirme, actions, runYok, children }: Props) {
  const { allCompanies } = useBaglam();
  const { runs, run, loading, error, retry, setRunId, neden, mevcutDonemler } = useUyumRunSelection(screen);
  // Undefined without a run, in which case the header gets no picker.
  const choice = run && (
    <div className="w-68">
      <OptionSelect
        id="uyum-calistirmasi"
        label="Analiz çalıştırması"
        size="sm"
        value={run.id}
        onChange={setRunId}
        options={runOptions(runs)}
      />
    </div>
  );
  // The notices depend on each other. With all companies selected, the request to choose one
  // replaces both empty states. Otherwise runYok appears once loading has ended without a run, and
  // DonemdeAnalizYok needs a reason, no runYok and no error, because after a failed query the
  // empty list would give a wrong reason. Everything that needs run.id or its period is guarded by
  // run.
  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader title={title} description={description} actions={run && actions?.(run)} choice={choice} />
      <DefterTuruUyarisi />
      <QueryErrorNotice error={error} what="Çalıştırma listesi" onRetry={retry} />
      {allCompanies && (
        <ScopeNeeded description="Sonuçlar tek şirket için gösterilir. Üst çubuktan şirketi seçin." />
      )}
      {loading && <LoadingContent />}
      {!allCompanies && !loading && !run && runYok}
      {!allCompanies && !loading && !error && !runYok && neden && (
        <DonemdeAnalizYok
          neden={neden}
          mevcutDonemler={mevcutDonemler}
          aciklama="Sonuçlar analiz başlatılınca burada görünür."
        />
      )}
      {run && <YeniMizanRozeti companyId={run.companyId} periodId={run.periodId} />}
      {run && degerlendirme && <GenelDegerlendirmeNotu code={degerlendirme} params={runReportParams(run)} />}
      {run && children(run)}
      {run && <Disclaimer />}
    </div>
  );
}
