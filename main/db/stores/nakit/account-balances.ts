import { and, desc, eq, getTableColumns, ne, type SQL, sql } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import { addDays } from '#shared/dates/iso-date.ts';
import { closableSpan, holdsOn } from '#shared/dates/span.ts';
import type { Db } from '../../connection.ts';
import { accountBalances, bankAccounts, banks, companies, recordHistory } from '../../schema/index.ts';
import { type BankAccountRow, getBank, listBankAccounts } from '../banka/banks.ts';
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

/** The balances of archived accounts don't count as cash, nor does what was entered for an archived bank alone. */
const countsAsCash = sql`NOT EXISTS (SELECT 1 FROM ${bankAccounts} WHERE ${bankAccounts.id} = ${accountBalances.bankAccountId} AND ${bankAccounts.status} = 'arsiv')
  AND NOT EXISTS (SELECT 1 FROM ${banks} WHERE ${accountBalances.bankAccountId} IS NULL AND ${banks.id} = ${accountBalances.bankId} AND ${banks.status} = 'arsiv')`;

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

const closingOf = (table: typeof bankAccounts | typeof banks | typeof companies, id: SQLiteColumn) =>
  sql<
    string | null
  >`(SELECT CASE WHEN status = 'aktif' THEN NULL ELSE coalesce(closed_from, '') END FROM ${table} WHERE id = ${id})`;
const closings = [
  closingOf(bankAccounts, accountBalances.bankAccountId),
  closingOf(banks, accountBalances.bankId),
  closingOf(companies, accountBalances.companyId),
] as const;

/** Of the account, its bank or its company, whichever was closed first. */
const closedFrom = sql<string | null>`(SELECT min(column1) FROM (VALUES ${sql.join(
  closings.map((day) => sql`(${day})`),
  sql`, `,
)}))`;

/** Ids sort in the order in which they were made, also within the day. */
const lastWritten = (id: SQLiteColumn) =>
  sql`(SELECT max(${recordHistory.id}) FROM ${recordHistory} WHERE ${recordHistory.recordId} = ${id})`;

const withClosing = {
  ...getTableColumns(accountBalances),
  closedFrom,
  accountType: sql<
    string | null
  >`(SELECT ${bankAccounts.accountType} FROM ${bankAccounts} WHERE ${bankAccounts.id} = ${accountBalances.bankAccountId})`,
  accountLabel: sql<
    string | null
  >`(SELECT ${bankAccounts.label} FROM ${bankAccounts} WHERE ${bankAccounts.id} = ${accountBalances.bankAccountId})`,
  /** Of the day of closing, but written after it. */
  afterClosing: sql<boolean>`${closedFrom} = ${accountBalances.balanceDate} AND ${closings[2]} IS NULL
    AND ${lastWritten(accountBalances.id)} > CASE WHEN ${closings[0]} IS NULL THEN ${lastWritten(accountBalances.bankId)}
      ELSE ${lastWritten(accountBalances.bankAccountId)} END`.mapWith(Boolean),
};

export interface CashBalanceRow extends AccountBalanceRow {
  /** The first day on which the account was closed; empty where that isn't known. */
  closedFrom: string | null;
  accountType: string | null;
  accountLabel: string | null;
}

/** Closing an account, or its company, counts as a balance of 0 on that day; one that was entered after it stands. */
function unlessClosed(
  row: CashBalanceRow & { afterClosing: boolean },
  to: string | undefined,
): CashBalanceRow {
  const { closedFrom, balanceDate, afterClosing } = row;
  const stands = !closedFrom || closedFrom < balanceDate || afterClosing || (to && closedFrom > to);
  return stands ? row : { ...row, balanceDate: closedFrom, totalMinor: 0, blockedMinor: 0 };
}

/** One for each account, however many years of balances it has: SQLite takes the columns from the row of the maximum. */
export const latestCashBalances = (db: Db, filter: BalanceFilter): CashBalanceRow[] =>
  db
    .select({ ...withClosing, newest: sql`max(${accountBalances.balanceDate} || ${accountBalances.id})` })
    .from(accountBalances)
    .where(and(ofFilter({ ...filter, statuses: ['aktif'] }), countsAsCash))
    .groupBy(
      accountBalances.companyId,
      accountBalances.bankId,
      accountBalances.bankAccountId,
      accountBalances.currency,
    )
    .all()
    .map((row) => unlessClosed(row, filter.to));

/** With each account's latest balance those since the day, and the last before it: what a balance changed by tells what it holds. */
export function cashBalancesSince(
  db: Db,
  since: string,
  filter: Omit<BalanceFilter, 'from'>,
): CashBalanceRow[] {
  const before = latestCashBalances(db, { ...filter, to: addDays(since, -1) });
  const later = db
    .select(withClosing)
    .from(accountBalances)
    .where(and(ofFilter({ ...filter, statuses: ['aktif'], from: since }), countsAsCash))
    .all();
  return [...before, ...later, ...latestCashBalances(db, filter)];
}

/** The company's accounts on the day of which the balances don't tell: their sum is only a part of what it has in banks. */
export const accountsWithoutBalance = (
  db: Db,
  companyId: string,
  balances: readonly Pick<AccountBalanceRow, 'bankAccountId' | 'bankId'>[],
  day: string,
): BankAccountRow[] =>
  listBankAccounts(db, { companyIds: [companyId] }).filter(
    ({ id, bankId, ...account }) =>
      holdsOn(closableSpan(account), day) &&
      holdsOn(closableSpan(getBank(db, bankId) ?? account), day) &&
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
