import { ZvError } from '#shared/errors/zv-error.ts';
import { type StatusOf, saveWithHistory, type VersionedTable } from '../../db/history/save.ts';
import type { AuditedTable } from '../../db/schema/table-name.ts';
import type { HandlerContext } from '../../router/context.ts';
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

/** Unlike `changeStatus` it guards only the statuses named: concluding a cheque or an item is everyday work. */
export function changeRecordStatus<T extends VersionedTable>(
  ctx: HandlerContext,
  table: T,
  current: { id: string; status: StatusOf<T> },
  { version, status, reason }: { version: number; status: StatusOf<T>; reason: string | null },
  privileged: readonly StatusOf<T>[],
): T['$inferSelect'] {
  if (current.status === status) throw new ZvError('DOGRULAMA', 'Kayıt zaten bu durumda.');
  if (privileged.includes(status) && !ctx.hasPermission('delete'))
    throw new ZvError(
      'YETKI_YOK',
      "Kaydı iptal etmek veya arşive almak için 'Arşivleme ve silme' yetkisi gerekir.",
      { permission: 'delete' },
    );
  return saveWithHistory(table, { id: current.id, version, status }, ctx.repo, reason, { action: 'status' });
}
