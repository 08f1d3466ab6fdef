// Parts of a ledger that the database adds up within a few frames each. A ledger may have millions of entries.
import { and, asc, eq, lt, lte, not, type SQL, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { LAST_CHARACTER } from '../conditions.ts';

/** What counts of an upload, and without which lines: newer uploads hold those. */
export interface CountedUpload {
  batchId: string;
  without?: SQL | undefined;
}

/** One upload alone, or what counts of several, as `currentLedger` gives it. */
export type Ledger = string | readonly CountedUpload[];

export const uploadsOf = (ledger: Ledger): readonly CountedUpload[] =>
  typeof ledger === 'string' ? [{ batchId: ledger }] : ledger;

export const countedLines = ({ batchId, without }: CountedUpload): SQL | undefined =>
  and(eq(ledgerEntries.batchId, batchId), without && not(without));

/** So many are added up from the index alone; whoever reads the entries themselves takes fewer. */
const ROWS_AT_ONCE = 50_000;

/** The conditions of the parts that together hold each entry of the accounts that begin so once. Days stay whole. */
export function* ledgerParts(
  db: Db,
  ledger: Ledger,
  prefixes: readonly string[] = [''],
  rowsAtOnce = ROWS_AT_ONCE,
): Generator<SQL | undefined> {
  for (const { batchId, without } of uploadsOf(ledger))
    for (const part of partsOfUpload(db, batchId, prefixes, rowsAtOnce))
      yield without ? and(part, not(without)) : part;
}

function* partsOfUpload(
  db: Db,
  batchId: string,
  prefixes: readonly string[],
  rowsAtOnce: number,
): Generator<SQL | undefined> {
  const { accountCode, txDate } = ledgerEntries;
  const place = sql`(${accountCode}, ${txDate})`;
  const apart = [...new Set(prefixes)].filter(
    (prefix, _, all) => !all.some((other) => other !== prefix && prefix.startsWith(other)),
  );
  for (const prefix of apart) {
    let last: { accountCode: string; txDate: string } | undefined = { accountCode: prefix, txDate: '' };
    while (last) {
      const start = and(
        eq(ledgerEntries.batchId, batchId),
        sql`${place} > (${last.accountCode}, ${last.txDate})`,
      );
      const rest = and(start, lt(accountCode, prefix + LAST_CHARACTER));
      last = db
        .select({ accountCode, txDate })
        .from(ledgerEntries)
        .where(rest)
        .orderBy(asc(accountCode), asc(txDate))
        .limit(1)
        .offset(rowsAtOnce)
        .get();
      // The index ends a range only at an account.
      yield last
        ? and(
            start,
            lte(accountCode, last.accountCode),
            sql`${place} <= (${last.accountCode}, ${last.txDate})`,
          )
        : rest;
    }
  }
}
