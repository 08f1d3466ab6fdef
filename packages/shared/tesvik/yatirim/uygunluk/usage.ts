// How fast a contribution is used up, and what that is worth today.

import { evaluateInvestment } from '../../../karar/deneme/investment.ts';
import { D, Decimal, HUNDRED, toMoney, ZERO } from '../../../money/decimal.ts';
import { estimated, type Figure, figure, missing } from '../../../money/figure.ts';
import { type SourceRef, src } from '../../../money/source-ref.ts';
import { topla } from '../../../vergi/hesap/arithmetic.ts';
import { INCENTIVE_PARAMETER_CODES, INCENTIVE_PROGRAM_NAMES } from '../../../vergi/tesvik/parameter-codes.ts';
import type { TesvikProgrami } from '../../../vergi/tesvik-input.ts';
import {
  type IncentiveParameterSet,
  isUnverified,
  missingParameterNote,
  parameterSource,
  taxRatesOf,
  UNVERIFIED_PARAMETER_NOTE,
} from '../parameters.ts';

export interface UsageSimulation {
  annualNormalTax: Figure;
  annualReducedTax: Figure;
  annualSaving: Figure;
  periodsToExhaust: Figure;
  warning: string | null;
}

/**
 * Leaves out a parameter that is null, because parameterSource needs one that exists.
 */
const rateSources = ({ corporateRate, reductionRate }: IncentiveParameterSet) =>
  [corporateRate, reductionRate].filter((parameter) => parameter !== null).map(parameterSource);

const baseSource = (amount: Decimal) => src('girdi', 'yillik-matrah', 'Girilen yıllık matrah', { amount });

/**
 * Compares the tax on the same yearly base with and without the reduction and divides the
 * contribution by the difference. Returns null when a rate is missing or the base is not positive,
 * so the caller must handle having no simulation at all.
 */
export function simulateUsage(
  contribution: Decimal,
  annualBase: Decimal,
  parameters: IncentiveParameterSet,
): UsageSimulation | null {
  const rates = taxRatesOf(parameters);
  if (!rates || annualBase.lessThanOrEqualTo(0)) return null;
  const sources = [baseSource(annualBase), ...rateSources(parameters)];
  // The three tax figures take over the status of the reduced rate, so they claim no more
  // certainty than the rate they rest on.
  const { status } = rates.figures.reduced;
  const money = (amount: Decimal) => figure(amount, sources, { unit: 'para', status });
  const normal = toMoney(annualBase.times(rates.normal));
  const reduced = toMoney(annualBase.times(rates.reduced));
  // Taken from the two amounts after toMoney, so the three figures shown agree with each other.
  // presentValueOf multiplies the base by the difference of the rates instead and may differ
  // slightly.
  const saving = normal.minus(reduced);
  const taxes = {
    annualNormalTax: money(normal),
    annualReducedTax: money(reduced),
    annualSaving: money(saving),
  };
  // Must come before the division below, which has no usable result for a saving of zero. The
  // taxes are still returned.
  if (saving.lessThanOrEqualTo(0))
    return {
      ...taxes,
      periodsToExhaust: missing(
        'Yıllık vergi tasarrufu sıfır olduğu için tükenme süresi hesaplanamadı.',
        sources,
        [],
        'adet',
      ),
      warning: null,
    };

  // A started period counts as a whole one: a contribution of 500,000 with a yearly saving of
  // 150,000 gives 3.33, so 4 periods.
  const periods = contribution.dividedBy(saving).ceil();
  // Without a known limit there is no warning. Needing exactly as many periods as the limit allows
  // does not warn either.
  const limit = parameters.usagePeriodLimit?.value;
  return {
    ...taxes,
    periodsToExhaust: estimated(
      periods,
      [
        ...sources,
        src('hesap', 'katki-tutari', 'Hesaplanan yatırıma katkı tutarı', { amount: contribution }),
      ],
      'Katkı tutarı yıllık tasarrufa bölünür ve yukarı yuvarlanır; matrahın sabit kalacağı varsayılır.',
      'adet',
    ),
    warning:
      limit && periods.greaterThan(limit)
        ? `Bu matrah düzeyiyle katkı tutarının tükenmesi yaklaşık ${periods.toFixed()} hesap dönemi sürer; indirimli kurumlar vergisi kullanımı ${limit.toFixed()} hesap dönemiyle sınırlıdır — kullanılamayan katkı riski vardır (endeksleme hükümleri için belgeyi ve güncel mevzuatı kontrol edin).`
        : null,
  };
}

export interface ContributionValue {
  presentValue: Figure;
  nominal: Figure;
  years: Figure;
  /**
   * One row for each period of use, starting with the first; empty when the value could not be
   * worked out.
   */
  schedule: { period: number; use: Decimal; presentValue: Decimal }[];
}

/** The contribution that each period uses until nothing is left or the term ends. */
function usesOf(contribution: Decimal, saving: Decimal, limit: Decimal): Decimal[] {
  const uses: Decimal[] = [];
  let left = contribution;
  // The loop asks whether one more period fits the limit, so a limit of 2.5 allows 2. With a
  // contribution of 500 and a saving of 150 the uses are 150, 150, 150 and 50; a limit of 3 stops
  // at 450 and the last 50 is lost. The saving must be positive or nothing would be used up, which
  // presentValueOf checks beforehand.
  while (left.greaterThan(0) && limit.greaterThanOrEqualTo(uses.length + 1)) {
    const use = Decimal.min(saving, left);
    uses.push(use);
    left = left.minus(use);
  }
  return uses;
}

export function presentValueOf(
  contribution: Decimal,
  annualBase: Decimal,
  discountRate: Decimal,
  parameters: IncentiveParameterSet,
  program: TesvikProgrami,
): ContributionValue {
  const { corporateRate, reductionRate, usagePeriodLimit } = parameters;
  // Parameters that are missing are left out, but the rest still appear as sources, even on a
  // failed result.
  const used = [corporateRate, reductionRate, usagePeriodLimit].filter((parameter) => parameter !== null);
  const sources: SourceRef[] = [
    baseSource(annualBase),
    src('girdi', 'iskonto-orani', 'Girilen iskonto oranı', { amount: discountRate }),
    src('hesap', `katki-${program}`, `${INCENTIVE_PROGRAM_NAMES[program]} yatırıma katkı tutarı`, {
      amount: contribution,
    }),
    ...used.map(parameterSource),
  ];
  // All figures fail together with the same note, so no total is shown without its present value.
  const failed = (note: string): ContributionValue => ({
    presentValue: missing(note, sources, [], 'para'),
    nominal: missing(note, sources, [], 'para'),
    years: missing(note, sources, [], 'adet'),
    schedule: [],
  });

  const rates = taxRatesOf(parameters);
  const codes = INCENTIVE_PARAMETER_CODES;
  // The note names one parameter: the corporate rate if it is absent, otherwise the reduction
  // rate.
  if (!rates)
    return failed(
      missingParameterNote(
        corporateRate ? codes.reductionRate : codes.corporateRate,
        'bugünkü değer (indirimli oran)',
      ),
    );
  if (!usagePeriodLimit)
    return failed(missingParameterNote(codes.usagePeriodLimit, 'bugünkü değer (kullanım süresi)'));
  const saving = annualBase.times(rates.difference);
  // Guards usesOf, which would return no periods for a zero contribution and would fill the term
  // with useless ones for a zero saving.
  if (saving.lessThanOrEqualTo(0) || contribution.lessThanOrEqualTo(0))
    return failed('Yıllık vergi tasarrufu veya katkı tutarı sıfır olduğu için bugünkü değer hesaplanamadı.');

  const uses = usesOf(contribution, saving, usagePeriodLimit.value);
  // The leading zero holds the place of today, before the first use, and slice(1) drops its row
  // from the schedule again. The discount rate is a fraction here and is handed over as a
  // percentage: 0.3 becomes 30.
  const { errors, npv, rows } = evaluateInvestment([ZERO, ...uses], discountRate.times(HUNDRED));
  if (errors.length || !npv.value) return failed(errors.join(' '));
  // Rounded down to match usesOf, which grants no part of a period.
  const limit = usagePeriodLimit.value.floor().toFixed();
  const unverified = isUnverified(...used) ? ` ${UNVERIFIED_PARAMETER_NOTE}` : '';
  return {
    presentValue: estimated(
      npv.value,
      sources,
      `Katkı, yıllık vergi tasarrufu kadar dönem dönem kullanılır (en fazla ${limit} hesap dönemi) ve girilen iskonto oranıyla bugüne indirilir.${unverified}`,
      'para',
    ),
    nominal: estimated(
      toMoney(topla(uses)),
      sources,
      'Katkının dönemlere dağıtılmış toplam (iskontosuz) kullanımı.',
      'para',
    ),
    years: estimated(
      uses.length,
      sources,
      'Katkının tükendiği veya süre sınırına ulaşılan dönem sayısı.',
      'adet',
    ),
    schedule: rows
      .slice(1)
      .map(({ period, flow, presentValue }) => ({ period, use: D(flow), presentValue: D(presentValue) })),
  };
}
