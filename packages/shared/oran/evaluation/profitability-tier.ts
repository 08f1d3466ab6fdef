import { BAND_CODE_LABELS, type BandCode, type RatioBand } from '../../analiz/bands.ts';
import { D, type Decimal } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import type { RatioDefinition } from '../definitions/definition.ts';

export const PROFITABILITY_TIER_RULES = defined<{ flatTolerance: Decimal }>(
  { flatTolerance: D('0.005') },
  'Zevra kuralı: kârlılıkta yarım puandan az değişim yatay seyir sayılır; genel geçer kârlılık eşiği olmadığı için sektör verisi bağlanana kadar önceki dönemle karşılaştırılır.',
  '2026-10-17',
);

const MEANINGS: Readonly<Record<'KRITIK' | 'ZAYIF' | 'KABUL' | 'IYI', string>> = {
  KRITIK: 'Kârlılık negatif',
  ZAYIF: 'Kârlılık önceki döneme göre azalıyor',
  KABUL: 'Kârlılık önceki döneme göre yatay ya da karşılaştırılacak dönem yok',
  IYI: 'Kârlılık önceki döneme göre artıyor',
};

type Tier = keyof typeof MEANINGS & BandCode;

function tierOf(value: Decimal, previous: Decimal | null): Tier {
  if (value.lessThan(0)) return 'KRITIK';
  const change = previous && value.minus(previous);
  if (!change || change.abs().lessThan(PROFITABILITY_TIER_RULES.value.flatTolerance)) return 'KABUL';
  return change.greaterThan(0) ? 'IYI' : 'ZAYIF';
}

/** The band of a profitability ratio without bands of its own: how it stands against the previous period. */
export function profitabilityTier(
  value: Decimal,
  previous: Decimal | null,
  inflation?: Decimal | null,
): RatioBand {
  const real = (nominal: Decimal) => nominal.minus(inflation ?? 0);
  return tierBand(tierOf(real(value), previous && real(previous)), value);
}

/** Only the return on equity is critical above zero: it has to beat inflation. */
export const trailsInflation = (band: string, value: Decimal): boolean =>
  band === 'KRITIK' && !value.lessThan(0);

/** The tier that a run has stored by its code. */
export const storedTier = (band: string | null, value: Decimal | null): RatioBand | null =>
  band && value && isTier(band) ? tierBand(band, value) : null;

/**
 * Profitability has no general thresholds: until a sector gives it bands, it is judged by its trend. The tax rate
 * isn't, for more of it is not better.
 */
export const isTiered = ({
  bands,
  group,
  direction,
}: Pick<RatioDefinition, 'bands' | 'group' | 'direction'>): boolean =>
  !bands.length && group === 'KARLILIK' && direction === 'yuksek_iyi';

const isTier = (band: string): band is Tier => Object.hasOwn(MEANINGS, band);

const tierBand = (band: Tier, value: Decimal): RatioBand => ({
  band,
  label: BAND_CODE_LABELS[band],
  min: null,
  max: null,
  meaning: trailsInflation(band, value) ? 'Getiri enflasyonun altında' : MEANINGS[band],
});
