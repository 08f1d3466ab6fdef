import { fieldError } from '#shared/errors/field-issues.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { requireActiveCompany, requireOwned } from '../../router/guards.ts';
import type { CompanyRecordTable } from '../../router/records.ts';

/** The company's active file, to which something is added or in which something changes. */
export function openSupportFile<T extends CompanyRecordTable>(
  ctx: HandlerContext,
  table: T,
  { id, companyId }: { id: string; companyId: string },
  noun: string,
): T['$inferSelect'] {
  requireActiveCompany(ctx, companyId);
  const file = requireOwned(ctx, table, { id, companyId }, noun);
  if (file.status !== 'aktif')
    throw fieldError('fileId', 'Arşivdeki dosyaya kayıt eklenemez. Önce dosyayı yeniden etkinleştirin.');
  return file;
}

/** Money that is still to come is expected, whatever day it is promised for. */
export function checkPaidOn(ctx: HandlerContext, paidOn: string | null | undefined): void {
  if (paidOn && paidOn > todayOf(ctx))
    throw fieldError(
      'paidOn',
      'Ödeme tarihi bugünden sonra olamaz; gerçekleşmemiş ödemeyi beklenen bırakın.',
    );
}
