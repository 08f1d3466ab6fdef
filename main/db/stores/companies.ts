import { and, asc, inArray, ne } from 'drizzle-orm';
import type { Db } from '../connection.ts';
import { companies } from '../schema/index.ts';

export type CompanyRow = typeof companies.$inferSelect;

export function listCompanies(
  db: Db,
  options: { includeArchived?: boolean; companyIds?: readonly string[] } = {},
): CompanyRow[] {
  const { includeArchived = false, companyIds } = options;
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
