// How the support's records are written: a new one with its fixed reason, a correction with the user's.
import { getTableName } from 'drizzle-orm';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type NewRecord, saveWithHistory, type VersionedTable } from '../../db/history/save.ts';
import type { HandlerContext } from '../../router/context.ts';
import { assertCanCreate, auditRecord } from '../../router/guards.ts';

type DdTable = VersionedTable & { $inferSelect: { companyId: string; status: string } };

interface Correction {
  id?: string | undefined;
  version?: number | undefined;
  reason?: string | undefined;
}

interface SaveRequest<T extends DdTable> {
  table: T;
  /** The record as it stands; none for a new one. */
  before: T['$inferSelect'] | undefined;
  correction: Correction;
  /** The history's reason for a new record. */
  added: string;
}

/** The fields whose values differ, before and after. */
function differences(before: object, after: object) {
  const stored = new Map(Object.entries(before));
  const changed = Object.entries(after).filter(([field, value]) => stored.get(field) !== value);
  return {
    before: Object.fromEntries(changed.map(([field]) => [field, stored.get(field) ?? null])),
    after: Object.fromEntries(changed),
  };
}

export function saveDdRecord<T extends DdTable>(
  ctx: HandlerContext,
  { table, before, correction, added }: SaveRequest<T>,
  fields: NewRecord<T> & { companyId: string },
): T['$inferSelect'] {
  const { version, reason } = correction;
  const about = { table: getTableName(table), companyId: fields.companyId };
  if (!before) {
    assertCanCreate(ctx);
    const saved = saveWithHistory(table, fields, ctx.repo, added);
    auditRecord(ctx, { ...about, id: saved.id, after: fields });
    return saved;
  }
  if (before.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Arşivdeki kayıt düzeltilemez. Önce kaydı yeniden etkinleştirin.');
  if (!reason) throw fieldError('reason', 'Düzeltme gerekçesi en az 5 karakter olmalıdır.');
  const saved = saveWithHistory(
    table,
    { ...fields, id: before.id, version: version ?? null },
    ctx.repo,
    reason,
  );
  auditRecord(ctx, { ...about, id: saved.id, ...differences(before, fields), reason });
  return saved;
}
