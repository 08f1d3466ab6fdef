/*
 * Loads the stored rates of a window that ends on the given date, in the form the rate lookup
 * takes.
 */
import { addDays, previousBusinessDay } from '#shared/dates/iso-date.ts';
import { FX_LOOKBACK_DAYS } from '#shared/kur/fx-rate.ts';
import { type RateTableRow, toEngineFxRate } from '#shared/kur/rate-lookup.ts';
import type { Db } from '../db/connection.ts';
import { listFxRates } from '../db/stores/kur/fx-rates.ts';

/** The rates that a conversion on that date can reach. */
export function loadRateTable(db: Db, date: string): RateTableRow[] {
  const from = addDays(previousBusinessDay(date), -FX_LOOKBACK_DAYS.value);
  // The huge limit keeps rows of the window from being cut off.
  return listFxRates(db, { from, to: date, limit: Number.MAX_SAFE_INTEGER }).map(toEngineFxRate);
}
