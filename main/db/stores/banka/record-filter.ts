import { and, type SQL } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import { ofCompanies, ofKinds, same } from '../conditions.ts';

/** What the lists of bank and cash records can be narrowed to. Without statuses they hold records of every status. */
export interface RecordFilter<Status extends string> {
  companyIds?: readonly string[] | null;
  /** Without effect on records that name no bank. */
  bankId?: string;
  currency?: string;
  statuses?: readonly Status[];
}

interface MoneyTable {
  companyId: SQLiteColumn;
  currency: SQLiteColumn;
  status: SQLiteColumn;
  bankId?: SQLiteColumn;
}

export const matching = (
  table: MoneyTable,
  { companyIds, bankId, currency, statuses }: RecordFilter<string>,
): SQL | undefined =>
  and(
    ofCompanies(table.companyId, companyIds),
    table.bankId && same(table.bankId, bankId),
    same(table.currency, currency),
    ofKinds(table.status, statuses),
  );
