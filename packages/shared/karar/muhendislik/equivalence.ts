/*
 * Converts one known amount into its equivalent at another time or in another pattern of payments,
 * using a single interest factor. The input is read first, with every refusal collected in one
 * list, and is echoed once all values are readable. The factor is then multiplied by the amount,
 * and the result is written as figures, worked steps and a note. The period reader is exported
 * because the neighbouring tools apply the same limits.
 */
import { roundTo } from '../../money/decimal.ts';
import { formatNumber } from '../../text/display.ts';
import { HESAP_MAX_PERIODS } from '../hesap/constants.ts';
import type { HesapInputs } from '../hesap/inputs.ts';
import {
  echo,
  failed,
  figureWriter,
  type HesapEnv,
  type HesapOutput,
  inputSource,
  moneyText,
  newOutput,
  percentText,
  rateText,
} from '../hesap/output.ts';
import { readCount, readMoney, readRate } from '../hesap/readers.ts';
import { CONVERSION_TEXT, equivalenceFactor } from './factors.ts';

/**
 * Accepts counts from 1 up to the shared maximum. Callers can therefore treat a falsy result as
 * refused, since zero is never a valid count.
 */
export const readPeriods = (
  errors: string[],
  periods: number | null | undefined,
  label = 'Dönem sayısı (n)',
) => readCount(errors, periods, label, 1, HESAP_MAX_PERIODS.value);

export function equivalenceTool(input: HesapInputs['ee_esdegerlik'], env: HesapEnv): HesapOutput {
  const out = newOutput('ee_esdegerlik', env);
  const errors: string[] = [];
  const { currency, conversion } = input;
  const { from, to, factor: notation, formula } = CONVERSION_TEXT[conversion];
  const money = moneyText(currency);
  const amount = readMoney(errors, input.amountMinor, 'Bilinen tutar', { signed: true });
  const rate = readRate(errors, input.rate, 'Faiz oranı (i)');
  const periods = readPeriods(errors, input.periods);
  // These conversions are refused at a zero rate, where formulas such as G/P divide by the rate.
  // The two single-amount conversions only need the growth factor, which is simply 1 there.
  if (rate?.isZero() && conversion !== 'P_F' && conversion !== 'F_P')
    errors.push('Bu dönüşüm için faiz oranı sıfırdan büyük olmalıdır.');
  if (!amount || !rate || !periods) return failed(out, errors);
  echo(out, {
    Dönüşüm: `${from} → ${to}`,
    'Bilinen tutar': money(amount),
    'Faiz oranı (i)': rateText(rate),
    'Dönem sayısı (n)': String(periods),
  });
  // A second check is needed because a zero rate is readable and passes the first one. Failing
  // here, after the echo, keeps the entered values in the output.
  if (errors.length) return failed(out, errors);

  const factor = equivalenceFactor(conversion, rate, periods);
  const result = amount.times(factor);
  const add = figureWriter(out, currency, [inputSource('esdegerlik', 'Girilen tutar, i ve n')]);
  add.money('sonuc', to, result);
  add.number('faktor', `${notation} faktörü`, roundTo(factor, 6), formula);
  out.steps.push(
    formula,
    `(${notation}; ${percentText(rate)}; ${periods}) = ${formatNumber(factor, 6)}`,
    `${to.split(' ')[0]} = ${money(amount)} × ${formatNumber(factor, 6)} = ${money(result)}`,
  );
  out.notes.push(
    'Bu dönüşümler Değerleme Zinciri ekranındaki BD / GD / YEM-YEH yöntemlerinin yapı taşıdır: YEM = P × (A/P), NGD = NBD × (1+i)ⁿ.',
  );
  out.headlineKey = 'sonuc';
  return out;
}
