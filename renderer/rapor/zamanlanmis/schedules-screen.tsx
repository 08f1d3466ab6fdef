/*
 * Lists the scheduled reports and lets the user run, edit, pause and archive them. The list is
 * asked for again at a fixed interval, so results of runs appear without a reload. Each row's menu
 * follows from its status and from what the user may do; an action then starts a run, opens the
 * form, or asks for a reason before the status changes. The form and the reason dialog are drawn
 * beside the table, not inside its rows.
 */
import { CalendarClockIcon } from 'lucide-react';
import { useState } from 'react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { DataTable } from '#kit/table/data-table.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import type { ScheduledReport } from '#shared/contracts/rapor/schedules.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { SCHEDULE_COLUMNS } from './schedule-columns.tsx';
import { ScheduleForm } from './schedule-form.tsx';

/**
 * 'surdur' and 'cikar' lead to the same status and differ in their texts. A schedule that was
 * paused before it was archived therefore comes back active, not paused.
 */
const MOVES = {
  duraklat: { status: 'kapali', label: 'Duraklat', done: 'Zamanlanmış rapor duraklatıldı.' },
  surdur: { status: 'aktif', label: 'Sürdür', done: 'Zamanlanmış rapor sürdürülüyor.' },
  arsivle: { status: 'arsiv', label: 'Arşive al', done: 'Zamanlanmış rapor arşive alındı.' },
  cikar: { status: 'aktif', label: 'Arşivden çıkar', done: 'Zamanlanmış rapor arşivden çıkarıldı.' },
} as const;
type Move = (typeof MOVES)[keyof typeof MOVES];

/**
 * Keyed by the present status, with the moves in menu order. A new status needs an entry here, or
 * the menu of its rows can't be built.
 */
const MOVES_FROM = {
  aktif: [MOVES.duraklat, MOVES.arsivle],
  kapali: [MOVES.surdur, MOVES.arsivle],
  arsiv: [MOVES.cikar],
};
/** Runs come while the screen is open. */
const REFRESH_MS = 60_000;

export function ScheduledReportsPage() {
  const [includeArchived, setIncludeArchived] = useState(false);
  // A row means editing, 'yeni' a new schedule, and null a closed form. The row is the one the
  // menu was opened on, so a refresh of the list doesn't change it under the form.
  const [edited, setEdited] = useState<ScheduledReport | 'yeni' | null>(null);
  const list = useApiQuery('rapor.scheduleList', { includeArchived }, { refetchInterval: REFRESH_MS });
  const { user, can, reasonFor } = usePermission();
  const setStatus = useApiMutation('rapor.scheduleStatus');
  const run = useApiMutation('rapor.scheduleRun', {
    // A call that comes back can still report a run that went wrong. Only 'basarili' counts as
    // success here; 'kismen' is shown as an error with its message. onError takes the calls that
    // fail themselves.
    onSuccess: ({ schedule: { lastResult, lastMessage } }) =>
      lastResult === 'basarili'
        ? notifySuccess(`Rapor üretildi: ${lastMessage}`)
        : notifyError(new ZvError('IC_HATA', lastMessage)),
    onError: notifyError,
  });
  const move = useReasonAction<{ row: ScheduledReport; to: Move }>({
    title: ({ row, to }) => `${to.label}: ${row.name}`,
    confirmLabel: ({ to }) => to.label,
    destructive: ({ to }) => to.status === 'arsiv',
    success: ({ to }) => to.done,
    // mutateAsync hands back a promise that rejects on failure, while mutate would return nothing
    // to wait for. The version goes along with the id, as in the form's save.
    run: ({ row: { id, version }, to: { status } }, reason) =>
      setStatus.mutateAsync({ id, version, status, reason }),
  });

  function actionsOf(row: ScheduledReport): RowAction<ScheduledReport>[] {
    const refusal = reasonFor('export', 'rapor');
    const foreign = row.createdBy !== user?.id && !can('manageUsers');
    // A missing export permission is named before the ownership. Someone else's schedule can be
    // managed only with 'manageUsers'; null means nothing stands in the way.
    const manageRefusal = refusal ?? (foreign ? 'Bu zamanlamayı başka bir kullanıcı oluşturdu.' : null);
    // One value both disables the action and explains why, so an entry is never disabled without a
    // reason.
    const action = (label: string, disabledReason: string | null, onSelect: () => void) => ({
      label,
      disabledReason,
      disabled: disabledReason !== null,
      onSelect,
    });
    // Archiving also needs the delete permission, which is looked at once nothing else refuses.
    // The owner of a paused schedule without that permission can resume it but finds 'Arşive al'
    // disabled. Taking it out of the archive asks for no delete permission.
    const moves = MOVES_FROM[row.status].map((to) =>
      action(`${to.label}…`, manageRefusal ?? (to.status === 'arsiv' ? reasonFor('delete') : null), () =>
        move.ask({ row, to }),
      ),
    );
    // An archived schedule can't be run or edited until it is taken out of the archive.
    if (row.status === 'arsiv') return moves;
    // Running asks for the export permission alone, so a user may run a schedule that only its
    // creator can edit. The pending state is shared by all rows: while one report runs from here,
    // the entry is disabled on each of them.
    return [
      action('Şimdi çalıştır', refusal ?? (run.isPending ? 'Bir rapor üretiliyor.' : null), () =>
        run.mutate({ id: row.id }),
      ),
      action('Düzenle', manageRefusal, () => setEdited(row)),
      ...moves,
    ];
  }
  const addButton = (
    <ActionButton permission="export" module="rapor" onClick={() => setEdited('yeni')}>
      Rapor zamanla
    </ActionButton>
  );
  // ScheduleForm is mounted only while something is edited, so each opening starts from fresh
  // state.
  return (
    <div className="grid grid-cols-1 gap-5">
      <PageHeader
        title="Zamanlanmış Raporlar"
        description="Program açıkken kendiliğinden üretilir; kapalıyken kaçan rapor ilk açılışta bir kez üretilir."
        actions={addButton}
      />
      <DataTable
        caption="Zamanlanmış raporlar"
        storageKey="rapor.zamanlanmis"
        data={list.data}
        columns={SCHEDULE_COLUMNS}
        getRowId={({ id }) => id}
        exportable={false}
        rowActions={actionsOf}
        toolbar={
          <>
            <ArchiveToggle checked={includeArchived} onChange={setIncludeArchived} />
            {run.isPending && (
              <span role="status" className="text-muted text-sm">
                Rapor üretiliyor…
              </span>
            )}
          </>
        }
        emptyState={
          <EmptyState
            icon={CalendarClockIcon}
            title="Zamanlanmış rapor yok"
            description="Düzenli aldığınız bir raporu zamanlayın; seçtiğiniz klasöre kaydedilir, isterseniz e-postayla da gider."
            action={addButton}
          />
        }
        {...tabloDurumu(list)}
      />
      {edited && (
        <ScheduleForm schedule={edited === 'yeni' ? null : edited} onClose={() => setEdited(null)} />
      )}
      {move.dialog}
    </div>
  );
}
