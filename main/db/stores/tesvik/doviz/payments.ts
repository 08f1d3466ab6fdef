/*
 * Reads the payments of the given sales, earliest first, with the id settling equal dates.
 */
import { and, asc } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import { ddPayments } from '../../../schema/index.ts';
import { inList, unlessArchived } from '../../conditions.ts';

export type DdPaymentRow = typeof ddPayments.$inferSelect;

/**
 * Archived payments must be asked for. isDdStepOver relies on this default: an archived 'odendi'
 * payment doesn't end the step.
 */
export const listDdPayments = (
  db: Db,
  transactionIds: readonly string[],
  includeArchived = false,
): DdPaymentRow[] =>
  db
    .select()
    .from(ddPayments)
    .where(
      and(
        inList(ddPayments.transactionId, transactionIds),
        unlessArchived(ddPayments.status, includeArchived),
      ),
    )
    .orderBy(asc(ddPayments.paymentDate), asc(ddPayments.id))
    .all();
