import { formatDateTime } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';

/** The time of day of something from today, else its date too. */
export function formatClock(time: string, now: Date): string {
  const moment = new Date(time);
  if (Number.isNaN(moment.getTime())) return EMPTY_VALUE;
  const text = formatDateTime(moment);
  return moment.toDateString() === now.toDateString() ? text.slice(-'hh:mm'.length) : text;
}

const CRYPTO_STALE_MINUTES = 30;
const CRYPTO_OUTDATED_HOURS = 24;
const MS_PER_MINUTE = 60_000;

export type CryptoFreshness = 'yok' | 'taze' | 'eski' | 'guncel_degil';

/** How much prices of that time still tell. */
export function cryptoFreshness(fetchedAt: string | null, now: Date): CryptoFreshness {
  const fetched = fetchedAt ? Date.parse(fetchedAt) : Number.NaN;
  if (Number.isNaN(fetched)) return 'yok';
  const minutes = (now.getTime() - fetched) / MS_PER_MINUTE;
  if (minutes > CRYPTO_OUTDATED_HOURS * 60) return 'guncel_degil';
  return minutes > CRYPTO_STALE_MINUTES ? 'eski' : 'taze';
}
