// A quick check of a list of cash flows at one discount rate.

import { MAX_RATE_PERCENT } from '../../banka/kredi/terms.ts';
import { ENGINE_VERSION } from '../../data/versions.ts';
import { D, type Decimal, HUNDRED, toMoney, ZERO } from '../../money/decimal.ts';
import { estimated, missing } from '../../money/figure.ts';
import { fromMinor } from '../../money/minor.ts';
import { figuresToDto } from '../../wire/figure-dto.ts';
import { growthFactor } from '../faiz/time-value.ts';
import { inputSource, moneyCell, roundedRate } from '../hesap/output.ts';
import { discountedPaybackPeriod, paybackFigure, paybackPeriod } from '../hesap/payback.ts';
import { solveIrr } from '../yatirim/solvers/irr.ts';
import { npvOf } from '../yatirim/solvers/npv.ts';
import type { InvestmentInput } from './inputs.ts';
import type { InvestmentResult } from './results.ts';

/**
 * Shifts in percentage points, not relative changes: a base of 12 is tried at 2, 7, 12, 17 and 22.
 */
const SENSITIVITY_POINTS = [-10, -5, 0, 5, 10];
const SOURCES = [inputSource('yatirim-akislari', 'Girilen nakit akışları')];
const NOTE = 'İlk akış 0. dönemdir ve iskontolanmaz; diğerleri dönem sonunda gerçekleşmiş sayılır.';

function periodRows(flows: readonly Decimal[], rate: Decimal) {
  // Both sums carry over from row to row, so the flows must be visited in period order.
  let [cumulative, discounted] = [ZERO, ZERO];
  return flows.map((flow, period) => {
    // The negative exponent turns growth into discounting: at 10%, period 0 has factor 1 and
    // period 2 has 0.826446. Only the displayed text is rounded; the product below uses the full
    // factor.
    const factor = growthFactor(rate, -period);
    const presentValue = flow.times(factor);
    cumulative = cumulative.plus(flow);
    discounted = discounted.plus(presentValue);
    return {
      period,
      flow: moneyCell(flow),
      discountFactor: factor.toFixed(6),
      presentValue: moneyCell(presentValue),
      cumulative: moneyCell(cumulative),
      discountedCumulative: moneyCell(discounted),
    };
  });
}

/**
 * Takes the rate in percent, not as a fraction. Bad input does not throw: it comes back in the
 * same result shape with errors filled in.
 */
export function evaluateInvestment(flows: readonly Decimal[], discountRatePercent: Decimal) {
  // Both conditions are tested, so two problems are reported together; the false entries are
  // filtered out.
  const errors = [
    flows.length < 2 && 'En az iki dönemin nakit akışı girilmelidir.',
    (discountRatePercent.lessThan(0) || discountRatePercent.greaterThan(MAX_RATE_PERCENT.value)) &&
      `İskonto oranı 0 ile ${MAX_RATE_PERCENT.value} arasında olmalıdır.`,
  ].filter((problem) => problem !== false);
  if (errors.length) {
    // One missing figure holding the joined messages stands for all four results, so a reader of
    // any one of them sees the reason.
    const unknown = missing(errors.join(' '));
    return {
      errors,
      rows: [],
      npv: unknown,
      irr: unknown,
      payback: unknown,
      discountedPayback: unknown,
      sensitivity: [],
      notes: [],
    };
  }
  const rate = discountRatePercent.div(HUNDRED);
  // Accepts percent so that the base case and the sensitivity points share one path to the net
  // present value.
  const npvAt = (percent: Decimal) =>
    estimated(toMoney(npvOf(flows, percent.div(HUNDRED))), SOURCES, NOTE, 'para');
  // Flows that change sign more than once can have several rates that bring the value to zero, so
  // the number of roots is checked below and adds a note.
  const irr = solveIrr(flows);
  return {
    errors,
    rows: periodRows(flows, rate),
    npv: npvAt(discountRatePercent),
    irr: irr.rate
      ? estimated(roundedRate(irr.rate), SOURCES, NOTE, 'yuzde')
      : missing('Bu akışların net bugünkü değerini sıfırlayan bir oran bulunamadı.', SOURCES, [], 'yuzde'),
    payback: paybackFigure(paybackPeriod(flows), SOURCES, 'Geri ödeme süresi').figure,
    discountedPayback: paybackFigure(
      discountedPaybackPeriod(flows, rate),
      SOURCES,
      'İskontolu geri ödeme süresi',
    ).figure,
    sensitivity: SENSITIVITY_POINTS.flatMap((points) => {
      const percent = discountRatePercent.plus(points);
      // Negative rates are dropped, so a low base gives fewer points: 3 leaves only 3, 8 and 13.
      return percent.lessThan(0)
        ? []
        : { ratePercent: percent.toFixed(), deltaPoints: String(points), npv: npvAt(percent) };
    }),
    notes:
      irr.roots.length > 1
        ? [NOTE, 'Akışların birden çok iç verim oranı var; karar için net bugünkü değere bakın.']
        : [NOTE],
  };
}

/**
 * The input holds a fraction while evaluateInvestment wants percent, so 0.36 is passed as 36.
 * Amounts are converted from minor units first.
 */
export const computeInvestment = ({
  currency,
  flowsMinor,
  discountRate,
}: InvestmentInput): InvestmentResult => ({
  ...figuresToDto(
    evaluateInvestment(
      flowsMinor.map((minor) => fromMinor(minor)),
      D(discountRate).times(HUNDRED),
    ),
  ),
  currency,
  engineVersion: ENGINE_VERSION,
});
