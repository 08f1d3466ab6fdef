// What a company's trial balances show as owed for taxes.
import { and, eq, gt, lte, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { fiscalPeriods, trialBalanceLines, trialBalances } from '../../schema/index.ts';
import { heldEnd } from '../analiz/held-period.ts';
import { isActiveLine } from '../analiz/trial-balance-lines.ts';
import { isUsableMizan } from '../analiz/trial-balances.ts';
import { inList, startsWithAny, unlessArchived } from '../conditions.ts';
import { readOnce } from '../known-until-written.ts';
import { namedBooksLackOpening } from './journal-opening.ts';

/** Taxes, and those that are overdue or deferred. */
const OWED = ['360', '368', '438'];

export interface OwedAccount {
  code: string;
  name: string;
  /** What it owes; below zero where more was paid than written as owed. */
  minor: number;
  /** All that was written as owed within the year. */
  creditedMinor: number;
}

export interface OwedTaxes {
  companyId: string;
  on: string;
  accounts: readonly OwedAccount[];
  /** The accounts began with nothing on this day, whatever the company owed then. */
  since?: string;
  /** Of a ledger, without what the company owed then: the payments of that stand in it themselves. */
  ledgerSince?: string;
}

/** At the end of each period whose trial balance was loaded once it was over and tells its last day; of several the newest. */
export const owedForTaxes = readOnce((db: Db, companyIds: readonly string[]): OwedTaxes[] => {
  const { companyId, createdAt, id } = trialBalances;
  const { accountCode, accountName, creditTotalMinor, debitBalanceMinor, creditBalanceMinor } =
    trialBalanceLines;
  const rows = db
    .select({
      companyId,
      id,
      on: heldEnd,
      startDate: fiscalPeriods.startDate,
      code: accountCode,
      name: accountName,
      minor: sql<number>`${creditBalanceMinor} - ${debitBalanceMinor}`,
      creditedMinor: creditTotalMinor,
    })
    .from(trialBalances)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, trialBalances.periodId))
    .innerJoin(trialBalanceLines, eq(trialBalanceLines.trialBalanceId, id))
    .where(
      and(
        inList(companyId, [...companyIds]),
        isUsableMizan,
        eq(trialBalances.scale, '1'),
        eq(trialBalances.currency, 'TRY'),
        unlessArchived(fiscalPeriods.status),
        lte(heldEnd, createdAt),
        sql`json_extract(${trialBalances.sourceInfoJson}, '$.isEndAssumed') IS NULL`,
        isActiveLine,
        startsWithAny(accountCode, OWED),
        gt(creditTotalMinor, 0),
      ),
    )
    .orderBy(createdAt, id)
    .all();
  const newest = new Map(rows.map((row) => [`${row.companyId} ${row.on}`, row.id]));
  return [...Map.groupBy(rows, (row) => row.id).values()].flatMap((accounts) => {
    const [first] = accounts;
    if (!first || newest.get(`${first.companyId} ${first.on}`) !== first.id) return [];
    const isParent = ({ code }: OwedAccount) =>
      accounts.some((other) => other.code !== code && other.code.startsWith(code));
    return {
      companyId: first.companyId,
      on: first.on,
      accounts: accounts.filter((one) => !isParent(one)),
      ...(namedBooksLackOpening(db, { trialBalanceId: first.id }) && { since: first.startDate }),
    };
  });
});
