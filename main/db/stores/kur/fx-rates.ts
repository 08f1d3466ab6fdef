import { and, asc, between, count, desc, eq, max, sql } from 'drizzle-orm';
import { addDays } from '#shared/dates/iso-date.ts';
import { FX_LOOKBACK_DAYS, RATE_FIELDS, type RateField } from '#shared/kur/fx-rate.ts';
import type { Db } from '../../connection.ts';
import { newId } from '../../ids.ts';
import { fxRates } from '../../schema/index.ts';
import { sharedDataOf } from '../../shared-data.ts';
import { same, within } from '../conditions.ts';

// Rates belong to no company: those of the real data also count in the temporary company.

export type FxRateRow = typeof fxRates.$inferSelect;
export type FxRateInput = Omit<FxRateRow, 'id' | 'unit' | 'fetchedAt'> & { unit: number | string };

/** Writes the rates; a day, currency and source that is there gets the new values. Gives the number of rows. */
export function upsertFxRates(db: Db, rates: readonly FxRateInput[], fetchedAt: string): number {
  for (const rate of rates) {
    const { buying, selling, forexBuying, forexSelling } = rate;
    const values = { unit: String(rate.unit), buying, selling, forexBuying, forexSelling, fetchedAt };
    sharedDataOf(db)
      .insert(fxRates)
      .values({ ...rate, ...values, id: newId() })
      .onConflictDoUpdate({ target: [fxRates.currency, fxRates.rateDate, fxRates.source], set: values })
      .run();
  }
  return rates.length;
}

/** Each currency's rows of its newest day, up to the date if one is given; the row that counts comes first. */
function newestDays(db: Db, currencies: readonly string[], date = '9999-12-31'): Map<string, FxRateRow[]> {
  const rows = sharedDataOf(db)
    .select()
    .from(fxRates)
    .where(
      sql`(${fxRates.currency}, ${fxRates.rateDate}) IN (
        SELECT value, (SELECT max(rate_date) FROM fx_rates WHERE currency = value AND rate_date <= ${date})
        FROM json_each(${JSON.stringify(currencies)}))`,
    )
    // What a user typed wins over the bulletin of the same day.
    .orderBy(desc(eq(fxRates.source, 'manuel')), desc(fxRates.fetchedAt))
    .all();
  return Map.groupBy(rows, ({ currency }) => currency);
}

/** The rate that counts for each currency, in the order of the list. */
export function latestFxRates(db: Db, currencies: readonly string[], date?: string): FxRateRow[] {
  const days = newestDays(db, currencies, date);
  return currencies.flatMap((currency) => days.get(currency)?.at(0) ?? []);
}

/** A currency's newest day, each kind of rate taken from the best row that has it. */
export interface MergedFxRate extends FxRateRow {
  /** The row from which each rate came. */
  sources: Partial<Record<RateField, Pick<FxRateRow, 'source' | 'id'>>>;
}

export function latestFxRatesByKind(db: Db, currencies: readonly string[], date?: string): MergedFxRate[] {
  const days = newestDays(db, currencies, date);
  return [...new Set(currencies)].flatMap((currency) => mergeDay(days.get(currency) ?? []) ?? []);
}

function mergeDay(rows: readonly FxRateRow[]): MergedFxRate | undefined {
  const [first] = rows;
  if (!first) return undefined;
  const { id, rateDate, currency, unit, source, fetchedAt } = first;
  const merged: MergedFxRate = {
    id,
    rateDate,
    currency,
    unit,
    source,
    fetchedAt,
    sources: {},
    buying: null,
    selling: null,
    forexBuying: null,
    forexSelling: null,
  };
  for (const kind of RATE_FIELDS) {
    const row = rows.find((candidate) => candidate.unit === unit && candidate[kind]);
    if (!row) continue;
    merged[kind] = row[kind];
    merged.sources[kind] = { source: row.source, id: row.id };
  }
  return merged;
}

export interface FxRateFilter {
  currency?: string;
  /** ISO dates, both included. */
  from?: string;
  to?: string;
  limit?: number;
}

export const listFxRates = (db: Db, { currency, from, to, limit = 200 }: FxRateFilter = {}): FxRateRow[] =>
  sharedDataOf(db)
    .select()
    .from(fxRates)
    .where(and(same(fxRates.currency, currency), within(fxRates.rateDate, from, to)))
    .orderBy(desc(fxRates.rateDate), asc(fxRates.currency))
    .limit(limit)
    .all();

/** The currencies that have rates, in alphabetical order. */
export const listFxCurrencies = (db: Db): string[] =>
  sharedDataOf(db)
    .selectDistinct({ currency: fxRates.currency })
    .from(fxRates)
    .orderBy(asc(fxRates.currency))
    .all()
    .map(({ currency }) => currency);

/** Changes when a rate comes in by which a balance of the day could be valued; a revaluation takes older ones, too. */
export const fxRatesTrace = (db: Db, day: string, from = addDays(day, -FX_LOOKBACK_DAYS.value)) =>
  sharedDataOf(db)
    .select({ size: count(), fetchedAt: max(fxRates.fetchedAt) })
    .from(fxRates)
    .where(between(fxRates.rateDate, from, day))
    .get();
