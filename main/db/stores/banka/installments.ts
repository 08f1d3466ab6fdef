import { and, asc, between, count, eq, getTableColumns, gte, isNull, lte, ne, or, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { installments, payments, products } from '../../schema/index.ts';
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

export const findInstallments = (db: Db, ids: readonly string[]): InstallmentRow[] =>
  db.select().from(installments).where(inList(installments.id, ids)).all();

const ofPlans = (productIds: readonly string[]) =>
  and(inList(installments.productId, productIds), ne(installments.status, 'iptal'));

/** Those due by the day, and whichever has a follow-up day of its own. */
export const listUnpaidInstallments = (
  db: Db,
  productIds: readonly string[],
  dueUntil?: string,
): InstallmentRow[] =>
  db
    .select()
    .from(installments)
    .where(
      and(
        ofPlans(productIds),
        sql`${installments.paidMinor} < ${installments.totalMinor}`,
        dueUntil === undefined
          ? undefined
          : or(
              lte(installments.dueDate, dueUntil),
              sql`${installments.followupDate} <> ${installments.dueDate}`,
            ),
      ),
    )
    .all();

/** The size of each product's plan. */
export const countInstallments = (db: Db, productIds: readonly string[]): Map<string, number> =>
  new Map(
    db
      .select({ productId: installments.productId, size: count() })
      .from(installments)
      .where(ofPlans(productIds))
      .groupBy(installments.productId)
      .all()
      .map(({ productId, size }) => [productId, size]),
  );

/** The day on which each plan was paid off; an instalment that only its file called paid counts from its due date. */
export const plansRepaidOn = (db: Db, productIds: readonly string[]): Map<string, string> =>
  new Map(
    db
      .select({
        productId: installments.productId,
        day: sql<string>`max(coalesce((SELECT max(paid_date) FROM ${payments} WHERE installment_id = ${installments}.id AND status = 'gecerli'), ${installments.dueDate}))`,
      })
      .from(installments)
      .where(ofPlans(productIds))
      .groupBy(installments.productId)
      .having(sql`min(${installments.paidMinor} >= ${installments.totalMinor})`)
      .all()
      .map(({ productId, day }) => [productId, day]),
  );

/** Those whose parts, paid amount and valid payments don't add up, each with the sum of these payments. */
export function listUnevenInstallments(
  db: Db,
  productIds: readonly string[],
): (InstallmentRow & { bookedMinor: number | null })[] {
  const { totalMinor, paidMinor, principalMinor, interestMinor, commissionMinor, otherMinor } = installments;
  const parts = sql.join(
    [principalMinor, interestMinor, commissionMinor, otherMinor].map((part) => sql`coalesce(${part}, 0)`),
    sql` + `,
  );
  const bookedMinor = sql<
    number | null
  >`(SELECT sum(amount_minor) FROM ${payments} WHERE installment_id = ${installments}.id AND status = 'gecerli')`;
  return db
    .select({ ...getTableColumns(installments), bookedMinor })
    .from(installments)
    .where(
      and(
        ofPlans(productIds),
        sql`(${parts} > ${totalMinor} OR ${paidMinor} > ${totalMinor} OR coalesce(${bookedMinor}, iif(${paidMinor} = ${totalMinor}, ${totalMinor}, 0)) <> ${paidMinor})`,
      ),
    )
    .all();
}

/** How many instalments of a company fall due within the days, and what they come to: of a loan that was closed since what was paid. */
export const installmentsDueWithin = (db: Db, companyId: string, from: string, to: string) =>
  db
    .select({
      size: count(),
      totalMinor: sql<number>`total(iif(${products.status} = 'aktif', ${installments.totalMinor}, ${installments.paidMinor}))`,
      paidBeforeMinor: sql<number>`total((SELECT sum(amount_minor) FROM ${payments} WHERE installment_id = ${installments}.id AND status = 'gecerli' AND paid_date < ${from}))`,
    })
    .from(installments)
    .innerJoin(products, eq(products.id, installments.productId))
    .where(
      and(
        eq(products.companyId, companyId),
        ne(products.status, 'arsiv'),
        or(isNull(products.closedFrom), gte(products.closedFrom, from)),
        ne(installments.status, 'iptal'),
        between(installments.dueDate, from, to),
      ),
    )
    .get();
