import { and, asc, between, desc, eq, not, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import type { CarriedVouchers } from '../belge/carried-vouchers.ts';
import { startsWithAny } from '../conditions.ts';
import { total } from '../totals.ts';

interface CounterpartyOptions {
  anaHesaplar: readonly string[];
  /** Balances count the opening entries; the year's movements don't. */
  bakiye: boolean;
  carried: CarriedVouchers;
  from: string;
  to: string;
}

const { accountCode, accountName, counterpartyCode, counterpartyName } = ledgerEntries;

/** The largest turnover first. */
export function* muavinKarsiTaraflar(
  db: Db,
  batchId: string,
  { anaHesaplar, bakiye, carried: { opening, closing }, from, to }: CounterpartyOptions,
) {
  const anahtar = sql<string>`coalesce(nullif(${counterpartyCode}, ''), ${accountCode})`;
  const [borcMinor, alacakMinor] = [total(ledgerEntries.debitMinor), total(ledgerEntries.creditMinor)];
  yield;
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
        eq(ledgerEntries.batchId, batchId),
        startsWithAny(accountCode, anaHesaplar),
        between(ledgerEntries.txDate, from, to),
        not(closing),
        bakiye ? undefined : not(opening),
      ),
    )
    .groupBy(anahtar)
    .orderBy(desc(sql`${borcMinor} + ${alacakMinor}`), asc(anahtar))
    .all();
}
