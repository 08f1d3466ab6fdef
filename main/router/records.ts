// How a company's records are saved and archived, the same for every domain.
import { getTableName } from 'drizzle-orm';
import { fieldError, fieldErrors } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { toTurkishLower } from '#shared/text/folding.ts';
import { findById, type NewRecord, saveWithHistory, type VersionedTable } from '../db/history/save.ts';
import type { Fields } from '../db/record-table.ts';
import type { AuditedTable } from '../db/schema/table-name.ts';
import { type HandlerContext, todayOf } from './context.ts';
import {
  assertCanCreate,
  auditRecord,
  requireActiveCompany,
  requireOwned,
  type StatusChange,
} from './guards.ts';

type ArchiveStatus = 'aktif' | 'arsiv';

/** A table whose rows belong to a company and can be archived. */
export type CompanyRecordTable = VersionedTable & {
  $inferSelect: { companyId: string; status: ArchiveStatus };
};

/** The record that a form corrects: none for a new one. */
export interface Edited {
  id?: string | null | undefined;
  version?: number | null | undefined;
}

/** What the record's history says of its making and of its changes. */
export interface SaveReasons {
  created: string;
  updated: string;
}

/** An update names the version that was read; a new record takes the right to add one. */
export function assertSavable(ctx: HandlerContext, { id, version }: Edited): void {
  if (!id) assertCanCreate(ctx);
  else if (!version) throw fieldError('version', 'Güncelleme için kaydın sürümü gereklidir.');
}

/** Refuses to correct what lies in the archive. */
export function assertNotArchived(record: object | null | undefined): void {
  if (record && 'status' in record && record.status === 'arsiv')
    throw fieldError('id', 'Arşivdeki kayıt düzenlenemez. Önce yeniden etkinleştirin.');
}

interface UpsertOptions {
  /** The record may be corrected while it lies in the archive. */
  inArchive?: boolean;
}

/**
 * Saves a form's record; what is fixed at its creation is left alone later. One in the archive is refused, unless the
 * form itself sets the status.
 */
export function upsert<T extends VersionedTable, Values extends Partial<NewRecord<T>>>(
  ctx: HandlerContext,
  table: T,
  edited: Edited,
  values: Values,
  fixed: Omit<NewRecord<T>, keyof Values>,
  reasons: SaveReasons,
  options?: UpsertOptions,
): T['$inferSelect'];
export function upsert(
  ctx: HandlerContext,
  table: VersionedTable,
  edited: Edited,
  values: Fields,
  fixed: Fields,
  { created, updated }: SaveReasons,
  { inArchive = 'status' in values }: UpsertOptions = {},
): VersionedTable['$inferSelect'] {
  assertSavable(ctx, edited);
  const { id, version } = edited;
  if (!id || !version) return saveWithHistory(table, { ...fixed, ...values }, ctx.repo, created);
  if (!inArchive) assertNotArchived(findById(ctx, table, id));
  return saveWithHistory(table, { ...values, id, version }, ctx.repo, updated);
}

export interface RecordKind<T extends CompanyRecordTable> {
  table: T;
  noun: string;
  audited: readonly (keyof T['$inferSelect'])[];
  /** It goes on when the company lies in the archive. */
  outlivesCompany?: boolean;
}

interface Named {
  companyId: string;
  id: string | null;
  version: number | null;
}

/** The record that a save corrects; none for a new one. */
export function editedRecord<T extends CompanyRecordTable>(
  ctx: HandlerContext,
  { table, noun }: Pick<RecordKind<T>, 'table' | 'noun'>,
  { id, companyId }: Pick<Named, 'id' | 'companyId'>,
): T['$inferSelect'] | null {
  if (!id) return null;
  const record = requireOwned(ctx, table, { id, companyId }, noun);
  if (record.status !== 'aktif')
    throw fieldError('id', `Arşivdeki ${toTurkishLower(noun)} düzenlenemez. Önce yeniden etkinleştirin.`);
  return record;
}

/** Saves a record of an active company, with its audit row; an archived one comes back first. */
export function saveRecord<T extends CompanyRecordTable>(
  ctx: HandlerContext,
  kind: RecordKind<T>,
  values: NewRecord<T> & Named,
): T['$inferSelect'] {
  const { table, noun, audited, outlivesCompany = false } = kind;
  const { companyId } = values;
  if (!outlivesCompany) requireActiveCompany(ctx, companyId);
  const before = editedRecord(ctx, kind, values);
  assertSavable(ctx, values);
  const saved = saveWithHistory(table, values, ctx.repo, `${noun} ${before ? 'güncellendi' : 'eklendi'}`);
  const told = (record: T['$inferSelect']) =>
    Object.fromEntries(audited.map((field) => [field, record[field]]));
  auditRecord(ctx, {
    table: getTableName(table),
    id: saved.id,
    companyId,
    before: before && told(before),
    after: told(saved),
  });
  return saved;
}

/** The active record of the same company that a form's field names; the one it named before (`kept`) may be archived. */
export function openParent<T extends CompanyRecordTable>(
  ctx: Pick<HandlerContext, 'db'>,
  table: T,
  { id, companyId, kept }: { id: string; companyId: string; kept?: string | null | undefined },
  { field, noun, archived }: { field: string; noun: string; archived: string },
): T['$inferSelect'] {
  const parent = findById(ctx, table, id);
  if (parent?.companyId !== companyId)
    throw fieldError(field, bulunamadiIletisi(noun, 'Listeden geçerli bir kayıt seçin.'));
  if (parent.status !== 'aktif' && id !== kept) throw fieldError(field, archived);
  return parent;
}

interface Archivable {
  id: string;
  status: ArchiveStatus;
  companyId?: string | null;
}

/** Archives a record or brings it back. `check` refuses what other records forbid. */
export function setArchiveStatus(
  ctx: HandlerContext,
  table: VersionedTable,
  { id, status: before, companyId }: Archivable,
  { version, status, reason }: StatusChange<ArchiveStatus>,
  check?: () => void,
  auditTable: AuditedTable = getTableName(table),
): void {
  if (before === status) throw new ZvError('DOGRULAMA', 'Kayıt zaten bu durumda.');
  if (status === 'arsiv' && !ctx.hasPermission('delete'))
    throw new ZvError('YETKI_YOK', "Kaydı arşive almak için 'Arşivleme ve silme' yetkisi gerekir.", {
      permission: 'delete',
    });
  check?.();
  saveWithHistory(table, { id, version, status }, ctx.repo, reason, { action: 'status' });
  auditRecord(ctx, {
    table: auditTable,
    id,
    ...(companyId && { companyId }),
    before: { status: before },
    after: { status },
    reason,
  });
}

type Messages = Readonly<Record<string, string | false | null | undefined>>;

/** Refuses with every field that has a message. */
export function refuseIfAny(messages: Messages): void {
  const issues = Object.entries(messages).flatMap(([path, message]) => (message ? { path, message } : []));
  if (issues.length) throw fieldErrors(issues);
}

export const afterToday = (ctx: HandlerContext, date: string | null, label: string) =>
  date !== null && date > todayOf(ctx) && `${label} bugünden ileri olamaz.`;

export const endsBeforeStart = (start: string | null, end: string | null) =>
  start !== null && end !== null && end < start && 'Bitiş tarihi başlangıç tarihinden önce olamaz.';
