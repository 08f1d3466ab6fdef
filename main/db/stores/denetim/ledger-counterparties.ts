import { and, asc, between, desc, eq, type SQL, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { journalLines, type ledgerBatches, ledgerEntries } from '../../schema/index.ts';
import { DEVIR_ACILIS, KAPANIS, says } from '../belge/carried-vouchers.ts';
import { startsWithAny } from '../conditions.ts';
import { total } from '../totals.ts';

type Batch = Pick<typeof ledgerBatches.$inferSelect, 'id' | 'source' | 'journalImportId'>;

interface CounterpartyOptions {
  anaHesaplar: readonly string[];
  /** Balances count the opening entries; the year's movements don't. */
  bakiye: boolean;
  from: string;
  to: string;
}

const { accountCode, accountName, counterpartyCode, counterpartyName } = ledgerEntries;

function counted({ source, journalImportId }: Batch, bakiye: boolean): SQL {
  if (source === 'yevmiye' && journalImportId) {
    const leftOut = bakiye ? sql`= 'kapanis'` : sql`<> 'normal'`;
    return sql`NOT EXISTS (SELECT 1 FROM ${journalLines} WHERE ${journalLines.importId} = ${journalImportId} AND ${journalLines.rowNo} = ${ledgerEntries.rowNo} AND ${journalLines.lineClass} ${leftOut})`;
  }
  return sql`NOT ${says(bakiye ? KAPANIS : [...KAPANIS, ...DEVIR_ACILIS])}`;
}

/** The largest turnover first. */
export function muavinKarsiTaraflar(
  db: Db,
  batch: Batch,
  { anaHesaplar, bakiye, from, to }: CounterpartyOptions,
) {
  const anahtar = sql<string>`coalesce(nullif(${counterpartyCode}, ''), ${accountCode})`;
  const [borcMinor, alacakMinor] = [total(ledgerEntries.debitMinor), total(ledgerEntries.creditMinor)];
  return db
    .select({
      anahtar,
      borcMinor,
      alacakMinor,
      ad: sql<string | null>`max(coalesce(nullif(${counterpartyName}, ''), ${accountName}))`,
    })
    .from(ledgerEntries)
    .where(
      and(
        eq(ledgerEntries.batchId, batch.id),
        startsWithAny(accountCode, anaHesaplar),
        between(ledgerEntries.txDate, from, to),
        counted(batch, bakiye),
      ),
    )
    .groupBy(anahtar)
    .orderBy(desc(sql`${borcMinor} + ${alacakMinor}`), asc(anahtar))
    .all();
}
