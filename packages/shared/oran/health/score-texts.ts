import { NOT_APPLICABLE_BAND_CODE } from '../../analiz/bands.ts';
import type { ScoreView } from '../../contracts/analiz/analiz-gorunum.ts';
import { EMPTY_VALUE, formatInteger, formatNumber } from '../../text/display.ts';

export type HealthComponent = ScoreView['health']['components'][number];

export function pointsText({
  points,
  band,
}: Pick<HealthComponent['ratios'][number], 'points' | 'band'>): string {
  if (points !== null) return formatInteger(points);
  return band && band !== NOT_APPLICABLE_BAND_CODE ? 'Puanlanmaz' : EMPTY_VALUE;
}

/** Someone could still bring what the ratio lacks; of amounts that allow no value nothing is awaited. */
export const awaitsData = ({ value, band, notCalculable }: HealthComponent['ratios'][number]): boolean =>
  value === null && band === null && !notCalculable;

/** "+15 puan", "−10 puan" */
export const gainText = (points: number): string => `${points > 0 ? '+' : ''}${formatInteger(points)} puan`;

/** The model's coefficients have three decimals. */
export const number = (value: string | null, decimals = 3): string =>
  value === null ? EMPTY_VALUE : formatNumber(value, decimals);
