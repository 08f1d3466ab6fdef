/*
 * Archives and reactivates the records of currency support: files, position items, sales, limit
 * entries and payments. The switch on the table finds the row, makes sure that it is the company's
 * and applies the rules of its kind; then one common step changes the status and writes the audit
 * entry. Records inside a file can change only while that file is open, so an archived file has to
 * be reactivated before its contents.
 */
import { getTableName } from 'drizzle-orm';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { dovizArsivle } from '#shared/contracts/tesvik/doviz/operations.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { VersionedTable } from '../../db/history/save.ts';
import { findById } from '../../db/history/save.ts';
import {
  ddFiles,
  ddLimitEntries,
  ddPayments,
  ddPositionItems,
  ddTransactions,
} from '../../db/schema/index.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus } from '../../router/guards.ts';
import {
  ownedBy,
  requireFile,
  requireOpenFile,
  requireOpenTransaction,
  requireTransaction,
} from './access.ts';
import { assertPayable } from './records.ts';
import { hasRealized } from './transaction-view.ts';

type Change = InputOf<typeof dovizArsivle>;
/**
 * The least that a table must offer for the common step: a versioned row with an owner and these
 * two statuses.
 */
type ArchivableTable = VersionedTable & { $inferSelect: { companyId: string; status: 'aktif' | 'arsiv' } };

export function setDdStatus(change: Change, ctx: HandlerContext): ResultOf<typeof dovizArsivle> {
  const { companyId, id, status } = change;
  // Comes before the switch because items, limit entries and payments are looked up by bare id
  // below.
  ctx.assertCompanyAccess(companyId);
  switch (change.table) {
    case 'dosya':
      // The file is read without asking that it be open; otherwise an archived one could never be
      // brought back.
      return set(ctx, ddFiles, requireFile(ctx, companyId, id), change);
    case 'kalem': {
      const item = ownedBy(findById(ctx, ddPositionItems, id), companyId, 'Pozisyon kalemi');
      // Asked in both directions: an item of an archived file can be neither archived nor
      // restored.
      requireOpenFile(ctx, companyId, item.fileId);
      return set(ctx, ddPositionItems, item, change);
    }
    case 'islem': {
      // The sale itself may be archived here, for this is also the way to reactivate it; only its
      // file must be open.
      const sale = requireTransaction(ctx, companyId, id);
      requireOpenFile(ctx, companyId, sale.fileId);
      // Stops archiving alone. A realized sale that is already archived can still be reactivated.
      if (status === 'arsiv' && hasRealized(sale))
        throw new ZvError(
          'DOGRULAMA',
          'Gerçekleşen, iptal veya iade edilen işlem arşive alınamaz; limit kullanım geçmişi korunur.',
        );
      return set(ctx, ddTransactions, sale, change);
    }
    case 'limit': {
      const entry = ownedBy(findById(ctx, ddLimitEntries, id), companyId, 'Limit kaydı');
      requireOpenFile(ctx, companyId, entry.fileId);
      return set(ctx, ddLimitEntries, entry, change);
    }
    case 'odeme': {
      const payment = ownedBy(findById(ctx, ddPayments, id), companyId, 'Ödeme kaydı');
      // A payment hangs on its sale, and the sale on its file, so both must be open before the
      // payment can change.
      const sale = requireOpenTransaction(ctx, companyId, payment.transactionId);
      // A restored payment counts again, so the sale must be payable as for a new one. Archiving
      // needs no such check.
      if (status === 'aktif') assertPayable(sale);
      return set(ctx, ddPayments, payment, change);
    }
  }
}

/**
 * Expects a row whose ownership has been checked. The version comes from the request, not from the
 * row just read, so it tells which state the user saw.
 */
function set<T extends ArchivableTable>(
  ctx: HandlerContext,
  table: T,
  row: { id: string; status: 'aktif' | 'arsiv' },
  { companyId, status, reason, version }: Change,
): ResultOf<typeof dovizArsivle> {
  changeStatus<ArchivableTable>(ctx, table, row, { version, status, reason }, ['aktif']);
  // Written after the change, so a status change that throws leaves no audit entry here.
  auditRecord(ctx, { table: getTableName(table), id: row.id, companyId, after: { status }, reason });
  return { ok: true };
}
