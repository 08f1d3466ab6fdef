/*
 * Fetches the files and sales of currency support for a company and refuses what doesn't belong to
 * it. The plain readers check access to the company, find the row by its id and compare its owner;
 * they let archived rows through. The open variants build on them for changes: the company must be
 * active and the row not archived, and a sale also needs an open file. The checked row is
 * returned, so callers needn't load it again.
 */
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { findById } from '../../db/history/save.ts';
import { ddFiles, ddTransactions } from '../../db/schema/index.ts';
import type { DdFileRow } from '../../db/stores/tesvik/doviz/files.ts';
import type { DdTransactionRow } from '../../db/stores/tesvik/doviz/transactions.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';

/**
 * Reading needs no more of the context than this, so callers without a full handler context can
 * use the readers.
 */
type Reader = Pick<HandlerContext, 'db' | 'assertCompanyAccess'>;

/** The company's own record; another company's is as good as none. */
export function ownedBy<Row extends { companyId: string }>(
  row: Row | undefined,
  companyId: string,
  subject: string,
): Row {
  // A missing row gives undefined here, which equals no company id, so both cases end in the same
  // message.
  if (row?.companyId !== companyId) throw new ZvError('BULUNAMADI', bulunamadiIletisi(subject));
  return row;
}

export function requireFile(ctx: Reader, companyId: string, fileId: string): DdFileRow {
  ctx.assertCompanyAccess(companyId);
  return ownedBy(findById(ctx, ddFiles, fileId), companyId, 'Hazırlık dosyası');
}

/** A file that may receive records and corrections. */
export function requireOpenFile(ctx: HandlerContext, companyId: string, fileId: string): DdFileRow {
  const file = requireFile(ctx, companyId, fileId);
  requireActiveCompany(ctx, companyId);
  if (file.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Arşivdeki dosyaya kayıt eklenemez. Önce dosyayı yeniden etkinleştirin.');
  return file;
}

export function requireTransaction(ctx: Reader, companyId: string, id: string): DdTransactionRow {
  ctx.assertCompanyAccess(companyId);
  return ownedBy(findById(ctx, ddTransactions, id), companyId, 'İşlem kaydı');
}

/** A sale that may change; nothing of an archived file does. */
export function requireOpenTransaction(ctx: HandlerContext, companyId: string, id: string): DdTransactionRow {
  const sale = requireTransaction(ctx, companyId, id);
  // The file is checked before the sale's own status, so with both archived the message names the
  // file, which has to be reactivated first.
  requireOpenFile(ctx, companyId, sale.fileId);
  if (sale.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Arşivdeki işleme kayıt eklenemez. Önce işlemi yeniden etkinleştirin.');
  return sale;
}
