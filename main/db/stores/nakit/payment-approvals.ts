/*
 * Lists payment requests and finds the open ones that hold an amount back from an instalment or a
 * product. The two readers treat closed loans differently: listPaymentApprovals hides their open
 * requests once statuses are asked for, while listOpenApprovalsFor goes by the request's own
 * status alone.
 */
import { and, asc, desc, eq, isNull, notInArray, or, type SQL, sql } from 'drizzle-orm';
import { type ApprovalStatus, OPEN_APPROVAL_STATUSES } from '#shared/nakit/records/statuses.ts';
import type { Db } from '../../connection.ts';
import { paymentApprovals, products } from '../../schema/index.ts';
import { matching, type RecordFilter } from '../banka/record-filter.ts';
import { inList, same } from '../conditions.ts';

export type PaymentApprovalRow = typeof paymentApprovals.$inferSelect;

export interface ApprovalFilter extends RecordFilter<ApprovalStatus> {
  installmentId?: string;
  productId?: string;
}

/** What was asked for a loan that has been closed waits for nobody; among all requests it still stands. */
const stillWaits = or(
  notInArray(paymentApprovals.status, [...OPEN_APPROVAL_STATUSES]),
  sql`NOT EXISTS (SELECT 1 FROM ${products} WHERE ${products.id} = ${paymentApprovals.productId} AND ${products.status} <> 'aktif')`,
);

/**
 * The check for closed loans joins in only when a list of statuses is given; without one, the open
 * requests of closed loans are listed as well.
 */
export const listPaymentApprovals = (
  db: Db,
  { installmentId, productId, ...filter }: ApprovalFilter = {},
): PaymentApprovalRow[] =>
  db
    .select()
    .from(paymentApprovals)
    .where(
      and(
        matching(paymentApprovals, filter),
        filter.statuses && stillWaits,
        same(paymentApprovals.installmentId, installmentId),
        same(paymentApprovals.productId, productId),
      ),
    )
    .orderBy(desc(paymentApprovals.plannedDate), desc(paymentApprovals.id))
    .all();

/** What is paid: an instalment, or a whole product at its maturity. */
export interface PaidRecord {
  installmentId: string | null;
  productId: string | null;
}

/**
 * The instalment wins when both ids are set. A product alone means requests without an instalment,
 * so what is asked for one instalment isn't also counted against the whole product.
 */
function reservedFor({ installmentId, productId }: PaidRecord): SQL | undefined {
  if (installmentId) return eq(paymentApprovals.installmentId, installmentId);
  return productId
    ? and(eq(paymentApprovals.productId, productId), isNull(paymentApprovals.installmentId))
    : undefined;
}

/** The open requests whose amounts are reserved against the source. */
export function listOpenApprovalsFor(db: Db, source: PaidRecord): PaymentApprovalRow[] {
  const reserved = reservedFor(source);
  // Drizzle's and() skips an undefined condition, so going on would return the open requests of
  // every source.
  if (!reserved) return [];
  return db
    .select()
    .from(paymentApprovals)
    .where(and(reserved, inList(paymentApprovals.status, OPEN_APPROVAL_STATUSES)))
    .orderBy(asc(paymentApprovals.id))
    .all();
}
