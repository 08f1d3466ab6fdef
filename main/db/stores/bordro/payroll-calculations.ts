import { and, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { type PayrollCalculationKind, payrollCalculations } from '../../schema/index.ts';
import { newestFirst, ofCompaniesOrNone, ofKinds, same } from '../conditions.ts';

export type PayrollCalculationRow = typeof payrollCalculations.$inferSelect;

export interface PayrollCalculationFilter {
  /** Only what belongs to this company. */
  companyId?: string;
  companyIds?: readonly string[] | null;
  /** False leaves out what was calculated for no company. */
  includeUnassigned?: boolean;
  kind?: PayrollCalculationKind;
  statuses?: readonly PayrollCalculationRow['status'][];
}

export const listPayrollCalculations = (
  db: Db,
  { companyId, companyIds, includeUnassigned, kind, statuses }: PayrollCalculationFilter = {},
): PayrollCalculationRow[] =>
  db
    .select()
    .from(payrollCalculations)
    .where(
      and(
        companyId === undefined
          ? ofCompaniesOrNone(payrollCalculations.companyId, companyIds, includeUnassigned)
          : eq(payrollCalculations.companyId, companyId),
        same(payrollCalculations.kind, kind),
        ofKinds(payrollCalculations.status, statuses),
      ),
    )
    .orderBy(...newestFirst(payrollCalculations))
    .all();
