/*
 * Lists promises of payment and brings each up to date with the cash plan as it is read. The
 * promises are loaded first, then their linked items in one lookup, and the two are joined in
 * memory; nothing is written back.
 */
import { and, asc } from 'drizzle-orm';
import { asBookedPromise, type PaidWithItem } from '#shared/musteri/promises.ts';
import type { Db } from '../../connection.ts';
import { collectionPromises } from '../../schema/index.ts';
import { ofCompanies, onlyActive } from '../conditions.ts';
import { bookedItems } from '../nakit/cashflow-items.ts';

export type CollectionPromiseRow = typeof collectionPromises.$inferSelect;

export interface PromiseFilter {
  /**
   * An empty list gives no promises, while null sets no bound by company.
   */
  companyIds?: readonly string[] | null;
  includeArchived?: boolean;
}

/** Each as it stands with its item of the cash plan: once that is booked, an open promise is kept. */
export function listCollectionPromises(
  db: Db,
  { companyIds, includeArchived }: PromiseFilter = {},
): (CollectionPromiseRow & PaidWithItem)[] {
  const promises = db
    .select()
    .from(collectionPromises)
    .where(
      and(
        ofCompanies(collectionPromises.companyId, companyIds),
        onlyActive(collectionPromises.status, includeArchived),
      ),
    )
    .orderBy(asc(collectionPromises.promisedDate), asc(collectionPromises.id))
    .all();
  const booked = bookedItems(
    db,
    promises.map(({ linkedCashflowItemId }) => linkedCashflowItemId),
  );
  // A promise whose item isn't booked gets undefined here.
  return promises.map((promise) => asBookedPromise(promise, booked.get(promise.linkedCashflowItemId)));
}
