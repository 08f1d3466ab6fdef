// The present and the future value of an amount or a series.

import { RATE_PERIOD_LABELS } from '../../banka/kredi/terms.ts';
import { type Decimal, ONE, ZERO } from '../../money/decimal.ts';
import { formatMoney } from '../../text/display.ts';
import { capitalized } from '../../text/folding.ts';
import {
  annuityFactor,
  discountedFlows,
  growingAnnuityPresentValue,
  growthFactor,
  runningTotals,
  total,
} from '../faiz/time-value.ts';
import { HESAP_MAX_FLOWS, HESAP_MAX_PERIODS, MONTHS_IN_YEAR, TERM_UNIT_LABELS } from '../hesap/constants.ts';
import type { HesapInputs } from '../hesap/inputs.ts';
import {
  column,
  echo,
  failed,
  figureWriter,
  type HesapEnv,
  type HesapOutput,
  inputSource,
  moneyCell,
  moneyText,
  newOutput,
  pushSeries,
  rateText,
} from '../hesap/output.ts';
import { readCount, readFlows, readMoney, readRate } from '../hesap/readers.ts';

type Input = HesapInputs['deger'];

const SOURCES = [inputSource('deger', 'Girilen tutarlar, oran ve dönemler')];
const MODE_LABELS = {
  tek: 'Tek tutar',
  anuite: 'Anüite (eşit ödemeler)',
  buyuyen: 'Büyüyen anüite',
  duzensiz: 'Düzensiz nakit akımı',
} as const;

/** The flows of periods 0 to n, their present value and the formula that gives it. */
interface Series {
  /**
   * The index is the period, so the array holds one more entry than there are periods; valueTool
   * relies on this to get the number of periods back.
   */
  flows: Decimal[];
  present: Decimal;
  formula: string;
}

/**
 * Builds periods + 1 entries, because period 0 counts too.
 */
const series = (periods: number, flowOf: (period: number) => Decimal) =>
  Array.from({ length: periods + 1 }, (_, period) => flowOf(period));

function irregularSeries(
  out: HesapOutput,
  errors: string[],
  input: Input,
  rate: Decimal | null,
): Series | null {
  const flows = readFlows(errors, input.flowsMinor, HESAP_MAX_FLOWS.value);
  // The flows are read before this check so that their errors are reported along with a bad rate.
  // A zero rate is accepted.
  if (!rate || errors.length) return null;
  echo(out, { 'Nakit akımları': flows.map(moneyText(input.currency)).join('; ') });
  return {
    flows,
    present: total(discountedFlows(flows, rate)),
    formula: `Σ akım(t) ÷ (1 + ${rateText(rate)})^t`,
  };
}

function regularSeries(
  out: HesapOutput,
  errors: string[],
  input: Input,
  rate: Decimal | null,
): Series | null {
  const amount = readMoney(errors, input.amountMinor, 'Tutar / dönem ödemesi', { positive: true });
  const n = readCount(errors, input.periods, 'Dönem sayısı', 1, HESAP_MAX_PERIODS.value);
  const growth =
    input.mode === 'buyuyen'
      ? readRate(errors, input.growth, 'Ödemelerin dönemlik büyümesi', { signed: true })
      : null;
  // Growth needs no test of its own: when it was asked for and could not be read, the shared
  // errors array stops the calculation.
  if (!amount || !n || !rate || errors.length) return null;
  const [a, i] = [formatMoney(amount, input.currency), rateText(rate)];
  echo(out, {
    Tutar: a,
    'Dönem sayısı': `${n} ${TERM_UNIT_LABELS[input.periodUnit]}`,
    Büyüme: growth && rateText(growth),
  });

  if (growth) {
    const g = rateText(growth);
    // The first payment comes at the end of period 1 and has not grown yet: 1,000 growing by 10%
    // gives 0, 1,000, 1,100, 1,210. When growth equals the rate, the usual formula would divide by
    // zero, so the text uses the form amount × n ÷ (1 + i).
    return {
      flows: series(n, (period) => (period ? amount.times(growthFactor(growth, period - 1)) : ZERO)),
      present: growingAnnuityPresentValue(amount, growth, rate, n),
      formula: growth.equals(rate)
        ? `${a} × ${n} ÷ (1 + ${i})`
        : `${a} ÷ (${i} − ${g}) × (1 − ((1 + ${g}) ÷ (1 + ${i}))^${n})`,
    };
  }
  if (input.mode === 'tek') {
    // The single amount sits today when the future value is sought, and at the last period when
    // the present value is. At 10% over 2 periods, 1,000 gives a present value of 826.45 in the
    // second case; in the first it stays 1,000 and valueTool grows it to 1,210.
    const at = input.solve === 'gd' ? 0 : n;
    return {
      flows: series(n, (period) => (period === at ? amount : ZERO)),
      present: amount.div(growthFactor(rate, at)),
      formula: `${a} ÷ (1 + ${i})^${at}`,
    };
  }
  const atStart = input.timing === 'bas';
  echo(out, { 'Ödeme zamanı': atStart ? 'Dönem başı' : 'Dönem sonu' });
  // For three periods, payments at the start fill periods 0 to 2 and payments at the end fill 1 to
  // 3; the unused slot holds zero, so the length stays the same. Paying at the start saves one
  // period of discounting, hence the extra factor 1 + i. The zero rate has its own text because
  // the formula divides by i.
  return {
    flows: series(n, (period) => (period === (atStart ? n : 0) ? ZERO : amount)),
    present: amount.times(annuityFactor(rate, n)).times(atStart ? rate.plus(1) : 1),
    formula: rate.isZero()
      ? `${a} × ${n}`
      : `${a} × (1 − (1 + ${i})^−${n}) ÷ ${i}${atStart ? ` × (1 + ${i})` : ''}`,
  };
}

/** Each flow's present value and their running total. */
export function pushDiscountedSeries(
  out: HesapOutput,
  flows: readonly Decimal[],
  rate: Decimal,
  periodLabel: string,
  currency: string,
): void {
  // Totals are run over the unrounded values, so cell rounding does not build up in the cumulative
  // column.
  const discounted = discountedFlows(flows, rate);
  const running = runningTotals(discounted);
  const rows = flows.map((flow, period) => ({
    period,
    flow: moneyCell(flow),
    present: moneyCell(discounted[period] ?? ZERO),
    cumulative: moneyCell(running[period] ?? ZERO),
  }));
  pushSeries(out, rows, periodLabel, currency, 'Dönem dönem bugünkü değer', [
    column('flow', 'Akım'),
    column('present', 'Bugünkü değeri'),
    column('cumulative', 'Birikimli bugünkü değer'),
  ]);
}

/** What the flows have grown to at the end of each period. */
export function pushGrowingSeries(
  out: HesapOutput,
  flows: readonly Decimal[],
  rate: Decimal,
  periodLabel: string,
  currency: string,
): void {
  let balance = ZERO;
  const rows = flows.map((flow, period) => {
    const interest = balance.times(rate);
    // Interest is worked out on the old balance before the flow is added, so a flow earns nothing
    // in its own period. Flows of 0, 100, 100 at 10% give balances of 0, 100, 210.
    balance = balance.plus(interest).plus(flow);
    return { period, flow: moneyCell(flow), interest: moneyCell(interest), balance: moneyCell(balance) };
  });
  pushSeries(out, rows, periodLabel, currency, 'Dönem dönem birikim', [
    column('flow', 'Akım'),
    column('interest', 'Faiz'),
    column('balance', 'Birikim'),
  ]);
}

export function valueTool(input: Input, env: HesapEnv): HesapOutput {
  const out = newOutput('deger', env);
  const errors: string[] = [];
  const { currency, mode, solve, rateUnit, periodUnit } = input;
  const typed = readRate(errors, input.rate, 'Faiz / iskonto oranı');
  // The rate and the periods match when both are monthly or neither is.
  const sameUnit = (rateUnit === 'aylik') === (periodUnit === 'ay');
  // Converts by compounding, not by multiplying or dividing by 12: 2% a month becomes about 26.82%
  // a year, and that yearly rate turns back into 2% a month. An unread rate stays null.
  const rate =
    typed &&
    (sameUnit
      ? typed
      : growthFactor(typed, periodUnit === 'yil' ? MONTHS_IN_YEAR : ONE.div(MONTHS_IN_YEAR)).minus(1));
  echo(out, {
    Yöntem: MODE_LABELS[mode],
    Oran: typed && `${RATE_PERIOD_LABELS[rateUnit]} ${rateText(typed)}`,
  });
  const read = (mode === 'duzensiz' ? irregularSeries : regularSeries)(out, errors, input, rate);
  if (!read || !rate) return failed(out, errors);

  const { flows, present, formula } = read;
  const periods = flows.length - 1;
  // Both values describe the same flows, so the future value is the present value carried to the
  // last period; the modes need no future formula of their own.
  const future = present.times(growthFactor(rate, periods));
  const money = moneyText(currency);
  const add = figureWriter(out, currency, SOURCES);
  add.money('bd', 'Bugünkü değer', present);
  add.money('gd', 'Gelecek değer', future, `${periods}. dönemin sonunda.`);
  if (mode !== 'tek') add.money('toplam', 'Akımların toplamı', total(flows), 'İskontosuz.');
  if (!sameUnit)
    out.steps.push(
      `Oran, bileşik yöntemle bir ${TERM_UNIT_LABELS[periodUnit]} için çevrildi: ${rateText(rate)}`,
    );
  // A single amount that is being grown is already its own present value, so this step would
  // explain nothing.
  if (mode !== 'tek' || solve === 'bd') out.steps.push(`Bugünkü değer = ${formula} = ${money(present)}`);
  out.steps.push(`Gelecek değer = ${money(present)} × (1 + ${rateText(rate)})^${periods} = ${money(future)}`);
  // Discounting is shown when the present value is sought, and accumulation otherwise.
  (solve === 'bd' ? pushDiscountedSeries : pushGrowingSeries)(
    out,
    flows,
    rate,
    capitalized(TERM_UNIT_LABELS[periodUnit]),
    currency,
  );
  // The solve values double as the keys of the two value figures, so renaming one means renaming
  // the other.
  out.headlineKey = solve;
  return out;
}
