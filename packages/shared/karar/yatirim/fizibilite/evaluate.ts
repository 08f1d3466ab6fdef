/*
 * Turns a prepared project into its full set of investment figures: net present value, rates of
 * return, payback times, ratios, totals and explanatory notes. evaluatePrepared builds the period
 * flows once and passes them to the helpers, which discount them, separate the outlays and add up
 * the items. Rates are entered yearly but applied per period, so they are converted on the way in
 * and solved rates are converted back on the way out. Rounding waits until a value is put into the
 * result, because later steps still need the exact amounts. A project that can't be evaluated gets
 * a result of the same shape from failedFeasibility.
 */
import { Decimal, ONE, toMoney, ZERO } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import {
  calcSource,
  failedFigure,
  figureOr,
  moneyFigure,
  moneyText,
  percentText,
  rateFigure,
  type Sources,
  toFactor,
  toRate,
  total,
} from '../figures.ts';
import type { FlowItem } from '../kinds.ts';
import { quotient } from '../readers.ts';
import { YATIRIM_DISCLAIMER } from '../settings.ts';
import { type IrrSearch, modifiedIrr, solveIrr } from '../solvers/irr.ts';
import { annualRate, npvOf, periodicRate } from '../solvers/npv.ts';
import { paybackFigure, paybackOf } from '../solvers/payback.ts';
import { profilePoints } from '../solvers/profile.ts';
import { type PeriodFlow, periodFlows, priceIndex } from './flows.ts';
import type { FeasibilityInput, Prepared } from './prepare.ts';

/**
 * Walks the flows in order with three running values, so the periods must be sorted and start at
 * 0. With a rate of 0.1 and nets of −100, 60 and 60, the present values are −100, 54.55 and 49.59,
 * and the discounted running total ends at 4.13. Present values leave here unrounded for the
 * discounted payback.
 */
function discountedRows(project: Prepared, flows: readonly PeriodFlow[], periodRate: Decimal) {
  // Null without an inflation rate, which makes the real flow of each row null as well.
  const index = priceIndex(project);
  let growth = ONE;
  let cumulative = ZERO;
  let discounted = ZERO;
  return flows.map(({ net, items }, period) => {
    // Period 0 is today and isn't discounted, so its factor stays 1.
    if (period) growth = growth.times(periodRate.plus(1));
    const presentValue = net.dividedBy(growth);
    cumulative = cumulative.plus(net);
    discounted = discounted.plus(presentValue);
    return {
      period,
      ...items,
      net,
      real: index && toMoney(net.dividedBy(index[period] ?? 1)),
      discountFactor: toFactor(ONE.dividedBy(growth)),
      presentValue,
      cumulative,
      discountedCumulative: toMoney(discounted),
    };
  });
}

/** What is put in, period by period: the tranches and the working capital, or a negative first flow. */
const outlaysOf = (flows: readonly PeriodFlow[]): Decimal[] =>
  flows.map(({ net, items }, period) => {
    // Working capital is negative when it comes back. It is held at zero there, so that its return
    // doesn't reduce what was put in.
    if (items) return items.investment.plus(Decimal.max(items.workingCapital, 0));
    // With typed net flows only the first one can be an outlay: −100 counts as 100, while a later
    // negative flow counts as nothing.
    return period === 0 ? Decimal.max(net.negated(), 0) : ZERO;
  });

/**
 * The first flow shows whether the items exist, since they are present or absent for the whole
 * project. Without them each item total becomes a missing figure with its reason; the net total
 * works in both modes.
 */
function totalsOf(flows: readonly PeriodFlow[], sources: Sources) {
  const of = (item: FlowItem, name: string) =>
    figureOr(
      'para',
      flows[0]?.items && total(flows.map(({ items }) => items?.[item] ?? ZERO)),
      sources,
      `Bütün dönemlerin ${name} toplamı.`,
      `Net akış biçiminde ${name} ayrıca girilmez.`,
    );
  return {
    investment: of('investment', 'yatırım'),
    revenue: of('revenue', 'gelir'),
    operatingCost: of('operatingCost', 'gider'),
    tax: of('tax', 'vergi'),
    net: moneyFigure(total(flows.map(({ net }) => net)), sources, 'İskonto edilmemiş net akışların toplamı.'),
  };
}

function realView({ inflationRate, discountRate }: Prepared, irr: Decimal | null, sources: Sources) {
  if (!inflationRate) return null;
  // Divides out inflation instead of subtracting it: a nominal 50 percent with 30 percent
  // inflation is 1.5 ÷ 1.3 − 1, about 15.38 percent, not 20.
  const deflated = (rate: Decimal) => rate.plus(1).dividedBy(inflationRate.plus(1)).minus(1);
  const note = `(1 + nominal oran) ÷ (1 + ${percentText(inflationRate)} enflasyon) − 1.`;
  return {
    discountRate: rateFigure(deflated(discountRate), sources, note),
    irr: figureOr('yuzde', irr && deflated(irr), sources, note, 'İç verim oranı bulunamadı.'),
  };
}

function notesOf(project: Prepared, { roots, signChanges }: IrrSearch): string[] {
  const { mode, taxRate, periodUnit } = project;
  // The roots are rates per period, so they are converted to yearly ones before they appear beside
  // the yearly figures.
  const yearly = roots.map((root) => percentText(annualRate(root, periodUnit))).join('; ');
  // Each entry is a sentence or the falsy value of its failed condition; the filter at the end
  // keeps only the sentences, in this order.
  return [
    roots.length > 1 &&
      `Akış ${signChanges} kez işaret değiştiriyor ve birden çok iç verim oranı var (${yearly}). Kararı NBD ve MİVO ile verin.`,
    periodUnit === 'ay' && 'Yıllık oranlar aylık orana bileşik eşdeğeriyle çevrildi.',
    project.flowBasis === 'reel' && 'Reel akışlar enflasyonla büyütüldü ve nominal oranla iskonto edildi.',
    project.flowBasis === 'nominal' &&
      project.inflationRate &&
      'Akışlar nominal girildiği için enflasyon NBD’yi değiştirmez; yalnız reel akış ve reel oranlar için kullanıldı.',
    mode === 'kalem' &&
      !taxRate &&
      'Vergi oranı girilmediği için akışlar vergi öncesidir; amortisman sonucu etkilemez.',
    taxRate &&
      !project.depreciationYears &&
      'Amortisman süresi girilmediği için matrahtan amortisman düşülmedi.',
    taxRate &&
      (project.lossTreatment === 'kalkan'
        ? 'Zarar edilen dönemde eksi vergi yazılır: zararın şirketin diğer kazançlarından düşüldüğü varsayıldı.'
        : 'Dönem zararı sonraki dönemlerin kârından süre sınırı uygulanmadan düşüldü.'),
  ].filter((note) => typeof note === 'string');
}

/**
 * Keyed by the reason the IRR search returns. figureOr uses the text only when there is no rate.
 */
const NO_IRR = {
  isaret_yok: 'Akış işaret değiştirmediği için iç verim oranı yoktur.',
  kok_yok: 'Net bugünkü değeri sıfırlayan bir oran bulunamadı.',
  bulundu: '',
};
const NO_OUTLAY = 'Yatırım çıkışı olmadığı için hesaplanamadı.';

const sourcesOf = (project: Prepared): Sources => [
  ...project.sources,
  ...project.taxSources,
  calcSource('fizibilite', 'Girilen nakit akışları'),
];

/**
 * Used for the list and for the full evaluation, so rounding, sources and note are the same in
 * both.
 */
const npvFigure = (project: Prepared, npv: Decimal): Figure =>
  moneyFigure(
    npv,
    sourcesOf(project),
    `Net akışların yıllık ${percentText(project.discountRate)} ile bugüne indirgenmiş toplamı.`,
  );

/** All that a list shows of a project. */
export function netPresentValue(project: Prepared): Figure {
  // Takes the same flows, rate conversion and npvOf as evaluatePrepared but skips the IRR search
  // and the rest, so a list shows the same value for less work.
  const nets = periodFlows(project).map(({ net }) => net);
  return npvFigure(project, npvOf(nets, periodicRate(project.discountRate, project.periodUnit)));
}

export function evaluatePrepared(project: Prepared) {
  const { mode, periodUnit, periodCount, discountRate } = project;
  const sources = sourcesOf(project);
  const perPeriod = (annual: Decimal) => periodicRate(annual, periodUnit);
  // Passes null through, so a missing rate reaches figureOr and becomes a missing figure. A rate
  // of zero is a Decimal object and is still converted.
  const yearly = (rate: Decimal | null) => rate && annualRate(rate, periodUnit);

  const periodRate = perPeriod(discountRate);
  const flows = periodFlows(project);
  const nets = flows.map(({ net }) => net);
  const rows = discountedRows(project, flows, periodRate);
  const presentValues = rows.map(({ presentValue }) => presentValue);
  const npv = npvOf(nets, periodRate);
  const search = solveIrr(nets, periodUnit === 'ay' ? periodRate : null);
  const { rate, method, signChanges, roots, reason } = search;
  const irr = yearly(rate);
  // Without separate finance and reinvestment rates, the modified return uses the project's own
  // discount rate for both.
  const financeRate = project.financeRate ?? discountRate;
  const reinvestRate = project.reinvestRate ?? discountRate;
  const outlays = outlaysOf(flows);
  // Discounted at the same rate as the net present value, because the profitability index divides
  // one by the other: a value of 20 on outlays of 100 gives 1.2. The ROI further down uses
  // undiscounted sums on both sides instead.
  const outlayToday = npvOf(outlays, periodRate);

  // Present values in the rows are rounded only here; the discounted payback reads the exact ones.
  return {
    errors: [] as string[],
    mode,
    periodUnit,
    periodCount,
    periodRate: toFactor(periodRate),
    rows: rows.map((row) => ({ ...row, presentValue: toMoney(row.presentValue) })),
    npv: npvFigure(project, npv),
    irr: figureOr('yuzde', irr, sources, 'Net bugünkü değeri sıfırlayan yıllık oran.', NO_IRR[reason]),
    irrPeriodic: figureOr(
      'yuzde',
      rate,
      sources,
      'Net bugünkü değeri sıfırlayan dönemlik oran.',
      NO_IRR[reason],
    ),
    irrInfo: { method, signChanges, roots: roots.map(toRate), reason },
    mirr: figureOr(
      'yuzde',
      yearly(modifiedIrr(nets, perPeriod(financeRate), perPeriod(reinvestRate))),
      sources,
      `Çıkışlar ${percentText(financeRate)} ile finanse edilir, girişler ${percentText(reinvestRate)} ile yeniden yatırılır.`,
      'MİVO için akışta hem çıkış hem giriş bulunmalıdır.',
    ),
    payback: paybackFigure(paybackOf(nets), periodUnit, sources, 'Geri ödeme süresi'),
    discountedPayback: paybackFigure(
      paybackOf(presentValues),
      periodUnit,
      sources,
      'İskontolu geri ödeme süresi',
    ),
    profitabilityIndex: figureOr(
      'kat',
      quotient(npv, outlayToday)?.plus(1),
      sources,
      `1 + NBD ÷ yatırım çıkışlarının bugünkü değeri (${moneyText(outlayToday)}).`,
      NO_OUTLAY,
    ),
    roi: figureOr(
      'yuzde',
      quotient(total(nets), total(outlays)),
      sources,
      `Net akışların toplamı (${moneyText(total(nets))}) ÷ yatırım çıkışları (${moneyText(total(outlays))}).`,
      NO_OUTLAY,
    ),
    real: realView(project, irr, sources),
    profile: profilePoints(project, nets, irr),
    totals: totalsOf(flows, sources),
    notes: notesOf(project, search),
    disclaimer: YATIRIM_DISCLAIMER,
  };
}

/**
 * Derived from the successful result, so a field added there must also be given in
 * failedFeasibility or it won't compile. Only the period rate is widened, as a failed project has
 * none.
 */
export type FeasibilityResult = Omit<ReturnType<typeof evaluatePrepared>, 'periodRate'> & {
  periodRate: Decimal | null;
};

/**
 * Works from the raw input because there may be no prepared project. The figures carry the joined
 * errors as their note, with the unit of the value they stand in for, and the lists stay empty so
 * that readers can loop over them without checks.
 */
export function failedFeasibility(input: FeasibilityInput, errors: string[]): FeasibilityResult {
  const { mode, periodUnit, periodCount } = input;
  // One figure object serves several fields, so it must not be changed in place.
  const money: Figure = failedFigure(errors, 'para');
  const rate = failedFigure(errors, 'yuzde');
  return {
    errors,
    mode,
    periodUnit,
    periodCount,
    periodRate: null,
    rows: [],
    profile: [],
    notes: [],
    real: null,
    npv: money,
    irr: rate,
    irrPeriodic: rate,
    mirr: rate,
    roi: rate,
    irrInfo: { method: null, signChanges: 0, roots: [], reason: 'isaret_yok' },
    payback: failedFigure(errors),
    discountedPayback: failedFigure(errors),
    profitabilityIndex: failedFigure(errors, 'kat'),
    totals: { investment: money, revenue: money, operatingCost: money, tax: money, net: money },
    disclaimer: YATIRIM_DISCLAIMER,
  };
}
