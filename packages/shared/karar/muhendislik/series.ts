// Payments that grow by a rate or by an amount, and the estimate of an uncertain one.
import { D, ZERO } from '../../money/decimal.ts';
import { formatNumber } from '../../text/display.ts';
import { pushGrowingSeries } from '../araclar/value.ts';
import { annuityFactor, growthFactor } from '../faiz/time-value.ts';
import type { HesapInputs } from '../hesap/inputs.ts';
import {
  addFigure,
  echo,
  failed,
  figureWriter,
  type HesapEnv,
  type HesapOutput,
  inputSource,
  moneyFigure,
  moneyText,
  newOutput,
  rateText,
} from '../hesap/output.ts';
import { readMoney, readRate } from '../hesap/readers.ts';
import { readPeriods } from './equivalence.ts';
import { equivalenceFactor, geometricSeriesFV, PERT_WEIGHTS, pertExpectedValue } from './factors.ts';

type Input = HesapInputs['ee_seriler'];

/**
 * Shared by the three-point estimate and the two growing series, so all their figures cite the
 * same source.
 */
const SOURCES = [inputSource('seriler', 'Girilen seri')];

/**
 * Handles the estimate mode from start to finish. It needs no rate or period count, which is why
 * the main function hands over before reading those.
 */
function threePoint(out: HesapOutput, input: Input): HesapOutput {
  const errors: string[] = [];
  const low = readMoney(errors, input.pessimisticMinor, 'Kötümser tahmin', { signed: true });
  const likely = readMoney(errors, input.mostLikelyMinor, 'En olası tahmin', { signed: true });
  const high = readMoney(errors, input.optimisticMinor, 'İyimser tahmin', { signed: true });
  if (!low || !likely || !high) return failed(out, errors);
  // The product is negative only when the likely value lies outside the other two, whichever of
  // them is larger. For costs the pessimistic value may be the higher one: 100, 80, 50 gives −20 ×
  // −30 and passes, while 100, 120, 50 gives 20 × −70 and is refused. A value equal to either end
  // passes.
  if (likely.minus(low).times(high.minus(likely)).lessThan(0))
    return failed(out, ['En olası tahmin, kötümser ile iyimser tahminin arasında olmalıdır.']);
  const money = moneyText(input.currency);
  const expected = pertExpectedValue(low, likely, high);
  const { pessimistic, mostLikely, optimistic } = PERT_WEIGHTS.value;
  echo(out, {
    Seri: 'Üç nokta tahmini',
    'Kötümser tahmin': money(low),
    'En olası tahmin': money(likely),
    'İyimser tahmin': money(high),
  });
  addFigure(
    out,
    'beklenen',
    'Beklenen değer',
    moneyFigure(expected, SOURCES, { status: 'tahmini' }),
    'money',
    { currency: input.currency },
  );
  out.steps.push(
    `Beklenen değer = (${money(low)} + ${mostLikely} × ${money(likely)} + ${money(high)}) ÷ ${pessimistic + mostLikely + optimistic} = ${money(expected)}`,
  );
  out.headlineKey = 'beklenen';
  return out;
}

export function seriesTool(input: Input, env: HesapEnv): HesapOutput {
  const out = newOutput('ee_seriler', env);
  if (input.mode === 'uc_nokta') return threePoint(out, input);
  const errors: string[] = [];
  const { currency } = input;
  const geometric = input.mode === 'geometrik';
  const first = readMoney(errors, input.firstMinor, 'İlk ödeme', { signed: true });
  // Holds a rate in geometric mode and an amount of money otherwise. Each later use has to branch
  // on `geometric` to read it correctly.
  const change = geometric
    ? readRate(errors, input.growth, 'Dönemlik artış oranı (k)', { signed: true })
    : readMoney(errors, input.gradientMinor, 'Dönemlik artış tutarı (G)', { signed: true });
  const rate = readRate(errors, input.rate, 'Faiz oranı (i)');
  const n = readPeriods(errors, input.periods);
  // Zero for the first payment, the change or the rate is accepted, as only a missing value is
  // falsy here; the period count is at least 1.
  if (!first || !change || !rate || !n) return failed(out, errors);

  const money = moneyText(currency);
  const atStart = input.timing === 'bas';
  const [a, i, step] = [money(first), rateText(rate), geometric ? rateText(change) : money(change)];
  echo(out, {
    Seri: geometric ? 'Geometrik' : 'Aritmetik',
    'İlk ödeme': a,
    'Dönemlik artış': step,
    'Faiz oranı (i)': i,
    'Dönem sayısı (n)': String(n),
    'Ödeme zamanı': atStart ? 'Dönem başı' : 'Dönem sonu',
  });
  const power = growthFactor(rate, n);
  const annuity = annuityFactor(rate, n);
  // The gradient factor divides by the square of the rate, so a zero rate needs its own sum.
  // Without discounting, the increases add up to 0 + 1 + … + (n − 1), which is 6 for n = 4.
  const gradient = rate.isZero() ? D((n * (n - 1)) / 2) : equivalenceFactor('G_P', rate, n);
  // The geometric branch gets a future value and discounts it; the arithmetic branch builds the
  // present value directly. For 100 rising by 10 over 2 periods at 0.1, that is 100 × 1.735537 +
  // 10 × 0.826446, about 181.82. The shift for payments at the start is made once in each branch,
  // inside the called function for the geometric one.
  const present = geometric
    ? geometricSeriesFV(first, change, rate, n, atStart).div(power)
    : first
        .times(annuity)
        .plus(change.times(gradient))
        .times(atStart ? rate.plus(1) : 1);
  // Both follow from the present value, so they already include the payment timing. The level
  // amount is for payments at the end of each period, even when the entered series pays at the
  // start.
  const [future, level] = [present.times(power), present.div(annuity)];

  const add = figureWriter(out, currency, SOURCES);
  add.money('gd', 'Gelecek değer (F)', future);
  add.money('bd', 'Bugünkü değer (P)', present);
  add.money('esit', 'Eşdeğer eşit ödeme (A)', level, 'Her dönemin sonunda.');
  const early = atStart ? ` × (1 + ${i})` : '';
  if (geometric) {
    // With equal rates the general formula would show a division by zero in the steps, so the
    // written formula changes as the calculation does.
    const formula = change.equals(rate)
      ? `${a} × ${n} × (1 + ${i})^${n - 1}`
      : `${a} × ((1 + ${step})^${n} − (1 + ${i})^${n}) ÷ (${step} − ${i})`;
    out.steps.push(
      `F = ${formula}${early} = ${money(future)}`,
      `P = F ÷ (1 + ${i})^${n} = ${money(present)}`,
    );
  } else
    out.steps.push(
      `P = (${a} × (P/A) ${formatNumber(annuity, 6)} + ${step} × (P/G) ${formatNumber(gradient, 6)})${early} = ${money(present)}`,
      `F = P × (1 + ${i})^${n} = ${money(future)}`,
    );
  out.steps.push(`A = P ÷ (P/A) ${formatNumber(annuity, 6)} = ${money(level)}`);
  // The index starts at 0, which leaves the first payment without an increase. A first payment of
  // 100 growing by 0.05 gives 100, 105 and 110.25.
  const payments = Array.from({ length: n }, (_, index) =>
    geometric ? first.times(growthFactor(change, index)) : first.plus(change.times(index)),
  );
  // Position 0 stands for today. Payments at the end of a period need a zero in front, and those
  // at the start a zero behind, so either list has n + 1 entries and runs to the end of period n.
  pushGrowingSeries(out, atStart ? [...payments, ZERO] : [ZERO, ...payments], rate, 'Dönem', currency);
  out.headlineKey = 'gd';
  return out;
}
