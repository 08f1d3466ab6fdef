import { and, count, eq } from 'drizzle-orm';
import { compareText } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { companies } from '../../schema/index.ts';
import { ofCompanies, unlessArchived } from '../conditions.ts';

export type CompanyRow = typeof companies.$inferSelect;

interface CompanyFilter {
  includeArchived?: boolean;
  /** Without a list every company, with an empty one none. */
  companyIds?: readonly string[];
}

/** As the user arranged them, else in Turkish order, which SQLite doesn't know. */
export const listCompanies = (db: Db, { includeArchived, companyIds }: CompanyFilter = {}): CompanyRow[] =>
  db
    .select()
    .from(companies)
    .where(and(unlessArchived(companies.status, includeArchived), ofCompanies(companies.id, companyIds)))
    .all()
    .sort((a, b) => a.sortOrder - b.sortOrder || compareText(a.name, b.name));

export const archivedCompanyIds = (db: Db): ReadonlySet<string | null> =>
  new Set(
    db
      .select({ id: companies.id })
      .from(companies)
      .where(eq(companies.status, 'arsiv'))
      .all()
      .map(({ id }) => id),
  );

/**
 * Those of the companies that aren't archived; without a list of all. An archived one counts nowhere: nobody can
 * renew its balances and limits, and one stale balance leaves the sum of all companies unknown.
 */
export function companiesInUse(db: Db, companyIds?: readonly string[]): readonly string[] | undefined {
  const archived = archivedCompanyIds(db);
  if (!archived.size) return companyIds;
  return (companyIds ?? listCompanies(db).map(({ id }) => id)).filter((id) => !archived.has(id));
}

export const countCompanies = (db: Db): number =>
  db.select({ count: count() }).from(companies).get()?.count ?? 0;

export const getCompany = (db: Db, id: string): CompanyRow | undefined =>
  db.select().from(companies).where(eq(companies.id, id)).get();

/** The company of an upper-cased code, an archived one too. */
export const findCompanyByCode = (db: Db, code: string): CompanyRow | undefined =>
  db.select().from(companies).where(eq(companies.code, code)).get();
