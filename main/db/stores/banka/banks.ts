/*
 * Reads banks and the accounts held with them, sorted by the name or label that people know them
 * by, with the id to settle equal ones.
 */
import { asc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { bankAccounts, banks } from '../../schema/index.ts';
import { unlessArchived } from '../conditions.ts';
import { matching, type RecordFilter } from './record-filter.ts';

export type BankRow = typeof banks.$inferSelect;
export type BankAccountRow = typeof bankAccounts.$inferSelect;

/**
 * Finds an archived bank as well, so that records which still point to it can show it.
 */
export const getBank = (db: Db, id: string): BankRow | undefined =>
  db.select().from(banks).where(eq(banks.id, id)).get();

/**
 * Archived banks are left out unless asked for.
 */
export const listBanks = (db: Db, { includeArchived }: { includeArchived?: boolean } = {}): BankRow[] =>
  db
    .select()
    .from(banks)
    .where(unlessArchived(banks.status, includeArchived))
    .orderBy(asc(banks.name), asc(banks.id))
    .all();

export const listBankAccounts = (
  db: Db,
  filter: RecordFilter<BankAccountRow['status']> = {},
): BankAccountRow[] =>
  db
    .select()
    .from(bankAccounts)
    .where(matching(bankAccounts, filter))
    .orderBy(asc(bankAccounts.label), asc(bankAccounts.id))
    .all();
