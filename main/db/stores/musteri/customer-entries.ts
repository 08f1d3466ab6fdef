/*
 * Lists the entries in one customer's file. They are sorted by the day they are about, and
 * `newestFirst` settles the order within a day. Archived ones stay out unless the caller asks for
 * them.
 */
import { and, desc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { customerEntries } from '../../schema/index.ts';
import { newestFirst, unlessArchived } from '../conditions.ts';

export type CustomerEntryRow = typeof customerEntries.$inferSelect;

/** The latest day first. */
export const listCustomerEntries = (
  db: Db,
  customerId: string,
  { includeArchived }: { includeArchived?: boolean } = {},
): CustomerEntryRow[] =>
  db
    .select()
    .from(customerEntries)
    .where(
      and(
        eq(customerEntries.customerId, customerId),
        unlessArchived(customerEntries.status, includeArchived),
      ),
    )
    .orderBy(desc(customerEntries.at), ...newestFirst(customerEntries))
    .all();
