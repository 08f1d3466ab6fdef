/*
 * Works out the gain on a handful of holdings and reports them side by side in nominal, annualised
 * and, when inflation is given, real terms. assetReturnTool first reads the holdings while
 * collecting input errors and stops if it finds some; only then does it write figures, steps and
 * rows to the shared output object. A holding that reads without errors but has no trade still
 * gets a row and a warning. computeAssetReturn holds the arithmetic and knows nothing of the
 * output.
 */
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { annualized, realRate } from '../faiz/time-value.ts';
import { ANNUALIZATION_DAYS } from '../hesap/constants.ts';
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
  rateText,
} from '../hesap/output.ts';
import { readOptionalMoney, readRate, readRows } from '../hesap/readers.ts';
import type { HesapRow } from '../hesap/result.ts';
import { ASSET_TYPE_LABELS, readHolding } from './holdings.ts';
import { inflationSourceOf } from './real-return.ts';

export const MAX_ASSETS = 6;

const COLUMNS = [
  column('label', 'Varlık', 'metin'),
  column('buy', 'Alış'),
  column('sell', 'Satış / vade sonu'),
  column('costs', 'Masraf'),
  column('tax', 'Vergi ve stopaj'),
  column('net', 'Net kazanç'),
  column('days', 'Süre', 'gun'),
];

/**
 * Returns are fractions of the purchase amount, after costs and tax. Buying at 1000 and selling at
 * 1200 with costs 20 and tax 30 gives a nominal gain of 200, a net gain of 150 and a return of
 * 0.15. The purchase amount is the divisor, hence the RangeError unless it is positive.
 */
export function computeAssetReturn(
  buy: Decimal,
  sell: Decimal,
  days: number,
  costs = ZERO,
  tax = ZERO,
  inflation: Decimal | null = null,
) {
  if (!buy.greaterThan(0)) throw new RangeError('Alış tutarı pozitif olmalıdır.');
  const nominalGain = sell.minus(buy);
  const netGain = nominalGain.minus(costs).minus(tax);
  const percentReturn = netGain.div(buy);
  // Below −1 the base 1 + return is negative and has no real fractional power, so the annualised
  // return is null; a loss of exactly the whole amount still goes through. Inflation of zero is a
  // truthy Decimal, so it still gives a real return, while null is passed on.
  return {
    nominalGain,
    netGain,
    percentReturn,
    annualizedReturn: percentReturn.lessThan(-1) ? null : annualized(percentReturn, days),
    realReturn: inflation && realRate(percentReturn, inflation),
  };
}

export function assetReturnTool(input: HesapInputs['varlik_getiri'], env: HesapEnv): HesapOutput {
  const out = newOutput('varlik_getiri', env);
  const errors: string[] = [];
  const { currency } = input;
  const money = moneyText(currency);
  const inflation = readRate(errors, input.inflation, 'Enflasyon', { required: false, signed: true });
  const assets = readRows(errors, input.assets, 'varlık', 1, MAX_ASSETS).flatMap((asset, index) => {
    const label = asset.label || `${index + 1}. ${ASSET_TYPE_LABELS[asset.type]}`;
    // Errors are gathered per holding first, so that each message can be prefixed with the
    // holding's label before it joins the common list.
    const own: string[] = [];
    const holding = readHolding({ out, env, errors: own, currency }, asset);
    const costs = readOptionalMoney(own, asset.costsMinor, 'Masraf');
    const tax = readOptionalMoney(own, asset.taxMinor, 'Vergi');
    errors.push(...own.map((message) => `${label}: ${message}`));
    // A zero cost or tax is a Decimal object and therefore truthy; the holding is dropped only
    // when a value is missing.
    return holding && costs && tax ? { ...holding, label, costs, tax } : [];
  });
  if (errors.length) return failed(out, errors);

  const rows = assets.map(({ label, trade, sources, notes, description, costs, tax }, index): HesapRow => {
    out.inputs.push({ label, value: `${description} · masraf ${money(costs)} · vergi ${money(tax)}` });
    // Each holding gets its own writer, so its figures cite its own sources and not those of its
    // neighbours. The index ties together the source id and the figure keys, such as varlik-0 and
    // net_0.
    const add = figureWriter(out, currency, [
      inputSource(`varlik-${index}`, `Girilen varlık: ${label}`),
      ...sources,
      ...(inflation ? [inflationSourceOf(input.inflationSource)] : []),
    ]);
    // Without a trade the reason takes the place of the net gain, and the row carries the label
    // alone. Writing net_ here too means the headline key exists even if the first holding has no
    // result.
    if (!trade) {
      const note = notes.join(' ') || 'Getiri hesaplanamadı.';
      add.money(`net_${index}`, `${label}: net kazanç`, note);
      out.warnings.push(`${label}: ${note}`);
      return { label };
    }
    const { buy, sell, days } = trade;
    // Tax withheld in the trade is added to the typed tax: 10 withheld and 30 typed count as 40 in
    // the calculation, the step text and the table.
    const taxes = tax.plus(trade.withheld);
    const { netGain, percentReturn, annualizedReturn, realReturn } = computeAssetReturn(
      buy,
      sell,
      days,
      costs,
      taxes,
      inflation,
    );
    add.money(`net_${index}`, `${label}: net kazanç`, netGain);
    add.percent(`yuzde_${index}`, `${label}: dönem getirisi`, percentReturn);
    add.percent(
      `yillik_${index}`,
      `${label}: yıllıklandırılmış getiri`,
      annualizedReturn ?? 'Dönem kaybı %100’ü aştığı için yıllıklandırma yapılamadı.',
    );
    if (realReturn) add.percent(`reel_${index}`, `${label}: reel getiri`, realReturn);
    out.steps.push(
      `${label}: net kazanç = ${money(sell)} − ${money(buy)} − ${money(costs)} − ${money(taxes)} = ${money(netGain)}; dönem getirisi = ${percentText(percentReturn)}`,
    );
    if (annualizedReturn)
      out.steps.push(
        `${label}: yıllık = (1 + ${rateText(percentReturn)})^(${ANNUALIZATION_DAYS.value} ÷ ${days}) − 1 = ${percentText(annualizedReturn)}`,
      );
    out.notes.push(...notes.map((note) => `${label}: ${note}`));
    return {
      label,
      buy: moneyCell(buy),
      sell: moneyCell(sell),
      costs: moneyCell(costs),
      tax: moneyCell(taxes),
      net: moneyCell(netGain),
      days,
    };
  });
  echo(out, {
    Enflasyon: inflation && rateText(inflation),
    'Enflasyonun kaynağı': inflation && input.inflationSource,
  });
  addTable(out, { key: 'varliklar', title: 'Varlıklar', columns: COLUMNS, rows, currency });
  // Holdings without a trade add no duration to the set, so the warning needs two that were
  // calculated over different numbers of days.
  if (inflation && new Set(assets.flatMap(({ trade }) => trade?.days ?? [])).size > 1)
    out.warnings.push(
      'Varlıkların süreleri farklı; aynı enflasyon hepsine uygulandığı için reel getiriler doğrudan karşılaştırılamaz.',
    );
  out.headlineKey = 'net_0';
  return out;
}
