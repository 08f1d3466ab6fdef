import { index, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { FxSource } from '#shared/kur/fx-rate.ts';
import { idColumn } from '../../columns.ts';
import { removableTable, table } from '../../table.ts';

/** Lira for `unit` units of the currency, as decimal text. */
export const fxRates = table(
  'fx_rates',
  {
    id: idColumn(),
    rateDate: text().notNull(),
    currency: text().notNull(),
    /** "1" or "100". */
    unit: text().notNull(),
    /** Banknotes (efektif). */
    buying: text(),
    selling: text(),
    /** Foreign exchange (döviz). */
    forexBuying: text(),
    forexSelling: text(),
    source: text().$type<FxSource>().notNull(),
    fetchedAt: text().notNull(),
  },
  (t) => [
    uniqueIndex('fx_rates_day_uq').on(t.currency, t.rateDate, t.source),
    index('fx_rates_date_idx').on(t.rateDate, t.currency),
  ],
);

export const cryptoRates = removableTable(
  'crypto_rates',
  {
    id: idColumn(),
    /** The price service's name for the asset. */
    coinId: text().notNull(),
    symbol: text().notNull(),
    name: text().notNull(),
    priceTry: text().notNull(),
    priceUsd: text(),
    /** In per cent. */
    change24h: text(),
    source: text().notNull(),
    fetchedAt: text().notNull(),
  },
  (t) => [
    uniqueIndex('crypto_rates_fetch_uq').on(t.coinId, t.fetchedAt),
    index('crypto_rates_fetched_idx').on(t.fetchedAt),
  ],
);
