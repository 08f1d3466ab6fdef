import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany, requireOwned, type StatusChange } from '../../router/guards.ts';
import { type CompanyRecordTable, setArchiveStatus } from '../../router/records.ts';

type Change = StatusChange<'aktif' | 'arsiv'> & { companyId: string; id: string };
export type StatusChanger = (ctx: HandlerContext, change: Change) => void;

/** Archives a file or one of its records, and brings back what could still be saved as it is. */
export const changer =
  <T extends CompanyRecordTable>(
    table: T,
    restorable?: (ctx: HandlerContext, row: T['$inferSelect']) => void,
  ): StatusChanger =>
  (ctx, change) => {
    const row = requireOwned(ctx, table, change, 'Kayıt');
    setArchiveStatus(ctx, table, row, change, () => {
      if (change.status === 'arsiv') return;
      requireActiveCompany(ctx, change.companyId);
      restorable?.(ctx, row);
    });
  };
