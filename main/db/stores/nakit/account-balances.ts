import { and, desc, eq, ne } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { accountBalances } from '../../schema/index.ts';
import { listBankAccounts } from '../banka/banks.ts';
import { matching, type RecordFilter } from '../banka/record-filter.ts';
import { same, sameOrEmpty, within } from '../conditions.ts';

export type AccountBalanceRow = typeof accountBalances.$inferSelect;

export interface BalanceFilter extends RecordFilter<AccountBalanceRow['status']> {
  bankAccountId?: string;
  from?: string;
  to?: string;
}

/** Newest first: the first of an account is its latest balance. */
export const listAccountBalances = (
  db: Db,
  { bankAccountId, from, to, ...filter }: BalanceFilter = {},
): AccountBalanceRow[] =>
  db
    .select()
    .from(accountBalances)
    .where(
      and(
        matching(accountBalances, filter),
        same(accountBalances.bankAccountId, bankAccountId),
        within(accountBalances.balanceDate, from, to),
      ),
    )
    .orderBy(desc(accountBalances.balanceDate), desc(accountBalances.id))
    .all();

/** The balances that count as cash: those of archived accounts don't. */
export function listCashBalances(db: Db, filter: BalanceFilter = {}): AccountBalanceRow[] {
  const archived = new Set(
    listBankAccounts(db, { companyIds: filter.companyIds, statuses: ['arsiv'] }).map(({ id }) => id),
  );
  return listAccountBalances(db, filter).filter(
    ({ bankAccountId }) => !bankAccountId || !archived.has(bankAccountId),
  );
}

type BalanceIdentity = Pick<
  AccountBalanceRow,
  'companyId' | 'currency' | 'balanceDate' | 'bankAccountId' | 'bankId'
>;

/** Another current balance of the same account, or of the same bank or cash on hand, on the same day. */
export const findActiveBalance = (
  db: Db,
  { companyId, currency, balanceDate, bankAccountId, bankId }: BalanceIdentity,
  editedId?: string | null,
): AccountBalanceRow | undefined =>
  db
    .select()
    .from(accountBalances)
    .where(
      and(
        eq(accountBalances.companyId, companyId),
        eq(accountBalances.status, 'aktif'),
        eq(accountBalances.balanceDate, balanceDate),
        eq(accountBalances.currency, currency),
        sameOrEmpty(accountBalances.bankAccountId, bankAccountId),
        sameOrEmpty(accountBalances.bankId, bankId),
        editedId ? ne(accountBalances.id, editedId) : undefined,
      ),
    )
    .get();
