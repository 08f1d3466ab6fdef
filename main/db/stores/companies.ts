/*
 * Reads company rows, as a filtered list in sort order or singly by id or code. The single lookups
 * don't look at the status and return undefined when no row matches.
 */
import { and, asc, eq, inArray, ne } from 'drizzle-orm';
import type { Db } from '../connection.ts';
import { companies } from '../schema/index.ts';

export type CompanyRow = typeof companies.$inferSelect;

interface CompanyFilter {
  includeArchived?: boolean;
  /** Without a list every company, with an empty one none. */
  companyIds?: readonly string[];
}

export function listCompanies(db: Db, { includeArchived = false, companyIds }: CompanyFilter = {}) {
  // An empty list ends here without a query. A missing one goes on: its condition below is
  // undefined, which `and` leaves out.
  if (companyIds?.length === 0) return [];
  return db
    .select()
    .from(companies)
    .where(
      and(
        includeArchived ? undefined : ne(companies.status, 'arsiv'),
        companyIds && inArray(companies.id, [...companyIds]),
      ),
    )
    .orderBy(asc(companies.sortOrder), asc(companies.name))
    .all();
}

export function getCompany(db: Db, id: string): CompanyRow | undefined {
  return db.select().from(companies).where(eq(companies.id, id)).get();
}

/** The company of an upper-cased code, an archived one too. */
export function findCompanyByCode(db: Db, code: string): CompanyRow | undefined {
  return db.select().from(companies).where(eq(companies.code, code)).get();
}
