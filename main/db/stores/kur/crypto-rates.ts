/*
 * Keeps crypto prices by coin and time of fetch, in the database that sharedDataOf gives for the
 * handle. Each fetch adds rows beside the older ones, so reading picks the newest per coin and
 * pruning removes what is too old.
 */
import { lt, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { newId } from '../../ids.ts';
import { cryptoRates } from '../../schema/index.ts';
import { sharedDataOf } from '../../shared-data.ts';

export type CryptoRateRow = typeof cryptoRates.$inferSelect;
export type CryptoRateInput = Omit<CryptoRateRow, 'id' | 'fetchedAt'>;

/** Keeps the prices of one fetch; gives their number. */
export function insertCryptoRates(db: Db, prices: readonly CryptoRateInput[], fetchedAt: string): number {
  for (const price of prices)
    sharedDataOf(db)
      .insert(cryptoRates)
      .values({ ...price, id: newId(), fetchedAt })
      .onConflictDoUpdate({ target: [cryptoRates.coinId, cryptoRates.fetchedAt], set: price })
      .run();
  return prices.length;
}

/** Each asset's newest price, in the order of the list. */
export function latestCryptoRates(db: Db, coinIds: readonly string[]): CryptoRateRow[] {
  const rows = sharedDataOf(db)
    .select()
    .from(cryptoRates)
    .where(
      sql`(${cryptoRates.coinId}, ${cryptoRates.fetchedAt}) IN (
        SELECT value, (SELECT max(fetched_at) FROM crypto_rates WHERE coin_id = value)
        FROM json_each(${JSON.stringify(coinIds)}))`,
    )
    .all();
  // The query promises no order, so the list of ids gives it. A coin without a price is left out.
  const newest = new Map(rows.map((row) => [row.coinId, row]));
  return coinIds.flatMap((coinId) => newest.get(coinId) ?? []);
}

/**
 * A price fetched exactly at the limit stays. A coin whose newest price is older loses that one,
 * too.
 */
export function pruneCryptoRates(db: Db, before: string): void {
  sharedDataOf(db).delete(cryptoRates).where(lt(cryptoRates.fetchedAt, before)).run();
}
