import { lastWorkingDay } from '../dates/due-day.ts';
import { addDays, previousBusinessDay } from '../dates/iso-date.ts';
import type { Decimal } from '../money/decimal.ts';
import { type SourceRef, src } from '../money/source-ref.ts';
import { readDecimal } from '../text/display.ts';
import {
  FX_LOOKBACK_DAYS,
  type FxSource,
  RATE_FIELD_LABEL,
  type RateField,
  type RateQuotes,
} from './fx-rate.ts';

/** A stored rate as calculations use it. */
export interface RateTableRow extends RateQuotes {
  id?: string;
  fetchedAt: string;
  rateDate: string;
  currency: string;
  /** The number of currency units for which the rates are quoted. */
  unit: number;
  source: FxSource;
}

/** A row of the rate table in the database; one without a usable unit is quoted for a single unit. */
export function toEngineFxRate(
  row: Omit<RateTableRow, 'unit' | 'source'> & { unit: string; source: string },
): RateTableRow {
  const unit = Number(row.unit);
  return {
    ...row,
    unit: unit > 0 && Number.isFinite(unit) ? unit : 1,
    source: row.source === 'TCMB' ? 'TCMB' : 'manuel',
  };
}

export interface RateOptions {
  rateField?: RateField;
  /** The day whose bulletin counts: the business day before the calculation, or its own day. */
  basis?: 'onceki_is_gunu' | 'ayni_gun';
  lookbackDays?: number;
}

export interface RateLookup {
  row: RateTableRow;
  /** Lira for one unit of the currency. */
  rate: Decimal;
  /** The day that the basis asks for; on a weekend or holiday the working day before it, whose rate still holds. */
  targetDate: string;
  /** The rate is of the day asked for, not an older one that stands in. */
  exact: boolean;
}

/**
 * The rate that counts for a calculation on a date: the newest that isn't older than the look-back. What a user
 * typed for the date itself counts at once, a bulletin from the next business day on.
 */
export function findRate(
  table: readonly RateTableRow[],
  currency: string,
  date: string,
  {
    rateField = 'forexSelling',
    basis = 'onceki_is_gunu',
    lookbackDays = FX_LOOKBACK_DAYS.value,
  }: RateOptions = {},
): RateLookup | null {
  const asked = basis === 'ayni_gun' ? date : previousBusinessDay(date);
  const targetDate = lastWorkingDay(asked);
  const daysUntil = (last: string) => ({ first: addDays(last, -lookbackDays), last });
  const days = { TCMB: daysUntil(asked), manuel: daysUntil(date) };
  let found: RateLookup | null = null;
  for (const row of table) {
    if (row.currency !== currency || (found && !isNewer(row, found.row))) continue;
    const { first, last } = days[row.source];
    const quote = readDecimal(row[rateField]);
    if (!quote || row.rateDate < first || row.rateDate > last) continue;
    const exact = row.rateDate === last || (row.rateDate >= targetDate && row.rateDate <= asked);
    found = { row, rate: quote.dividedBy(row.unit), targetDate, exact };
  }
  return found;
}

/** On one day the bulletin comes before what a user typed. */
const isNewer = (row: RateTableRow, other: RateTableRow): boolean =>
  row.rateDate > other.rateDate || (row.rateDate === other.rateDate && row.source === 'TCMB');

export function rateSource(
  { row, rate }: RateLookup,
  currency: string,
  field: RateField = 'forexSelling',
): SourceRef {
  const { id, rateDate, source } = row;
  return src(
    'kur',
    id ?? `${rateDate}:${currency}:${source}`,
    `${currency} · ${source} ${RATE_FIELD_LABEL[field]} · ${rateDate}`,
    { table: 'fx_rates', date: rateDate, amount: rate },
  );
}
