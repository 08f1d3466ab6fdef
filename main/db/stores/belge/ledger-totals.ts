// Totals of one ledger, each summed by the database in one statement.
import { and, asc, between, count, eq, max, not, notInArray, type SQL, sql } from 'drizzle-orm';
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { startsWith, startsWithAny } from '../conditions.ts';
import { onlyRow, total } from '../totals.ts';
import { carriedVouchers } from './carried-vouchers.ts';

const { batchId: batch, accountCode, accountName, txDate } = ledgerEntries;

const ay = sql<string>`substr(${txDate}, 1, 7)`;
const anaKod = sql<string>`substr(${accountCode}, 1, 3)`;
const borcMinor = total(ledgerEntries.debitMinor);
const alacakMinor = total(ledgerEntries.creditMinor);

/** A ledger's movements. Its opening and closing vouchers are none. */
function movementsOf(db: Db, batchId: string): SQL | undefined {
  const { opening, closing } = carriedVouchers(db, batchId);
  return and(eq(batch, batchId), not(opening), not(closing));
}

export const muavinAylikToplamlari = (db: Db, batchId: string, anaKodlar: readonly string[]) =>
  db
    .select({ ay, anaKod, borcMinor, alacakMinor })
    .from(ledgerEntries)
    .where(and(movementsOf(db, batchId), startsWithAny(accountCode, anaKodlar)))
    .groupBy(ay, anaKod)
    .orderBy(ay, anaKod)
    .all();

/** One year's file may part its codes by blanks, the next by points. */
const dotted = sql`replace(replace(replace(replace(upper(${accountCode}), ' ', '.'), '-', '.'), '/', '.'), '_', '.')`;

/** Of one account with its sub-accounts, both dates included, without the months that are left out. */
export const muavinHesapToplami = (
  db: Db,
  batchId: string,
  kod: string,
  { baslangic, bitis }: { baslangic: string; bitis: string },
  leftOut: readonly string[] = [],
) =>
  onlyRow(
    db
      .select({ borcMinor, alacakMinor, satir: count() })
      .from(ledgerEntries)
      .where(
        and(
          movementsOf(db, batchId),
          startsWith(accountCode, anaHesapKodu(kod)),
          sql`${dotted} || '.' GLOB ${`${canonicalCode(kod)}.*`}`,
          between(txDate, baslangic, bitis),
          notInArray(ay, [...leftOut]),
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
      and(movementsOf(db, batchId), startsWithAny(accountCode, anaKodlar), between(txDate, baslangic, bitis)),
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

/**
 * Debit less credit of each account whose code begins so, up to a day. Opening vouchers count; the closing one with
 * which a file ends would leave nothing.
 */
export function muavinHesapNetleri(db: Db, batchId: string, onekler: readonly string[], bitis: string) {
  return db
    .select({ kod: accountCode, netMinor: sql<number>`${borcMinor} - ${alacakMinor}`, satir: count() })
    .from(ledgerEntries)
    .where(
      and(
        eq(batch, batchId),
        startsWithAny(accountCode, onekler),
        between(txDate, '', bitis),
        not(carriedVouchers(db, batchId).closing),
      ),
    )
    .groupBy(accountCode)
    .all();
}
