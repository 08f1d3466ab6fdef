/*
 * Works out what buying in installments costs compared with the cash price. The user gives either
 * a monthly rate, from which the total price is computed, or the total price itself; from there
 * both modes follow one path. The price less the down payment is split into payments, and those
 * payments with the financed amount give the implied monthly and yearly cost. Input errors are
 * gathered first and end the run before any figure is written.
 */
import { MAX_INSTALLMENT_COUNT } from '../../banka/kredi/terms.ts';
import { Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { loanCostRates } from '../../money/rate-of-return.ts';
import { formatNumber } from '../../text/display.ts';
import { annuityFactor } from '../faiz/time-value.ts';
import { MONTHS_IN_YEAR } from '../hesap/constants.ts';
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
import { readCount, readMoney, readOptionalMoney, readRate } from '../hesap/readers.ts';
import { NO_COST_RATE } from '../kredi/cost.ts';

const SOURCES = [inputSource('taksit', 'Girilen fiyatlar ve taksit sayısı')];

export function installmentTool(input: HesapInputs['taksit'], env: HesapEnv): HesapOutput {
  const out = newOutput('taksit', env);
  const errors: string[] = [];
  const { currency } = input;
  const money = moneyText(currency);
  const cash = readMoney(errors, input.cashPriceMinor, 'Peşin fiyat', { positive: true });
  const down = readOptionalMoney(errors, input.downPaymentMinor, 'Peşinat');
  const count = readCount(errors, input.count, 'Taksit sayısı', 1, MAX_INSTALLMENT_COUNT.value);
  // The mode decides which of rate and typedPrice is read; the other stays null, and later lines
  // test for that null to tell the modes apart.
  const rate = input.mode === 'oran' ? readRate(errors, input.rate, 'Aylık vade farkı oranı') : null;
  const typedPrice =
    input.mode === 'fiyat'
      ? readMoney(errors, input.installmentPriceMinor, 'Taksitli toplam fiyat', { positive: true })
      : null;
  // Keeps the financed amount above zero, which the cost rate needs.
  if (cash && down?.greaterThanOrEqualTo(cash)) errors.push('Peşinat peşin fiyattan küçük olmalıdır.');
  // Keeps the difference, and so the shown cost, from going below zero in price mode.
  if (cash && typedPrice?.lessThan(cash)) errors.push('Taksitli toplam fiyat peşin fiyattan düşük olamaz.');
  if (!cash || !down || !count || errors.length) return failed(out, errors);
  echo(out, {
    'Peşin fiyat': money(cash),
    Peşinat: money(down),
    'Taksit sayısı': String(count),
    'Aylık vade farkı oranı': rate && rateText(rate),
    'Taksitli toplam fiyat': typedPrice && money(typedPrice),
  });

  const financed = cash.minus(down);
  // In price mode the zero rate is only a filler: typedPrice is taken on the next line and the
  // factor goes unused.
  const factor = annuityFactor(rate ?? ZERO, count);
  // Financing 12,000 over 12 months with a factor of 9.954004 gives 12,000 × 12 ÷ 9.954004 =
  // 14,466.54, to which the down payment is added.
  const price = typedPrice ?? toMoney(financed.times(count).div(factor)).plus(down);
  const toPay = price.minus(down);
  // Rounding down keeps the remainder from being negative. 14,466.54 ÷ 12 = 1,205.545 becomes
  // 1,205.54, and the first payment takes the rest: 14,466.54 − 11 × 1,205.54 = 1,205.60. The
  // payments then add up exactly to toPay.
  const regular = toPay.div(count).toDecimalPlaces(2, Decimal.ROUND_DOWN);
  const first = toPay.minus(regular.times(count - 1));
  const payments = Array.from({ length: count }, (_, index) => (index ? regular : first));
  const difference = price.minus(cash);
  const { periodRate, annualEffective } = loanCostRates(financed, payments, MONTHS_IN_YEAR);

  const add = figureWriter(out, currency, SOURCES);
  add.money('taksit', 'Taksit tutarı', regular);
  if (!first.equals(regular)) add.money('ilkTaksit', 'İlk taksit', first, 'Kuruş farkı ilk taksite eklenir.');
  add.percent(
    'aylikMaliyet',
    'Örtük aylık maliyet',
    periodRate ?? NO_COST_RATE,
    'Taksitlerin iç verim oranı.',
  );
  add.percent('yillikMaliyet', 'Efektif yıllık maliyet', annualEffective ?? NO_COST_RATE);
  add.money('taksitliFiyat', 'Taksitli toplam fiyat', price, 'Peşinat dahil.');
  add.money('vadeFarki', 'Vade farkı', difference);
  add.percent('vadeFarkiOrani', 'Vade farkı oranı', difference.div(cash), 'Vade farkı ÷ peşin fiyat.');
  if (rate)
    out.steps.push(
      `Taksitler toplamı = ${money(financed)} ÷ anüite faktörü (${rateText(rate)}; ${count}) ${formatNumber(factor, 6)} × ${count} = ${money(toPay)}`,
    );
  out.steps.push(
    `Vade farkı = ${money(price)} − ${money(cash)} = ${money(difference)}`,
    `Taksit = (${money(price)} − ${money(down)}) ÷ ${count} = ${money(regular)}`,
  );
  if (periodRate)
    out.steps.push(
      `Taksitlerin bugünkü değerini ${money(financed)} yapan aylık oran = ${rateText(periodRate)}`,
    );
  // The leftover kuruş are gone with the first payment, so what remains is a whole number of
  // regular ones: 11 × 1,205.54 = 13,260.94 after the first, and zero after the last.
  const rows = payments.map((payment, index) => ({
    period: index + 1,
    payment: moneyCell(payment),
    balance: moneyCell(regular.times(count - 1 - index)),
  }));
  pushSeries(out, rows, 'Ay', currency, 'Taksitler', [
    column('payment', 'Taksit'),
    column('balance', 'Kalan borç'),
  ]);
  out.notes.push('İlk taksitin bir ay sonra ödendiği kabul edildi.');
  // The headline is what the user did not type: the installment when a rate was given, the implied
  // monthly cost when a price was.
  out.headlineKey = rate ? 'taksit' : 'aylikMaliyet';
  return out;
}
