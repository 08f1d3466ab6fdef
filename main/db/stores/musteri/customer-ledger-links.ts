import { and, asc } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { customerLedgerLinks } from '../../schema/index.ts';
import { same, unlessArchived } from '../conditions.ts';

export type CustomerLedgerLinkRow = typeof customerLedgerLinks.$inferSelect;

interface LinkFilter {
  companyId?: string;
  customerId?: string;
  includeArchived?: boolean;
}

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
    .orderBy(asc(customerLedgerLinks.counterpartyCode))
    .all();
