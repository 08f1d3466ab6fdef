/*
 * Lists the analysis runs of one company and starts the work around them: analysing waiting
 * drafts, renewing or withdrawing a run, and opening one or two runs in the financial statements.
 * Runs and drafts come from separate queries and are joined by period, which yields the flags on
 * each row, the pending drafts and the summary text. Ticked rows live in a selection store that
 * the table's checkbox column and the compare bar share.
 */
import { useNavigate } from '@tanstack/react-router';
import { useState } from 'react';
import { eskiOzetKaynagi } from '#kit/ozet/eski-ozet.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { SelectionBar } from '#kit/selection/bulk-bar.tsx';
import { selectionColumn } from '#kit/selection/selection-column.tsx';
import { SelectionStore, useTicked } from '#kit/selection/selection-store.ts';
import { usePermission } from '#kit/session/permission.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { newerDraft } from '#shared/analiz/newer-draft.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useBaglam } from '../../app/context/screen-context.ts';
import { isSuperseded, runLabel } from '../frame/run-selection.ts';
import { useReanalysis } from '../jobs/use-reanalysis.tsx';
import { RUN_DETAIL_TITLE, useRunDetail } from './detail/use-run-detail.tsx';
import { PendingDrafts } from './pending-drafts.tsx';
import { type ListedRun, RUN_COLUMNS } from './run-columns.tsx';
import { calistirmalarOzeti } from './runs-summary.ts';

const TITLE = 'Çalıştırmalar';
const DESCRIPTION = 'Mizanlardan yapılmış analizler. Her yeni analiz dönemine yeni bir sürüm ekler.';

/** The analysis runs of the selected company. */
export function CalistirmalarPage() {
  const { companyId } = useBaglam();
  // The key gives each company a fresh component, so ticked runs do not carry over to the next
  // one.
  if (companyId) return <CompanyRuns key={companyId} companyId={companyId} />;
  return (
    <div className="grid gap-6">
      <PageHeader title={TITLE} description={DESCRIPTION} ozet={false} />
      <ScopeNeeded description="Çalıştırmalar tek şirket için listelenir. Üst çubuktan şirketi seçin." />
    </div>
  );
}

function CompanyRuns({ companyId }: { companyId: string }) {
  const { company, setPeriodId } = useAppContext();
  const navigate = useNavigate();
  const { reasonFor } = usePermission();
  const list = useApiQuery('analiz.calistirmalar', { companyId });
  const drafts = useApiQuery('analizYukleme.liste', { companyId });
  const { busy, start, panel } = useReanalysis();
  const detail = useRunDetail();
  // The initializer function makes one store for the life of the component instead of a new one on
  // each render.
  const [store] = useState(() => new SelectionStore());

  // Gives the draft of a period that is newer than its analysis, if there is one. Both lists count
  // as empty while they load.
  const draftOf = (periodId: string) => newerDraft(drafts.data ?? [], list.data ?? [], periodId);
  /** The period's own books now: those of an older run have been replaced since. */
  const booksOf = ({ periodId, trialBalanceId }: ListedRun) =>
    draftOf(periodId)?.id ??
    list.data?.find((latest) => latest.periodId === periodId)?.trialBalanceId ??
    trialBalanceId;
  // Stays undefined until the list arrives, which the header uses to show that it is loading.
  const runs = list.data?.map(
    (run, _, all): ListedRun => ({
      ...run,
      yeniMizanVar: Boolean(draftOf(run.periodId)),
      eskiSurum: isSuperseded(run, all),
    }),
  );
  // The set reduces several drafts of one period to a single lookup, so a period appears once.
  // Drafts are held back until the runs are known, as before that an analysed one could look as if
  // it were waiting. The empty array drops a period without a newer draft.
  const pending = [...new Set(drafts.data?.map(({ periodId }) => periodId))].flatMap(
    (periodId) => (list.data && draftOf(periodId)) || [],
  );
  const withdraw = useApiMutation('analiz.geriCek');
  const withdrawal = useReasonAction<ListedRun, OperationOutput<'analiz.geriCek'>>({
    title: (run) => `${runLabel(run)} analizini geri çek`,
    description: ({ sourceLabel }) =>
      `Analiz ve mizanı${sourceLabel ? ` (${sourceLabel})` : ''} kullanımdan kalkar; dönemde önceki sürüm yeniden geçerli olur. Kayıt silinmez, ama bu ekranlarda bir daha görünmez.`,
    confirmLabel: 'Geri çek',
    destructive: true,
    // `current` is the run that is valid again after the withdrawal; without one, the period has
    // no analysis left.
    success: (_run, { current }) =>
      current
        ? `Analiz geri çekildi; ${runLabel(current)} yeniden geçerli.`
        : 'Analiz geri çekildi; dönemin başka analizi yok.',
    run: ({ id, version }, reason) => withdraw.mutateAsync({ runId: id, version, reason }),
  });
  // Keeps the order of the list, on which the compare bar relies.
  const visibleIds = runs?.map(({ id }) => id) ?? [];
  // Periods that have a draft but no run at all. A period with both is marked on its runs through
  // `yeniMizanVar` instead.
  const unanalysed = pending.filter(({ periodId }) => !runs?.some((run) => run.periodId === periodId));
  const ozet = calistirmalarOzeti(
    company?.name ?? '',
    runs ?? [],
    unanalysed.map(({ periodLabel }) => periodLabel),
  );
  // The period of the run is selected before leaving, so the next screen opens in the same period.
  // For a single run `karsilastir` stays undefined; the compare bar passes both ids.
  const open = (calistirma: string, karsilastir?: string) => {
    const shown = runs?.find(({ id }) => id === calistirma);
    if (shown) setPeriodId(shown.periodId);
    void navigate({ to: '/analiz/mali-tablolar', search: { calistirma, karsilastir } });
  };
  return (
    <div className="grid gap-6">
      <PageHeader
        title={TITLE}
        description={DESCRIPTION}
        ozet={runs ? eskiOzetKaynagi(ozet, 'calistirmalar') : { yukleniyor: true }}
      />
      {panel}
      {detail.sheet}
      <PendingDrafts drafts={pending} busy={busy} onAnalyse={(id) => void start(id)} />
      {withdrawal.dialog}
      <DataTable
        caption={TITLE}
        storageKey="veri.calistirmalar"
        exportScope={company?.name}
        data={runs}
        columns={[
          selectionColumn({ store, visibleIds, labelOf: (run: ListedRun) => runLabel(run) }),
          ...RUN_COLUMNS,
        ]}
        getRowId={({ id }) => id}
        {...tabloDurumu(list)}
        bulkBar={<CompareBar store={store} visibleIds={visibleIds} onCompare={open} />}
        onRowOpen={({ id }) => open(id)}
        rowActions={(run) => [
          { label: 'Mali tabloları aç', onSelect: ({ id }) => open(id) },
          { label: RUN_DETAIL_TITLE, onSelect: detail.show },
          {
            label: 'Yeniden analiz et',
            disabled: busy,
            disabledReason: reasonFor('import', 'analiz'),
            // Renewing an old row does not reuse its own books. With a newer draft in the period
            // that one is analysed; otherwise the trial balance of the first run listed for the
            // period is, and the row's own is the last resort.
            onSelect: () => void start(booksOf(run)),
          },
          {
            label: 'Geri çek',
            destructive: true,
            disabledReason: reasonFor('delete', 'analiz'),
            onSelect: withdrawal.ask,
          },
        ]}
        emptyState={
          <EmptyState
            title={ozet.headline}
            description={ozet.next.join(' ')}
            action={
              <Button onClick={() => void navigate({ to: '/veri/belge-yukle' })}>Belge yükle’ye git</Button>
            }
          />
        }
      />
    </div>
  );
}

interface CompareProps {
  store: SelectionStore;
  /** The latest period first. */
  visibleIds: readonly string[];
  /**
   * The order of the arguments matters: the first run is the one opened, the second the one it is
   * compared with.
   */
  onCompare(later: string, earlier: string): void;
}

function CompareBar({ store, visibleIds, onCompare }: CompareProps) {
  const ticked = useTicked(store, visibleIds);
  // As the ids run from the latest period down, the first ticked one is taken as the later run.
  const [later, earlier, ...others] = ticked;
  // Two ticks make a pair. With one, `earlier` is missing; with three, `others` holds one id and
  // the result is null.
  const pair = later && earlier && !others.length ? { later, earlier } : null;
  // The bar appears from the first tick, while its button stays disabled with an explanation until
  // there is a pair.
  return (
    <SelectionBar
      label="Çalıştırmaları karşılaştırma"
      status={`${ticked.length} çalıştırma seçili`}
      shown={ticked.length > 0}
    >
      <ActionButton
        size="sm"
        variant="outline"
        disabledReason={pair ? null : 'Karşılaştırmak için tablodan iki çalıştırma seçin.'}
        onClick={() => pair && onCompare(pair.later, pair.earlier)}
      >
        Seçilenleri karşılaştır
      </ActionButton>
    </SelectionBar>
  );
}
