/*
 * Reads the offers that a filter leaves, latest creation first, with the id settling ties between
 * those created at the same moment.
 */
import { asc, desc } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { offers } from '../../schema/index.ts';
import { matching, type RecordFilter } from './record-filter.ts';

export type OfferRow = typeof offers.$inferSelect;

export const listOffers = (db: Db, filter: RecordFilter<OfferRow['status']> = {}): OfferRow[] =>
  db
    .select()
    .from(offers)
    .where(matching(offers, filter))
    .orderBy(desc(offers.createdAt), asc(offers.id))
    .all();
