/*
 * Handles creating, editing and changing the status of tasks. Creating and editing go through
 * validate, which settles the company from the chosen one and the linked record and then checks
 * the assignee against it. Editing and status changes first load the stored task through
 * requireTask, which checks access to its company. The checks come before the save, and each save
 * is followed by an audit entry and by the task as the caller is to see it.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import { tasksCreate, tasksSetStatus, tasksUpdate } from '#shared/contracts/nakit/tasks.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { tasks } from '../../db/schema/index.ts';
import { listTasksBySource, type TaskRow } from '../../db/stores/takvim/tasks.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { assertCompanyNotClosed } from '../../sirket/companies/closed-company.ts';
import { assigneeProblem } from '../../users/colleagues.ts';
import { makeNameLookups } from '../records/name-lookups.ts';
import { auditStatus } from '../records/record-writes.ts';
import { resolveLink, savedTask } from './task-dto.ts';

export function registerTaskService(router: Router): void {
  router.handle(tasksCreate, create);
  router.handle(tasksUpdate, update);
  router.handle(tasksSetStatus, setStatus);
}

type TaskInput = InputOf<typeof tasksCreate>;

/** Gives the task's company. */
function validate(ctx: HandlerContext, input: TaskInput, stored?: TaskRow): string | null {
  // The company has to be settled first, because the assignee is checked against it. A task that
  // stays in its company passes its present assignee on as kept; a new or moved one passes null.
  const companyId = companyOf(ctx, input, stored);
  // A task that moves to another company needs somebody who sees that one.
  const kept = stored?.companyId === companyId ? stored.assigneeUserId : null;
  const problem = assigneeProblem(ctx.db, input.assigneeUserId, { companyId, kept });
  if (problem) throw fieldError('assigneeUserId', problem);
  return companyId;
}

/** That of its linked record, else the chosen one. */
function companyOf(ctx: HandlerContext, input: TaskInput, stored?: TaskRow): string | null {
  const { companyId, linkedTable, linkedId } = input;
  // Runs before the early returns below, so a chosen company is checked even when the link is
  // missing or unchanged.
  if (companyId) {
    ctx.assertCompanyAccess(companyId);
    requireActiveCompany(ctx, companyId);
  }
  // A link is a table and an id together; half of one is refused.
  if (!linkedTable && !linkedId) return companyId;
  if (!linkedTable || !linkedId)
    throw fieldError('linkedId', 'Bağlı kayıt için tür ve kayıt birlikte verilmelidir.');
  // Other screens link their tasks to records that can't be chosen here, such as findings.
  if (stored?.linkedTable === linkedTable && stored.linkedId === linkedId && stored.companyId === companyId)
    return companyId;

  // Reached when the link or the company differs from what is stored. A table that resolveLink
  // doesn't know, such as findings, is refused here, though the same link passes above while
  // nothing about it changes.
  const link = resolveLink(ctx, makeNameLookups(ctx.db), linkedTable, linkedId);
  if (!link)
    throw fieldError('linkedId', bulunamadiIletisi('Bağlanacak kayıt', 'Listeden geçerli bir kayıt seçin.'));
  // A record without a company leaves the choice as it was, which may be none.
  if (!link.companyId) return companyId;
  ctx.assertCompanyAccess(link.companyId);
  if (companyId && companyId !== link.companyId)
    throw fieldError('companyId', 'Görevin şirketi, bağlı kaydın şirketiyle aynı olmalıdır.');
  // The check on the chosen company above is skipped when none was chosen, so the record's own
  // company is checked here before the task takes it over.
  assertCompanyNotClosed(ctx.db, link.companyId);
  return link.companyId;
}

/** The call names the task alone, so the router hasn't seen its company. Of a closed one, work can still be ended. */
function requireTask(ctx: HandlerContext, id: string, { ends = false } = {}): TaskRow {
  const task = findById(ctx, tasks, id);
  if (!task) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Görev'));
  // A task without a company skips both checks.
  if (task.companyId) {
    ctx.assertCompanyAccess(task.companyId);
    if (!ends) assertCompanyNotClosed(ctx.db, task.companyId);
  }
  return task;
}

function create(input: TaskInput, ctx: HandlerContext) {
  // The company from validate stands after the spread, so it replaces the one in the input: a task
  // linked to a record takes that record's company even if none was chosen.
  const after = saveWithHistory(tasks, { ...input, companyId: validate(ctx, input) }, ctx.repo);
  auditRecord(ctx, { table: 'tasks', id: after.id, companyId: after.companyId, after });
  return savedTask(ctx, after);
}

function update(input: InputOf<typeof tasksUpdate>, ctx: HandlerContext) {
  const before = requireTask(ctx, input.id);
  const after = saveWithHistory(tasks, { ...input, companyId: validate(ctx, input, before) }, ctx.repo);
  auditRecord(ctx, { table: 'tasks', id: after.id, companyId: after.companyId, before, after });
  return savedTask(ctx, after);
}

/** A cancelled step may have been made a task again since. */
function assertOnlyTaskOfStep(
  { db }: HandlerContext,
  { id, companyId, sourceScreen, sourceKey }: TaskRow,
): void {
  // A task without a source belongs to no step, so nothing can clash. Otherwise tasks of the same
  // company, screen and key are compared, leaving out the task itself.
  if (!sourceScreen || !sourceKey) return;
  const ofStep = listTasksBySource(db, { companyId, sourceScreen, sourceKeys: [sourceKey] });
  if (ofStep.some((task) => task.id !== id && task.status === 'acik'))
    throw new ZvError('DOGRULAMA', 'Bu adımın açık bir görevi var; iptal edilen görev yeniden açılamaz.');
}

function setStatus({ id, version, status, reason }: InputOf<typeof tasksSetStatus>, ctx: HandlerContext) {
  // Completing or cancelling counts as ending work, so it is possible in a closed company;
  // reopening is not.
  const before = requireTask(ctx, id, { ends: status !== 'acik' });
  if (before.status === status) throw new ZvError('DOGRULAMA', 'Kayıt zaten bu durumda.');
  if (status === 'acik') assertOnlyTaskOfStep(ctx, before);
  // Reopening or cancelling writes null, which clears the time of an earlier completion.
  const completedAt = status === 'tamamlandi' ? ctx.now : null;
  const after = saveWithHistory(tasks, { id, version, status, completedAt }, ctx.repo, reason, {
    action: 'status',
  });
  auditStatus(ctx, 'tasks', before, after, reason);
  return savedTask(ctx, after);
}
