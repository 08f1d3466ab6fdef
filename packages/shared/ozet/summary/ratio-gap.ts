// How far a ratio is from the next better band, and what it takes to get there.

import { type BandCode, findBand } from '../../analiz/bands.ts';
import { D, type Decimal, ZERO } from '../../money/decimal.ts';
import { estimated, type Figure } from '../../money/figure.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { judgedBand } from '../../oran/health/judged-band.ts';
import { formatTRY } from '../../text/display.ts';
import { formatRatioValue } from '../../text/ratio-value.ts';
import type { CompanySummaryInput, SummaryRatio } from './input.ts';
import { UNBANDED_POSITIVE_PROFIT_BAND } from './rules.ts';
import { distinctSources, lowered } from './sentences.ts';

/** The band by which the summary judges a ratio. */
export function effectiveBand(ratio: SummaryRatio): BandCode | null {
  const {
    band,
    figure: { value },
    negativeIsCritical,
    group,
    direction,
  } = ratio;
  // A banded ratio is left to judgedBand; the lines below decide for ratios without a band.
  if (band) return judgedBand(ratio);
  if (!value) return null;
  const profit = group === 'KARLILIK' && direction === 'yuksek_iyi';
  // Without a band the sign decides. A value of -0.05 is KRITIK for a flagged ratio or for a
  // profit ratio where high is good; for other ratios it stays unjudged.
  if (value.lt(0)) return negativeIsCritical || profit ? 'KRITIK' : null;
  return profit ? UNBANDED_POSITIVE_PROFIT_BAND.value : null;
}

interface RatioGap {
  target: Decimal;
  /**
   * Null when the target is plain zero or no neighbouring band shares the bound.
   */
  targetLabel: string | null;
  direction: 'up' | 'down';
}

/** One band step toward the good band, not the whole way. */
export function ratioGap(ratio: SummaryRatio): RatioGap | null {
  const {
    band,
    bands,
    figure: { value },
  } = ratio;
  if (!value) return null;
  // With no bands to climb, the one goal is to bring a flagged deficit up to zero.
  if (!band)
    return ratio.negativeIsCritical && value.lt(0)
      ? { target: ZERO, targetLabel: null, direction: 'up' }
      : null;
  const good = findBand(ratio, 'IYI');
  const current = findBand(ratio, band);
  if (band === 'IYI' || band === 'ASIRI' || !good || !current) return null;
  const { min, max } = current;
  // The current band lies above the good one, so the ratio must fall to its own lower bound. With
  // good up to 45 and current 60–90, the target is 60. The neighbour's label is found by strict
  // equality, so adjoining bands must store the shared bound identically.
  if (good.max && min && D(min).gte(good.max))
    return {
      target: D(min),
      targetLabel: bands.find((other) => other.max === min)?.label ?? null,
      direction: 'down',
    };
  // The mirror case: with good from 1.5 and current 1.0–1.5, the target is 1.5, upwards.
  if (good.min && max && D(max).lte(good.min))
    return {
      target: D(max),
      targetLabel: bands.find((other) => other.min === max)?.label ?? null,
      direction: 'up',
    };
  return null;
}

type PerDay = CompanySummaryInput['workingCapitalDays'];

/**
 * Ratios in days whose single day has a money value. A ratio in days without a row here gets no
 * impact.
 */
const DAY_RATIOS: Readonly<Partial<Record<string, { perDay: keyof PerDay; subject: string }>>> = {
  DSO: { perDay: 'sales', subject: 'Tahsil süresi' },
  DIO: { perDay: 'costs', subject: 'Stokta kalma süresi' },
};

export function ratioImpact(ratio: SummaryRatio, days: PerDay): { figure: Figure; text: string } | null {
  const {
    code,
    name,
    unit,
    numerator,
    denominator,
    figure: { value, sources },
  } = ratio;
  // An amount of zero or less gives null, so the branches below need no sign check of their own.
  const impact = (amount: Decimal, text: string, further: readonly SourceRef[] = []) =>
    amount.gt(0)
      ? { text, figure: estimated(amount, distinctSources(sources, further), text, 'para') }
      : null;
  if (!value) return null;
  // The value is itself money: -250 means a gap of 250, while a surplus turns negative here and is
  // dropped.
  if (unit === 'TL')
    return ratio.negativeIsCritical
      ? impact(
          value.negated(),
          `${name} açığı ${formatTRY(value.abs())}; dönen varlıkların en az bu kadar artması veya kısa vadeli borçların bu kadar azalması gerekir.`,
        )
      : null;
  const gap = ratioGap(ratio);
  if (!gap) return null;
  const target = formatRatioValue(unit, gap.target);
  const arrival = gap.targetLabel ? `"${gap.targetLabel}" banda (${target})` : `${target} düzeyine`;
  if (unit === 'gün') {
    const row = DAY_RATIOS[code];
    const oneDay = row && days[row.perDay];
    if (!row || !oneDay?.value || gap.direction !== 'down') return null;
    // Part days round up: 62.3 days against a target of 60 counts as 3, and at 1,000 a day that
    // frees 3,000.
    const count = value.minus(gap.target).ceil();
    const amount = count.times(oneDay.value);
    return impact(
      amount,
      `${row.subject} ${count} gün kısalarak ${arrival} inerse yaklaşık ${formatTRY(amount)} nakit serbest kalır.`,
      oneDay.sources,
    );
  }
  if (!numerator.value || !denominator.value?.gt(0)) return null;
  const up = gap.direction === 'up';
  // Solves target = numerator / denominator for the numerator, with the denominator fixed. Target
  // 1.5, denominator 200 and numerator 220 need 80 more. Downwards the sign flips, so the amount
  // is positive either way.
  const amount = gap.target
    .times(denominator.value)
    .minus(numerator.value)
    .times(up ? 1 : -1);
  return impact(
    amount,
    `${name}: ${arrival} ulaşmak için ${lowered(denominator.label)} sabitken ${lowered(numerator.label)} tarafında yaklaşık ${formatTRY(amount)} ${up ? 'artış' : 'azalış'} gerekir.`,
  );
}
