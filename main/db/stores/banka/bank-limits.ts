/*
 * Reads the credit limits that banks reported, the newest report first. The other lists go through
 * `listBankLimits` and only add conditions to it, so its order holds for them too.
 */
import { and, asc, desc, eq, inArray, type SQL } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { bankLimits, banks } from '../../schema/index.ts';
import { matching, ofOpenCompany, type RecordFilter } from './record-filter.ts';

export type BankLimitRow = typeof bankLimits.$inferSelect;

/**
 * An absent `condition` adds nothing, as `and` skips what is undefined.
 */
export const listBankLimits = (
  db: Db,
  filter: RecordFilter<BankLimitRow['status']> = {},
  condition?: SQL,
): BankLimitRow[] =>
  db
    .select()
    .from(bankLimits)
    .where(and(matching(bankLimits, filter), condition))
    .orderBy(desc(bankLimits.reportDate), asc(bankLimits.id))
    .all();

/** A closed bank lends nothing. */
export const atOpenBank = (db: Db): SQL =>
  inArray(bankLimits.bankId, db.select({ id: banks.id }).from(banks).where(eq(banks.status, 'aktif')));

/** Those on which somebody may draw, and of which newer reports come. */
export const listOpenLimits = (db: Db, companyIds?: readonly string[]): BankLimitRow[] =>
  listBankLimits(db, { companyIds, statuses: ['aktif'] }, and(atOpenBank(db), ofOpenCompany(db, bankLimits)));

/**
 * Takes the first of the list, so of several active limits the one reported last wins, and on the
 * same day the one with the lower id. It doesn't ask whether the bank is still open, unlike
 * `listOpenLimits`.
 */
export const findActiveBankLimit = (
  db: Db,
  { companyId, bankId, currency }: Pick<BankLimitRow, 'companyId' | 'bankId' | 'currency'>,
): BankLimitRow | undefined =>
  listBankLimits(db, { companyIds: [companyId], bankId, currency, statuses: ['aktif'] })[0];
