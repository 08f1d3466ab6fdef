import { and, asc, desc, eq, isNull, type SQL } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { type PaymentApprovalStatus, paymentApprovals } from '../../schema/index.ts';
import { matching, type RecordFilter } from '../banka/record-filter.ts';
import { inList, same } from '../conditions.ts';

export type PaymentApprovalRow = typeof paymentApprovals.$inferSelect;

export interface ApprovalFilter extends RecordFilter<PaymentApprovalStatus> {
  installmentId?: string;
  productId?: string;
}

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
        same(paymentApprovals.installmentId, installmentId),
        same(paymentApprovals.productId, productId),
      ),
    )
    .orderBy(desc(paymentApprovals.plannedDate), desc(paymentApprovals.id))
    .all();

/** What is paid: an instalment, or a whole product at its maturity. */
export interface PaymentSource {
  installmentId: string | null;
  productId: string | null;
}

function reservedFor({ installmentId, productId }: PaymentSource): SQL | undefined {
  if (installmentId) return eq(paymentApprovals.installmentId, installmentId);
  return productId
    ? and(eq(paymentApprovals.productId, productId), isNull(paymentApprovals.installmentId))
    : undefined;
}

/** The open requests whose amounts are reserved against the source. */
export function listOpenApprovalsFor(db: Db, source: PaymentSource): PaymentApprovalRow[] {
  const reserved = reservedFor(source);
  if (!reserved) return [];
  return db
    .select()
    .from(paymentApprovals)
    .where(and(reserved, inList(paymentApprovals.status, ['hazirlandi', 'onaylandi'])))
    .orderBy(asc(paymentApprovals.id))
    .all();
}
