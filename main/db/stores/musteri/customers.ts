import { and, asc, eq, ne } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { customers } from '../../schema/index.ts';
import { ofCompanies, same } from '../conditions.ts';

export type CustomerRow = typeof customers.$inferSelect;

interface CustomerFilter {
  companyIds: readonly string[] | null;
  companyId?: string;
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
