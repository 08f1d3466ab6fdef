// What the saves of all office records share.
import { getTableName } from 'drizzle-orm';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError, fieldErrors } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi } from '#shared/errors/zv-error.ts';
import { findById, type NewRecord, saveWithHistory, type VersionedTable } from '../../db/history/save.ts';
import { ofisClients, ofisWorkItems } from '../../db/schema/index.ts';
import { getUser } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import { assertCanCreate, auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';

/**
 * Narrows the tables to those with a company and these two states, on which the checks below rely.
 */
export type OfisTable = VersionedTable & { $inferSelect: { companyId: string; status: 'aktif' | 'arsiv' } };

/**
 * The noun goes into messages and history; audited names the columns that the audit entry shows.
 */
export interface RecordKind<T extends OfisTable> {
  table: T;
  noun: string;
  audited: readonly (keyof T['$inferSelect'])[];
}

/**
 * A null id means a new record, for which no version is needed.
 */
interface Named {
  companyId: string;
  id: string | null;
  version: number | null;
}

/**
 * With Turkish rules "İş" becomes "iş" and "I" becomes "ı", which the default rules get wrong.
 */
const lower = (text: string) => text.toLocaleLowerCase('tr');

/** The record that a save corrects; none for a new one. */
export function editedRecord<T extends OfisTable>(
  ctx: HandlerContext,
  { table, noun }: RecordKind<T>,
  { id, companyId }: Named,
): T['$inferSelect'] | null {
  if (!id) return null;
  // The company goes into the lookup along with the id.
  const record = requireOwned(ctx, table, { id, companyId }, noun);
  if (record.status !== 'aktif')
    throw fieldError('id', `Arşivdeki ${lower(noun)} düzenlenemez. Önce yeniden etkinleştirin.`);
  return record;
}

/**
 * The checks stand before the write and the audit after it, because the entry needs the saved id
 * and values.
 */
export function saveRecord<T extends OfisTable>(
  ctx: HandlerContext,
  kind: RecordKind<T>,
  values: NewRecord<T> & Named,
): T['$inferSelect'] {
  const { table, noun, audited } = kind;
  const { companyId } = values;
  requireActiveCompany(ctx, companyId);
  const before = editedRecord(ctx, kind, values);
  // Without the version a save could not tell that somebody else had changed the record meanwhile.
  // Zero counts as missing, too.
  if (before && !values.version) throw fieldError('version', 'Güncelleme için kaydın sürümü gereklidir.');
  // The right to create is asked for new records alone.
  if (!before) assertCanCreate(ctx);
  const saved = saveWithHistory(table, values, ctx.repo, `${noun} ${before ? 'güncellendi' : 'eklendi'}`);
  // Before and after go through the same columns, so the two can be compared.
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

/** The active record of the same company that a form's field names. */
export function openParent<T extends OfisTable>(
  ctx: HandlerContext,
  table: T,
  { id, companyId }: { id: string; companyId: string },
  { field, noun, archived }: { field: string; noun: string; archived: string },
): T['$inferSelect'] {
  // A record that isn't found gives undefined, which differs from the company as a foreign one
  // does: both get the same message, and neither reveals that an id exists elsewhere.
  const parent = findById(ctx, table, id);
  if (parent?.companyId !== companyId)
    throw fieldError(field, bulunamadiIletisi(noun, 'Listeden geçerli bir kayıt seçin.'));
  if (parent.status !== 'aktif') throw fieldError(field, archived);
  return parent;
}

export const openClient = (
  ctx: HandlerContext,
  { clientId: id, companyId }: { clientId: string; companyId: string },
) =>
  openParent(
    ctx,
    ofisClients,
    { id, companyId },
    {
      field: 'clientId',
      noun: 'Mükellef kaydı',
      archived: 'Arşivdeki mükellef seçilemez. Önce yeniden etkinleştirin.',
    },
  );

export const openWork = (ctx: HandlerContext, id: string, companyId: string) =>
  openParent(
    ctx,
    ofisWorkItems,
    { id, companyId },
    { field: 'workItemId', noun: 'Dönem işi', archived: 'Arşivdeki dönem işi seçilemez.' },
  );

/**
 * The empty values mean "no objection", so the checks below can be written in as they are.
 */
type Messages = Readonly<Record<string, string | false | null | undefined>>;

/** Refuses with every field that has a message. */
export function refuseIfAny(messages: Messages): void {
  // Messages are collected before the throw, so a form marks its fields at once.
  const issues = Object.entries(messages).flatMap(([path, message]) => (message ? { path, message } : []));
  if (issues.length) throw fieldErrors(issues);
}

export const unknownUser = ({ db }: HandlerContext, id: string | null) =>
  id !== null &&
  !getUser(db, id) &&
  bulunamadiIletisi('Seçilen kullanıcı', 'Listeden geçerli bir kayıt seçin.');

export const todayOf = (ctx: HandlerContext): string => localDateIso(ctx.nowDate);

/**
 * ISO days compare as text; today itself passes.
 */
export const afterToday = (ctx: HandlerContext, date: string | null, label: string) =>
  date !== null && date > todayOf(ctx) && `${label} bugünden ileri olamaz.`;

/**
 * A span of one day passes, and an open start or end isn't judged.
 */
export const endsBeforeStart = (start: string | null, end: string | null) =>
  start !== null && end !== null && end < start && 'Bitiş tarihi başlangıç tarihinden önce olamaz.';
