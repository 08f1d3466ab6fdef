/*
 * Keeps the credit limits that banks report for companies, and sees to it that one bank, company
 * and currency have one active record. The handlers pass writes to a shared record writer, whose
 * hooks test the bank, the report date and that scope. The scope is tested on saving and again on
 * reactivation, because archiving a record frees its place for another.
 */
import { PLAIN_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import { limitContracts } from '#shared/contracts/banka/limits.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bankLimits } from '../../db/schema/index.ts';
import { findActiveBankLimit, listBankLimits } from '../../db/stores/banka/bank-limits.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { assertBank } from './references.ts';
import { listFilter, recordWriter } from './writer.ts';

export function registerLimitService(router: Router): void {
  router.handle(limitContracts.list, (input, ctx) =>
    listBankLimits(ctx.db, listFilter(ctx, input, PLAIN_STATUSES)),
  );
  router.handle(limitContracts.create, limitWriter.create);
  router.handle(limitContracts.update, limitWriter.update);
  router.handle(limitContracts.setStatus, limitWriter.setStatus);
}

/** A newer report corrects the one record of its bank, company and currency; the history keeps the earlier figures. */
function assertScopeFree(
  ctx: HandlerContext,
  scope: Parameters<typeof findActiveBankLimit>[1],
  exceptId?: string,
): void {
  const active = findActiveBankLimit(ctx.db, scope);
  // Without an exceptId, as on creation, any active record refuses. With one, the record may find
  // itself.
  if (active && active.id !== exceptId)
    throw fieldError(
      'bankId',
      'Bu banka, şirket ve para birimi için güncel bir limit kaydı var. Yeni kayıt eklemek yerine mevcut kaydı düzenleyin.',
    );
}

export const limitWriter = recordWriter({
  table: bankLimits,
  subject: 'Limit kaydı',
  open: ['aktif'],
  locked: ({ status }) =>
    status !== 'aktif' && 'Arşivdeki limit kaydı düzenlenemez. Önce kaydı yeniden etkinleştirin.',
  check(ctx, values, stored): undefined {
    assertBank(ctx, values, stored);
    // Each report until then would count as older than the record.
    if (values.reportDate > todayOf(ctx))
      throw fieldError('reportDate', 'Rapor tarihi bugünden sonra olamaz.');
    // The new values are tested, so a record moved to another currency is measured against the
    // active record of that currency.
    assertScopeFree(ctx, values, stored?.id);
  },
  // If the January record was archived and another one entered since, the January one can't return
  // until the other is archived.
  checkStatus(ctx, row, status) {
    if (status === 'aktif') assertScopeFree(ctx, row, row.id);
  },
});
