// What the group's records share: each belongs to one company or to two, and needs access to all of them.
import { getTableName } from 'drizzle-orm';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, sirketBulunamadi, ZvError } from '#shared/errors/zv-error.ts';
import {
  findById,
  type NewRecord,
  type StatusOf,
  saveWithHistory,
  type VersionedTable,
} from '../../db/history/save.ts';
import { type CompanyRow, listCompanies } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';
import {
  assertCanCreate,
  auditRecord,
  changeStatus,
  requireActiveCompany,
  type StatusChange,
} from '../../router/guards.ts';
import { assertNotArchived } from '../../router/records.ts';

export type Reader = Pick<HandlerContext, 'db' | 'scope' | 'assertCompanyAccess'>;

/**
 * Describes one kind of record to the functions below, so that access checks, saving and auditing
 * need no code of their own for each kind.
 */
export interface GroupRecord<T extends VersionedTable> {
  table: T;
  noun: string;
  /** What a company did before it closed belongs to a record that is made afterwards. */
  ofClosedToo?: true;
  /**
   * Takes the values about to be saved as well as a stored row, so that both sides of a change can
   * be checked. The order matters: the audit entry is filed under the first company.
   */
  parties(record: NewRecord<T> | T['$inferSelect']): readonly [string, ...string[]];
}

/**
 * Answers with a boolean where requireCompanies throws. An empty list of companies counts as seen.
 */
export const seesAll = ({ scope }: Pick<Reader, 'scope'>, companyIds: readonly string[]): boolean =>
  scope.all || companyIds.every((id) => scope.ids.has(id));

/** Each once, in the order given. */
export function requireCompanies(ctx: Reader, given: readonly string[]): CompanyRow[] {
  const companyIds = [...new Set(given)];
  // Access is asserted for each id before a company is read, so a refused id ends the call here.
  for (const id of companyIds) ctx.assertCompanyAccess(id);
  // Archived companies are asked for too, so that records naming them can still be opened. The map
  // then puts the rows back in the order of the ids, whatever order the list came in.
  const known = listCompanies(ctx.db, { companyIds, includeArchived: true });
  const companies = new Map(known.map((company) => [company.id, company]));
  return companyIds.map((id) => {
    const company = companies.get(id);
    if (!company) throw sirketBulunamadi();
    return company;
  });
}

/**
 * The parties are known only from the row itself, so access is checked after the lookup but before
 * the row is handed out.
 */
export function requireRecord<T extends VersionedTable>(
  ctx: Reader,
  { table, noun, parties }: GroupRecord<T>,
  id: string,
): T['$inferSelect'] {
  const record = findById(ctx, table, id);
  if (!record) throw new ZvError('BULUNAMADI', bulunamadiIletisi(noun));
  requireCompanies(ctx, parties(record));
  return record;
}

function assertWritable<T extends VersionedTable>(
  ctx: HandlerContext,
  { ofClosedToo }: GroupRecord<T>,
  companyIds: readonly string[],
): void {
  for (const { id, name, status } of requireCompanies(ctx, companyIds)) {
    requireActiveCompany(ctx, id);
    if (status === 'kapali' && !ofClosedToo)
      throw new ZvError(
        'DOGRULAMA',
        `${name} kapalı; kayıtları değiştirilemez. Önce şirketi yeniden etkinleştirin.`,
      );
  }
}

export function saveGroupRecord<T extends VersionedTable>(
  ctx: HandlerContext,
  kind: GroupRecord<T>,
  values: NewRecord<T> & { id: string | null; version: number | null },
): T['$inferSelect'] {
  const parties = kind.parties(values);
  const before = values.id ? requireRecord(ctx, kind, values.id) : null;
  assertNotArchived(before);
  // The old parties count as well as the new: moving a record from A and B to A and C checks A, B
  // and C, so a closed B stops it unless the kind allows closed companies.
  assertWritable(ctx, kind, [...parties, ...(before ? kind.parties(before) : [])]);
  // An update must carry the version it started from; null and 0 are both refused.
  if (!before) assertCanCreate(ctx);
  else if (!values.version) throw fieldError('version', 'Güncelleme için kaydın sürüm bilgisi gereklidir.');
  const after = saveWithHistory(kind.table, values, ctx.repo);
  auditRecord(ctx, { table: getTableName(kind.table), id: after.id, companyId: parties[0], before, after });
  return after;
}

export function setGroupStatus<T extends VersionedTable & { $inferSelect: { status: StatusOf<T> } }>(
  ctx: HandlerContext,
  kind: GroupRecord<T>,
  change: StatusChange<StatusOf<T>> & { id: string },
  open: readonly StatusOf<T>[],
): T['$inferSelect'] {
  const { id, status, reason } = change;
  const before = requireRecord(ctx, kind, id);
  const parties = kind.parties(before);
  assertWritable(ctx, kind, parties);
  const after = changeStatus(ctx, kind.table, before, change, open);
  // The entry holds only the two statuses and the reason, not the whole rows that a save records.
  auditRecord(ctx, {
    table: getTableName(kind.table),
    id,
    companyId: parties[0],
    before: { status: before.status },
    after: { status },
    reason,
  });
  return after;
}

export function assertTwoCompanies(first: string, second: string, field: string): void {
  if (first === second) throw fieldError(field, 'İki farklı şirket seçin.');
}
