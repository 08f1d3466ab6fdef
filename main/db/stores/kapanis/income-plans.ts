/*
 * Lists income plans by year and month, narrowed by companies, year and status in a single query.
 */
import { and, asc } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { incomePlans } from '../../schema/index.ts';
import { ofCompanies, ofKinds, same } from '../conditions.ts';

export type IncomePlanRow = typeof incomePlans.$inferSelect;

interface IncomePlanFilter {
  companyIds?: readonly string[] | null;
  year?: number;
  statuses?: readonly IncomePlanRow['status'][];
}

/**
 * Without statuses only plans with 'aktif' are listed, so a caller that wants others has to name
 * them, along with 'aktif' if it needs both.
 */
export const listIncomePlans = (
  db: Db,
  { companyIds, year, statuses = ['aktif'] }: IncomePlanFilter = {},
): IncomePlanRow[] =>
  db
    .select()
    .from(incomePlans)
    .where(
      and(
        ofCompanies(incomePlans.companyId, companyIds),
        same(incomePlans.year, year),
        ofKinds(incomePlans.status, statuses),
      ),
    )
    .orderBy(asc(incomePlans.year), asc(incomePlans.month))
    .all();
