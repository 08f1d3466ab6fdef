// On the day on which a ledger without words and numbers opens its accounts, something may have been traded, too.
import { and, asc, eq, sql } from 'drizzle-orm';
import { canonicalCode, postedCode } from '#shared/analiz/accounts/account-code.ts';
import { type SilentLine, tradedSilently } from '#shared/belge/muavin/silent-trade.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { linesOfAccounts } from '../analiz/trial-balance-lines.ts';
import { ledgerParts } from './ledger-parts.ts';
import { printedWithin } from './printed-balances.ts';

const { rowNo, accountCode, counterpartyCode, txDate, description, documentNo } = ledgerEntries;

/** An entry that says neither what it is nor where it stands. */
export const isSilent = sql`trim(coalesce(${description}, '') || coalesce(${documentNo}, '')) = ''`;

/** The trial balance that closed the year before a day. */
export const closedBefore = (db: Db, companyId: string, day: string): string | undefined => {
  // Both bounds are the same day: an opening on 2024-01-01 asks for 2023-12-31 alone.
  const last = addDays(day, -1);
  return printedWithin(db, companyId, { from: last, to: last })?.id;
};

/**
 * Gathers the day's silent entries part by part, pausing after each, and judges them only once all
 * are together, against the closing balances if there are any.
 */
export function* silentTrade(
  db: Db,
  batchId: string,
  day: string,
  closedId: string | undefined,
): Steps<{ rows: number[]; isAll: boolean }> {
  const lines: SilentLine[] = [];
  for (const part of ledgerParts(db, batchId)) {
    // A blank counterparty code counts as none, so the account's own code becomes the key.
    const found = db
      .select({
        rowNo,
        accountCode,
        key: sql<string>`coalesce(nullif(trim(${counterpartyCode}), ''), ${accountCode})`,
        netMinor: sql<number>`${ledgerEntries.debitMinor} - ${ledgerEntries.creditMinor}`,
      })
      .from(ledgerEntries)
      .where(and(part, eq(txDate, day), isSilent))
      .orderBy(asc(rowNo))
      .all();
    for (const line of found) lines.push({ ...line, key: canonicalCode(line.key) });
    yield;
  }
  // Rows are ordered only within their part until here.
  lines.sort((a, b) => a.rowNo - b.rowNo);
  const mains = [...new Set(lines.map((line) => line.accountCode.slice(0, 3)))];
  // Debit less credit, the same sign as netMinor, and keys in the same canonical form, or lookups
  // would miss. Without a closing trial balance the map stays empty and every lookup gives
  // undefined, not zero.
  const balances = new Map(
    (closedId ? linesOfAccounts(db, closedId, mains) : []).map((line) => [
      canonicalCode(postedCode(line)),
      line.debitBalanceMinor - line.creditBalanceMinor,
    ]),
  );
  const rows = [...tradedSilently(lines, (key) => balances.get(key))];
  // A day without silent entries gives no rows and isAll true, as 0 equals 0.
  return { rows, isAll: rows.length === lines.length };
}
