/*
 * Saves the current cash plan as a named snapshot and lists the saved ones, from which a row can
 * be viewed, compared or archived. The drawer sends the plan's options and scenario together with
 * the typed title and note, not the computed figures. The list holds only summaries of the plans,
 * so viewing a row fetches the whole stored plan by its id, while comparing hands over the loaded
 * list, the current plan and the id of the row. The drawer is exported for its caller to open; the
 * dialogs are drawn by the list itself.
 */
import { todayLocal } from '#kit/fields/today.ts';
import { Notice } from '#kit/form/notice.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { useOpened } from '#kit/record/opened.ts';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { CashTable } from '#kit/table/cash-table.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { idOf, rowAction } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { type PlanSnapshot, SNAPSHOT_LIST_LIMIT } from '#shared/contracts/nakitplan/snapshots.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { seriesName } from '#shared/nakitplan/plan.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { archiveColumn, useArchiving } from '../../nakit/common/archiving.tsx';
import { dateColumn, textColumn } from '../../nakit/common/columns.tsx';
import { ARCHIVE_FILTER, useCashFilters } from '../../nakit/common/filters.tsx';
import { type DrawerFrame, NOTE_FIELD, TextForm } from '../../nakit/common/text-form.tsx';
import { CompareDialog } from './comparison.tsx';
import { PlanBody, PlanMessages } from './plan-body.tsx';
import type { CurrentPlan } from './plan-settings.tsx';

/**
 * Sums up when the plan first goes negative, one part per series that is not converted, joined by
 * a dot. Two series might read "A: 3. hafta · B: eksi yok". When no unconverted series is left,
 * the joined text is empty and the placeholder for empty values is returned.
 */
export function negativesText({ negatives }: PlanSnapshot): string {
  const verdictOf = ({ status, firstNegativeWeek }: PlanSnapshot['negatives'][number]) => {
    // A week is told only when the status says there is a negative and the week is known. A 'var'
    // without a week therefore falls through to the last case and reads as waiting for
    // information, not as "no negative".
    if (status === 'var' && firstNegativeWeek) return `${firstNegativeWeek}. hafta`;
    return status === 'yok' ? 'eksi yok' : 'bilgi bekleniyor';
  };
  return (
    negatives
      .filter(({ converted }) => !converted)
      .map((series) => `${seriesName(series)}: ${verdictOf(series)}`)
      .join(' · ') || EMPTY_VALUE
  );
}

export function SaveDrawer({
  companyId,
  current,
  ...frame
}: DrawerFrame & { companyId: string; current: CurrentPlan }) {
  const { companyName } = useNakitScope();
  const save = useApiMutation('cashPlans.save');
  // May be null while a scenario field is wrong. The drawer still renders then, but without the
  // notice about the options, since there is no plan to describe.
  const { scenario } = current;
  const counted = (included: boolean) => (included ? 'dahil' : 'hariç');
  return (
    <TextForm
      {...frame}
      title="Plan anlık görüntüsü kaydet"
      description="Planın o günkü sonucu ve varsayımları saklanır. Kayıt sonradan değişmez; plan yeniden hesaplanınca anlık görüntü etkilenmez."
      context={`Şirket: ${companyName(companyId)}`}
      notice={
        scenario &&
        `Kaydedilecek plan şu seçeneklerle hesaplanır: olası tahsilat ${counted(current.includeProbable)}, faiz ve komisyon tahmini ${counted(current.includeFinancing)}.`
      }
      successMessage="Plan anlık görüntüsü kaydedildi."
      initial={{ title: `Plan ${formatDate(todayLocal())}`, note: '' }}
      fields={[
        { key: 'title', label: 'Ad', kind: 'text', required: true, wide: true },
        { ...NOTE_FIELD, hint: 'Örneğin: banka görüşmesi öncesi, gecikmeli tahsilat senaryosu.' },
      ]}
      build={(values) => {
        // Stops the save when the scenario is null, with a message that tells the user to correct
        // the values. The check also narrows the type, so the request below carries a real
        // scenario.
        if (!scenario) throw new ZvError('DOGRULAMA', 'Senaryo değerlerini düzeltin.');
        // Later spreads win: the typed title and note are added to the options, and the companyId
        // prop, which is surely a string, replaces the one in the plan settings that may be
        // undefined.
        return { ...current, ...values, companyId, scenario };
      }}
      mutate={save.mutateAsync}
    />
  );
}

/**
 * Shows the stored plan through the same message and body components that take a plan, with a
 * warning above them when it was computed under a scenario.
 */
function ViewDialog({ id, ...frame }: DrawerFrame & { id: string }) {
  const { data, error, isPending } = useApiQuery('cashPlans.get', { id });
  // What stands before the spread can be overridden by the frame; width, title and description
  // stand after it and win. Until the data arrives the title is a general one and the description
  // is left out.
  return (
    <WideDialog
      dirty={false}
      {...frame}
      width={1200}
      title={data?.summary.title ?? 'Plan anlık görüntüsü'}
      description={
        data &&
        `${formatDateTime(data.summary.createdAt)} tarihinde kaydedildi · plan başlangıcı ${formatDate(data.plan.startDate)}. Bu görünüm o günkü hesaptır; güncel veriyle değişmez.`
      }
    >
      {isPending && <Skeleton className="h-64" />}
      {error && <Notice tone="danger">{errorMessage(error)}</Notice>}
      {data && (
        <div className="grid min-w-0 gap-4">
          {data.plan.scenarioActive && (
            <Notice tone="warning">
              Bu anlık görüntü senaryo varsayımlarıyla hesaplanmıştı; gerçek kayıtlar değişmemişti.
            </Notice>
          )}
          <PlanMessages plan={data.plan} />
          <PlanBody plan={data.plan} />
        </div>
      )}
    </WideDialog>
  );
}

/**
 * Declared outside the component, so the array keeps its identity between renders. The scenario
 * column gives null, not a "no", for a plan without one.
 */
const COLUMNS: readonly DataColumn<PlanSnapshot>[] = [
  textColumn('ad', 'Ad', ({ title }) => title, { wrap: true }),
  dateColumn('baslangic', 'Plan başlangıcı', ({ startWeek }) => startWeek),
  textColumn('eksi', 'İlk eksi hafta', negativesText, { wrap: true }),
  textColumn('senaryo', 'Senaryo', ({ scenarioActive }) => (scenarioActive ? 'Var' : null)),
  textColumn('kaydeden', 'Kaydeden', ({ createdByName }) => createdByName),
  textColumn('not', 'Not', ({ note }) => note),
  archiveColumn(),
];

export function SnapshotList({ current }: { current: CurrentPlan }) {
  const { isOn, bar } = useCashFilters();
  // The archive filter is part of the query's input, so switching it asks for another list instead
  // of filtering the loaded rows.
  const list = useApiQuery('cashPlans.list', {
    companyId: current.companyId,
    includeArchived: isOn('arsiv'),
  });
  // Viewing and comparing each have their own opened row. The draw calls below take only the id
  // from it, so the dialogs do not depend on the other fields of the row that was clicked.
  const viewing = useOpened<PlanSnapshot>();
  const comparing = useOpened<PlanSnapshot>();
  const archiving = useArchiving('cashPlans.setStatus', 'karşılaştırmada seçilemez');
  // A list exactly as long as the limit may have been cut, so its caption speaks of the newest
  // plans; a shorter one is captioned simply as the saved plans. An archived row gets a reason
  // beside its compare action that asks to reactivate it first.
  return (
    <>
      <CashTable
        {...tabloDurumu(list)}
        data={list.data}
        columns={COLUMNS}
        getRowId={idOf}
        storageKey="analiz.nakit-plani-goruntuleri"
        caption={
          list.data?.length === SNAPSHOT_LIST_LIMIT
            ? `En yeni ${SNAPSHOT_LIST_LIMIT} plan`
            : 'Kaydedilen planlar'
        }
        toolbar={bar(ARCHIVE_FILTER)}
        onRowOpen={viewing.show}
        rowActions={(snapshot) => [
          rowAction('Görüntüle', viewing.show),
          rowAction(
            'Karşılaştır',
            comparing.show,
            snapshot.status === 'arsiv' ? 'Önce yeniden etkinleştirin.' : null,
          ),
          archiving.action(snapshot),
        ]}
        emptyState={
          <EmptyState
            compact
            title="Kaydedilmiş plan yok"
            description="“Planı kaydet” bugünün planını saklar; sonra güncel planla karşılaştırabilirsiniz."
          />
        }
      />
      {viewing.draw(({ id }, frame) => (
        <ViewDialog id={id} {...frame} />
      ))}
      {comparing.draw(({ id }, frame) => (
        <CompareDialog {...frame} snapshots={list.data ?? []} current={current} first={id} />
      ))}
      {archiving.dialog}
    </>
  );
}
