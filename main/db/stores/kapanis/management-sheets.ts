/*
 * Reads management balance sheets and their items in two separate queries. The sheets come with
 * the latest sheet date first, and among equal dates the last created first. Items are found
 * through the ids of their sheets, not through a company.
 */
import { and, desc } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { managementBalanceSheets, managementBsItems } from '../../schema/index.ts';
import { inList, ofCompanies, ofKinds, onlyActive } from '../conditions.ts';

export type ManagementSheetRow = typeof managementBalanceSheets.$inferSelect;
export type ManagementItemRow = typeof managementBsItems.$inferSelect;

interface SheetFilter {
  companyIds?: readonly string[] | null;
  statuses?: readonly ManagementSheetRow['status'][];
}

export const listManagementSheets = (
  db: Db,
  { companyIds, statuses }: SheetFilter = {},
): ManagementSheetRow[] =>
  db
    .select()
    .from(managementBalanceSheets)
    .where(
      and(
        ofCompanies(managementBalanceSheets.companyId, companyIds),
        ofKinds(managementBalanceSheets.status, statuses),
      ),
    )
    .orderBy(desc(managementBalanceSheets.sheetDate), desc(managementBalanceSheets.createdAt))
    .all();

/**
 * Items of several sheets come in one list without a set order, so a caller has to group them by
 * `sheetId` and sort them itself.
 */
export const listManagementItems = (
  db: Db,
  sheetIds: readonly string[],
  includeRemoved = false,
): ManagementItemRow[] =>
  db
    .select()
    .from(managementBsItems)
    .where(
      and(inList(managementBsItems.sheetId, sheetIds), onlyActive(managementBsItems.status, includeRemoved)),
    )
    .all();
