import { and, type SQL } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import { ofCompanies, ofKinds, same } from '../conditions.ts';

/** What the lists of bank and cash records can be narrowed to. Without statuses they hold records of every status. */
export interface RecordFilter<Status extends string> {
  companyIds?: readonly string[] | null | undefined;
  /** Without effect on records that name no bank, or no currency. */
  bankId?: string | undefined;
  currency?: string | undefined;
  statuses?: readonly Status[] | undefined;
}

interface MoneyTable {
  companyId: SQLiteColumn;
  status: SQLiteColumn;
  bankId?: SQLiteColumn;
  currency?: SQLiteColumn;
}

export const matching = (
  table: MoneyTable,
  { companyIds, bankId, currency, statuses }: RecordFilter<string>,
): SQL | undefined =>
  and(
    ofCompanies(table.companyId, companyIds),
    table.bankId && same(table.bankId, bankId),
    table.currency && same(table.currency, currency),
    ofKinds(table.status, statuses),
  );
