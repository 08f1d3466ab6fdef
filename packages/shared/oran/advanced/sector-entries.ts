// Sector figures that a company has entered for itself.
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { figureUnitOf, type RatioDefinition } from '../definitions/definition.ts';
import type { RatioResult } from '../evaluation/result.ts';
import type { SectorAssessment } from '../sektor/positions.ts';

export const SECTOR_BENCHMARK_RULES = defined(
  { maxEntries: 200, sourceMin: 3 },
  'Zevra kuralı: bütün oranların birkaç yılı sığar; kaynağı yazılmayan sektör değeri doğrulanamaz.',
  '2026-10-17',
);

/**
 * Labels are keyed by the same four names as SECTOR_VALUE_KEYS, so a statistic added to one has to
 * be added to the other.
 */
export const SECTOR_VALUE_LABELS = {
  average: 'Sektör ortalaması',
  median: 'Sektör medyanı',
  lowerQuartile: 'Alt çeyrek',
  upperQuartile: 'Üst çeyrek',
} as const;
export const SECTOR_VALUE_KEYS = ['average', 'median', 'lowerQuartile', 'upperQuartile'] as const;
export type SectorValueKey = (typeof SECTOR_VALUE_KEYS)[number];

/**
 * One statistic per key, as decimal text, or null when the company left it out.
 */
interface Entry extends Record<SectorValueKey, string | null> {
  id: string;
  metricCode: string;
  year: number;
  source: string;
  status: string;
}

/**
 * Reads the sign of firm minus sector against the ratio's direction. Equal values, and ratios for
 * which neither high nor low is good, come out neutral. With a difference of −0.2 and a direction
 * other than 'yuksek_iyi', gt(0) is false and so is the comparison with 'yuksek_iyi'; the two
 * agree, which gives 'olumlu'.
 */
function assessmentOf({ direction }: RatioDefinition, difference: Decimal | null): SectorAssessment {
  if (!difference) return 'bilinmiyor';
  if (difference.isZero() || direction === 'orta_iyi' || direction === 'bant_ici_iyi') return 'notr';
  return difference.gt(0) === (direction === 'yuksek_iyi') ? 'olumlu' : 'olumsuz';
}

/** Each ratio beside its latest entry that isn't of a later year: against its median, else its average. */
export function compareWithSector(
  entries: readonly Entry[],
  ratios: readonly RatioResult[],
  periodYear: number,
) {
  // Ascending years let findLast below pick the most recent entry. For a period in 2024, entries
  // of 2022, 2023 and 2025 leave 2023 as the match. The sort is stable, so of two entries for one
  // year the later in the input wins.
  const usable = entries
    .filter(({ status, year }) => status === 'aktif' && year <= periodYear)
    .toSorted((a, b) => a.year - b.year);
  return ratios.flatMap(({ code, def, figure: firm }) => {
    const entry = usable.findLast(({ metricCode }) => metricCode === code);
    // A ratio without a usable entry gets no row at all, rather than a row of blanks.
    if (!entry) return [];
    const unit = figureUnitOf(def.unit);
    const statistic = (key: SectorValueKey): Figure | null =>
      entry[key] === null ? null : figure(entry[key], [], { unit });
    const reference = statistic('median') ?? statistic('average');
    // A firm value of 1.8 against a median of 1.5 gives 0.3, carrying the firm's status. When
    // nothing can be subtracted, the note blames the entry first and the firm's own ratio second.
    const difference =
      reference && firm.value
        ? figure(firm.value.minus(reference.value ?? ZERO), [], { unit, status: firm.status })
        : missing(
            reference ? (firm.note ?? `${def.name} hesaplanamadı.`) : 'Kayıtta medyan ya da ortalama yok.',
            [],
            [],
            unit,
          );
    return {
      code,
      name: def.name,
      unit: def.unit,
      year: entry.year,
      source: entry.source,
      firm,
      difference,
      average: statistic('average'),
      median: statistic('median'),
      lowerQuartile: statistic('lowerQuartile'),
      upperQuartile: statistic('upperQuartile'),
      assessment: assessmentOf(def, difference.value),
    };
  });
}
