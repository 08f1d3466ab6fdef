/*
 * Stores each balance sheet as a head row with its date, layout and three totals, and its items as
 * rows that point to the head through `sheetId`. Totals and item amounts may be null, which keeps
 * a figure that was not entered apart from a real zero.
 */
import { index, text } from 'drizzle-orm/sqlite-core';
import { idColumn, minorColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { companyColumn } from '../sirket/companies.ts';

/** Balance sheets that the management keeps beside the books. */
export const managementBalanceSheets = table(
  'management_balance_sheets',
  {
    id: idColumn(),
    companyId: companyColumn(),
    sheetDate: text().notNull(),
    layoutCode: text().notNull(),
    // Empty as long as none of their items is entered.
    totalCurrentAssetsMinor: minorColumn(),
    totalShortLiabMinor: minorColumn(),
    totalLongLiabMinor: minorColumn(),
    ...recordColumns(),
  },
  (t) => [index('management_balance_sheets_company_idx').on(t.companyId, t.status, t.sheetDate)],
);

/**
 * 'aktif' has two meanings here: in `side` it marks an asset, as against 'pasif' for a liability,
 * while in `status` it marks an item that is in force, as against 'iptal'.
 */
export const managementBsItems = table(
  'management_bs_items',
  {
    id: idColumn(),
    sheetId: text()
      .notNull()
      .references(() => managementBalanceSheets.id),
    itemCode: text().notNull(),
    label: text().notNull(),
    side: text().$type<'aktif' | 'pasif'>().notNull(),
    /** Only of liabilities. */
    term: text().$type<'kisa' | 'uzun'>(),
    amountMinor: minorColumn(),
    ...recordColumns<'aktif' | 'iptal'>(),
  },
  (t) => [index('management_bs_items_sheet_idx').on(t.sheetId, t.status)],
);
