/*
 * Lists manual commissions by company, status and month, and passes the sorted rows on to be
 * marked where one may have been entered twice. Only the rows that the filter let through are
 * compared, so a repeat outside it raises no doubt.
 */
import { and, desc } from 'drizzle-orm';
import { withDoubtfulCommissions } from '#shared/banka/kayit/entered-twice.ts';
import type { Doubted } from '#shared/data/repeated.ts';
import type { Db } from '../../connection.ts';
import { manualCommissions } from '../../schema/index.ts';
import { matching, type RecordFilter } from '../banka/record-filter.ts';
import { same } from '../conditions.ts';

/** Of a list: with a doubt on what may be another of its rows once more. */
export type ManualCommissionRow = typeof manualCommissions.$inferSelect & Doubted;

interface CommissionFilter extends RecordFilter<ManualCommissionRow['status']> {
  year?: number;
  /**
   * Works without a year too: 3 alone finds the third month of every year.
   */
  month?: number;
}

/** The newest month first. */
export const listManualCommissions = (
  db: Db,
  { year, month, ...filter }: CommissionFilter = {},
): ManualCommissionRow[] =>
  withDoubtfulCommissions(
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
      .all(),
  );
