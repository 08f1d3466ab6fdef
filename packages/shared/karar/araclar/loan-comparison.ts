/*
 * Ranks loan offers by effective yearly cost, so that fees, taxes and payment frequency count and
 * not just the interest rate. Each offer is read into terms, evaluated, and sorted with the
 * cheapest first. That one ranked list then feeds the figures, the steps, the table and the
 * warnings. An offer keeps its input position as index, which ties its figures to the headline
 * whatever its rank. An error in any offer stops the whole comparison.
 */
import { fromMinor } from '../../money/minor.ts';
import type { HesapInputs } from '../hesap/inputs.ts';
import {
  addFigure,
  addTable,
  column,
  failed,
  type HesapEnv,
  type HesapOutput,
  inputSource,
  moneyCell,
  moneyText,
  newOutput,
  percentText,
  rateCell,
  rateText,
} from '../hesap/output.ts';
import { readRows } from '../hesap/readers.ts';
import {
  evaluateLoanOffer,
  figureOf,
  NO_COST_RATE,
  type OfferEvaluation,
  rateFigureOf,
} from '../kredi/cost.ts';
import { type LoanTerms, readLoanTerms } from '../kredi/terms.ts';
import { minorCell } from './loan.ts';

const MIN_OFFERS = 2;
export const MAX_OFFERS = 5;

/**
 * The keys must match the fields of the rows built in loanComparisonTool.
 */
const COLUMNS = [
  column('rank', 'Sıra', 'tamsayi'),
  column('label', 'Teklif', 'metin'),
  column('cost', 'Efektif yıllık maliyet', 'yuzde'),
  column('payment', 'Toplam ödeme'),
  column('interest', 'Faiz'),
  column('tax', 'BSMV ve KKDF'),
  column('fees', 'Masraf'),
];

/**
 * index is the place in the user's list, not the rank. Figure keys are built from it, so sorting
 * does not change them.
 */
interface Offer extends OfferEvaluation {
  index: number;
  label: string;
  terms: LoanTerms;
}

/** An offer without a cost rate comes last; equal ones keep their order. */
const byCost = ({ effectiveAnnualCostRate: a }: Offer, { effectiveAnnualCostRate: b }: Offer): number =>
  a && b ? a.comparedTo(b) : Number(!a) - Number(!b);

/**
 * Expects the sorted list with best as its first member. It covers three outcomes: no cost rate, a
 * tie between the first two, or a clear winner.
 */
function reasonFor(best: Offer, ranked: readonly Offer[]): string {
  const [cost, second] = [best.effectiveAnnualCostRate, ranked[1]];
  // Offers without a rate sort last, so if the first has none, no offer has one.
  if (!cost) return NO_COST_RATE;
  const next = second?.effectiveAnnualCostRate;
  if (next?.equals(cost))
    return `${best.label} ile ${second?.label} tekliflerinin efektif yıllık maliyeti aynıdır: ${percentText(cost)}.`;
  // Finds the first ranked offer whose monthly rate is below the winner's. It explains why the
  // offer with the lowest interest is not always the cheapest.
  const lowerRate = ranked.find(({ terms }) => terms.monthly.lessThan(best.terms.monthly));
  // The second and third sentences may be undefined; the filter drops them before joining.
  return [
    `En uygun teklif ${best.label}: masraf ve vergiler dahil efektif yıllık maliyeti ${percentText(cost)} ile en düşüktür.`,
    next && `Sıradaki ${second?.label} teklifinin maliyeti ${percentText(next)}.`,
    lowerRate &&
      `${lowerRate.label} daha düşük faizlidir, ancak masraf, vergi veya ödeme sıklığı yüzünden daha pahalıya gelir.`,
  ]
    .filter(Boolean)
    .join(' ');
}

export function loanComparisonTool(
  { currency, offers }: HesapInputs['kredi_karsilastirma'],
  env: HesapEnv,
): HesapOutput {
  const out = newOutput('kredi_karsilastirma', env);
  const errors: string[] = [];
  const money = moneyText(currency);
  // The reader gets the offer's number and label, so an error says which offer it belongs to.
  // Offers that cannot be read are dropped here, but the error check below still ends the run.
  const prepared = readRows(errors, offers, 'teklif', MIN_OFFERS, MAX_OFFERS).flatMap((input, index) => {
    const terms = readLoanTerms(
      out,
      env,
      errors,
      input,
      currency,
      `${index + 1}. teklif (${input.label || 'adsız'})`,
    );
    if (!terms) return [];
    const label = input.label || `${index + 1}. teklif`;
    out.inputs.push({
      label,
      value: `${money(terms.principal)} · ${terms.rateLabel} · ${terms.term} ay · masraf ${money(terms.fees)} · ${terms.taxes.label}`,
    });
    return { index, label, terms, type: input.type };
  });
  if (errors.length) return failed(out, errors);

  // Sorting works on the new array from map, so prepared keeps the input order. The comparator
  // relies on the sort being stable for equal costs.
  const ranked = prepared
    .map((offer): Offer => ({ ...offer, ...evaluateLoanOffer({ ...offer.terms.offer, type: offer.type }) }))
    .sort(byCost);
  // Figures are added in rank order, while their keys carry the input index. Each figure also
  // receives the list of missing tax rates.
  for (const { index, label, terms, schedule, costRates, netProceedsMinor } of ranked) {
    const { periodRate, annualEffective } = costRates;
    const sources = [inputSource(`teklif-${index}`, `Girilen koşullar: ${label}`), ...terms.taxes.sources];
    addFigure(
      out,
      `maliyet_${index}`,
      `${label}: efektif yıllık maliyet`,
      rateFigureOf(annualEffective, sources, terms.taxes.missing),
      'percent',
    );
    addFigure(
      out,
      `odeme_${index}`,
      `${label}: toplam ödeme`,
      figureOf(fromMinor(schedule.totalPaymentMinor), sources, terms.taxes.missing),
      'money',
      { currency },
    );
    // The yearly cost compounds the period rate: 3% with 12 payments a year gives 1.03^12 − 1,
    // about 42.58%. Without a rate there is no step to show.
    if (periodRate && annualEffective)
      out.steps.push(
        `${label}: ele geçen ${money(fromMinor(netProceedsMinor))} karşılığında ${schedule.rows.length} ödemenin iç verim oranı ${rateText(periodRate)}; yıllık (1 + ${rateText(periodRate)})^${terms.offer.paymentsPerYear} − 1 = ${percentText(annualEffective)}`,
      );
  }
  const [best] = ranked;
  if (!best) return out;
  addTable(out, {
    key: 'siralama',
    title: 'Tekliflerin sıralaması',
    columns: COLUMNS,
    currency,
    note: reasonFor(best, ranked),
    rows: ranked.map(({ label, terms, schedule, effectiveAnnualCostRate }, place) => ({
      rank: place + 1,
      label,
      cost: rateCell(effectiveAnnualCostRate),
      payment: minorCell(schedule.totalPaymentMinor),
      interest: minorCell(schedule.totalInterestMinor),
      tax: minorCell(schedule.totalBsmvMinor.plus(schedule.totalKkdfMinor)),
      fees: moneyCell(terms.fees),
    })),
  });
  // Comparing each offer with the best one is enough: if all match it, they also match one
  // another.
  if (
    ranked.some(
      ({ terms }) => terms.term !== best.terms.term || !terms.principal.equals(best.terms.principal),
    )
  )
    out.warnings.push(
      'Tekliflerin tutarı veya vadesi farklı; toplamlar doğrudan karşılaştırılamaz, efektif yıllık maliyete bakın.',
    );
  // The set keeps a tax rate missing from several offers from being warned about more than once.
  const lacking = new Set(ranked.flatMap(({ terms }) => terms.taxes.missing));
  if (lacking.size)
    out.warnings.push(...lacking, 'Eksik vergi oranları hesaba katılmadığı için sıralama değişebilir.');
  // Must be built the same way as the cost figure's key above, or the headline points at nothing.
  out.headlineKey = `maliyet_${best.index}`;
  return out;
}
