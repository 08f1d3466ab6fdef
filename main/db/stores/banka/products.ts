import { and, asc, eq, gt, or } from 'drizzle-orm';
import { withDoubtfulLoans } from '#shared/banka/kredi/same-loan.ts';
import type { Doubted } from '#shared/data/repeated.ts';
import type { Db } from '../../connection.ts';
import { products } from '../../schema/index.ts';
import { inList } from '../conditions.ts';
import { matching, type RecordFilter } from './record-filter.ts';

/** Of a list: with a doubt on what may be another of its rows once more. */
export type ProductRow = typeof products.$inferSelect & Doubted;

export interface ProductFilter extends RecordFilter<ProductRow['status']> {
  ids?: readonly string[];
  /** Without those that were closed by the day. */
  openOn?: string;
}

const openOnDay = (day: string) =>
  or(eq(products.status, 'aktif'), and(eq(products.status, 'kapali'), gt(products.closedFrom, day)));

/** Products without a maturity first, then what matures first. */
export const listProducts = (db: Db, { ids, openOn, ...filter }: ProductFilter = {}): ProductRow[] =>
  withDoubtfulLoans(
    db
      .select()
      .from(products)
      .where(
        and(
          matching(products, filter),
          ids && inList(products.id, ids),
          openOn ? openOnDay(openOn) : undefined,
        ),
      )
      .orderBy(asc(products.maturityDate), asc(products.id))
      .all(),
  );

/** Which of the spreadsheet rows the company has already imported, whatever became of the product. */
export const findImportedKeys = (db: Db, companyId: string, importKeys: readonly string[]): Set<string> =>
  new Set(
    db
      .select({ importKey: products.importKey })
      .from(products)
      .where(and(eq(products.companyId, companyId), inList(products.importKey, importKeys)))
      .all()
      .flatMap(({ importKey }) => importKey ?? []),
  );
