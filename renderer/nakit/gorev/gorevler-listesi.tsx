/*
 * Lists tasks and audit actions in one table and lets the user add, edit, complete, cancel or
 * reopen a task. The filters feed the list query, its rows go through the columns, and each row's
 * menu is built from the entry's own state. An entry with a task can be changed here; one without
 * a task just leads to the action plan. All status changes go through one mutation, either
 * straight from the menu or after a dialog has asked for a reason. The form and that dialog are
 * opened from the menu but drawn beside the table.
 */
import { PlusIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { labelOptions } from '#kit/form/label-options.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { useOpened } from '#kit/record/opened.ts';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';
import { usePermission } from '#kit/session/permission.ts';
import { CashTable } from '#kit/table/cash-table.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { DESTRUCTIVE, rowAction } from '#kit/table/row-actions.ts';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { Task } from '#shared/contracts/nakit/task.ts';
import type { TaskEntry } from '#shared/contracts/takvim/gorev.ts';
import { TASK_LIST_STATE_LABELS, TASK_LIST_STATES, TASK_PRIORITY_LABELS } from '#shared/nakit/tasks.ts';
import { ACTION_PLAN_ROUTE } from '#shared/takvim/gorev/audit-actions.ts';
import { SatirdanAyir } from '../../analiz/oran/ilgili/oran-eslemeleri.tsx';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { badgeColumn, dateColumn, textColumn } from '../common/columns.tsx';
import { defaultedFilter, selectFilter, useCashFilters } from '../common/filters.tsx';
import { GorevFormu } from './gorev-formu.tsx';

/** A source's route holds its query too. */
function openRoute(route: string): void {
  // For '/a/b?x=1&y=2' the path is '/a/b' and the parameters are { x: '1', y: '2' }. Without a '?'
  // the query is undefined, which URLSearchParams turns into an empty set, so the screen opens
  // with no parameters.
  const [path = '', query] = route.split('?');
  openScreen(path, Object.fromEntries(new URLSearchParams(query)));
}

/**
 * Three cases: no source means the task was added by hand, a source without a route is plain text,
 * and one with a route becomes a button that opens its screen.
 */
function SourceCell({ source }: Pick<TaskEntry, 'source'>) {
  if (!source) return <span className="text-muted">Elle eklendi</span>;
  const { label, route } = source;
  if (!route) return label;
  return (
    <SatirdanAyir>
      <button
        type="button"
        title={label}
        className="text-accent hover:underline"
        onClick={() => openRoute(route)}
      >
        {label}
      </button>
    </SatirdanAyir>
  );
}

const COLUMNS: readonly DataColumn<TaskEntry>[] = [
  dateColumn('vade', 'Vade', ({ dueDate }) => dueDate),
  {
    id: 'gorev',
    header: 'Görev',
    accessorFn: ({ title }) => title,
    cell: ({ title, detail }) => (
      <>
        <div className="font-medium">{title}</div>
        {detail && <div className="text-muted text-xs">{detail}</div>}
      </>
    ),
    meta: { wrap: true },
  },
  {
    id: 'kaynak',
    header: 'Kaynak',
    // The fallback text repeats the one in SourceCell, so that the column's plain value and its
    // drawn cell agree. Change both together.
    accessorFn: ({ source }) => source?.label ?? 'Elle eklendi',
    cell: ({ source }) => <SourceCell source={source} />,
    meta: { maxWidth: '14rem' },
  },
  textColumn('sorumlu', 'Sorumlu', ({ assigneeName, responsibleRole }) => assigneeName ?? responsibleRole),
  textColumn('oncelik', 'Öncelik', ({ priority }) => priority && TASK_PRIORITY_LABELS[priority]),
  badgeColumn('Durum', ({ overdue, open, statusLabel }) =>
    overdue ? { label: 'Gecikmiş', tone: 'danger' } : { label: statusLabel, tone: open ? 'info' : 'neutral' },
  ),
];

/**
 * The values here are what the list query receives as tur and durum. The state filter starts at
 * 'acik', so finished and cancelled tasks stay out of view until another state is chosen.
 */
const FILTERS = [
  selectFilter(
    'gorevTuru',
    'Tür',
    'Görev ve aksiyonlar',
    labelOptions({ gorev: 'Görevler', denetim: 'Denetim aksiyonları' }),
  ),
  defaultedFilter('gorevDurumu', 'Durum', labelOptions(TASK_LIST_STATE_LABELS), 'acik'),
];

/** The tasks, together with the actions of the audit-risk plan. */
export function GorevlerListesi() {
  const { companyId } = useNakitScope();
  const { text, bar } = useCashFilters();
  const edit = usePermission().reasonFor('edit', 'nakit');
  // The state text is looked up in TASK_LIST_STATES, which narrows it to a known state; a text
  // that matches none becomes undefined instead of reaching the query.
  const list = useApiQuery('gorev.liste', {
    companyId,
    tur: text('gorevTuru'),
    durum: TASK_LIST_STATES.find((state) => state === text('gorevDurumu')),
  });
  // Null is a real value here: show(null) opens the form for a new task, while show(task) opens it
  // for an existing one.
  const form = useOpened<Task | null>();
  const setStatus = useApiMutation('tasks.setStatus');
  const isOpen = ({ status }: Task) => status === 'acik';
  // One dialog serves both directions. An open task is cancelled, and a task in any other state,
  // completed or cancelled, goes back to 'acik'. The titles, the destructive look and the status
  // sent all rest on isOpen, so they can't disagree.
  const change = useReasonAction<Task>({
    title: (task) => (isOpen(task) ? 'Görevi iptal et' : 'Görevi yeniden aç'),
    description: ({ title }) => title,
    confirmLabel: (task) => (isOpen(task) ? 'İptal et' : 'Yeniden aç'),
    destructive: isOpen,
    success: 'Görevin durumu güncellendi.',
    run: (task, reason) =>
      setStatus.mutateAsync({
        id: task.id,
        version: task.version,
        status: isOpen(task) ? 'iptal' : 'acik',
        reason,
      }),
  });
  // Completing asks for no reason, so it skips the dialog above and has to report its own success
  // or failure.
  const complete = ({ id, version }: Task) =>
    setStatus.mutate(
      { id, version, status: 'tamamlandi' },
      { onSuccess: () => notifySuccess('Görev tamamlandı.'), onError: notifyError },
    );

  // An entry without a task has nothing to change here, so its menu holds a single link. The
  // permission result in edit is passed to each action that changes a task; opening the source
  // passes null instead, as it changes nothing.
  function actionsOf({ task, source }: TaskEntry): RowAction<TaskEntry>[] {
    if (!task) return [rowAction('Aksiyon Planı’nda aç', () => openRoute(ACTION_PLAN_ROUTE))];
    const own = isOpen(task)
      ? [
          rowAction('Tamamlandı', () => complete(task), edit),
          rowAction('Düzenle', () => form.show(task), edit),
          rowAction('İptal et', () => change.ask(task), edit, DESTRUCTIVE),
        ]
      : [rowAction('Yeniden aç', () => change.ask(task), edit)];
    // Kept in a constant so that the check for a route still holds inside the click callback.
    const route = source?.route;
    return route
      ? [...own, rowAction('Kaynak ekranı aç', () => openRoute(route), null, { separatorBefore: true })]
      : own;
  }
  return (
    <Card
      title="Görevler"
      description={
        list.data?.note ?? 'Elle eklenen ve ekranlardan dönüştürülen görevler ile denetim riski aksiyonları.'
      }
      actions={
        <ActionButton
          variant="outline"
          size="sm"
          permission="create"
          module="nakit"
          onClick={() => form.show(null)}
        >
          <PlusIcon />
          Görev ekle
        </ActionButton>
      }
    >
      <CashTable
        {...tabloDurumu(list)}
        data={list.data?.items}
        columns={COLUMNS}
        getRowId={({ key }) => key}
        storageKey="nakit.gorevler"
        caption="Görev listesi"
        toolbar={bar(...FILTERS)}
        rowActions={actionsOf}
        emptyState={<EmptyState compact title="Bu süzgeçlerle görev yok" />}
      />
      {form.draw((task, frame) => (
        <GorevFormu task={task} {...frame} />
      ))}
      {change.dialog}
    </Card>
  );
}
