/*
 * Explains a period's return on equity by its factors, and its change since the previous period by
 * a bridge between the two. buildDupontAnalysis is the entry: it has each period split into three
 * and into five factors, bridges both versions and words the comments mainly from the three-factor
 * results. Without a previous period the previous splits and the bridges are null, and a comment
 * says what is lacking. The estimated flag reaches the current period and the bridge, but not the
 * previous period's own figures.
 */
import type { ExtendedRatioSnapshot } from '../../analiz/snapshot/amounts.ts';
import { profitObstacle } from '../../analiz/snapshot/ratio-snapshot.ts';
import { type Decimal, HUNDRED, ONE, toRatio, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { isInterimPeriod } from '../../sirket/periods/period-length.ts';
import { formatPercent, formatRatio } from '../../text/display.ts';
import { formatNumberTR } from '../../text/numbers.ts';
import {
  annualisedText,
  DUPONT_LABELS,
  type DupontCode,
  type DupontDecomposition,
  type DupontStages,
  decompose,
  type FactorValues,
  orderOf,
  rawFactors,
  roeSources,
} from './dupont.ts';

export interface DupontBridge {
  stages: DupontStages;
  available: boolean;
  reason: string | null;
  previousRoe: Figure;
  currentRoe: Figure;
  /**
   * Empty when the bridge isn't available. Otherwise the effects add up to total, apart from the
   * rounding of each one.
   */
  steps: { code: DupontCode; label: string; effect: Figure }[];
  total: Figure;
  /** The step with the largest effect. */
  dominant: DupontCode | null;
}

const productOf = (values: FactorValues): Decimal =>
  [...values.values()].reduce((product, value) => product.times(value), ONE);

/** From the previous return to the current one, one factor after the other; another order gives other effects. */
export function bridge(
  current: ExtendedRatioSnapshot,
  previous: ExtendedRatioSnapshot,
  stages: DupontStages,
  estimated: boolean,
): DupontBridge {
  // The factors are taken unrounded, so that rounding touches just the finished effects and not
  // the running product.
  const before = rawFactors(previous, stages);
  const after = rawFactors(current, stages);
  // Of the five factors one is the tax.
  const obstacle = profitObstacle(current.base, previous.base, stages === 3 ? 'net' : 'beforeTax');
  if ('reason' in before || 'reason' in after || obstacle) {
    // Each period that can't be split is named with its own reason. The profit obstacle is told
    // only when both periods could be split.
    const causes = [
      'reason' in before && `önceki dönem — ${before.reason}`,
      'reason' in after && `cari dönem — ${after.reason}`,
      !('reason' in before || 'reason' in after) && `${obstacle}.`,
    ];
    const reason = `Dönemler arası köprü kurulamadı: ${causes.filter(Boolean).join(' ')}`;
    const none = missing(reason, [], [], 'yuzde');
    return {
      stages,
      available: false,
      reason,
      previousRoe: none,
      currentRoe: none,
      steps: [],
      total: none,
      dominant: null,
    };
  }
  // The previous return isn't given these options, so an estimated current period doesn't mark it
  // as estimated.
  const options = { unit: 'yuzde', status: estimated ? 'tahmini' : 'kesin' } as const;
  // A copy, because the loop overwrites it factor by factor while before.values must stay as it
  // was.
  const moving = new Map(before.values);
  // Each effect is the product after one factor is swapped less the product before, with the
  // earlier factors already at their current values. Margin 0.10 to 0.12, turnover 1 to 1.5 and a
  // multiplier of 2 go from 0.20 over 0.24 to 0.36: effects 0.04, 0.12 and 0. The running product
  // must be read before the set.
  const effects = orderOf(stages).map((code) => {
    const running = productOf(moving);
    moving.set(code, after.values.get(code) ?? ZERO);
    return { code, effect: toRatio(productOf(moving).minus(running)) };
  });
  // The dominant step is chosen by absolute size, so a large fall can win; on a tie the earlier
  // factor stays.
  return {
    stages,
    available: true,
    reason: null,
    previousRoe: figure(toRatio(before.roe), roeSources(previous), { unit: 'yuzde' }),
    currentRoe: figure(toRatio(after.roe), roeSources(current), options),
    steps: effects.map(({ code, effect }) => {
      const { label } = DUPONT_LABELS[code];
      const note = `${label} önceki dönemden cari döneme taşındığında ROE'deki değişim (sıralı ikame).`;
      return { code, label, effect: figure(effect, [], { ...options, note }) };
    }),
    total: figure(toRatio(after.roe.minus(before.roe)), [], options),
    dominant: effects.reduce((largest, next) => (next.effect.abs().gt(largest.effect.abs()) ? next : largest))
      .code,
  };
}

export interface DupontAnalysis {
  current3: DupontDecomposition;
  current5: DupontDecomposition;
  previous3: DupontDecomposition | null;
  previous5: DupontDecomposition | null;
  bridge3: DupontBridge | null;
  bridge5: DupontBridge | null;
  comments: string[];
}

export function buildDupontAnalysis(
  current: ExtendedRatioSnapshot,
  previous: ExtendedRatioSnapshot | null,
  { estimated }: { estimated: boolean },
): DupontAnalysis {
  const current3 = decompose(current, 3, estimated);
  const current5 = decompose(current, 5, estimated);
  const bridge3 = previous && bridge(current, previous, 3, estimated);
  const { periodMonths } = current.base;
  // If the current period can't be split, its reason takes the place of the equation.
  const comments = [
    current3.reason ?? productSentence(current3),
    ...(bridge3 ? bridgeSentences(bridge3) : ['Dönemler arası köprü için önceki dönem verisi gerekir.']),
  ];
  // When the three-factor split fails too, the five-factor one has stopped at the same check, and
  // its reason would repeat the first comment.
  if (current3.available && current5.reason) comments.push(current5.reason);
  if (current3.available && isInterimPeriod(periodMonths))
    comments.push(
      `${annualisedText(periodMonths)}; Oranlar ve Yorumlar’daki yıllıklandırılmış ROE ile aynıdır ve tahminidir.`,
    );
  return {
    current3,
    current5,
    previous3: previous && decompose(previous, 3, false),
    previous5: previous && decompose(previous, 5, false),
    bridge3,
    bridge5: previous && bridge(current, previous, 5, estimated),
    comments,
  };
}

/**
 * The names are bound by position, so this holds for the three-factor split in the order of ORDER3
 * and no other.
 */
function productSentence({ roe, factors }: DupontDecomposition): string {
  const [margin, turnover, multiplier] = factors.map((factor) => factor.figure.value);
  return `ROE ${formatPercent(roe.value)} = net kâr marjı ${formatPercent(margin)} × aktif devir hızı ${formatRatio(turnover)} × özkaynak çarpanı ${formatRatio(multiplier)}.`;
}

/**
 * A fraction of 0.16 becomes 16 points.
 */
const points = (fraction: Decimal): string => `${formatNumberTR(fraction.times(HUNDRED), 1)} puan`;

function bridgeSentences({ total, steps, dominant }: DupontBridge): string[] {
  const largest = steps.find(({ code }) => code === dominant);
  // An unavailable bridge has no total and no dominant step, so it adds no sentence; its reason
  // isn't repeated in the comments.
  if (!total.value || !largest?.effect.value) return [];
  return [
    `ROE önceki döneme göre ${points(total.value.abs())} ${total.value.lt(0) ? 'geriledi' : 'yükseldi'}; en büyük etki ${largest.label.toLocaleLowerCase('tr')} bileşeninden geldi (${points(largest.effect.value)}).`,
    ...(dominant === 'OZKAYNAK_CARPANI'
      ? [
          'Kaldıraç kaynaklı ROE değişimi, marj ve verimlilik kaynaklı değişimle aynı kalitede değildir; borç artışının sürdürülebilirliği ayrıca değerlendirilmelidir.',
        ]
      : []),
  ];
}
