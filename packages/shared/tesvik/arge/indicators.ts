/*
 * Judges whether an indicator rose enough from one year to the next, and words the reason in a
 * note. The checks run from missing through negative to zero values, so the division is reached
 * only with a positive previous year. The increase is a ratio, not a percentage, and the least
 * increase has to be in the same unit.
 */
import { type Decimal, decimalText, toRatio } from '../../money/decimal.ts';
import { readDecimal } from '../../text/display.ts';

export const INDICATOR_STATES = ['saglandi', 'saglanmadi', 'belirsiz', 'eksik'] as const;
export type IndicatorState = (typeof INDICATOR_STATES)[number];
export const INDICATOR_STATE_LABELS: Readonly<Record<IndicatorState, string>> = {
  saglandi: 'Sağlandı',
  saglanmadi: 'Sağlanmadı',
  belirsiz: 'Belirsiz',
  eksik: 'Veri eksik',
};

export interface Indicator {
  code: string;
  label: string;
  unit: string;
  /** Decimal texts as entered; empty is not zero. */
  previous: string | null;
  current: string | null;
}

export interface IndicatorRow extends Indicator {
  /**
   * A ratio as text: 80 to 100 gives 0.25. Null where no division took place.
   */
  increase: string | null;
  state: IndicatorState;
  note: string;
}

/** Whether a year's indicator has risen enough over the year before for the added deduction. */
export function evaluateIndicator(indicator: Indicator, leastIncrease: Decimal | null): IndicatorRow {
  // Keeps the entered values in the row, whatever the outcome.
  const row = (state: IndicatorState, note: string, increase: Decimal | null = null): IndicatorRow => ({
    ...indicator,
    increase: increase && decimalText(toRatio(increase)),
    state,
    note,
  });
  const [previous, current] = [readDecimal(indicator.previous), readDecimal(indicator.current)];
  if (!previous || !current)
    return row(
      'eksik',
      'Önceki yıl ya da cari yıl değeri girilmemiş ya da sayı değil; gösterge değerlendirilemedi.',
    );
  if (previous.lessThan(0) || current.lessThan(0))
    return row('eksik', 'Gösterge değeri negatif olamaz; gösterge değerlendirilemedi.');
  // Has to stand before the division, for which zero is no divisor.
  if (previous.isZero())
    return current.isZero()
      ? row('saglanmadi', 'Gösterge iki yılda da sıfır; artış yok.')
      : row(
          'belirsiz',
          'Önceki yıl değeri sıfır, cari yıl pozitif: artış oranı tanımsızdır. Kuralın bu durumu nasıl ele aldığı resmî metinden doğrulanmadan şart sağlandı sayılmadı.',
        );
  const increase = current.minus(previous).dividedBy(previous);
  // A null threshold means unknown; a threshold of zero is still a Decimal object and goes on to
  // the comparison.
  if (!leastIncrease)
    return row(
      'belirsiz',
      'Artış oranı hesaplandı, ancak aranan en az artış oranı parametre defterinde yok; şart değerlendirilemedi.',
      increase,
    );
  // Compares the Decimal, not the text in the row; meeting the threshold exactly is enough.
  return increase.greaterThanOrEqualTo(leastIncrease)
    ? row('saglandi', 'Artış oranı aranan en az oranı karşılıyor.', increase)
    : row('saglanmadi', 'Artış oranı aranan en az oranın altında.', increase);
}
