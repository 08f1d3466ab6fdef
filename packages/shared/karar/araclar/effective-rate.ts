/*
 * Converts interest rates between nominal and effective yearly forms, and between a monthly and a
 * yearly period. effectiveRateTool reads the rate and branches on the mode: 'donem' goes to
 * convertPeriod, which sets the compound and the proportional result side by side, while the other
 * modes work with a number of compoundings per year and add a comparison table. Each path returns
 * a failed output before writing figures if an input is missing.
 */
import { monthlyRateOf, periodRateFromMonthly, type YearlyMethod } from '../../banka/kredi/rates.ts';
import { RATE_PERIOD_LABELS } from '../../banka/kredi/terms.ts';
import { type Decimal, ONE } from '../../money/decimal.ts';
import { effectiveAnnualRate, growthFactor } from '../faiz/time-value.ts';
import { COMPOUNDING_OPTIONS, MONTHS_IN_YEAR } from '../hesap/constants.ts';
import type { HesapInputs } from '../hesap/inputs.ts';
import {
  addTable,
  column,
  echo,
  failed,
  figureWriter,
  type HesapEnv,
  type HesapOutput,
  inputSource,
  newOutput,
  rateCell,
  rateText,
} from '../hesap/output.ts';
import { readRate } from '../hesap/readers.ts';

type Input = HesapInputs['efektif_faiz'];

const SOURCES = [inputSource('oran', 'Girilen oran')];

/**
 * Holds the nominal rate fixed and varies how often interest is added. At 0.24 and m = 12 the
 * period rate is 0.02 and the effective rate 1.02^12 − 1, about 0.2682; at m = 1 the effective
 * rate equals the nominal one.
 */
export const compoundingTable = (nominal: Decimal) => ({
  key: 'siklik',
  title: 'Bileşikleme sıklığına göre efektif yıllık oran',
  columns: [
    column('m', 'Yılda işletme', 'tamsayi'),
    column('periodRate', 'Dönem oranı', 'yuzde'),
    column('ear', 'Efektif yıllık oran', 'yuzde'),
  ],
  rows: COMPOUNDING_OPTIONS.value.map((m) => ({
    m,
    periodRate: rateCell(nominal.div(m)),
    ear: rateCell(effectiveAnnualRate(nominal, m)),
  })),
});

function convertPeriod(
  out: HesapOutput,
  errors: string[],
  rate: Decimal | null,
  { from, to }: Input,
): HesapOutput {
  if (!from || !to || from === to) errors.push('Kaynak birim ile hedef birim farklı seçilmelidir.');
  if (!rate || !from || !to || errors.length) return failed(out, errors);
  const target = RATE_PERIOD_LABELS[to];
  const upwards = to === 'yillik';
  // Towards a year the typed rate is taken as monthly and extended over twelve months; otherwise
  // it is brought down to a month from its own period. The method decides between compounding and
  // plain proportion: 2% a month becomes about 26.82% or 24% a year.
  const convert = (method: YearlyMethod) =>
    upwards ? periodRateFromMonthly(rate, MONTHS_IN_YEAR, method) : monthlyRateOf(rate, from, method);
  const [compound, proportional] = [convert('efektif'), convert('nominal')];
  echo(out, { Hesap: `${RATE_PERIOD_LABELS[from]} → ${target}`, Oran: rateText(rate) });
  const add = figureWriter(out, 'TRY', SOURCES);
  add.percent('bilesik', `${target} oran (bileşik)`, compound, 'Faize faiz işleyen ürünlerde kullanılır.');
  add.percent('orantili', `${target} oran (orantılı)`, proportional, 'Basit faizde kullanılır.');
  out.steps.push(
    `Bileşik: (1 + ${rateText(rate)})^${upwards ? '12' : '(1/12)'} − 1 = ${rateText(compound)}`,
    `Orantılı: ${rateText(rate)} ${upwards ? '×' : '÷'} 12 = ${rateText(proportional)}`,
  );
  out.headlineKey = 'bilesik';
  return out;
}

export function effectiveRateTool(input: Input, env: HesapEnv): HesapOutput {
  const out = newOutput('efektif_faiz', env);
  const errors: string[] = [];
  const rate = readRate(errors, input.rate, 'Oran');
  if (input.mode === 'donem') return convertPeriod(out, errors, rate, input);
  const m = input.compoundingsPerYear;
  // Zero is rejected together with a missing value, because the count is a divisor below.
  if (!m) errors.push('Yılda bileşikleme sayısı girilmelidir.');
  if (!rate || !m) return failed(out, errors);

  const fromNominal = input.mode === 'nominal_efektif';
  // Going back from the effective rate takes the m-th root of the yearly growth, subtracts 1 and
  // multiplies by m. An effective 0.21 with m = 2 gives 1.21^(1/2) − 1 = 0.1 and a nominal rate of
  // 0.20; compounding 0.1 twice returns 0.21.
  const nominal = fromNominal ? rate : growthFactor(rate, ONE.div(m)).minus(1).times(m);
  const effective = fromNominal ? effectiveAnnualRate(rate, m) : rate;
  echo(out, {
    Hesap: fromNominal ? 'Nominal → efektif' : 'Efektif → nominal',
    Oran: rateText(rate),
    'Yılda bileşikleme sayısı': String(m),
  });
  const add = figureWriter(out, 'TRY', SOURCES);
  add.percent('efektif', 'Efektif yıllık oran', effective);
  add.percent('nominal', 'Nominal yıllık oran', nominal);
  add.percent('donemOrani', 'Dönem oranı', nominal.div(m), `Nominal oran ÷ ${m}.`);
  out.steps.push(
    fromNominal
      ? `Efektif = (1 + ${rateText(rate)} ÷ ${m})^${m} − 1 = ${rateText(effective)}`
      : `Nominal = ${m} × ((1 + ${rateText(rate)})^(1/${m}) − 1) = ${rateText(nominal)}`,
  );
  // The table expects a nominal rate, so an effective input is compared by the nominal rate
  // derived from it, not by the typed one.
  addTable(out, compoundingTable(nominal));
  // The headline is the converted rate, not the one the user entered.
  out.headlineKey = fromNominal ? 'efektif' : 'nominal';
  return out;
}
