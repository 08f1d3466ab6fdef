// How a company's bank records are listed and written, whatever their kind.
import { getTableName } from 'drizzle-orm';
import type { z } from 'zod';
import type { scopeFilter } from '#shared/contracts/banka/record.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  type NewRecord,
  type StatusOf,
  saveWithHistory,
  type VersionedTable,
} from '../../db/history/save.ts';
import type { RecordFilter } from '../../db/stores/banka/record-filter.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import {
  auditRecord,
  changeStatus,
  requireActiveCompany,
  requireOwned,
  type StatusChange,
} from '../../router/guards.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { judgeCovenants } from '../covenants/findings.ts';

export type CompanyTable = VersionedTable & { $inferSelect: { companyId: string; status: string } };

/** The named status, else all of them but, unless it is asked for, the archive. */
export const listFilter = <Status extends string>(
  ctx: Pick<HandlerContext, 'db' | 'scope'>,
  {
    companyId,
    bankId,
    currency,
    status,
    includeArchived,
  }: z.output<typeof scopeFilter> & { status?: Status | undefined },
  statuses: readonly Status[],
): RecordFilter<Status> => ({
  companyIds: companyIdsInReach(ctx, companyId),
  bankId,
  currency,
  statuses: status ? [status] : statuses.filter((one) => includeArchived || one !== 'arsiv'),
});

/** What covenants on debt service rest on. */
const LOAN_TABLES: readonly string[] = ['products', 'installments'];

/** Leaves the audit row of a write and tells the window of it. */
export function announce(ctx: HandlerContext, entry: Parameters<typeof auditRecord>[1]): void {
  auditRecord(ctx, entry);
  if (entry.companyId && LOAN_TABLES.includes(entry.table)) judgeCovenants(ctx.repo, entry.companyId);
  veriDegisti(ctx, { companyId: entry.companyId ?? null, periodId: null, turler: [] });
}

interface RecordKind<T extends CompanyTable> {
  table: T;
  /** Names a record that isn't found. */
  subject: string;
  /** The statuses that may be set without the right to archive. */
  open: readonly StatusOf<T>[];
  /** Why the record can't be edited as it stands; by default only the archive keeps it from that. */
  locked?(row: T['$inferSelect']): string | false;
  /** Refuses values that don't hold; what it gives is saved in the place of what was sent. */
  check(
    ctx: HandlerContext,
    values: NewRecord<T>,
    stored?: T['$inferSelect'],
  ): Partial<NewRecord<T>> | undefined;
  /** Refuses a status that the record can't take now. */
  checkStatus?(ctx: HandlerContext, row: T['$inferSelect'], status: StatusOf<T>): void;
}

const inArchive = ({ status }: { status: string }) =>
  status === 'arsiv' && 'Arşivdeki kayıt düzenlenemez. Önce kaydı yeniden etkinleştirin.';

type Named = { id: string; version: number; companyId: string };

export function recordWriter<T extends CompanyTable>({
  table,
  subject,
  open,
  locked = inArchive,
  check,
  checkStatus,
}: RecordKind<T>) {
  const about = ({ id, companyId }: T['$inferSelect']) => ({ table: getTableName(table), id, companyId });
  return {
    create(input: NewRecord<T> & { companyId: string }, ctx: HandlerContext): T['$inferSelect'] {
      requireActiveCompany(ctx, input.companyId);
      const after = saveWithHistory(table, { ...input, ...check(ctx, input) }, ctx.repo);
      announce(ctx, { ...about(after), after });
      return after;
    },
    update(input: NewRecord<T> & Named, ctx: HandlerContext): T['$inferSelect'] {
      const before = requireOwned(ctx, table, input, subject);
      requireActiveCompany(ctx, before.companyId);
      const reason = locked(before);
      if (reason) throw new ZvError('DOGRULAMA', reason);
      const after = saveWithHistory(table, { ...input, ...check(ctx, input, before) }, ctx.repo);
      announce(ctx, { ...about(after), before, after });
      return after;
    },
    setStatus(input: StatusChange<StatusOf<T>> & Named, ctx: HandlerContext): T['$inferSelect'] {
      const row = requireOwned(ctx, table, input, subject);
      const { status, reason } = input;
      if (open.includes(status)) requireActiveCompany(ctx, row.companyId);
      checkStatus?.(ctx, row, status);
      const saved = changeStatus(ctx, table, { ...row, status: row.status as StatusOf<T> }, input, open);
      announce(ctx, { ...about(row), before: { status: row.status }, after: { status }, reason });
      return saved;
    },
  };
}
