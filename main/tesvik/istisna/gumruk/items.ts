/*
 * Creates or changes one item of a customs exemption file. The input is checked against the
 * company, the open file and its own fields; an existing item is also held against its parent file
 * and the quantity already imported. Only then is the row written, followed by an audit record
 * with the old and new values. A refused save throws before anything is written.
 */
import { getTableName } from 'drizzle-orm';
import type { InputOf } from '#shared/contracts/define.ts';
import type { istisnaGumrukKalemKaydet } from '#shared/contracts/tesvik/istisna/gumruk.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { D } from '#shared/money/decimal.ts';
import { istisnaGumrukItems } from '../../../db/schema/index.ts';
import { type GumrukItemRow, listIstisnaGumrukItems } from '../../../db/stores/tesvik/istisna/gumruk.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../../router/guards.ts';
import { editedRecord, upsert } from '../../../router/records.ts';
import { assertSameParent, importedQty, requireOpenFile } from './guards.ts';
import type { GumrukRecords } from './records.ts';

/**
 * Table and noun travel together, so the lookup and the parent check name the record alike.
 */
const ITEM = { table: istisnaGumrukItems, noun: 'Kalem' };

/** After a revision the first quantity may lie below the imports; only a change of it is judged. */
function assertApprovedQty(records: GumrukRecords, before: GumrukItemRow, approvedQty: string): void {
  // Compared as decimals, so 10 and 10.00 count as unchanged. A quantity entered for the first
  // time is always judged.
  if (before.approvedQty !== null && D(before.approvedQty).equals(approvedQty)) return;
  // Lowering to exactly the imported quantity is still allowed.
  if (D(approvedQty).lessThan(importedQty(records, before.id)))
    throw fieldError(
      'approvedQty',
      'Onaylı miktar, bu kalem için şimdiye kadar beyan edilen miktarın altına düşürülemez. Belge değiştiyse "Belge revizyonu" olayı kaydedin.',
    );
}

export function saveItem(input: InputOf<typeof istisnaGumrukKalemKaydet>, ctx: HandlerContext) {
  // What remains in values is written to the row; the keys taken out here are passed on
  // separately.
  const { companyId, fileId, id, version, reason, ...values } = input;
  const { approvedQty, approvedValueMinor, currency } = values;
  requireActiveCompany(ctx, companyId);
  const records = requireOpenFile(ctx, input);
  // Null passes, as the approved quantity may still be unknown; zero and negative numbers don't.
  if (approvedQty !== null && !D(approvedQty).greaterThan(0))
    throw fieldError('approvedQty', 'Onaylı miktar sıfırdan büyük olmalıdır.');
  if (approvedValueMinor !== null && !currency)
    throw fieldError('currency', 'Değer girildiyse para birimi de seçilmelidir.');
  const before = editedRecord(ctx, ITEM, { id: id ?? null, companyId });
  if (before) {
    // The company matches already, but the item could belong to another of its files.
    assertSameParent(before.fileId === fileId, ITEM.noun);
    if (approvedQty !== null) assertApprovedQty(records, before, approvedQty);
  }
  // Relies on the list ending with the highest lineNo; the first item of a file gets 1.
  const last = listIstisnaGumrukItems(ctx.db, { fileId }).at(-1)?.lineNo ?? 0;
  const saved = upsert(
    ctx,
    istisnaGumrukItems,
    { id, version },
    values,
    { companyId, fileId, lineNo: last + 1 },
    { created: 'Gümrük kalemi eklendi', updated: reason ?? 'Gümrük kalemi güncellendi' },
  );
  // A new item has no before values, so that key is left out altogether.
  auditRecord(ctx, {
    table: getTableName(istisnaGumrukItems),
    id: saved.id,
    companyId,
    ...(before && { before: { approvedQty: before.approvedQty, gtip: before.gtip } }),
    after: { label: saved.label, approvedQty: saved.approvedQty, gtip: saved.gtip },
    reason,
  });
  return saved;
}
