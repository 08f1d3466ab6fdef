// How the records of a certificate's lifecycle are saved, cancelled and brought back.
import { getTableName } from 'drizzle-orm';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { type NewRecord, saveWithHistory, type VersionedTable } from '../../../db/history/save.ts';
import type { IncentiveCertificateRow } from '../../../db/stores/tesvik/yatirim/certificates.ts';
import type { HandlerContext } from '../../../router/context.ts';
import {
  assertCanCreate,
  auditRecord,
  changeStatus,
  requireOwned,
  type StatusChange,
} from '../../../router/guards.ts';

type Status = 'aktif' | 'iptal';

/** A table whose rows belong to a company and are cancelled rather than deleted. */
type CancellableTable = VersionedTable & { $inferSelect: { companyId: string; status: Status } };
type MemberTable = CancellableTable & { $inferSelect: { certificateId: string } };

export interface MemberKind<T extends CancellableTable> {
  table: T;
  /** As messages name the record. */
  label: string;
  /** As its history does. */
  noun: string;
  audited: readonly (keyof T['$inferSelect'])[];
}

interface Edited {
  companyId: string;
  certificateId: string;
  id: string | null;
  version: number | null;
}

/** `check` sees the stored record, none for a new one, before anything is written. */
export function saveMember<T extends MemberTable>(
  ctx: HandlerContext,
  { table, label, noun, audited }: MemberKind<T>,
  { id: certificateId, certificateNo }: IncentiveCertificateRow,
  values: NewRecord<T> & Edited,
  check?: (before: T['$inferSelect'] | null) => void,
): T['$inferSelect'] {
  const { companyId, id } = values;
  const before = id ? requireOwned(ctx, table, { companyId, id }, label) : null;
  if (before && before.certificateId !== certificateId)
    throw new ZvError('BULUNAMADI', bulunamadiIletisi(`${label} bu belgede`));
  if (before && before.status !== 'aktif')
    throw new ZvError(
      'DOGRULAMA',
      `İptal edilmiş ${label.toLocaleLowerCase('tr')} düzenlenemez. Önce yeniden etkinleştirin.`,
    );
  if (!before) assertCanCreate(ctx);
  check?.(before);
  const saved = saveWithHistory(table, values, ctx.repo, `${noun} ${before ? 'güncellendi' : 'eklendi'}`);
  auditRecord(ctx, {
    table: getTableName(table),
    id: saved.id,
    companyId,
    after: { certificateNo, ...Object.fromEntries(audited.map((field) => [field, saved[field]])) },
  });
  return saved;
}

/** `check` refuses the return of a record that could no longer be saved as it is. */
export function setMemberStatus<T extends CancellableTable>(
  ctx: HandlerContext,
  kind: Pick<MemberKind<T>, 'table' | 'label'>,
  change: StatusChange<Status> & { companyId: string; id: string },
  check: (record: T['$inferSelect']) => void,
): T['$inferSelect'];
export function setMemberStatus(
  ctx: HandlerContext,
  { table, label }: Pick<MemberKind<CancellableTable>, 'table' | 'label'>,
  change: StatusChange<Status> & { companyId: string; id: string },
  check: (record: CancellableTable['$inferSelect']) => void,
): CancellableTable['$inferSelect'] {
  const { companyId, id, status, reason } = change;
  const before = requireOwned(ctx, table, change, label);
  if (before.status !== 'aktif' && status === 'aktif') check(before);
  const saved = changeStatus(ctx, table, before, change, ['aktif']);
  auditRecord(ctx, {
    table: getTableName(table),
    id,
    companyId,
    before: { status: before.status },
    after: { status },
    reason,
  });
  return saved;
}
