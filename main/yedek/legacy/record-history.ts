// What the former program remembered of earlier versions, as far as the record itself was taken over.
import { z } from 'zod';
import { findProductType } from '#shared/banka/kredi/product-types.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { findById, writeHistory } from '../../db/history/save.ts';
import { products } from '../../db/schema/index.ts';
import { listRecordHistory } from '../../db/stores/history.ts';
import { assertCompanyNotClosed } from '../../sirket/companies/closed-company.ts';
import { lira, textOrNone, userIdOf } from './fields.ts';
import type { LegacyImporter, LegacyRun } from './importer.ts';
import { jsonText } from './json-text.ts';
import { idOfLegacyRecord } from './legacy-record.ts';

/**
 * Kept apart from the full row so that a record's id and version can be read without parsing the
 * snapshot.
 */
export const historyHead = z.object({ record_id: z.string(), version: z.int().positive() });

const historyRow = historyHead.extend({
  snapshot: jsonText.pipe(z.object({ title: z.string(), amount: lira.nullish() })),
  actor: textOrNone,
  created_at: z.iso.datetime(),
});

/** The record as it is called here, with its earlier values under their names here. */
function versionOf({ record_id, snapshot }: z.output<typeof historyRow>, { repo, bankIds }: LegacyRun) {
  const { title, amount } = snapshot;
  // The record is either a bank that the run has matched or a product saved under its derived id.
  // Both must therefore have been taken over before their history, or the row fails.
  const bankId = bankIds.get(record_id);
  if (bankId) return { table: 'banks', id: bankId, payload: { name: title, shortName: title } };
  const product = findById(repo, products, idOfLegacyRecord('products', record_id));
  if (!product) throw new ZvError('DOGRULAMA', 'Geçmişin ait olduğu kayıt aktarılmadığı için aktarılamadı.');
  // An amount of 0 is a value worth keeping, hence the comparisons with null and undefined; a
  // missing one leaves currentRiskMinor out of the payload.
  const payload = {
    currency: product.currency,
    productType: findProductType(title)?.name ?? title,
    ...(amount !== null && amount !== undefined && { currentRiskMinor: amount }),
  };
  return { table: 'products', id: product.id, payload, companyId: product.companyId };
}

export const legacyHistory: LegacyImporter = {
  table: 'history',
  label: 'Kayıt geçmişi',
  importRow(row, run) {
    const legacy = historyRow.parse(row);
    const { table, id, payload, companyId } = versionOf(legacy, run);
    const known = listRecordHistory(run.repo.db, table, id);
    // A version number that the record's history already has is not written again. The contents
    // are not compared, and the run's updates option plays no part here.
    if (known.some(({ version }) => version === legacy.version)) return 'existing';
    // Banks come without a companyId, so this check concerns products.
    if (companyId) assertCompanyNotClosed(run.repo.db, companyId);
    // The entry carries the time and the user of the former program, not those of the import. They
    // are set on a copy, so the repo that the rest of the run uses stays unchanged.
    const then = { ...run.repo, now: legacy.created_at, userId: userIdOf(run, legacy.actor) };
    writeHistory(then, table, id, legacy.version, 'update', payload, 'Eski programdaki sürüm');
    return 'created';
  },
};
