import { D, HUNDRED, ONE, roundTo } from '../money/decimal.ts';
import { parseAmount } from '../text/number-cell.ts';
import { percentOrNone } from '../text/percent.ts';

export const KPI_OPERATORS = ['gt', 'lt'] as const;
export const KPI_OPERATOR_LABELS = { gt: 'Büyüktür', lt: 'Küçüktür' } as const;

/** Of what a user has set to watch a ratio: a KPI threshold or a risk rule. */
export const WATCH_STATUSES = ['aktif', 'pasif', 'arsiv'] as const;
export type WatchStatus = (typeof WATCH_STATUSES)[number];
export const RULE_STATUS_TEXT = { aktif: 'Etkin', pasif: 'Durduruldu', arsiv: 'Arşivde' } as const;

const STORED_PLACES = 6;
const SHOWN_PLACES = 4;

/** A percentage becomes a fraction; in any other unit a point before groups of three separates thousands, in "1.5" the decimals. */
export function thresholdToStored(unit: string, text: string): string | null {
  if (unit === '%') return percentOrNone(text, { signed: true });
  const value = /^\s*[-−]?[\d.,\s]+$/.test(text) ? parseAmount(text) : null;
  return value && roundTo(value, STORED_PLACES).plus(0).toFixed(STORED_PLACES);
}

export const storedToText = (unit: string, stored: string): string =>
  roundTo(D(stored).times(unit === '%' ? HUNDRED : ONE), SHOWN_PLACES)
    .toFixed()
    .replace('.', ',');
