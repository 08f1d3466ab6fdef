import { and, desc } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { manualCommissions } from '../../schema/index.ts';
import { matching, type RecordFilter } from '../banka/record-filter.ts';
import { same } from '../conditions.ts';

export type ManualCommissionRow = typeof manualCommissions.$inferSelect;

interface CommissionFilter extends RecordFilter<ManualCommissionRow['status']> {
  year?: number;
  month?: number;
}

/** The newest month first. */
export const listManualCommissions = (
  db: Db,
  { year, month, ...filter }: CommissionFilter = {},
): ManualCommissionRow[] =>
  db
    .select()
    .from(manualCommissions)
    .where(
      and(
        matching(manualCommissions, filter),
        same(manualCommissions.year, year),
        same(manualCommissions.month, month),
      ),
    )
    .orderBy(desc(manualCommissions.year), desc(manualCommissions.month), desc(manualCommissions.id))
    .all();
