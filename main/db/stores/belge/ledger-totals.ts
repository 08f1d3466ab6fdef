// Totals of one ledger, each summed by the database in one statement.
import { and, asc, between, count, eq, max, or, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { journalLines, ledgerBatches, ledgerEntries } from '../../schema/index.ts';
import { startsWith, startsWithAny } from '../conditions.ts';
import { onlyRow, total } from '../totals.ts';

const { batchId: batch, accountCode, accountName, txDate } = ledgerEntries;

const ay = sql<string>`substr(${txDate}, 1, 7)`;
const anaKod = sql<string>`substr(${accountCode}, 1, 3)`;
const borcMinor = total(ledgerEntries.debitMinor);
const alacakMinor = total(ledgerEntries.creditMinor);

/** A ledger's movements: one derived from a journal also holds its opening and closing vouchers, which are none. */
const movementsOf = (batchId: string) =>
  and(
    eq(batch, batchId),
    sql`NOT EXISTS (SELECT 1 FROM ${journalLines}
      WHERE ${journalLines.importId} = (SELECT ${ledgerBatches.journalImportId} FROM ${ledgerBatches} WHERE ${ledgerBatches.id} = ${batchId})
        AND ${journalLines.rowNo} = ${ledgerEntries.rowNo} AND ${journalLines.lineClass} IN ('acilis', 'kapanis'))`,
  );

export const muavinAylikToplamlari = (db: Db, batchId: string, anaKodlar: readonly string[]) =>
  db
    .select({ ay, anaKod, borcMinor, alacakMinor })
    .from(ledgerEntries)
    .where(and(movementsOf(batchId), startsWithAny(accountCode, anaKodlar)))
    .groupBy(ay, anaKod)
    .orderBy(ay, anaKod)
    .all();

/** Of one account with its sub-accounts, both dates included. */
export const muavinHesapToplami = (
  db: Db,
  batchId: string,
  kod: string,
  { baslangic, bitis }: { baslangic: string; bitis: string },
) =>
  onlyRow(
    db
      .select({ borcMinor, alacakMinor, satir: count() })
      .from(ledgerEntries)
      .where(
        and(
          movementsOf(batchId),
          or(eq(accountCode, kod), startsWith(accountCode, `${kod}.`)),
          between(txDate, baslangic, bitis),
        ),
      )
      .get(),
  );

/** A range without a start or an end is open there. */
export const muavinAnaHesapToplamlari = (
  db: Db,
  batchId: string,
  anaKodlar: readonly string[],
  { baslangic = '0000-01-01', bitis = '9999-12-31' }: { baslangic?: string; bitis?: string } = {},
) =>
  db
    .select({ anaKod, borcMinor, alacakMinor })
    .from(ledgerEntries)
    .where(
      and(movementsOf(batchId), startsWithAny(accountCode, anaKodlar), between(txDate, baslangic, bitis)),
    )
    .groupBy(anaKod)
    .orderBy(anaKod)
    .all();

/** The accounts under a main account. */
export const muavinHesapKodlari = (db: Db, batchId: string, anaKod: string) =>
  db
    .select({ kod: accountCode, ad: max(accountName) })
    .from(ledgerEntries)
    .where(and(eq(batch, batchId), startsWith(accountCode, anaKod)))
    .groupBy(accountCode)
    .orderBy(asc(accountCode))
    .all();

/** Debit less credit of each account whose code begins so, up to a day; opening vouchers count. */
export const muavinHesapNetleri = (db: Db, batchId: string, onekler: readonly string[], bitis: string) =>
  db
    .select({ kod: accountCode, netMinor: sql<number>`${borcMinor} - ${alacakMinor}`, satir: count() })
    .from(ledgerEntries)
    .where(and(eq(batch, batchId), startsWithAny(accountCode, onekler), between(txDate, '', bitis)))
    .groupBy(accountCode)
    .all();
