import { and, desc, eq, getTableColumns, ne, type SQL, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { accountBalances, bankAccounts, banks } from '../../schema/index.ts';
import { type BankAccountRow, listBankAccounts } from '../banka/banks.ts';
import { matching, type RecordFilter } from '../banka/record-filter.ts';
import { same, sameOrEmpty, within } from '../conditions.ts';

export type AccountBalanceRow = typeof accountBalances.$inferSelect;

export interface BalanceFilter extends RecordFilter<AccountBalanceRow['status']> {
  bankAccountId?: string;
  from?: string;
  to?: string;
  limit?: number;
}

const ofFilter = ({ bankAccountId, from, to, ...filter }: BalanceFilter) =>
  and(
    matching(accountBalances, filter),
    same(accountBalances.bankAccountId, bankAccountId),
    within(accountBalances.balanceDate, from, to),
  );

/** The balances of archived accounts don't count as cash. */
const countsAsCash = sql`NOT EXISTS (SELECT 1 FROM ${bankAccounts} WHERE ${bankAccounts.id} = ${accountBalances.bankAccountId} AND ${bankAccounts.status} = 'arsiv')`;

const NO_LIMIT = -1;

const newestBalances = (db: Db, filter: BalanceFilter, condition?: SQL): AccountBalanceRow[] =>
  db
    .select()
    .from(accountBalances)
    .where(and(ofFilter(filter), condition))
    .orderBy(desc(accountBalances.balanceDate), desc(accountBalances.id))
    .limit(filter.limit ?? NO_LIMIT)
    .all();

/** Newest first: the first of an account is its latest balance. */
export const listAccountBalances = (db: Db, filter: BalanceFilter = {}) => newestBalances(db, filter);

export const listCashBalances = (db: Db, filter: BalanceFilter = {}) =>
  newestBalances(db, filter, countsAsCash);

/** An account that was closed, or the bank of a balance without an account. */
const accountClosed =
  sql<boolean>`coalesce((SELECT ${bankAccounts.status} FROM ${bankAccounts} WHERE ${bankAccounts.id} = ${accountBalances.bankAccountId}), (SELECT ${banks.status} FROM ${banks} WHERE ${banks.id} = ${accountBalances.bankId}), 'aktif') <> 'aktif'`.mapWith(
    Boolean,
  );

/** One for each account, however many years of balances it has: SQLite takes the columns from the row of the maximum. */
export const latestCashBalances = (
  db: Db,
  filter: BalanceFilter,
): (AccountBalanceRow & { accountClosed: boolean })[] =>
  db
    .select({
      ...getTableColumns(accountBalances),
      accountClosed,
      newest: sql`max(${accountBalances.balanceDate} || ${accountBalances.id})`,
    })
    .from(accountBalances)
    .where(and(ofFilter({ ...filter, statuses: ['aktif'] }), countsAsCash))
    .groupBy(
      accountBalances.companyId,
      accountBalances.bankId,
      accountBalances.bankAccountId,
      accountBalances.currency,
    )
    .all();

/** The company's accounts of which the balances don't tell: their sum is only a part of what it has in banks. */
export const accountsWithoutBalance = (
  db: Db,
  companyId: string,
  balances: readonly Pick<AccountBalanceRow, 'bankAccountId' | 'bankId'>[],
): BankAccountRow[] =>
  listBankAccounts(db, { companyIds: [companyId], statuses: ['aktif'] }).filter(
    ({ id, bankId }) =>
      !balances.some((row) => (row.bankAccountId ? row.bankAccountId === id : row.bankId === bankId)),
  );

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
