import { bandScale, findBand, type RatioBand } from '../../analiz/bands.ts';
import { decimalText } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import type { RatioDefinition } from '../definitions/definition.ts';
import type { ThresholdOverride } from '../definitions/overrides.ts';
import { isSectorBandSource, type SectorDataset, type SectorStats, sectorSetLabel } from './dataset.ts';
import { SECTOR_METRICS, type SectorMetric } from './metrics.ts';

export const SECTOR_BAND_RULE = defined<string>(
  'çeyrek bant kuralı: bant sınırları alt ve üst çeyrektir',
  'Zevra kuralı: sektörün en iyi dörtte biri iyi, en zayıf dörtte biri zayıf sayılır; ortası iyi olan oranda iyi bant çeyrekler arasıdır.',
  '2026-10-21',
);

/** The bands that the quartiles give a ratio, the lowest first; none unless all three are known and in order. */
export function deriveSectorBands(
  { direction, negativeCritical }: SectorMetric,
  { lowerQuartile, median, upperQuartile }: SectorStats,
  label: string,
): RatioBand[] | null {
  if (!lowerQuartile || !median || !upperQuartile) return null;
  if (lowerQuartile.greaterThan(median) || median.greaterThan(upperQuartile)) return null;
  const [low, high] = [decimalText(lowerQuartile), decimalText(upperQuartile)];
  const below = `sektörün (${label}) alt çeyreğinin altında`;
  const between = `sektörün (${label}) medyanı çevresinde (çeyrekler arası)`;
  const above = `sektörün (${label}) üst çeyreğinde veya üstünde`;
  switch (direction) {
    case 'dusuk_iyi':
      return bandScale(['IYI', `${below}; sektörün en iyi dörtte birinde`], low, ['KABUL', between], high, [
        'ZAYIF',
        above,
      ]);
    case 'orta_iyi':
      // Nobody is told to pay his suppliers later.
      return bandScale(['KABUL', `${below}; bilgi bölgesi`, { info: true }], low, ['IYI', between], high, [
        'ZAYIF',
        above,
      ]);
    case 'yuksek_iyi': {
      // Where a quarter of the sector makes a loss, a loss is weak but nothing out of the ordinary.
      const hasCritical = negativeCritical && !lowerQuartile.lessThan(0);
      return bandScale(
        ...(hasCritical ? ([['KRITIK', 'Negatif değer'], '0'] as const) : []),
        ['ZAYIF', below],
        low,
        ['KABUL', between],
        high,
        ['IYI', `${above}; sektörün en iyi dörtte biri`],
      );
    }
  }
}

/** The bands that a set gives the ratio of a metric, if it gives any. */
export function bandsOfSet(set: SectorDataset, metric: SectorMetric): RatioBand[] | null {
  const stats = set.metrics[metric.code];
  return metric.core && stats ? deriveSectorBands(metric, stats, sectorSetLabel(set)) : null;
}

export function sectorBandBasis(set: SectorDataset, { label }: SectorMetric): string {
  const { file, accessedAt } = set.source;
  const origin = [sectorSetLabel(set), file && `dosya ${file}`, accessedAt && `erişim ${accessedAt}`];
  return `${origin.filter(Boolean).join(', ')}: ${label} bantları sektör alt çeyreği, medyanı ve üst çeyreğinden türetildi (${SECTOR_BAND_RULE.value}). Veri seti birincil dosyayla karşılaştırılıp doğrulanmalıdır.`;
}

/** The bands of a set by ratio code, to take the place of the general ones. */
export function sectorThresholdOverrides(set: SectorDataset): Record<string, ThresholdOverride> {
  const overrides: Record<string, ThresholdOverride> = {};
  for (const metric of SECTOR_METRICS.value) {
    const bands = bandsOfSet(set, metric);
    if (!bands) continue;
    overrides[metric.code] = {
      bands,
      source: sectorSetLabel(set),
      verificationStatus: 'DOGRULANMALI',
      basis: sectorBandBasis(set, metric),
      validFrom: `${set.year}-12-31`,
    };
  }
  return overrides;
}

/** Names a ratio's target as the quartile that it is; none for a target that no set gave. */
export function sectorTargetText(
  definition: Pick<RatioDefinition, 'bands' | 'thresholdSource'>,
  targetText: string,
  targetValue: string,
): string | null {
  const { thresholdSource } = definition;
  const good = isSectorBandSource(thresholdSource) && findBand(definition, 'IYI');
  if (!good || (targetValue !== good.min && targetValue !== good.max)) return null;
  const isLowerQuartile = targetValue === good.min ? good.max !== null : good.min === null;
  return `sektör hedefi ${targetText} — ${thresholdSource} ${isLowerQuartile ? 'alt' : 'üst'} çeyreği`;
}
