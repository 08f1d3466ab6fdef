/*
 * Works out how much tax a reduction or exemption saves by calculating the tax twice, with and
 * without it, and subtracting. Missing inputs and a base without tax leave early with the same
 * figure in all three places. Otherwise both taxes are rounded to whole kuruş, raised to the
 * minimum tax where there is one, and only then compared and turned into lira.
 */
import { D, type Decimal, ZERO } from '../../../money/decimal.ts';
import { estimated, type Figure, figure, missing } from '../../../money/figure.ts';
import { minorToDecimal } from '../../../money/minor.ts';
import { src } from '../../../money/source-ref.ts';

export interface TaxEffectInput {
  label?: string;
  /** The taxable base without the support. */
  baseMinor: number | null;
  /** What is taken off the base, or exempt. */
  reductionMinor: number | null;
  /** A fraction as text: "0.25". */
  rate: string | null;
  /** Absent when there is no minimum tax, none when its base is not known. */
  minimumTaxMinor?: number | null;
}

export interface TaxEffect {
  normalTax: Figure;
  supportedTax: Figure;
  effect: Figure;
  minimumApplied: boolean;
}

/**
 * Accepts plain fractions such as "0.25"; a text like "%25" or "0,25" counts as a missing rate
 * instead of being reinterpreted.
 */
const RATE = /^\d+(\.\d+)?$/;

const alike = (value: Figure): TaxEffect => ({
  normalTax: value,
  supportedTax: value,
  effect: value,
  minimumApplied: false,
});

const max = (a: Decimal, b: Decimal) => (a.lessThan(b) ? b : a);

/** What a reduction or exemption saves: the tax without it less the tax with it. */
export function taxEffect({
  label = 'Vergi etkisi',
  baseMinor,
  reductionMinor,
  rate: rateText,
  minimumTaxMinor,
}: TaxEffectInput): TaxEffect {
  const rate = rateText !== null && RATE.test(rateText) ? D(rateText) : null;
  if (baseMinor === null || reductionMinor === null || rate === null) {
    const names = [
      ...(baseMinor === null ? ['desteksiz matrah'] : []),
      ...(reductionMinor === null ? ['indirim ya da istisna tutarı'] : []),
      ...(rate === null ? ['vergi oranı (parametre kaydı)'] : []),
    ];
    const note = `${label} hesaplanamadı: ${names.join(', ')} eksik; sıfır varsayılmadı.`;
    return alike(missing(note, [], names, 'para'));
  }
  const sources = [
    src('girdi', 'matrah', 'Desteksiz matrah', { amount: minorToDecimal(baseMinor) }),
    src('girdi', 'indirim', 'İndirim / istisna tutarı', { amount: minorToDecimal(reductionMinor) }),
    src('parametre', 'oran', 'Vergi oranı', { amount: rate }),
  ];
  // Comes before the minimum tax is looked at, so a loss gives a settled zero even when the floor
  // is unknown.
  if (baseMinor <= 0)
    return alike(
      figure(ZERO, sources, {
        unit: 'para',
        note: 'Matrah sıfır ya da negatif; vergi doğmadığı için destekten vergi etkisi yoktur.',
      }),
    );
  const taxOf = (base: number) => rate.times(base).toDecimalPlaces(0);
  let normal = taxOf(baseMinor);
  // The reduction is capped at the base, so the remaining base cannot fall below zero: 9,000,000
  // off 1,000,000 leaves 0, and the whole tax is saved.
  let supported = taxOf(baseMinor - Math.min(reductionMinor, baseMinor));
  // Absent and null both give a floor of zero here; `uncertain` below tells them apart.
  const floor = typeof minimumTaxMinor === 'number' ? D(minimumTaxMinor) : ZERO;
  // Must be read before `supported` is raised to the floor, after which it could no longer be
  // below it.
  const minimumApplied = supported.lessThan(floor);
  // Both taxes get the floor. If it exceeds both, they become equal and the effect is zero.
  normal = max(normal, floor);
  supported = max(supported, floor);

  const uncertain =
    minimumTaxMinor === null
      ? 'Asgari vergi tabanı girilmediği için asgari vergi hesaba katılmadı; etkiyi üst sınır olarak okuyun.'
      : null;
  const tax = (minor: Decimal, note?: string) => {
    const value = minor.dividedBy(100);
    return uncertain
      ? estimated(value, sources, uncertain, 'para')
      : figure(value, sources, { unit: 'para', note });
  };
  return {
    normalTax: tax(normal),
    supportedTax: tax(supported),
    effect: tax(
      max(normal.minus(supported), ZERO),
      minimumApplied
        ? 'Asgari vergi tabanı devreye girdiği için vergi etkisi, indirim tutarı ile oranın çarpımından küçüktür.'
        : undefined,
    ),
    minimumApplied,
  };
}
