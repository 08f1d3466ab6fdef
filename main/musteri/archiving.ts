/*
 * Moves a versioned record into or out of the archive: an optional check of the present status,
 * the change itself, then an audit entry with both statuses and the reason. The updated row is
 * returned.
 */
import { getTableName } from 'drizzle-orm';
import type { z } from 'zod';
import type { archiveChange } from '#shared/contracts/musteri/common.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { StatusOf, VersionedTable } from '../db/history/save.ts';
import type { HandlerContext } from '../router/context.ts';
import { auditRecord, changeStatus } from '../router/guards.ts';

export type ArchiveChange = z.output<typeof archiveChange>;

interface Archivable {
  id: string;
  status: string;
}

/** Archives a record or brings it back, and audits it. `subject` begins the refusal of the status that it has. */
export function setArchived<T extends VersionedTable>(
  ctx: HandlerContext,
  table: T,
  before: Archivable & { status: StatusOf<T> },
  change: ArchiveChange & { status: StatusOf<T> },
  { companyId, subject }: { companyId: string; subject?: string },
): T['$inferSelect'] {
  const { status, reason } = change;
  // Without `subject` a repeated request is not refused here and goes on to `changeStatus`.
  if (subject && before.status === status)
    throw new ZvError('DOGRULAMA', `${subject} zaten ${status === 'arsiv' ? 'arşivde' : 'etkin'}.`);
  // `aktif` is named in the list when a record comes back; for archiving the list is empty.
  const after = changeStatus(ctx, table, before, change, status === 'aktif' ? [status] : []);
  auditRecord(ctx, {
    table: getTableName(table),
    id: before.id,
    companyId,
    before: { status: before.status },
    after: { status },
    reason,
  });
  return after;
}
