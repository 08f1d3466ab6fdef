/*
 * Works out what a nominal return is worth after inflation, either for one return or for a ranked
 * set of options. The entry function opens the output, records where the inflation figure came
 * from and hands over to one of two branches by mode. Both branches read all their inputs before
 * checking the errors, then use the same Fisher text and the same figure writer, so a real rate is
 * explained alike in either mode.
 */
import type { Decimal } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { realRate } from '../faiz/time-value.ts';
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
  moneyText,
  newOutput,
  percentText,
  rateCell,
  rateText,
} from '../hesap/output.ts';
import { readMoney, readRate, readRows } from '../hesap/readers.ts';

type Input = HesapInputs['reel_getiri'];

export const MAX_RETURN_OPTIONS = 12;

/**
 * Falls back to a general label when no source text is given.
 */
export const inflationSourceOf = (text: string | null | undefined): SourceRef =>
  inputSource('enflasyon', text ? `Enflasyon: ${text}` : 'Girilen enflasyon');

/**
 * Ties both the return and the inflation source to the figures it writes, since a real rate
 * depends on the two together.
 */
const writerFor = (out: HesapOutput, input: Input) =>
  figureWriter(out, input.currency, [
    inputSource('getiri', 'Girilen nominal getiri'),
    inflationSourceOf(input.inflationSource),
  ]);

/**
 * Divides the growth factors instead of subtracting the rates: 50% nominal with 40% inflation
 * gives 1.5 ÷ 1.4 − 1, about 7.14%.
 */
const fisherText = (nominal: Decimal, inflation: Decimal) =>
  `(1 + ${percentText(nominal)}) ÷ (1 + ${percentText(inflation)}) − 1 = ${percentText(realRate(nominal, inflation))}`;

function singleReturn(out: HesapOutput, input: Input): HesapOutput {
  const errors: string[] = [];
  const nominal = readRate(errors, input.nominal, 'Nominal getiri', { signed: true });
  const inflation = readRate(errors, input.inflation, 'Enflasyon', { signed: true });
  // The amount is optional. Without it the rates are still compared and only the money figures are
  // left out.
  const amount = readMoney(errors, input.amountMinor, 'Tutar', { required: false });
  // A rate of zero gets through, because a zero Decimal is still an object; only an unread rate
  // stops here.
  if (!nominal || !inflation || errors.length) return failed(out, errors);
  const money = moneyText(input.currency);
  echo(out, {
    'Nominal getiri': rateText(nominal),
    Enflasyon: rateText(inflation),
    Tutar: amount && money(amount),
  });
  const real = realRate(nominal, inflation);
  const add = writerFor(out, input);
  add.percent('reel', 'Reel getiri', real, 'Fisher ilişkisi.');
  // Plain subtraction, shown for contrast: 50% and 40% give 10 points against a real 7.14%, and
  // the gap widens as inflation rises.
  add.percent(
    'yaklasik',
    'Yaklaşık fark',
    nominal.minus(inflation),
    'Nominal − enflasyon; yüksek enflasyonda yanıltır.',
  );
  out.steps.push(`Reel getiri = ${fisherText(nominal, inflation)}`);
  if (amount) {
    // Brings the final sum back to the purchasing power at the start. For 1,000 at the rates
    // above, the nominal result is 1,500 and its real worth about 1,071.43.
    const worth = amount.times(real.plus(1));
    add.money('nominalTutar', 'Dönem sonu tutar', amount.times(nominal.plus(1)));
    add.money('reelTutar', 'Tutarın reel karşılığı', worth, 'Dönem başı alım gücüyle.');
    out.steps.push(`Reel karşılık = ${money(amount)} × (1 + ${rateText(real)}) = ${money(worth)}`);
  }
  if (real.lessThan(0)) out.warnings.push('Getiri enflasyonun altında kaldı; alım gücü azaldı.');
  out.headlineKey = 'reel';
  return out;
}

function compareReturns(out: HesapOutput, input: Input): HesapOutput {
  const errors: string[] = [];
  // Rows with an unreadable rate yield nothing, yet the loop goes on, so the errors of all rows
  // are collected before the check below.
  const options = readRows(errors, input.series, 'seçenek', 2, MAX_RETURN_OPTIONS).flatMap((row, index) => {
    const label = row.label || `${index + 1}. seçenek`;
    const nominal = readRate(errors, row.nominal, `${label}: nominal getiri`, { signed: true });
    const inflation = readRate(errors, row.inflation, `${label}: enflasyon`, { signed: true });
    if (!nominal || !inflation) return [];
    out.inputs.push({ label, value: `nominal ${rateText(nominal)} · enflasyon ${rateText(inflation)}` });
    // The key uses the position in the input, fixed before sorting, so two options with the same
    // label still get separate figures.
    return { key: `reel_${index}`, label, nominal, inflation, real: realRate(nominal, inflation) };
  });
  if (errors.length) return failed(out, errors);
  // Highest real return first. The figures, steps and table below all follow this order, and the
  // headline takes the first entry, so the sort must come before them. Ties keep their input
  // order.
  options.sort((a, b) => b.real.comparedTo(a.real));
  const add = writerFor(out, input);
  for (const { key, label, nominal, inflation, real } of options) {
    add.percent(key, `${label}: reel getiri`, real);
    out.steps.push(`${label}: ${fisherText(nominal, inflation)}`);
  }
  addTable(out, {
    key: 'secenekler',
    title: 'Reel getiriye göre seçenekler',
    columns: [
      column('label', 'Seçenek', 'metin'),
      column('nominal', 'Nominal getiri', 'yuzde'),
      column('inflation', 'Enflasyon', 'yuzde'),
      column('real', 'Reel getiri', 'yuzde'),
    ],
    rows: options.map(({ label, nominal, inflation, real }) => ({
      label,
      nominal: rateCell(nominal),
      inflation: rateCell(inflation),
      real: rateCell(real),
    })),
  });
  out.headlineKey = options[0]?.key ?? null;
  return out;
}

export function realReturnTool(input: Input, env: HesapEnv): HesapOutput {
  const out = newOutput('reel_getiri', env);
  const { inflationSource } = input;
  echo(out, { 'Enflasyonun kaynağı': inflationSource });
  out.notes.push(
    inflationSource ? `Enflasyonun kaynağı: ${inflationSource}` : 'Enflasyonun kaynağı belirtilmedi.',
  );
  // Any mode other than 'tek' goes to the comparison.
  return (input.mode === 'tek' ? singleReturn : compareReturns)(out, input);
}
