// An opening voucher that doesn't say so: programs leave its text empty, or repeat the accounts' names.
import { and, eq, sql, sum } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { onDays } from './ledger-entries.ts';

interface Worded {
  description: string;
  documentNo: string;
}

interface Balance extends Worded {
  accountCode: string;
  net: number;
}

/** Capital, what the company has and what it owes stand there at once, and nothing was earned or spent. */
function setBalances(entries: readonly Balance[]): boolean {
  const accounts = [...Map.groupBy(entries, ({ accountCode }) => accountCode)].map(([code, own]) => ({
    code,
    net: own.reduce((total, { net }) => total + net, 0),
  }));
  const holds = (codes: RegExp, side: 1 | -1) =>
    accounts.some(({ code, net }) => codes.test(code) && net * side > 0);
  return (
    accounts.reduce((total, { net }) => total + net, 0) === 0 &&
    !accounts.some(({ code }) => /^[67]/.test(code)) &&
    holds(/^50/, -1) &&
    holds(/^[12]/, 1) &&
    holds(/^[34]/, -1)
  );
}

/** Which entries of a day are of the voucher that sets all balances: those of one number, else of one text or all. */
export function settingBalances(db: Db, batchId: string, day: string): (wording: Worded) => boolean {
  const { accountCode, txDate, debitMinor, creditMinor } = ledgerEntries;
  const description = sql<string>`coalesce(${ledgerEntries.description}, '')`;
  const documentNo = sql<string>`coalesce(${ledgerEntries.documentNo}, '')`;
  const balances = db
    .select({
      accountCode,
      description,
      documentNo,
      net: sum(sql`${debitMinor} - ${creditMinor}`).mapWith(Number),
    })
    .from(ledgerEntries)
    .where(and(eq(ledgerEntries.batchId, batchId), onDays(batchId, eq(txDate, day))))
    .groupBy(accountCode, description, documentNo)
    .all();
  const numbers = Map.groupBy(balances, (entry) => entry.documentNo.trim());
  const voucher = [...numbers].find(([, entries]) => setBalances(entries));
  if (voucher) return (wording) => wording.documentNo.trim() === voucher[0];
  const texts = Map.groupBy(numbers.get('') ?? [], (entry) => entry.description);
  const text = [...texts].find(([, entries]) => setBalances(entries))?.[0];
  return (wording) => !wording.documentNo.trim() && wording.description === text;
}
