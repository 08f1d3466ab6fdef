/*
 * Reads a customer's financial figures by period. The list hides archived periods by default, but
 * the search for a single period doesn't, so a caller can learn that a period is already taken.
 */
import { and, desc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { customerFinancials } from '../../schema/index.ts';
import { unlessArchived } from '../conditions.ts';

export type CustomerFinancialsRow = typeof customerFinancials.$inferSelect;

/**
 * Labels are sorted as text, downwards: '2026' comes before '2025'.
 */
export const listCustomerFinancials = (
  db: Db,
  customerId: string,
  { includeArchived }: { includeArchived?: boolean } = {},
): CustomerFinancialsRow[] =>
  db
    .select()
    .from(customerFinancials)
    .where(
      and(
        eq(customerFinancials.customerId, customerId),
        unlessArchived(customerFinancials.status, includeArchived),
      ),
    )
    .orderBy(desc(customerFinancials.periodLabel))
    .all();

/** An archived one too: a period stands once in a customer's file. */
export const findCustomerFinancial = (
  db: Db,
  customerId: string,
  periodLabel: string,
): CustomerFinancialsRow | undefined =>
  db
    .select()
    .from(customerFinancials)
    .where(
      and(eq(customerFinancials.customerId, customerId), eq(customerFinancials.periodLabel, periodLabel)),
    )
    .get();
