/*
 * Reads stored payroll calculations in two ways that keep large JSON out of the query: a list with
 * company names but without the JSON columns, and the input text of one calculation. The left join
 * lets calculations of no company stay in the list, with a null name. An unknown id gives an empty
 * input text, not an error.
 */
import { and, eq, getTableColumns } from 'drizzle-orm';
import type { PayrollKind } from '#shared/bordro/kinds.ts';
import type { Db } from '../../connection.ts';
import { companies, payrollCalculations } from '../../schema/index.ts';
import { newestFirst, ofCompaniesOrNone, ofKinds, same } from '../conditions.ts';

export type PayrollCalculationRow = typeof payrollCalculations.$inferSelect;

export interface PayrollCalculationFilter {
  /** Only what belongs to this company. */
  companyId?: string;
  /**
   * Read only while `companyId` is undefined; beside a single company this and `includeUnassigned`
   * have no effect.
   */
  companyIds?: readonly string[] | null;
  /** False leaves out what was calculated for no company. */
  includeUnassigned?: boolean;
  kind?: PayrollKind;
  statuses?: readonly PayrollCalculationRow['status'][];
}

/**
 * A column added to the table later enters the list by itself, so a new large one has to be taken
 * out here.
 */
const {
  inputJson: _input,
  resultJson: _result,
  parametersJson: _parameters,
  ...SUMMARY_COLUMNS
} = getTableColumns(payrollCalculations);

/** Without inputs and results: those of a staff list run to megabytes. */
export const listPayrollCalculations = (
  db: Db,
  { companyId, companyIds, includeUnassigned, kind, statuses }: PayrollCalculationFilter = {},
) =>
  db
    .select({ ...SUMMARY_COLUMNS, companyName: companies.name })
    .from(payrollCalculations)
    .leftJoin(companies, eq(companies.id, payrollCalculations.companyId))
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

/** Without the result, which is far longer. */
export const payrollInputJson = (db: Db, id: string): string =>
  db
    .select({ inputJson: payrollCalculations.inputJson })
    .from(payrollCalculations)
    .where(eq(payrollCalculations.id, id))
    .get()?.inputJson ?? '';
