import { and, asc, eq, getTableColumns, ne } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { installments, products } from '../../schema/index.ts';
import { inList, ofCompanies } from '../conditions.ts';

export type InstallmentRow = typeof installments.$inferSelect;

export interface InstallmentFilter {
  companyIds?: readonly string[] | null;
  productIds?: readonly string[];
  /** With the instalments of plans that were replaced. */
  includeCancelled?: boolean;
}

/** Each product's instalments in the order of their due dates. */
export const listInstallments = (
  db: Db,
  { companyIds, productIds, includeCancelled }: InstallmentFilter = {},
): InstallmentRow[] =>
  db
    .select(getTableColumns(installments))
    .from(installments)
    .innerJoin(products, eq(products.id, installments.productId))
    .where(
      and(
        productIds && inList(installments.productId, productIds),
        ofCompanies(products.companyId, companyIds),
        includeCancelled ? undefined : ne(installments.status, 'iptal'),
      ),
    )
    .orderBy(asc(installments.productId), asc(installments.dueDate), asc(installments.seqNo))
    .all();
