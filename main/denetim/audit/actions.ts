/*
 * Lists a company's audit actions, creates or corrects them, and moves them from one status to
 * another. Rows leave through `actionDtos`, whether they come from a list or straight from a save,
 * so the client gets the same shape each time. Both writes run their checks first, then save with
 * history, then write the audit record, so a refused request leaves no trace in either.
 */
import { seesCompany } from '#shared/contracts/colleague.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type {
  AuditAction,
  denetimAksiyonDurum,
  denetimAksiyonKaydet,
  denetimAksiyonlar,
} from '#shared/contracts/denetim/audit-records.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { AUDIT_ACTION_STATUS_TEXT, isOpenAuditAction } from '#shared/takvim/gorev/audit-actions.ts';
import type { Db } from '../../db/connection.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { auditRiskActions, auditRiskRuns } from '../../db/schema/index.ts';
import { type AuditRiskActionRow, listAuditRiskActions } from '../../db/stores/denetim/audit-risk-actions.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { assigneeProblem, listColleagues, workersAmong } from '../../users/colleagues.ts';
import { namesOf, requireEdit, requireVersion } from './editing.ts';
import type { AuditReader } from './inputs/build.ts';

/**
 * Loads the names, the colleagues and today's date once and returns a mapper that holds them.
 * `actionsOf` therefore calls it one time for the whole list, not once for each row.
 */
function actionDtos({ db, nowDate }: AuditReader) {
  const [nameOf, today] = [namesOf(db), localDateIso(nowDate)];
  const workerOf = workersAmong(listColleagues(db));
  return (row: AuditRiskActionRow): AuditAction => {
    const isOpen = isOpenAuditAction(row.status);
    // Only an open action has its assignee resolved against the colleagues who work on this
    // company. Any other keeps the stored user, so it still names who had it.
    const assigneeUserId = isOpen ? workerOf(row.assigneeUserId, row.companyId) : row.assigneeUserId;
    // The due day itself isn't late: an open action due on 2024-03-15 becomes overdue on
    // 2024-03-16. Comparing the strings works because ISO dates sort by time.
    return {
      ...row,
      assigneeUserId,
      assigneeName: nameOf(assigneeUserId),
      createdByName: nameOf(row.createdBy),
      overdue: isOpen && row.dueDate !== null && row.dueDate < today,
    };
  };
}

export const actionsOf = (ctx: AuditReader, companyId: string): AuditAction[] =>
  listAuditRiskActions(ctx.db, { companyIds: [companyId] }).map(actionDtos(ctx));

/** The active users who reach the company. */
const assigneesOf = (db: Db, companyId: string) =>
  listColleagues(db)
    .filter((colleague) => seesCompany(colleague, companyId))
    .map(({ id, displayName: name }) => ({ id, name }));

export function listActions(
  { companyId, status }: InputOf<typeof denetimAksiyonlar>,
  ctx: HandlerContext,
): ResultOf<typeof denetimAksiyonlar> {
  requireCompany(ctx.db, companyId);
  const all = actionsOf(ctx, companyId);
  // Counted over the whole list, before the status filter, so the numbers stay the same whichever
  // status is shown. An overdue action counts under its status and again in `gecikmis`; the five
  // numbers therefore don't add up to the total.
  const counts = {
    acik: 0,
    suruyor: 0,
    kapandi: 0,
    kabul: 0,
    gecikmis: all.filter(({ overdue }) => overdue).length,
  };
  for (const action of all) counts[action.status]++;
  return {
    items: all.filter((action) => !status || action.status === status),
    counts,
    assignees: assigneesOf(ctx.db, companyId),
  };
}

export function saveAction(
  { companyId, id, version, runId, ...fields }: InputOf<typeof denetimAksiyonKaydet>,
  ctx: HandlerContext,
): AuditAction {
  requireActiveCompany(ctx, companyId, 'aksiyon');
  // An unknown run gives undefined for its company and fails the same comparison as a run of
  // another company.
  if (runId && findById(ctx, auditRiskRuns, runId)?.companyId !== companyId)
    throw new ZvError('DOGRULAMA', 'Seçilen kayıtlı analiz bu şirkete ait değil.');
  if (id) requireEdit(ctx, 'Aksiyonu');
  const before = id ? requireOwned(ctx, auditRiskActions, { id, companyId }, 'Aksiyon') : undefined;
  // The present assignee goes along as `kept`, so the check can tell an unchanged assignee from a
  // newly chosen one.
  const problem = assigneeProblem(ctx.db, fields.assigneeUserId, { companyId, kept: before?.assigneeUserId });
  if (problem) throw fieldError('assigneeUserId', problem);
  // An update passes on neither `companyId` nor `runId`: an action stays with the company and the
  // analysis it was created for, even if the request names another run.
  const after = before
    ? saveWithHistory(
        auditRiskActions,
        { ...fields, id: before.id, version: requireVersion(version) },
        ctx.repo,
        'Aksiyon güncellendi',
      )
    : saveWithHistory(auditRiskActions, { ...fields, companyId, runId }, ctx.repo, 'Aksiyon oluşturuldu');
  auditRecord(ctx, { table: 'audit_risk_actions', id: after.id, companyId, before, after });
  return actionDtos(ctx)(after);
}

export function setActionStatus(
  { id, version, status, reason }: InputOf<typeof denetimAksiyonDurum>,
  ctx: HandlerContext,
): AuditAction {
  // The request brings no company, so it is taken from the stored row. The access check has to
  // come before the status comparison, whose message would tell the action's status.
  const action = findById(ctx, auditRiskActions, id);
  if (!action) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Aksiyon'));
  const { companyId } = action;
  ctx.assertCompanyAccess(companyId);
  if (action.status === status)
    throw new ZvError('DOGRULAMA', `Aksiyon zaten “${AUDIT_ACTION_STATUS_TEXT[status]}” durumunda.`);
  // Moving back to an open status clears the closing time; each move to one that isn't open stamps
  // the present time.
  const closedAt = isOpenAuditAction(status) ? null : ctx.now;
  // The user's reason becomes the history note here, where `saveAction` writes a fixed text.
  const row = saveWithHistory(auditRiskActions, { id, version, status, closedAt }, ctx.repo, reason, {
    action: 'status',
  });
  auditRecord(ctx, {
    table: 'audit_risk_actions',
    id,
    companyId,
    before: { status: action.status },
    after: { status },
    reason,
  });
  return actionDtos(ctx)(row);
}
