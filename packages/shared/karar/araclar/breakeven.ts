/*
 * Finds how many units must be sold to cover the fixed costs, for one product or for a mix treated
 * as one average product. breakevenTool reads the fixed cost and hands the output object and error
 * list to singleProduct or productMix. Each validates its own fields and returns a failed output
 * before figures are written, then calls addBreakeven for the common figures, chart and table and
 * adds its own results. Price must exceed variable cost before that call, because computeBreakeven
 * throws otherwise.
 */
import { Decimal, roundTo } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { formatInteger, formatMoney, formatNumber } from '../../text/display.ts';
import { total } from '../faiz/time-value.ts';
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
  moneyCell,
  moneyText,
  newOutput,
  percentText,
  quantityText,
  rateCell,
} from '../hesap/output.ts';
import { readMoney, readQuantity, readRows } from '../hesap/readers.ts';

type Input = HesapInputs['basabas'];

export const BREAKEVEN_CHART = defined({ steps: 10 }, 'Doğrusal iki çizgi için on adım yeter.', '2000-01-01');
export const MAX_PRODUCTS = 20;

const NO_MARGIN = 'Birim satış fiyatı birim değişken maliyetten yüksek olmalıdır.';
const SOURCES = [inputSource('basabas', 'Girilen giderler ve fiyatlar')];

/**
 * Each unit contributes price minus variable cost towards the fixed cost. With fixed cost 1000,
 * price 50 and variable cost 30 the contribution is 20, so break-even is 50 units or 2500 in
 * revenue. With 80 units sold, the margin of safety is (80 − 50) ÷ 80 = 0.375, operating income is
 * 600 and leverage is 1600 ÷ 600, about 2.67.
 */
export function computeBreakeven(
  fixed: Decimal,
  price: Decimal,
  variable: Decimal,
  actual: Decimal | null = null,
) {
  const contribution = price.minus(variable);
  if (!contribution.greaterThan(0)) throw new RangeError(NO_MARGIN);
  const breakevenUnits = fixed.div(contribution);
  // Zero sales are folded into null, because the margin of safety divides by the quantity sold.
  // The optional chains below then leave income undefined and both sales-based results null.
  const sold = actual?.greaterThan(0) ? actual : null;
  const income = sold?.times(contribution).minus(fixed);
  // Adding the fixed cost back to income restores the total contribution, the numerator of
  // leverage. Selling exactly the break-even quantity makes income zero, and leverage becomes null
  // instead of a division by zero.
  return {
    breakevenUnits,
    breakevenRevenue: breakevenUnits.times(price),
    marginOfSafetyPercent: sold?.minus(breakevenUnits).div(sold) ?? null,
    operatingLeverage: income && !income.isZero() ? income.plus(fixed).div(income) : null,
  };
}

export function chartPoints(upper: Decimal, price: Decimal, variable: Decimal, fixed: Decimal) {
  const { steps } = BREAKEVEN_CHART.value;
  // Both ends are included, so 10 steps give 11 points, the first at zero units, where revenue is
  // 0 and total cost equals the fixed cost.
  return Array.from({ length: steps + 1 }, (_, step) => {
    // Units are rounded before the amounts are derived, so each row's revenue and cost belong to
    // the whole quantity it shows.
    const units = roundTo(upper.times(step).div(steps), 0);
    return {
      units: units.toFixed(),
      revenue: moneyCell(units.times(price)),
      totalCost: moneyCell(units.times(variable).plus(fixed)),
    };
  });
}

/** What one product and a mix share; a mix counts as one product of average price and cost. */
function addBreakeven(
  out: HesapOutput,
  currency: string,
  fixed: Decimal,
  price: Decimal,
  variable: Decimal,
  actual: Decimal | null,
) {
  const result = computeBreakeven(fixed, price, variable, actual);
  const { breakevenUnits: units, breakevenRevenue: revenue } = result;
  const contribution = price.minus(variable);
  const money = moneyText(currency);
  const add = figureWriter(out, currency, SOURCES);
  add.ratio('basabasAdet', 'Başabaş miktarı (adet)', units);
  add.money('basabasCiro', 'Başabaş cirosu', revenue);
  add.money('katkiPayi', 'Birim katkı payı', contribution, 'Fiyat − değişken maliyet.');
  add.percent('katkiOrani', 'Katkı oranı', contribution.div(price));
  out.steps.push(
    `Başabaş miktarı = ${money(fixed)} ÷ (${money(price)} − ${money(variable)}) = ${formatNumber(units)} adet`,
    `Başabaş cirosu = ${formatNumber(units)} × ${money(price)} = ${money(revenue)}`,
  );

  const { steps } = BREAKEVEN_CHART.value;
  // The axis reaches at least twice the break-even quantity, so the crossing isn't at the edge,
  // and covers the actual sales. Rounding up to a multiple of the step count makes every point a
  // whole number of units: 52.5 units give 105, then 10.5, then 11, then 110. The 1 keeps the axis
  // from collapsing when there are no fixed costs and no sales: it gives 10.
  const upper = Decimal.max(units.times(2), actual ?? 0, 1)
    .div(steps)
    .ceil()
    .times(steps);
  const rows = chartPoints(upper, price, variable, fixed);
  const series = [
    { key: 'revenue', label: 'Satış geliri' },
    { key: 'totalCost', label: 'Toplam maliyet' },
  ];
  const title = 'Satış adedine göre gelir ve maliyet';
  // Chart and table share the same rows; the chart gets its units as formatted text, while the
  // table keeps the plain number.
  out.charts.push({
    key: 'basabas',
    title,
    type: 'line',
    xKey: 'units',
    valueFormat: 'money',
    series,
    data: rows.map((row) => ({ ...row, units: formatInteger(row.units) })),
    currency,
  });
  addTable(out, {
    key: 'noktalar',
    title,
    columns: [column('units', 'Adet', 'tamsayi'), ...series.map(({ key, label }) => column(key, label))],
    rows,
    currency,
  });
  out.headlineKey = 'basabasAdet';
  // The writer and the money formatter are returned so that the caller's further figures keep the
  // same currency and source.
  return { ...result, contribution, add, money };
}

function singleProduct(out: HesapOutput, errors: string[], input: Input, fixed: Decimal | null): HesapOutput {
  const price = readMoney(errors, input.unitPriceMinor, 'Birim satış fiyatı', { positive: true });
  const variable = readMoney(errors, input.unitVariableCostMinor, 'Birim değişken maliyet');
  const actual = readQuantity(errors, input.actualUnits, 'Gerçekleşen / planlanan satış', {
    required: false,
  });
  const target = readMoney(errors, input.targetProfitMinor, 'Hedef kâr', { required: false });
  // Reported as an input error here, so that computeBreakeven's exception for the same condition
  // isn't reached.
  if (price && variable?.greaterThanOrEqualTo(price)) errors.push(NO_MARGIN);
  // A fixed cost of zero is a truthy Decimal and passes; null marks a value that is not there. The
  // error list also holds what breakevenTool collected while reading the fixed cost.
  if (!fixed || !price || !variable || errors.length) return failed(out, errors);

  const {
    add,
    money,
    contribution,
    breakevenUnits,
    marginOfSafetyPercent: safety,
    operatingLeverage,
  } = addBreakeven(out, input.currency, fixed, price, variable, actual);
  echo(out, {
    'Birim satış fiyatı': money(price),
    'Birim değişken maliyet': money(variable),
    'Satış adedi': actual && quantityText(actual),
    'Hedef kâr': target && money(target),
  });
  // The margin is null only for missing or zero sales, so the `else if` below is left with exactly
  // the zero case. A margin of zero is a Decimal and still enters this branch.
  if (actual && safety) {
    add.money('faaliyetKari', 'Faaliyet kârı', actual.times(contribution).minus(fixed));
    add.percent('guvenlikMarji', 'Güvenlik marjı', safety);
    add.ratio(
      'kaldirac',
      'Faaliyet kaldıracı',
      operatingLeverage ?? 'Faaliyet kârı sıfır olduğu için kaldıraç tanımsızdır.',
      'Toplam katkı payı ÷ faaliyet kârı.',
    );
    out.steps.push(
      `Güvenlik marjı = (${quantityText(actual)} − ${formatNumber(breakevenUnits)}) ÷ ${quantityText(actual)} = ${percentText(safety)}`,
    );
    if (safety.lessThan(0)) out.warnings.push('Satış başabaş noktasının altında; faaliyet zararı oluşur.');
  } else if (actual) out.notes.push('Satış adedi sıfır olduğu için güvenlik marjı ve kaldıraç hesaplanmadı.');
  if (target) {
    // The target profit is treated like additional fixed cost: (1000 + 400) ÷ 20 = 70 units. It
    // doesn't depend on the sales quantity, so it is shown even when none was entered.
    const units = fixed.plus(target).div(contribution);
    add.ratio('hedefAdet', 'Hedef kâr için satış (adet)', units);
    add.money('hedefCiro', 'Hedef kâr için ciro', units.times(price));
    out.steps.push(
      `Hedef kâr için satış = (${money(fixed)} + ${money(target)}) ÷ ${money(contribution)} = ${formatNumber(units)} adet`,
    );
  }
  return out;
}

function productMix(
  out: HesapOutput,
  errors: string[],
  { products, currency }: Input,
  fixed: Decimal | null,
): HesapOutput {
  const mix = readRows(errors, products, 'ürün', 2, MAX_PRODUCTS).flatMap((row, index) => {
    const name = row.name || `${index + 1}. ürün`;
    const price = readMoney(errors, row.unitPriceMinor, `${name}: birim fiyat`, { positive: true });
    const variable = readMoney(errors, row.unitVariableCostMinor, `${name}: birim değişken maliyet`);
    const share = readQuantity(errors, row.share, `${name}: karma payı`, { positive: true });
    return price && variable && share ? { name, price, variable, share } : [];
  });
  if (!fixed || errors.length) return failed(out, errors);
  const weight = total(mix.map(({ share }) => share));
  // Shares are relative weights and needn't add up to 1 or 100, since the sum is divided by their
  // total. Prices of 100 and 60 with shares 3 and 1 average (300 + 60) ÷ 4 = 90.
  const average = (key: 'price' | 'variable') =>
    total(mix.map((row) => row[key].times(row.share))).div(weight);
  // Only the average has to leave a margin. A single product may sell at or below its variable
  // cost as long as the others make up for it; it gets a warning further down.
  if (!average('price').greaterThan(average('variable')))
    return failed(out, [`Karmanın ortalama katkı payı pozitif değil. ${NO_MARGIN}`]);

  out.steps.push('Birim fiyat ve değişken maliyet, karma paylarıyla ağırlıklı ortalamadır.');
  // No actual sales are passed for a mix, so the safety margin and leverage stay null and aren't
  // reported.
  const { money, breakevenUnits, breakevenRevenue } = addBreakeven(
    out,
    currency,
    fixed,
    average('price'),
    average('variable'),
    null,
  );
  const rows = mix.map(({ name, price, variable, share }) => {
    out.inputs.push({
      label: name,
      value: `fiyat ${money(price)} · değişken maliyet ${money(variable)} · pay ${quantityText(share)}`,
    });
    if (!price.greaterThan(variable)) out.warnings.push(`${name} sabit giderlere katkı sağlamıyor.`);
    // Splits the total by share: 50 units at shares 3 and 1 become 37.5 and 12.5. At prices of 100
    // and 60 that is 3750 + 750 = 4500, the same as 50 units at the average price of 90. The
    // totals row takes the unrounded overall result, so rounded rows may add up to slightly more
    // or less.
    const units = breakevenUnits.times(share).div(weight);
    return {
      name,
      share: rateCell(share.div(weight)),
      contribution: moneyCell(price.minus(variable)),
      units: units.toFixed(2),
      revenue: moneyCell(units.times(price)),
    };
  });
  addTable(out, {
    key: 'karma',
    title: 'Ürünlere göre başabaş',
    currency,
    rows,
    totals: { units: breakevenUnits.toFixed(2), revenue: moneyCell(breakevenRevenue) },
    columns: [
      column('name', 'Ürün', 'metin'),
      column('share', 'Adet payı', 'yuzde'),
      column('contribution', 'Birim katkı payı'),
      column('units', 'Başabaş adedi', 'sayi'),
      column('revenue', 'Başabaş cirosu'),
    ],
  });
  return out;
}

export function breakevenTool(input: Input, env: HesapEnv): HesapOutput {
  const out = newOutput('basabas', env);
  const errors: string[] = [];
  const fixed = readMoney(errors, input.fixedCostsMinor, 'Sabit gider');
  echo(out, { 'Sabit gider': fixed && formatMoney(fixed, input.currency) });
  // Both functions share one signature, which lets the mode choose between them; a mode other than
  // 'tek' is handled as a mix.
  return (input.mode === 'tek' ? singleProduct : productMix)(out, errors, input, fixed);
}
