/*
 * Finds the rates for valuing foreign currency accounts at an end date and brings each to one unit
 * of its currency.
 */
import type { ClosingFxRate } from '#engine/kapanis/records.ts';
import { foreignCurrencyCodesInLines } from '#shared/analiz/accounts/account-currencies.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { readDecimal } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { latestFxRatesByKind } from '../../db/stores/kur/fx-rates.ts';

/** The buying rates, by which VUK article 280 values, of the currencies that the accounts name. */
export function fxRatesFor(db: Db, lines: readonly ParsedMizanLine[], endDate: string): ClosingFxRate[] {
  const currencies = foreignCurrencyCodesInLines(lines);
  if (!currencies.length) return [];
  return latestFxRatesByKind(db, currencies, endDate).flatMap((day) => {
    const quote = readDecimal(day.forexBuying);
    // A currency without a positive buying rate is left out, so no account is valued at zero.
    if (!quote?.greaterThan(0)) return [];
    const unit = readDecimal(day.unit);
    const { id, source } = day.sources.forexBuying ?? day;
    // A quote may stand for several units: 25 for 100 JPY gives 0.25. Without a usable unit the
    // quote stands as it is.
    const rate = unit?.greaterThan(0) ? quote.dividedBy(unit) : quote;
    return { id, source, rate, currency: day.currency, rateDate: day.rateDate };
  });
}
