/*
 * Shows how the ratios of one run compare with the sector, or what is missing for that.
 * ComparisonContent loads the view and chooses between the table and the empty view by its state.
 * Comparison then swaps in the interim values if the reader has asked for them, and derives both
 * the counts and the table from the resulting rows. The choice of view and the marked row come
 * from hooks, not from props.
 */
import { useNavigate } from '@tanstack/react-router';
import { Notice } from '#kit/fields/notice.tsx';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { SectorComparisonView } from '#shared/contracts/oran/sektor-kiyas.ts';
import { countSectorRows, SECTOR_COUNT_LABELS, SECTOR_RERUN_NOTE } from '#shared/oran/sektor/rows.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { DonemGorunumAnahtari } from '../donem-gorunumu/donem-gorunum-anahtari.tsx';
import { useDonemGorunumu, useYillikliOranlar } from '../donem-gorunumu/donem-gorunumu.ts';
import { LoadingContent } from '../frame/analysis-page.tsx';
import { useAnalizScope } from '../frame/run-selection.ts';
import { BantKaynagiOzeti } from './bant-kaynagi.tsx';
import { comparisonColumns } from './comparison-columns.tsx';
import { donemselSatir } from './donemsel-satir.ts';
import { EmptyView } from './empty-view.tsx';

export function ComparisonContent({ runId }: { runId: string }) {
  // Errors are handled before missing data, so a failed request shows a notice with a retry
  // instead of loading without end.
  const { data: view, error, refetch } = useApiQuery('sektor.kiyas', { runId });
  if (error) return <QueryErrorNotice error={error} what="Sektör kıyası" onRetry={() => void refetch()} />;
  if (!view) return <LoadingContent />;
  return (
    <div className="grid min-w-0 gap-4">
      {view.rerunSuggested && <RerunNotice />}
      {view.state === 'var' ? <Comparison view={view} /> : <EmptyView view={view} />}
    </div>
  );
}

/**
 * Drawn above either outcome, so the advice to run the analysis again is also seen when there is
 * no comparison yet.
 */
function RerunNotice() {
  const navigate = useNavigate();
  return (
    <Notice tone="warning">
      {SECTOR_RERUN_NOTE}{' '}
      <Button variant="link" size="sm" onClick={() => void navigate({ to: '/veri/calistirmalar' })}>
        Çalıştırmalar ekranını aç
      </Button>
    </Notice>
  );
}

function Comparison({ view }: { view: SectorComparisonView }) {
  // The note on the bands at the bottom is left out while a rerun is suggested, so the two
  // messages never stand together.
  const { run, setLabel, matchNote, sourceNote, rerunSuggested, disclaimer } = view;
  const { companyLabel } = useAnalizScope();
  // The code of the row to which a link has led. It goes to comparisonColumns, which marks the
  // name of that row.
  const [{ satir }] = useUrlFilters();
  const [gorunum] = useDonemGorunumu();
  // Holds cards by ratio code and is asked for below. A ratio it doesn't contain is treated as not
  // annualised.
  const annualised = useYillikliOranlar(run.id);
  // Only in the interim view, and only for ratios with a card, is the row replaced by an unscored
  // one. A ratio such as Cari Oran, which rests on balances alone, keeps its row and its score.
  const rows = view.rows.map((row) => {
    const card = gorunum === 'donemsel' && annualised.get(row.code);
    return card ? donemselSatir(row, card) : row;
  });
  // Counted after the replacement, so the cards agree with the table: a ratio that turns unscored
  // in the interim view no longer counts by its earlier assessment.
  const counts = countSectorRows(rows);
  return (
    <>
      <Notice>
        <strong className="font-semibold">{setLabel}.</strong> {matchNote}
      </Notice>
      <KpiGrid className="grid-cols-[repeat(auto-fit,minmax(9rem,1fr))]">
        {SECTOR_COUNT_LABELS.map(([key, label]) => (
          <KpiCard key={key} title={label} value={exactCount(counts[key])} />
        ))}
      </KpiGrid>
      <DonemGorunumAnahtari runId={run.id} />
      <DataTable
        caption="Sektör kıyası"
        storageKey="analiz.sektor-kiyas"
        maxHeight="none"
        data={rows}
        columns={comparisonColumns(run, rows, satir)}
        getRowId={({ code }) => code}
        exportScope={`${companyLabel} · ${run.periodLabel} · ${setLabel}`}
        exportPeriod={run.periodLabel}
        exportRunId={run.id}
        exportCompanyIds={[run.companyId]}
        emptyState={<EmptyState compact title="Bu sette kıyaslanacak oran yok" />}
      />
      <p className="text-muted text-sm">{sourceNote}</p>
      {!rerunSuggested && <BantKaynagiOzeti runId={run.id} />}
      <Disclaimer text={disclaimer} />
    </>
  );
}
