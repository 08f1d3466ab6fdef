/*
 * Merges tasks and audit risk actions into one list. Both kinds are mapped to the same entry
 * shape, with the full record kept under task or action, and are then sorted and counted together.
 * The reader's reach limits the companies of both, and actions also need the uyum module; without
 * it the reply carries a note and the tasks alone.
 */
import { MODULE_LABELS } from '#shared/access/modules.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { Task } from '#shared/contracts/nakit/task.ts';
import type { gorevListe, TaskEntry } from '#shared/contracts/takvim/gorev.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import {
  GOREV_KAYNAK_ETIKETLERI,
  isTaskSource,
  TASK_STATUS_LABELS,
  type TaskListState,
  type TaskStatus,
} from '#shared/nakit/tasks.ts';
import {
  ACTION_PLAN_ROUTE,
  AUDIT_ACTION_STATUS_TEXT,
  type AuditActionStatus,
  isOpenAuditAction,
} from '#shared/takvim/gorev/audit-actions.ts';
import { type AuditRiskActionRow, listAuditRiskActions } from '../../db/stores/denetim/audit-risk-actions.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { listTasks } from '../../db/stores/takvim/tasks.ts';
import type { NameLookups } from '../../nakit/records/name-lookups.ts';
import { taskNames, taskToDto } from '../../nakit/tasks/task-dto.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';

const DENETIM_NOTE = `Denetim riski aksiyonları listede yok: ${MODULE_LABELS.uyum} modülü kullanıcınız için açık değil.`;

/**
 * For tumu both lists are empty, which works only while the two queries take an empty list as no
 * status filter.
 */
const STATUSES: Readonly<Record<TaskListState, { tasks: TaskStatus[]; actions: AuditActionStatus[] }>> = {
  acik: { tasks: ['acik'], actions: ['acik', 'suruyor'] },
  kapali: { tasks: ['tamamlandi', 'iptal'], actions: ['kapandi', 'kabul'] },
  tumu: { tasks: [], actions: [] },
};

/**
 * The prefix in the key keeps a task and an action with the same id apart. A screen that isn't a
 * known source is shown by its raw name.
 */
function taskItem(task: Task, companyName: string | null): TaskEntry {
  const screen = task.sourceScreen;
  return {
    ...task,
    key: `gorev:${task.id}`,
    tur: 'gorev',
    companyName,
    open: task.status === 'acik',
    statusLabel: TASK_STATUS_LABELS[task.status],
    source: screen
      ? {
          screen,
          label: isTaskSource(screen) ? GOREV_KAYNAK_ETIKETLERI[screen] : screen,
          route: task.sourceRoute,
        }
      : null,
    detail: task.linkedLabel,
    task,
    action: null,
  };
}

/**
 * Dates are compared as ISO text: an action due today isn't overdue yet, and a closed one is not
 * overdue at any date. While the action is open its assignee goes through workerOf, which yields
 * nobody once that user has lost the company. A closed action keeps the name of its assignee.
 */
function actionItem(
  action: AuditRiskActionRow,
  companyName: string,
  names: NameLookups,
  today: string,
): TaskEntry {
  const open = isOpenAuditAction(action.status);
  const { assigneeUserId, companyId } = action;
  return {
    ...action,
    key: `denetim:${action.id}`,
    tur: 'denetim',
    companyName,
    open,
    overdue: open && action.dueDate !== null && action.dueDate < today,
    statusLabel: AUDIT_ACTION_STATUS_TEXT[action.status],
    assigneeName: names.userName(open ? names.workerOf(assigneeUserId, companyId) : assigneeUserId),
    priority: null,
    responsibleRole: null,
    source: {
      screen: 'denetim-merkezi',
      label: 'Denetim Riski Merkezi · Aksiyon Planı',
      route: ACTION_PLAN_ROUTE,
    },
    detail: `${action.findingTitle} (${action.findingCode})`,
    task: null,
    action,
  };
}

/** What is open first, by its due date; entries without one last. */
const listOrder = (a: TaskEntry, b: TaskEntry) =>
  Number(b.open) - Number(a.open) ||
  (a.dueDate ?? '9999').localeCompare(b.dueDate ?? '9999') ||
  a.key.localeCompare(b.key);

export function buildGorevListe(
  { companyId, tur, durum }: InputOf<typeof gorevListe>,
  ctx: HandlerContext,
): ResultOf<typeof gorevListe> {
  const today = localDateIso(ctx.nowDate);
  const companyIds = companyIdsInReach(ctx, companyId);
  // Archived companies are loaded too, so that their tasks can still show a name.
  const companies = listCompanies(ctx.db, { companyIds, includeArchived: true });
  const companyNames = new Map(companies.map(({ id, name }) => [id, name]));
  const denetimDahil = ctx.requireUser().modules.includes('uyum');

  // A kind that wasn't asked for isn't queried, and its count is then 0.
  const taskRows =
    tur === 'denetim' ? [] : listTasks(ctx.db, { companyScope: companyIds, statuses: STATUSES[durum].tasks });
  const names = taskNames(ctx.db, taskRows);
  // A task without a company keeps null as its name. The fallback is for an id that isn't among
  // the loaded companies.
  const taskItems = taskRows.map((row) =>
    taskItem(
      taskToDto(ctx, row, names, today),
      row.companyId && (companyNames.get(row.companyId) ?? 'Bilinmeyen şirket'),
    ),
  );
  // Actions of an archived company show only when that company is asked for by its id.
  const shown = companies.filter(({ status }) => companyId || status !== 'arsiv').map(({ id }) => id);
  const actionItems = (
    denetimDahil && tur !== 'gorev'
      ? listAuditRiskActions(ctx.db, { companyIds: shown, statuses: STATUSES[durum].actions })
      : []
  ).map((action) => actionItem(action, companyNames.get(action.companyId) ?? '', names, today));
  // A missing due date is compared as '9999', which sorts after a date such as '2026-03-01'. The
  // key breaks ties, so equal dates keep a fixed order.
  const items = [...taskItems, ...actionItems].sort(listOrder);
  // The counts follow the filters: they cover the entries returned, not all that exist.
  return {
    items,
    counts: {
      gorev: taskItems.length,
      denetim: actionItems.length,
      gecikmis: items.filter(({ overdue }) => overdue).length,
    },
    denetimDahil,
    note: denetimDahil ? null : DENETIM_NOTE,
  };
}
