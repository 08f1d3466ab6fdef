import { asc, desc } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { bankLimits } from '../../schema/index.ts';
import { matching, type RecordFilter } from './record-filter.ts';

export type BankLimitRow = typeof bankLimits.$inferSelect;

export const listBankLimits = (db: Db, filter: RecordFilter<BankLimitRow['status']> = {}): BankLimitRow[] =>
  db
    .select()
    .from(bankLimits)
    .where(matching(bankLimits, filter))
    .orderBy(desc(bankLimits.reportDate), asc(bankLimits.id))
    .all();

export const findActiveBankLimit = (
  db: Db,
  { companyId, bankId, currency }: Pick<BankLimitRow, 'companyId' | 'bankId' | 'currency'>,
): BankLimitRow | undefined =>
  listBankLimits(db, { companyIds: [companyId], bankId, currency, statuses: ['aktif'] })[0];
