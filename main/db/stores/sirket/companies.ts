import { and, asc, count, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { companies } from '../../schema/index.ts';
import { ofCompanies, unlessArchived } from '../conditions.ts';

export type CompanyRow = typeof companies.$inferSelect;

interface CompanyFilter {
  includeArchived?: boolean;
  /** Without a list every company, with an empty one none. */
  companyIds?: readonly string[];
}

export const listCompanies = (db: Db, { includeArchived, companyIds }: CompanyFilter = {}): CompanyRow[] =>
  db
    .select()
    .from(companies)
    .where(and(unlessArchived(companies.status, includeArchived), ofCompanies(companies.id, companyIds)))
    .orderBy(asc(companies.sortOrder), asc(companies.name))
    .all();

/**
 * The scope of a view of several companies: an archived one is left out, for nobody can renew its balances and
 * limits, and one stale balance leaves the sum of all companies unknown. Named alone it stays.
 */
export function companiesInUse(db: Db, companyIds?: readonly string[]): readonly string[] | undefined {
  if (companyIds?.length === 1) return companyIds;
  const known = listCompanies(db, { companyIds, includeArchived: true });
  const inUse = known.filter(({ status }) => status !== 'arsiv');
  return inUse.length < known.length ? inUse.map(({ id }) => id) : companyIds;
}

export const countCompanies = (db: Db): number =>
  db.select({ count: count() }).from(companies).get()?.count ?? 0;

export const getCompany = (db: Db, id: string): CompanyRow | undefined =>
  db.select().from(companies).where(eq(companies.id, id)).get();

/** The company of an upper-cased code, an archived one too. */
export const findCompanyByCode = (db: Db, code: string): CompanyRow | undefined =>
  db.select().from(companies).where(eq(companies.code, code)).get();
