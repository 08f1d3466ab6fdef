import { and, desc } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { payments } from '../../schema/index.ts';
import { matching, type RecordFilter } from '../banka/record-filter.ts';
import { inList, same, within } from '../conditions.ts';

export type PaymentRow = typeof payments.$inferSelect;

export interface PaymentFilter extends RecordFilter<PaymentRow['status']> {
  productIds?: readonly string[];
  installmentId?: string;
  from?: string;
  to?: string;
}

export const listPayments = (
  db: Db,
  { productIds, installmentId, from, to, ...filter }: PaymentFilter = {},
): PaymentRow[] =>
  db
    .select()
    .from(payments)
    .where(
      and(
        matching(payments, filter),
        productIds && inList(payments.productId, productIds),
        same(payments.installmentId, installmentId),
        within(payments.paidDate, from, to),
      ),
    )
    .orderBy(desc(payments.paidDate), desc(payments.id))
    .all();
