/*
 * Reads payments newest first, either all at once or a page at a time. Both ways build their query
 * from newestPayments and ofFilter, so the list, the page and its total agree on what belongs to
 * the filter.
 */
import { and, count, desc } from 'drizzle-orm';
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

const ofFilter = ({ productIds, installmentId, from, to, ...filter }: PaymentFilter) =>
  and(
    matching(payments, filter),
    productIds && inList(payments.productId, productIds),
    same(payments.installmentId, installmentId),
    within(payments.paidDate, from, to),
  );

/**
 * The id decides between payments of one day; without it a row could show up on two pages or on
 * none.
 */
const newestPayments = (db: Db, filter: PaymentFilter) =>
  db.select().from(payments).where(ofFilter(filter)).orderBy(desc(payments.paidDate), desc(payments.id));

export const listPayments = (db: Db, filter: PaymentFilter = {}): PaymentRow[] =>
  newestPayments(db, filter).all();

/**
 * The total ignores the page: of 25 payments, offset 20 and limit 10 give 5 rows and a total of
 * 25.
 */
export const pageOfPayments = (db: Db, filter: PaymentFilter, offset: number, limit: number) => ({
  rows: newestPayments(db, filter).limit(limit).offset(offset).all(),
  total: db.select({ total: count() }).from(payments).where(ofFilter(filter)).get()?.total ?? 0,
});
