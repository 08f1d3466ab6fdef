// Law 5520, prov. art. 9: what manufacturers spent in some years under a certificate earns more contribution.
import { monthEnd } from '../../../dates/months.ts';
import { Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import { formatPercent, formatTRY } from '../../../text/display.ts';
import { MANUFACTURING_CODES } from '../../../vergi/tesvik/parameter-codes.ts';

export interface MonthlyOutlay {
  month: string;
  amount: Decimal;
}

export interface ManufacturingExtra {
  /** Of the outlays that earn it. */
  spent: Decimal;
  contribution: Decimal;
  /** All that they earn, with the certificate's own rate. */
  earned: Decimal;
  /** The share of the investment that they earn beside the certificate's own. */
  points: Decimal;
  /** By which the corporate tax on the earnings may be lowered for it. */
  discountRate: Decimal | null;
  /** The company's activity code tells that it is a manufacturer; without one nobody knows. */
  isSure: boolean;
}

/** What the outlays of these months, in their order, earn beside the certificate's own rate; none where it is nothing. */
export function manufacturingExtra(
  months: readonly MonthlyOutlay[],
  { investment, contributionRate }: { investment: Decimal; contributionRate: Decimal },
  manufacturer: boolean | null,
  valueOn: (code: string, day: string) => Decimal | null,
): ManufacturingExtra | null {
  if (manufacturer === false) return null;
  let [left, spent, contribution, points] = [investment, ZERO, ZERO, ZERO];
  let discountRate: Decimal | null = null;
  for (const { month, amount } of months) {
    // Spending above the certificate's amount earns nothing.
    const counted = investment.greaterThan(0) ? Decimal.min(amount, left) : amount;
    left = left.minus(counted);
    const rate = valueOn(MANUFACTURING_CODES.points, monthEnd(month));
    if (!rate || counted.lessThanOrEqualTo(0)) continue;
    points = rate;
    discountRate = valueOn(MANUFACTURING_CODES.discountRate, monthEnd(month));
    spent = spent.plus(counted);
    contribution = contribution.plus(toMoney(counted.times(rate)));
  }
  if (spent.isZero()) return null;
  const earned = contribution.plus(toMoney(spent.times(contributionRate)));
  return { spent, contribution, earned, points, discountRate, isSure: manufacturer === true };
}

const pointsOf = ({ points }: ManufacturingExtra) => `${points.times(100).toString().replace('.', ',')} puan`;

export const extraNote = (extra: ManufacturingExtra): string =>
  extra.isSure
    ? `İmalat harcamalarının ${formatTRY(extra.spent)} kısmı için katkı oranına ${pointsOf(extra)} eklendi: ${formatTRY(extra.contribution)} (KVK geçici md. 9).`
    : `Şirketin faaliyet kodu yok. İmalatçıysa harcamaların ${formatTRY(extra.spent)} kısmı için katkı oranına ${pointsOf(extra)} eklenir (KVK geçici md. 9); kodu şirket kartına yazın.`;

/**
 * A use goes by one rate, the certificate's own. `used` is what the years before have used: the first of it came from
 * these outlays.
 */
export function higherRateDoubt(
  extra: ManufacturingExtra | null | undefined,
  rate: Decimal,
  used: Decimal,
): string | null {
  const left = extra?.earned.minus(used);
  return extra?.isSure && extra.discountRate?.greaterThan(rate) && left?.greaterThan(0)
    ? `İmalat harcamalarından kalan ${formatTRY(left)} katkıda vergi indirim oranı ${formatPercent(extra.discountRate)} uygulanabilir (KVK geçici md. 9). Kullanım belgedeki orana göre hesaplandı; vergi daha düşük çıkabilir.`
    : null;
}
