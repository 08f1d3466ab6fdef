import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { MoneyState } from '#shared/nakit/records/statuses.ts';
import { type StatusOf, saveWithHistory, type VersionedTable } from '../../db/history/save.ts';
import type { AuditedTable } from '../../db/schema/table-name.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';

interface CompanyRecord {
  id: string;
  companyId: string | null;
  status: string;
}

/** The audit row of a new record, or of a corrected one. */
export const auditSaved = (
  ctx: HandlerContext,
  table: AuditedTable,
  after: CompanyRecord,
  before?: CompanyRecord,
) => auditRecord(ctx, { table, id: after.id, companyId: after.companyId, before, after });

export const auditStatus = (
  ctx: HandlerContext,
  table: AuditedTable,
  before: CompanyRecord,
  after: CompanyRecord,
  reason: string | null,
) =>
  auditRecord(ctx, {
    table,
    id: after.id,
    companyId: after.companyId,
    before: { status: before.status },
    after: { status: after.status },
    reason,
  });

interface Settleable {
  companyId: string;
  dueDate: string;
  settledOn: string | null;
}

const isOutcome = (state: MoneyState): boolean => state === 'moved' || state === 'ended';

/**
 * The day on which the record's money moved, as it is kept with its new status. Settling and taking it back go by that
 * day's month: what was due in a closed month can still be paid. Any other change goes by the due date's.
 */
export function settledDay(
  ctx: HandlerContext,
  { companyId, dueDate, settledOn }: Settleable,
  before: MoneyState,
  after: MoneyState,
  given: string | null,
): string | null {
  const today = todayOf(ctx);
  const day = isOutcome(after) ? (given ?? today) : null;
  if (day && day > today) throw fieldError('settledOn', 'Paranın hareket ettiği gün bugünden sonra olamaz.');
  // A cheque may bounce long after it was passed on, and be paid long after it bounced.
  const isSettled = before !== 'none' && isOutcome(after);
  const isTakenBack = after === 'expected' ? isOutcome(before) : before === 'moved' && after === 'ended';
  const touched = [isSettled ? day : null, isTakenBack ? settledOn : null].filter((date) => date !== null);
  for (const date of touched.length ? touched : [dueDate]) ctx.assertMonthOpen(companyId, date);
  // One that bounces at its new holder's left the portfolio when it was passed on.
  return before === 'ended' && after === 'ended' ? (settledOn ?? day) : day;
}

/** Unlike `changeStatus` it guards only the statuses named: concluding a cheque or an item is everyday work. */
export function changeRecordStatus<T extends VersionedTable>(
  ctx: HandlerContext,
  table: T,
  current: { id: string; status: StatusOf<T> },
  {
    version,
    status,
    settledOn,
    reason,
  }: { version: number; status: StatusOf<T>; settledOn?: string | null; reason: string | null },
  privileged: readonly StatusOf<T>[],
): T['$inferSelect'] {
  if (current.status === status) throw new ZvError('DOGRULAMA', 'Kayıt zaten bu durumda.');
  if (privileged.includes(status) && !ctx.hasPermission('delete'))
    throw new ZvError(
      'YETKI_YOK',
      "Kaydı iptal etmek veya arşive almak için 'Arşivleme ve silme' yetkisi gerekir.",
      { permission: 'delete' },
    );
  const change = { id: current.id, version, status, ...(settledOn !== undefined && { settledOn }) };
  return saveWithHistory(table, change, ctx.repo, reason, { action: 'status' });
}
