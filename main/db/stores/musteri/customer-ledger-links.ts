/*
 * Reads which ledger codes belong to a customer, and for which days. `closedFrom` is the first day
 * on which the code is no longer the customer's, so the span ends a day earlier: closed from
 * 2026-07-01 gives an end of 2026-06-30. A link that isn't closed keeps its null end.
 */
import { and, asc } from 'drizzle-orm';
import { addDays } from '#shared/dates/iso-date.ts';
import type { Span } from '#shared/dates/span.ts';
import type { Db } from '../../connection.ts';
import { customerLedgerLinks } from '../../schema/index.ts';
import { same, unlessArchived } from '../conditions.ts';

export type CustomerLedgerLinkRow = typeof customerLedgerLinks.$inferSelect;

/** The days on which the code is the customer's. */
export const linkSpan = ({
  validFrom,
  closedFrom,
}: Pick<CustomerLedgerLinkRow, 'validFrom' | 'closedFrom'>): Span => ({
  from: validFrom,
  to: closedFrom && addDays(closedFrom, -1),
});

interface LinkFilter {
  companyId?: string;
  customerId?: string;
  includeArchived?: boolean;
}

/**
 * Both ids are optional; without them the links of all companies are listed.
 */
export const listLedgerLinks = (
  db: Db,
  { companyId, customerId, includeArchived }: LinkFilter,
): CustomerLedgerLinkRow[] =>
  db
    .select()
    .from(customerLedgerLinks)
    .where(
      and(
        same(customerLedgerLinks.companyId, companyId),
        same(customerLedgerLinks.customerId, customerId),
        unlessArchived(customerLedgerLinks.status, includeArchived),
      ),
    )
    .orderBy(asc(customerLedgerLinks.counterpartyCode), asc(customerLedgerLinks.validFrom))
    .all();
