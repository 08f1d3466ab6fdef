import { and, count, eq, sql } from 'drizzle-orm';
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

const matching = (filter: TaxCalculationFilter) =>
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
  );

export const listTaxCalculations = (db: Db, filter: TaxCalculationFilter = {}): TaxCalculationRow[] =>
  db
    .select()
    .from(taxCalculations)
    .where(matching(filter))
    .orderBy(...newestFirst(taxCalculations))
    .all();

/** Chooses the page by its ids, so that only its own results are read. */
export function pageOfTaxCalculations(db: Db, filter: TaxCalculationFilter, offset: number, limit: number) {
  const ids = db
    .select({ id: taxCalculations.id })
    .from(taxCalculations)
    .where(matching(filter))
    .orderBy(...newestFirst(taxCalculations))
    .limit(limit)
    .offset(offset)
    .all();
  return {
    rows: listTaxCalculations(db, { ids: ids.map(({ id }) => id) }),
    total: db.select({ total: count() }).from(taxCalculations).where(matching(filter)).get()?.total ?? 0,
  };
}

/** A month's latest VAT calculation in use. That of a single transaction bears the month's label too, but isn't the month's. */
export const latestMonthlyVat = (db: Db, companyId: string, month: string): TaxCalculationRow | undefined =>
  db
    .select()
    .from(taxCalculations)
    .where(
      and(
        eq(taxCalculations.companyId, companyId),
        eq(taxCalculations.kind, 'kdv'),
        eq(taxCalculations.periodLabel, month),
        eq(taxCalculations.status, 'aktif'),
        sql`CASE WHEN json_valid(${taxCalculations.inputJson})
          THEN json_extract(${taxCalculations.inputJson}, '$.mod') END = 'donem'`,
      ),
    )
    .orderBy(...newestFirst(taxCalculations))
    .get();
