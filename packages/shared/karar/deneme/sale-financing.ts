/*
 * Works out what it costs to finance a sale until the money comes in, and what profit is left
 * after that. The input's minor units and fractional rate are first turned into decimals and a
 * percentage, then the terms are checked, and only terms without a problem are calculated. Failing
 * terms still give a full result, with the errors listed and each figure marked as missing, so
 * callers read one shape in both cases.
 */
import { DAY_BASES, MAX_RATE_PERCENT } from '../../banka/kredi/terms.ts';
import { ENGINE_VERSION } from '../../data/versions.ts';
import { D, type Decimal, HUNDRED, toMoney } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { estimated, missing } from '../../money/figure.ts';
import { fromMinor } from '../../money/minor.ts';
import { figuresToDto } from '../../wire/figure-dto.ts';
import { inputSource } from '../hesap/output.ts';
import type { SaleFinancingInput } from './inputs.ts';
import type { SaleFinancingResult } from './results.ts';

/**
 * Ten years of 365 days; the limit itself is still accepted.
 */
export const MAX_FINANCING_DAYS = defined(3650, 'On yıl; yazım hatalarını eler.', '2000-01-01');

const NOTE = 'Vergiler bu hesaba dahil değildir; deneme kaydı muhasebe satışı veya tahsilat kaydı yaratmaz.';

interface SaleTerms {
  saleAmount: Decimal;
  cost: Decimal;
  /**
   * In percent, so 36 and not 0.36; the limit it is checked against and the division by a hundred
   * both rely on that.
   */
  annualRatePercent: Decimal;
  days: number;
  dayBasis: number;
  extraFee: Decimal;
}

function problemsOf({
  saleAmount,
  cost,
  annualRatePercent: rate,
  days,
  dayBasis,
  extraFee,
}: SaleTerms): string[] {
  // Each check gives either false or its message, and the filter drops the false ones, so the user
  // sees all problems at once and not just the first.
  return [
    saleAmount.lessThan(0) && 'Satış tutarı geçerli ve negatif olmayan bir sayı olmalıdır.',
    cost.lessThan(0) && 'Satış maliyeti geçerli ve negatif olmayan bir sayı olmalıdır.',
    (rate.lessThan(0) || rate.greaterThan(MAX_RATE_PERCENT.value)) &&
      `Yıllık faiz oranı 0 ile ${MAX_RATE_PERCENT.value} arasında olmalıdır.`,
    (!Number.isInteger(days) || days < 0 || days > MAX_FINANCING_DAYS.value) &&
      `Tahsilata kadar gün sayısı 0 ile ${MAX_FINANCING_DAYS.value} arasında olmalıdır.`,
    !DAY_BASES.value.some((basis) => basis === dayBasis) &&
      `Gün esası ${DAY_BASES.value.join(' veya ')} olmalıdır.`,
    extraFee.lessThan(0) && 'Ek masraf negatif olamaz.',
  ].filter((problem) => problem !== false);
}

/** The interest runs on the cost that is financed, not on the sale. */
export function saleFinancingCost(terms: SaleTerms) {
  // Has to come before the arithmetic, which divides by dayBasis and trusts that it is one of the
  // listed bases.
  const errors = problemsOf(terms);
  if (errors.length) {
    const unknown = missing(errors.join(' '), [], [], 'para');
    return { errors, interest: unknown, financing: unknown, remainingProfit: unknown, notes: [] };
  }
  const { saleAmount, cost, annualRatePercent, days, dayBasis, extraFee } = terms;
  // Simple interest, rounded once at the end. A cost of 100,000 at 36 percent for half the day
  // basis gives 18,000.
  const interest = toMoney(cost.times(annualRatePercent).div(HUNDRED).times(days).div(dayBasis));
  // Built on the rounded interest, so the figures shown add up: 18,000 and a fee of 500 make
  // 18,500, and a sale at 130,000 leaves 11,500. Nothing stops the remaining profit from going
  // below zero.
  const financing = interest.plus(extraFee);
  const figure = (value: Decimal) =>
    estimated(value, [inputSource('satis-finansman', 'Girilen satış koşulları')], NOTE, 'para');
  return {
    errors,
    interest: figure(interest),
    financing: figure(financing),
    remainingProfit: figure(saleAmount.minus(cost).minus(financing)),
    notes: [NOTE],
  };
}

/**
 * The input holds the rate as a fraction, so 0.36 becomes 36 here. Leaving out this step would
 * make the interest a hundred times too small without any error.
 */
export const computeSaleFinancing = (input: SaleFinancingInput): SaleFinancingResult => ({
  ...figuresToDto(
    saleFinancingCost({
      saleAmount: fromMinor(input.saleAmountMinor),
      cost: fromMinor(input.costMinor),
      annualRatePercent: D(input.annualRate).times(HUNDRED),
      days: input.days,
      dayBasis: input.dayBasis,
      extraFee: fromMinor(input.extraFeeMinor),
    }),
  ),
  currency: input.currency,
  engineVersion: ENGINE_VERSION,
});
