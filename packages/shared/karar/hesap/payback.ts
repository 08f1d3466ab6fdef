/*
 * Finds the period in which the running sum of cash flows gets back to zero, and words the answer
 * as a figure. The discounted variant only discounts the flows first and then uses the same
 * search. Payback carries either a period or the reason why there is none, and `paybackFigure`
 * turns that reason into the note shown to the user.
 */
import { type Decimal, roundTo, toMoney, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { estimated, type Figure, missing } from '../../money/figure.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { discountedFlows } from '../faiz/time-value.ts';

export const INVESTMENT_DECIMALS = defined(
  { paybackPeriods: 2 },
  'Geri ödeme süresi dönemin yüzde birine kadar gösterilir.',
  '2000-01-01',
);

export interface Payback {
  periods: Decimal | null;
  reason: 'cikis_yok' | 'donmuyor' | 'bulundu';
}

export function paybackPeriod(flows: readonly Decimal[]): Payback {
  // Period 0 has to be an outflow; an empty list ends here too.
  if (!flows[0]?.lessThan(0)) return { periods: null, reason: 'cikis_yok' };
  // The sum up to the previous period. For -100, 60 and 80 it is -40 when period 2 brings the sum
  // to 40, so the result is 40 / 80 + 1 = 1.5.
  let before = ZERO;
  for (const [period, flow] of flows.entries()) {
    const after = before.plus(flow);
    // Discounting leaves traces far below a kuruş, which nobody owes.
    if (!toMoney(after).lessThan(0))
      return {
        periods: before
          .negated()
          .div(flow)
          .plus(period - 1),
        reason: 'bulundu',
      };
    before = after;
  }
  return { periods: null, reason: 'donmuyor' };
}

export const discountedPaybackPeriod = (flows: readonly Decimal[], rate: Decimal): Payback =>
  paybackPeriod(discountedFlows(flows, rate));

export function paybackFigure(
  { periods, reason }: Payback,
  sources: readonly SourceRef[],
  label: string,
): { figure: Figure; note: string | null } {
  // A null test in effect, as even a Decimal of zero is truthy. The figure counts as estimated
  // because of the straight line assumed within the period.
  if (periods) {
    const how = `${label}, kümülatif akışın ilk kez sıfıra ulaştığı dönemdir; dönem içinde doğrusal ara değer alınır.`;
    return {
      figure: estimated(roundTo(periods, INVESTMENT_DECIMALS.value.paybackPeriods), sources, how),
      note: null,
    };
  }
  const note =
    reason === 'cikis_yok'
      ? '0. dönemde yatırım çıkışı (eksi akış) olmadığı için geri ödeme süresi hesaplanamadı.'
      : 'Girilen dönemler boyunca yatırım tutarı geri dönmüyor; kümülatif akış eksi kalıyor.';
  return { figure: missing(note, sources), note };
}
