/*
 * Lists the covenants that match a filter by name, with the id as tie-breaker so that namesakes
 * keep their order.
 */
import { asc } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { covenants } from '../../schema/index.ts';
import { matching, type RecordFilter } from './record-filter.ts';

export type CovenantRow = typeof covenants.$inferSelect;

export const listCovenants = (db: Db, filter: RecordFilter<CovenantRow['status']> = {}): CovenantRow[] =>
  db
    .select()
    .from(covenants)
    .where(matching(covenants, filter))
    .orderBy(asc(covenants.name), asc(covenants.id))
    .all();
