import { and, eq, inArray, type SQL } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import type { Db } from '../../connection.ts';
import { companies } from '../../schema/index.ts';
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

/** Nobody draws on the limit of a closed company, renews anything for it or could note that it was done. */
export const ofOpenCompany = (db: Db, { companyId }: MoneyTable): SQL =>
  inArray(companyId, db.select({ id: companies.id }).from(companies).where(eq(companies.status, 'aktif')));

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
