/*
 * Reads customer files and counts what is in them. Lists hide closed files by default, while the
 * search by tax number sees them, so that a number in use is found. Ties between equal titles are
 * settled by id, which keeps the order steady.
 */
import { and, asc, count, eq, ne } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { customerDocuments, customerEntries, customers } from '../../schema/index.ts';
import { inList, ofCompanies, same, unlessArchived } from '../conditions.ts';

export type CustomerRow = typeof customers.$inferSelect;

interface CustomerFilter {
  /**
   * Must be given: null stands for every company, an empty list for none.
   */
  companyIds: readonly string[] | null;
  companyId?: string;
  /**
   * Asking for a state also lifts the rule that hides closed files, so 'kapali' works without
   * `includeClosed`.
   */
  status?: CustomerRow['status'];
  includeClosed?: boolean;
}

/** Closed files only when they are asked for. */
export const listCustomers = (
  db: Db,
  { companyIds, companyId, status, includeClosed }: CustomerFilter,
): CustomerRow[] =>
  db
    .select()
    .from(customers)
    .where(
      and(
        ofCompanies(customers.companyId, companyIds),
        same(customers.companyId, companyId),
        status || includeClosed ? same(customers.status, status) : ne(customers.status, 'kapali'),
      ),
    )
    .orderBy(asc(customers.title), asc(customers.id))
    .all();

/** A closed file too: a tax number stands once in a company. */
export const findCustomerByTaxNo = (db: Db, companyId: string, taxNo: string): CustomerRow | undefined =>
  db
    .select()
    .from(customers)
    .where(and(eq(customers.companyId, companyId), eq(customers.taxNo, taxNo)))
    .get();

/** Gives for each of the customers its notes and documents that aren't archived. */
export function countCustomerRecords(db: Db, customerIds: readonly string[]) {
  // One grouped query for each table, however many customers there are.
  const countsOf = (table: typeof customerEntries | typeof customerDocuments) =>
    new Map(
      db
        .select({ id: table.customerId, n: count() })
        .from(table)
        .where(and(inList(table.customerId, customerIds), unlessArchived(table.status)))
        .groupBy(table.customerId)
        .all()
        .map(({ id, n }) => [id, n]),
    );
  const [entries, documents] = [countsOf(customerEntries), countsOf(customerDocuments)];
  // A customer with no rows has no group in the result, hence the 0.
  return (id: string) => ({ entryCount: entries.get(id) ?? 0, documentCount: documents.get(id) ?? 0 });
}
