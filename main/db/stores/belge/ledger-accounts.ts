/*
 * Lists the accounts of an upload that lie below given main accounts, with codes and names brought
 * to one comparable form. A request is split by main account, and each answer is kept per
 * database, so that the entries are searched once for every pair of batch and main account.
 */
import { type SQL, sql } from 'drizzle-orm';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';

/** Its canonical code and its name in folded letters. */
export interface NamedAccount {
  code: string;
  name: string;
}

/** Entries are written once with their batch. */
const known = new WeakMap<Db, Map<string, readonly NamedAccount[]>>();

/** The accounts of some main accounts that an upload books by their own codes, each found by the index from the last one. */
export function namedAccounts(db: Db, batchId: string, mains: readonly string[]): readonly NamedAccount[] {
  const ofDb = known.get(db) ?? new Map<string, readonly NamedAccount[]>();
  known.set(db, ofDb);
  return mains.flatMap((main) => {
    const key = `${batchId} ${main}`;
    // An empty list is kept as well, since only a missing key leads to a new search.
    const accounts = ofDb.get(key) ?? readAccounts(db, batchId, main);
    ofDb.set(key, accounts);
    return accounts;
  });
}

function readAccounts(db: Db, batchId: string, main: string): NamedAccount[] {
  const { accountCode, accountName, counterpartyCode, counterpartyName } = ledgerEntries;
  // The bound after the main code is strict, so the main account itself is left out: from "120"
  // the first step gives "120.01", the next "120.02". Past the last code min gives NULL, which
  // ends the recursion.
  const next = (after: SQL) =>
    sql`(SELECT min(${accountCode}) FROM ${ledgerEntries}
      WHERE ${ledgerEntries.batchId} = ${batchId} AND ${accountCode} > ${after} AND ${accountCode} < ${`${main}~`})`;
  // One entry speaks for its account. If it bears another counterparty's code, CASE gives NULL,
  // and the last condition drops the account just as it drops an empty name.
  const accounts = db.all<NamedAccount>(sql`
    WITH RECURSIVE codes(code) AS (
      SELECT ${next(sql`${main}`)} UNION ALL SELECT ${next(sql`codes.code`)} FROM codes WHERE codes.code IS NOT NULL
    )
    SELECT code, name FROM (
      SELECT codes.code AS code, (
        SELECT CASE WHEN coalesce(trim(${counterpartyCode}), '') IN ('', ${accountCode})
          THEN coalesce(nullif(trim(${counterpartyName}), ''), trim(${accountName})) END
        FROM ${ledgerEntries} WHERE ${ledgerEntries.batchId} = ${batchId} AND ${accountCode} = codes.code LIMIT 1
      ) AS name FROM codes WHERE codes.code IS NOT NULL
    ) WHERE name <> ''`);
  return accounts.map(({ code, name }) => ({ code: canonicalCode(code), name: foldText(name) }));
}
