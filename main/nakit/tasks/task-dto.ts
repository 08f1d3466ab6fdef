import type { Task } from '#shared/contracts/nakit/task.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { chequeTitle } from '#shared/nakit/records/sources.ts';
import { workOfTask } from '#shared/nakit/tasks.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { cashflowItems, cheques, findings, paymentApprovals } from '../../db/schema/index.ts';
import { hasFindingEnded } from '../../db/stores/bulgu/findings.ts';
import { isOfisWorkOver } from '../../db/stores/takvim/office.ts';
import type { TaskRow } from '../../db/stores/takvim/tasks.ts';
import { isDdStepOver } from '../../db/stores/tesvik/doviz/steps.ts';
import type { HandlerContext } from '../../router/context.ts';
import { joinLabels, makeNameLookups, type NameLookups } from '../records/name-lookups.ts';

interface LinkedRecord {
  companyId: string | null;
  label: string;
}

/** The company and label of a record that a task may be about. */
export function resolveLink(
  ctx: { db: Db },
  names: NameLookups,
  table: string,
  id: string,
): LinkedRecord | undefined {
  const sourceLabel = (productId: string | null, installmentId: string | null = null) =>
    joinLabels(names.productLabel(productId), names.installmentLabel(installmentId));
  switch (table) {
    case 'installments': {
      const row = names.installment(id);
      return (
        row && {
          companyId: names.product(row.productId)?.companyId ?? null,
          label: sourceLabel(row.productId, id),
        }
      );
    }
    case 'products': {
      const row = names.product(id);
      return row && { companyId: row.companyId, label: sourceLabel(id) };
    }
    case 'cheques': {
      const row = findById(ctx, cheques, id);
      return row && { companyId: row.companyId, label: chequeTitle(row) };
    }
    case 'payment_approvals': {
      const row = findById(ctx, paymentApprovals, id);
      return row && { companyId: row.companyId, label: sourceLabel(row.productId, row.installmentId) };
    }
    case 'cashflow_items': {
      const row = findById(ctx, cashflowItems, id);
      return row && { companyId: row.companyId, label: row.title };
    }
    default:
      return undefined;
  }
}

/** The finding for which a task was opened holds no longer. */
const isSettled = (
  { db }: { db: Db },
  { linkedTable, linkedId }: Pick<TaskRow, 'linkedTable' | 'linkedId'>,
) => linkedTable === 'findings' && linkedId !== null && hasFindingEnded(db, linkedId);

/** The office's work, or the step of a currency sale, for which a task was opened is done. */
function isWorkOver({ db }: { db: Db }, task: TaskRow): boolean {
  const { sourceScreen, sourceKey } = task;
  if (sourceScreen === 'doviz-donusum') return sourceKey !== null && isDdStepOver(db, sourceKey);
  const workId = workOfTask(task);
  return workId !== null && isOfisWorkOver(db, workId);
}

/** Who has nothing left to do isn't late. */
export const isTaskLate = (ctx: { db: Db }, task: TaskRow, asOf: string): boolean =>
  task.status === 'acik' &&
  task.dueDate !== null &&
  task.dueDate < asOf &&
  !isSettled(ctx, task) &&
  !isWorkOver(ctx, task);

/** A finding says what a task's step is about; tasks aren't linked to it by hand. */
function linkedLabelOf(ctx: { db: Db }, task: TaskRow, names: NameLookups) {
  const { linkedTable, linkedId } = task;
  // A colleague may have done the work and left its task open.
  if (!linkedTable || !linkedId)
    return task.status === 'acik' && isWorkOver(ctx, task) ? 'İşi sona erdi' : null;
  if (linkedTable === 'findings') {
    const title = findById(ctx, findings, linkedId)?.title;
    return title ? `${title}${isSettled(ctx, { linkedTable, linkedId }) ? ' · bulgu sona erdi' : ''}` : null;
  }
  return resolveLink(ctx, names, linkedTable, linkedId)?.label ?? null;
}

/** The names that stand beside some tasks. */
export const taskNames = (db: Db, rows: readonly TaskRow[]): NameLookups =>
  makeNameLookups(
    db,
    rows.map(({ linkedTable, linkedId }) => ({
      productId: linkedTable === 'products' ? linkedId : null,
      installmentId: linkedTable === 'installments' ? linkedId : null,
    })),
  );

export function taskToDto(ctx: { db: Db }, row: TaskRow, names: NameLookups, asOf: string): Task {
  const assigneeUserId =
    row.status === 'acik' ? names.workerOf(row.assigneeUserId, row.companyId) : row.assigneeUserId;
  return {
    ...row,
    assigneeUserId,
    assigneeName: names.userName(assigneeUserId),
    priority: row.priority ?? 'normal',
    linkedLabel: linkedLabelOf(ctx, row, names),
    overdue: isTaskLate(ctx, row, asOf),
  };
}

/** The answer of an operation that has written one task. */
export const savedTask = (ctx: HandlerContext, row: TaskRow): Task =>
  taskToDto(ctx, row, makeNameLookups(ctx.db), localDateIso(ctx.nowDate));
