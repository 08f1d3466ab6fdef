/*
 * Reads the merchants that a filter leaves, ordered by merchant number, with the id settling ties
 * so that equal numbers keep one order.
 */
import { asc } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { merchants } from '../../schema/index.ts';
import { matching, type RecordFilter } from './record-filter.ts';

export type MerchantRow = typeof merchants.$inferSelect;

export const listMerchants = (db: Db, filter: RecordFilter<MerchantRow['status']> = {}): MerchantRow[] =>
  db
    .select()
    .from(merchants)
    .where(matching(merchants, filter))
    .orderBy(asc(merchants.merchantNo), asc(merchants.id))
    .all();
