/*
 * Measures how many periods a series needs to earn back what it spent, and words the result as a
 * figure. paybackOf adds up the flows and keeps the last shortfall; paybackFigure turns its
 * periods, or the reason for having none, into Turkish text.
 */
import { type Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import { missingFigure, periodFigure, type Sources } from '../figures.ts';
import type { Flows, PeriodUnit } from './npv.ts';

export interface PaybackSearch {
  periods: Decimal | null;
  reason: 'cikis_yok' | 'donmuyor' | 'bulundu';
}

/** A series that falls below zero again is measured from the last time it does. */
export function paybackOf(flows: Flows): PaybackSearch {
  let cumulative = ZERO;
  // Flows of -100, 60, 60, -50 and 40 add up to -100, -40, 20, -30 and 10. The last shortfall is
  // -30 in period 3, so the answer is 3 + 30 / 40 = 3.75.
  let lastShort: { period: number; cumulative: Decimal } | null = null;
  for (const [period, flow] of flows.entries()) {
    cumulative = cumulative.plus(flow);
    // Discounting leaves traces far below a kuruş, which nobody owes.
    if (toMoney(cumulative).lt(0)) lastShort = { period, cumulative };
  }
  if (!lastShort) return { periods: null, reason: 'cikis_yok' };
  // This flow ends the shortfall, so it is above zero and can be divided by. It is absent when the
  // series ends short.
  const next = flows[lastShort.period + 1];
  if (!next) return { periods: null, reason: 'donmuyor' };
  return {
    periods: lastShort.cumulative.negated().dividedBy(next).plus(lastShort.period),
    reason: 'bulundu',
  };
}

export function paybackFigure(
  search: PaybackSearch,
  unit: PeriodUnit,
  sources: Sources,
  label: string,
): Figure {
  if (search.periods)
    return periodFigure(
      search.periods,
      sources,
      `${label}, kümülatif akışın eksiden sıfıra ulaştığı ${unit === 'ay' ? 'ay' : 'yıl'} sayısıdır; dönem içinde doğrusal ara değer alınır.`,
    );
  return missingFigure(
    search.reason === 'cikis_yok'
      ? 'Akışta yatırım çıkışı (eksi kümülatif akış) olmadığı için geri ödeme süresi hesaplanamadı.'
      : 'Girilen dönemler boyunca yatırım tutarı geri dönmüyor; kümülatif akış eksi kalıyor.',
    sources,
  );
}
