import { and, desc, getTableColumns, isNull, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { calculations } from '../../schema/index.ts';
import { newestFirst, ofCompaniesOrNone, ofKinds, same } from '../conditions.ts';

export type CalculationRow = typeof calculations.$inferSelect;

export interface CalculationFilter {
  companyIds?: readonly string[] | null;
  /** Only what was calculated for no company. */
  independentOnly?: boolean;
  /** False leaves out what was calculated for no company. */
  includeIndependent?: boolean;
  kind?: CalculationRow['kind'];
  statuses?: readonly CalculationRow['status'][];
  limit?: number;
}

/** A loan's result has hundreds of instalments, which no list shows. */
const resultWithoutTables = sql<string>`iif(
  json_valid(${calculations.resultJson}),
  json_replace(${calculations.resultJson}, '$.tables', json('[]'), '$.charts', json('[]')),
  ${calculations.resultJson})`;

/** Pinned ones first; their results come without tables and charts. */
export const listCalculations = (
  db: Db,
  { companyIds, independentOnly, includeIndependent, kind, statuses, limit = -1 }: CalculationFilter = {},
): CalculationRow[] =>
  db
    .select({ ...getTableColumns(calculations), resultJson: resultWithoutTables })
    .from(calculations)
    .where(
      and(
        independentOnly
          ? isNull(calculations.companyId)
          : ofCompaniesOrNone(calculations.companyId, companyIds, includeIndependent),
        same(calculations.kind, kind),
        ofKinds(calculations.status, statuses),
      ),
    )
    .orderBy(desc(calculations.pinned), ...newestFirst(calculations))
    .limit(limit)
    .all();
