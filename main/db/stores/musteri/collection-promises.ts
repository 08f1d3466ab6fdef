import { and, asc } from 'drizzle-orm';
import type { PromiseStage } from '#shared/musteri/promises.ts';
import type { Db } from '../../connection.ts';
import { collectionPromises } from '../../schema/index.ts';
import { ofCompanies, ofKinds, onlyActive, same } from '../conditions.ts';

export type CollectionPromiseRow = typeof collectionPromises.$inferSelect;

export interface PromiseFilter {
  companyIds?: readonly string[] | null;
  customerId?: string;
  stages?: readonly PromiseStage[];
  includeArchived?: boolean;
}

export const listCollectionPromises = (
  db: Db,
  { companyIds, customerId, stages, includeArchived }: PromiseFilter = {},
): CollectionPromiseRow[] =>
  db
    .select()
    .from(collectionPromises)
    .where(
      and(
        ofCompanies(collectionPromises.companyId, companyIds),
        same(collectionPromises.customerId, customerId),
        ofKinds(collectionPromises.stage, stages),
        onlyActive(collectionPromises.status, includeArchived),
      ),
    )
    .orderBy(asc(collectionPromises.promisedDate), asc(collectionPromises.id))
    .all();
