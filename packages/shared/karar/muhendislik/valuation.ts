// The measures of one investment, each derived from its present worth.
import { Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { internalRateOfReturn } from '../../money/rate-of-return.ts';
import { formatNumber } from '../../text/display.ts';
import { pushDiscountedSeries } from '../araclar/value.ts';
import { discountedFlows, growthFactor, total } from '../faiz/time-value.ts';
import { HESAP_MAX_FLOWS } from '../hesap/constants.ts';
import type { HesapInputs } from '../hesap/inputs.ts';
import {
  addFigure,
  echo,
  failed,
  figureWriter,
  type HesapEnv,
  type HesapOutput,
  inputSource,
  moneyText,
  newOutput,
  rateText,
} from '../hesap/output.ts';
import { discountedPaybackPeriod, paybackFigure, paybackPeriod } from '../hesap/payback.ts';
import { readFlows, readMoney, readOptionalMoney, readRate } from '../hesap/readers.ts';
import { readPeriods } from './equivalence.ts';
import { equivalenceFactor } from './factors.ts';

type Input = HesapInputs['ee_degerleme'];

const SOURCES = [inputSource('degerleme', 'Girilen nakit akımları ve oran')];

/** What comes in and what goes out in each year; a benefit-cost ratio needs them apart. */
type Streams = Record<'benefits' | 'costs', Decimal[]>;

/**
 * Splits each flow by its sign and keeps its position. The flows −1000 and 500 give benefits of 0
 * and 500 and costs of 1000 and 0, so subtracting the two lists restores the original.
 */
function typedFlows(out: HesapOutput, errors: string[], input: Input): Streams {
  const flows = readFlows(errors, input.flowsMinor, HESAP_MAX_FLOWS.value);
  echo(out, { 'Nakit akımları': flows.map(moneyText(input.currency)).join('; ') });
  return {
    benefits: flows.map((flow) => Decimal.max(flow, 0)),
    costs: flows.map((flow) => Decimal.max(flow.negated(), 0)),
  };
}

/**
 * Builds the same two lists from level yearly amounts, or returns null when a value is refused.
 * Errors are collected from all five readers first.
 */
function levelFlows(out: HesapOutput, errors: string[], input: Input): Streams | null {
  const investment = readMoney(errors, input.investmentMinor, 'İlk yatırım', { positive: true });
  const income = readOptionalMoney(errors, input.annualIncomeMinor, 'Yıllık gelir');
  const cost = readOptionalMoney(errors, input.annualCostMinor, 'Yıllık gider');
  const salvage = readOptionalMoney(errors, input.salvageMinor, 'Hurda değeri');
  const life = readPeriods(errors, input.periods, 'Ömür (yıl)');
  if (!investment || !income || !cost || !salvage || !life) return null;
  const money = moneyText(input.currency);
  echo(out, {
    'İlk yatırım': money(investment),
    'Yıllık gelir': money(income),
    'Yıllık gider': money(cost),
    'Hurda değeri': money(salvage),
    Ömür: `${life} yıl`,
  });
  const yearly = (amount: Decimal, length: number) => Array.from({ length }, () => amount);
  // Position 0 is the year of the investment, and salvage joins the income of the last year. With
  // a life of 3, income of 400, cost of 100 and salvage of 50, benefits are 0, 400, 400, 450 and
  // costs are the investment followed by 100 three times.
  return {
    benefits: [ZERO, ...yearly(income, life - 1), income.plus(salvage)],
    costs: [investment, ...yearly(cost, life)],
  };
}

export function valuationChainTool(input: Input, env: HesapEnv): HesapOutput {
  const out = newOutput('ee_degerleme', env);
  const errors: string[] = [];
  const { currency } = input;
  const rate = readRate(errors, input.rate, 'Beklenen getiri (i)');
  // Both readers take the same arguments and return the same shape, so nothing below depends on
  // the input mode except through these lists.
  const streams = (input.mode === 'duzenli' ? levelFlows : typedFlows)(out, errors, input);
  // The error list has to be checked too, because the reader for typed flows returns its lists
  // even when it has recorded a refusal.
  if (!rate || !streams || errors.length) return failed(out, errors);
  echo(out, { 'Beklenen getiri (i)': rateText(rate) });

  const flows = streams.benefits.map((benefit, year) => benefit.minus(streams.costs[year] ?? ZERO));
  // The first flow is at time zero and is not discounted, so the number of periods is one less
  // than the number of flows.
  const n = flows.length - 1;
  // Benefits and costs are discounted separately because the ratio needs both, and their
  // difference is the net present value. For −1000 now and 1210 after 2 years at 0.1, they are
  // 1000 and 1000; with 1331 instead, benefits are 1100 and the net present value is 100.
  const benefits = total(discountedFlows(streams.benefits, rate));
  const costs = total(discountedFlows(streams.costs, rate));
  const present = benefits.minus(costs);
  // Carries the present value to the end of the last year. The 100 from the example above becomes
  // 121 after two years at 0.1.
  const future = present.times(growthFactor(rate, n));
  const recovery = equivalenceFactor('P_A', rate, n);
  // Uses the net flows, since only the balance of each year matters for the rate that brings the
  // present value to zero.
  const irr = internalRateOfReturn(flows);

  const add = figureWriter(out, currency, SOURCES);
  add.money('nbd', 'Net bugünkü değer (NBD)', present);
  add.money('ngd', 'Net gelecek değer (NGD)', future);
  add.money(
    'yed',
    'Yıllık eşdeğer',
    present.times(recovery),
    'Artıysa net hasıla (YEH), eksiyse net maliyet (YEM).',
  );
  // When no rate was found, the reason is passed as text in place of the number. A flow without
  // both signs is told apart from a search that found no root.
  add.percent(
    'ivo',
    'İç verim oranı (İVO)',
    irr.rate ??
      (irr.reason === 'isaret'
        ? 'İç verim oranı için akışta hem çıkış hem giriş bulunmalıdır.'
        : 'Net bugünkü değeri sıfırlayan bir oran bulunamadı.'),
  );
  // With no costs the ratio would divide by zero, so a sentence takes its place. A ratio above 1
  // goes with a positive net present value, as both come from the same two totals.
  add.ratio(
    'faydaMaliyet',
    'Fayda / maliyet oranı',
    costs.isZero() ? 'Akışta maliyet bulunmuyor.' : benefits.div(costs),
    'Girişlerin bugünkü değeri ÷ çıkışların bugünkü değeri.',
  );
  // The two payback measures differ only in whether the flows are discounted first, so they share
  // one way of being written out.
  for (const [key, label, payback] of [
    ['geriOdeme', 'Geri ödeme süresi', paybackPeriod(flows)],
    ['iskontoluGeriOdeme', 'İskontolu geri ödeme süresi', discountedPaybackPeriod(flows, rate)],
  ] as const)
    addFigure(out, key, `${label} (yıl)`, paybackFigure(payback, SOURCES, label).figure, 'ratio');

  const money = moneyText(currency);
  out.steps.push(
    `NBD = girişlerin bugünkü değeri ${money(benefits)} − çıkışların bugünkü değeri ${money(costs)} = ${money(present)}`,
    `NGD = ${money(present)} × (1 + ${rateText(rate)})^${n} = ${money(future)}`,
    `Yıllık eşdeğer = ${money(present)} × (A/P) ${formatNumber(recovery, 6)} = ${money(present.times(recovery))}`,
  );
  if (irr.rate) out.steps.push(`İVO: NBD’yi sıfırlayan oran = ${rateText(irr.rate)}`);
  // Flows that change sign more than once can have several rates that bring the present value to
  // zero. The figure shows one of them, so the user is warned and pointed to the net present
  // value.
  if (irr.rootCount > 1)
    out.warnings.push(
      `Akışın ${irr.rootCount} iç verim oranı var; sıfıra en yakın olanı gösterildi. Karar için NBD’ye bakın.`,
    );
  // A value of exactly zero counts as meeting the expected return, because the investment then
  // earns just that rate.
  out.notes.push(
    toMoney(present).lessThan(0)
      ? 'NBD eksi: yatırım beklenen getiriyi karşılamıyor.'
      : 'NBD eksi değil: yatırım beklenen getiriyi karşılıyor.',
  );
  pushDiscountedSeries(out, flows, rate, 'Yıl', currency);
  out.headlineKey = 'nbd';
  return out;
}
