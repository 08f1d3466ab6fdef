/*
 * Reads the limits set for customers and counts who is beyond them. The count is of customers, not
 * limits: one with three exceeded limits counts once, and a risk equal to the limit isn't beyond
 * it. To find one limit, the database narrows by customer, kind and currency, and the name is then
 * compared in memory, because `identityKey` can't run in SQL.
 */
import { and, asc, countDistinct, eq, gt } from 'drizzle-orm';
import { identityKey } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { customerLimits } from '../../schema/index.ts';
import { inList, unlessArchived } from '../conditions.ts';
import { onlyRow } from '../totals.ts';

export type CustomerLimitRow = typeof customerLimits.$inferSelect;

/**
 * `customerId` is renamed so that the functions' own `customerId` parameter doesn't hide the
 * column.
 */
const { customerId: customer, limitKind, label, currency, status } = customerLimits;

export const listCustomerLimits = (
  db: Db,
  customerId: string,
  { includeArchived }: { includeArchived?: boolean } = {},
): CustomerLimitRow[] =>
  db
    .select()
    .from(customerLimits)
    .where(and(eq(customer, customerId), unlessArchived(status, includeArchived)))
    .orderBy(asc(limitKind), asc(label), asc(currency))
    .all();

/** How many of the customers are beyond one of their limits. */
export const exceedingCustomers = (db: Db, customerIds: readonly string[]): number =>
  onlyRow(
    db
      .select({ customers: countDistinct(customer) })
      .from(customerLimits)
      .where(
        and(
          inList(customer, customerIds),
          unlessArchived(status),
          gt(customerLimits.riskMinor, customerLimits.limitMinor),
        ),
      )
      .get(),
  ).customers;

/** However its name is spelt; an archived one too: it takes the place of a new one. */
export const findCustomerLimit = (
  db: Db,
  customerId: string,
  kind: string,
  name: string,
  currencyCode: string,
): CustomerLimitRow | undefined =>
  db
    .select()
    .from(customerLimits)
    .where(and(eq(customer, customerId), eq(limitKind, kind), eq(currency, currencyCode)))
    .all()
    .find((limit) => identityKey(limit.label) === identityKey(name));
