/*
 * Turns bank offers into repayment plans and ranks the comparable ones by what the money costs in
 * a year. compareOffers sends each offer through offerPlan, which hands its terms to
 * amortizationPlan and derives from the result a cost ratio and, through yearlyCostOf, an
 * effective yearly rate. The plans are then grouped by company, currency, amount and term, and
 * sorted within their group before the groups themselves are sorted. An offer whose plan can't be
 * made stays in its group without costs, so it sorts after those that have them, and a warning
 * names its bank.
 */
import { compareCurrency } from '../../money/currency-order.ts';
import { type Decimal, toRatio, ZERO } from '../../money/decimal.ts';
import { estimated, type Figure, missing } from '../../money/figure.ts';
import { fromMinor } from '../../money/minor.ts';
import { loanCostRates } from '../../money/rate-of-return.ts';
import { src } from '../../money/source-ref.ts';
import { compareText } from '../../text/folding.ts';
import { type Labeler, PLAIN_LABELER } from '../kredi/labeler.ts';
import type { EngineOffer } from '../kredi/records.ts';
import { offerIntervalMonths } from '../kredi/terms.ts';
import { type AmortizationPlan, amortizationPlan, errorText } from './amortization.ts';

const MONTHS_IN_YEAR = 12;

export interface OfferPlan {
  offer: EngineOffer;
  plan: AmortizationPlan;
  /** The cost as a fraction of the principal. */
  costRatio: Figure;
  /** The effective cost of a year, fee and taxes included: it tells what the money costs for as long as one has it. */
  yearlyCost: Figure;
}

function yearlyCostOf(
  { frequency, termMonths }: EngineOffer,
  { principal, upfrontFee, rows }: AmortizationPlan,
): Decimal | null {
  if (!principal.value || !rows.length) return null;
  const interval = offerIntervalMonths(frequency);
  const monthly = Array.from({ length: termMonths }, () => ZERO);
  // The payments are laid out month by month, with ZERO where nothing is due, because the rate is
  // worked out from monthly flows. With 7 months by 3 the rows land at indexes 2, 5 and 6; the cap
  // at termMonths places the short last period.
  for (const [index, { total }] of rows.entries())
    monthly[Math.min((index + 1) * interval, termMonths) - 1] = total;
  // The fee is taken off at the start, so the borrower has the use of less money than the
  // principal repaid, which raises the rate.
  const received = principal.value.minus(upfrontFee.value ?? ZERO);
  const { annualEffective } = loanCostRates(received, monthly, MONTHS_IN_YEAR);
  return annualEffective && toRatio(annualEffective);
}

export function offerPlan(
  offer: EngineOffer,
  startDate: string,
  labeler: Labeler = PLAIN_LABELER,
): OfferPlan {
  const sources = [src('kayit', offer.id, `${labeler.bank(offer.bankId)} · teklif`, { table: 'offers' })];
  const plan = amortizationPlan({
    principal: fromMinor(offer.amountMinor),
    annualRatePercent: offer.nominalRate,
    intervalMonths: offerIntervalMonths(offer.frequency),
    method: offer.principalMethod,
    startDate,
    termMonths: offer.termMonths,
    upfrontFee: fromMinor(offer.upfrontFeeMinor),
    interestTaxPercent: offer.taxRate,
    sources,
  });
  const { cost, principal } = plan;
  // A cost of 0 is still a value and gives a ratio of 0; null, from a refused plan, gives a
  // missing figure.
  const costRatio =
    cost.value && principal.value?.greaterThan(0)
      ? estimated(
          cost.value.dividedBy(principal.value),
          sources,
          cost.note ?? 'Hesap nominal oranla tahminidir.',
          'yuzde',
        )
      : missing('Teklif koşulları geçersiz olduğu için maliyet oranı hesaplanmadı.', sources, [], 'yuzde');
  const yearly = yearlyCostOf(offer, plan);
  const yearlyCost = yearly
    ? estimated(yearly, sources, cost.note ?? 'Hesap nominal oranla tahminidir.', 'yuzde')
    : missing('Teklif koşulları geçersiz olduğu için yıllık maliyet hesaplanmadı.', sources, [], 'yuzde');
  return { offer, plan, costRatio, yearlyCost };
}

/** Only offers of one currency, amount and term can be ranked by what they cost, and none made to another company can be taken. */
export interface OfferGroup {
  companyId: string;
  currency: string;
  amount: Decimal;
  termMonths: number;
  /** The cheapest first. */
  offers: OfferPlan[];
  cheapestOfferId: string | null;
}

/**
 * A null cost sorts after a known one: a null and b known give 1 - 0 = 1. Two nulls tie, which
 * lets the next criterion decide.
 */
function compareCosts(a: Decimal | null, b: Decimal | null): number {
  return a && b ? a.comparedTo(b) : Number(!a) - Number(!b);
}

export function compareOffers(
  offers: readonly EngineOffer[],
  startDate: string,
  labeler: Labeler = PLAIN_LABELER,
): { groups: OfferGroup[]; warnings: string[] } {
  const plans = offers.map((offer) => offerPlan(offer, startDate, labeler));
  // A tie in the yearly cost falls to the total cost, then the fee, then the bank's name. The fees
  // are bigint, so their difference is converted, as sort needs a number.
  const cheaperFirst = (a: OfferPlan, b: OfferPlan) =>
    compareCosts(a.yearlyCost.value, b.yearlyCost.value) ||
    compareCosts(a.plan.cost.value, b.plan.cost.value) ||
    Number(a.offer.upfrontFeeMinor - b.offer.upfrontFeeMinor) ||
    compareText(labeler.bank(a.offer.bankId), labeler.bank(b.offer.bankId));

  const termsOf = ({ currency, amountMinor, termMonths }: EngineOffer) =>
    `${currency}|${amountMinor}|${termMonths}`;
  const alike = Map.groupBy(plans, ({ offer }) => `${offer.companyId}|${termsOf(offer)}`);
  const groups = [...alike.values()]
    .flatMap((own): OfferGroup[] => {
      const [first] = own.sort(cheaperFirst);
      if (!first) return [];
      const { id, companyId, currency, amountMinor, termMonths } = first.offer;
      // Offers without a yearly cost sort last, so when the first has none, no offer of the group
      // has one.
      const cheapestOfferId = first.yearlyCost.value ? id : null;
      return [
        { companyId, currency, amount: fromMinor(amountMinor), termMonths, offers: own, cheapestOfferId },
      ];
    })
    .sort(
      (a, b) =>
        compareCurrency(a.currency, b.currency) ||
        a.amount.comparedTo(b.amount) ||
        a.termMonths - b.termMonths ||
        compareText(labeler.company(a.companyId), labeler.company(b.companyId)),
    );

  const currencyCount = new Set(offers.map((offer) => offer.currency)).size;
  const warnings: string[] = [];
  if (currencyCount > 1)
    warnings.push(
      'Farklı para birimlerindeki teklifler birbiriyle karşılaştırılmaz; her para birimi ayrı gruptadır.',
    );
  // Each currency accounts for at least one combination of currency, amount and term, so a larger
  // count means that some currency has two or more. The company isn't part of it: equal terms made
  // to two companies raise no warning.
  if (new Set(offers.map(termsOf)).size > currencyCount)
    warnings.push(
      'Tutarı veya vadesi farklı teklifler ayrı gruplarda gösterilir; adil karşılaştırma için aynı tutar ve vadeyi kullanın.',
    );
  for (const { offer, plan } of plans)
    if (plan.errors.length)
      warnings.push(`${labeler.bank(offer.bankId)} teklifi hesaplanamadı: ${errorText(plan)}`);
  return { groups, warnings };
}
