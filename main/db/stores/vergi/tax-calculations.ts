import { and, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { taxCalculations } from '../../schema/index.ts';
import { inList, newestFirst, ofCompaniesOrNone, ofKinds, same } from '../conditions.ts';

export type TaxCalculationRow = typeof taxCalculations.$inferSelect;

export interface TaxCalculationFilter {
  companyId?: string;
  /** Without effect beside one company. */
  companyIds?: readonly string[] | null;
  /** False leaves out what was calculated for no company. */
  includeIndependent?: boolean;
  kind?: string;
  periodLabel?: string;
  statuses?: readonly TaxCalculationRow['status'][];
  ids?: readonly string[];
}

export const listTaxCalculations = (db: Db, filter: TaxCalculationFilter = {}): TaxCalculationRow[] =>
  db
    .select()
    .from(taxCalculations)
    .where(
      and(
        ofCompaniesOrNone(
          taxCalculations.companyId,
          filter.companyId === undefined ? filter.companyIds : [filter.companyId],
          filter.includeIndependent,
        ),
        same(taxCalculations.kind, filter.kind),
        same(taxCalculations.periodLabel, filter.periodLabel),
        ofKinds(taxCalculations.status, filter.statuses),
        filter.ids && inList(taxCalculations.id, filter.ids),
      ),
    )
    .orderBy(...newestFirst(taxCalculations))
    .all();

/** The company's own latest calculation in use. */
export const latestTaxCalculation = (
  db: Db,
  companyId: string,
  kind: string,
  periodLabel: string,
): TaxCalculationRow | undefined =>
  db
    .select()
    .from(taxCalculations)
    .where(
      and(
        eq(taxCalculations.companyId, companyId),
        eq(taxCalculations.kind, kind),
        eq(taxCalculations.periodLabel, periodLabel),
        eq(taxCalculations.status, 'aktif'),
      ),
    )
    .orderBy(...newestFirst(taxCalculations))
    .get();
