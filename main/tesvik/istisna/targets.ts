/*
 * Turns a table and its optional checks into one function that archives or restores a record. That
 * function finds the record under the company of the request, then hands setArchiveStatus a
 * callback that picks the check by the requested status.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { istisnaDurumDegistir } from '#shared/contracts/tesvik/istisna/operations.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { type CompanyRecordTable, setArchiveStatus } from '../../router/records.ts';

/** A kind of record; its checks refuse what its other records forbid. */
interface StatusTarget<T extends CompanyRecordTable> {
  table: T;
  onArchive?(ctx: HandlerContext, record: T['$inferSelect']): void;
  /** Repeats the checks of saving. */
  onRestore?(ctx: HandlerContext, record: T['$inferSelect']): void;
}

export type StatusRequest = InputOf<typeof istisnaDurumDegistir>;
export type SetStatus = (ctx: HandlerContext, change: StatusRequest) => void;

export const target =
  <T extends CompanyRecordTable>({ table, onArchive, onRestore }: StatusTarget<T>): SetStatus =>
  (ctx, change) => {
    const record = requireOwned(ctx, table, change, 'Kayıt');
    setArchiveStatus(ctx, table, record, change, () => {
      if (change.status === 'arsiv') return onArchive?.(ctx, record);
      // Archiving returns before this line, so the company check here applies to restoring alone,
      // ahead of the record's own onRestore.
      requireActiveCompany(ctx, change.companyId);
      onRestore?.(ctx, record);
    });
  };
