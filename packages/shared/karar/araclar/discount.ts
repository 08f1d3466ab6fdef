/*
 * Values money received or paid before its due date, either by discounting a cheque or note or by
 * weighing a reduction for early payment. discountTool reads the amount and the days and passes
 * them on, possibly null, with the shared error list; the function for the mode reads the
 * remaining fields and returns a failed output if something needed is missing. Both modes express
 * their result as a compound yearly rate through earlyPaymentAnnualizedRate, which throws unless
 * the reduced amount and the days are positive, so they rule those cases out beforehand.
 */
import { type Decimal, toMoney } from '../../money/decimal.ts';
import { src } from '../../money/source-ref.ts';
import { annualized } from '../faiz/time-value.ts';
import { ANNUALIZATION_DAYS, HESAP_MAX_DAYS } from '../hesap/constants.ts';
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
import { readCount, readMoney, readOptionalMoney, readRate } from '../hesap/readers.ts';

type Input = HesapInputs['iskonto'];

/**
 * The gain is measured against the amount paid now, not the amount due: 950 instead of 1000 is 50
 * ÷ 950, about 5.26% for the period, which is then compounded to a year.
 */
export function earlyPaymentAnnualizedRate(full: Decimal, discounted: Decimal, days: number): Decimal {
  if (!discounted.greaterThan(0)) throw new RangeError('İndirimli tutar pozitif olmalıdır.');
  if (days <= 0) throw new RangeError('Gün sayısı pozitif olmalıdır.');
  return annualized(full.minus(discounted).div(discounted), days);
}

const TYPED = inputSource('iskonto', 'Girilen tutar, oran ve gün sayısı');

function discountNote(
  out: HesapOutput,
  errors: string[],
  input: Input,
  face: Decimal | null,
  days: number | null,
): HesapOutput {
  const { currency, sourceId, sourceLabel } = input;
  const rate = readRate(errors, input.rate, 'Yıllık iskonto oranı');
  const costs = readOptionalMoney(errors, input.costsMinor, 'Komisyon ve masraf');
  if (!face || !days || !rate || !costs) return failed(out, errors);
  // The chosen day basis affects the simple discount share only; the effective yearly cost is
  // annualised without it.
  const basis = input.dayBasis ?? ANNUALIZATION_DAYS.value;
  const money = moneyText(currency);
  echo(out, {
    'Nominal değer': money(face),
    'Vadeye kalan gün': String(days),
    'Yıllık iskonto oranı': rateText(rate),
    'Gün esası': String(basis),
    'Komisyon ve masraf': money(costs),
    Kaynak: sourceLabel,
  });

  // The simple interest share for the remaining time: 0.40 × 90 ÷ 360 = 0.1.
  const share = rate.times(days).div(basis);
  const shareText = `${rateText(rate)} × ${days} ÷ ${basis}`;
  const add = figureWriter(
    out,
    currency,
    sourceId ? [TYPED, src('kayit', sourceId, sourceLabel ?? 'Alınan çek', { table: 'cheques' })] : [TYPED],
  );
  // With a face value of 1000 and a share of 0.1, inner discount is 1000 × 0.1 ÷ 1.1 = 90.91 and
  // outer discount is 1000 × 0.1 = 100. The inner expression equals the printed face − face ÷ (1 +
  // share), rearranged.
  const methods = [
    {
      key: 'ic',
      name: 'İç iskonto',
      discount: toMoney(face.times(share).div(share.plus(1))),
      formula: `${money(face)} − ${money(face)} ÷ (1 + ${shareText})`,
      hint: 'Faiz peşin değer üzerinden işler.',
    },
    {
      key: 'dis',
      name: 'Dış iskonto',
      discount: toMoney(face.times(share)),
      formula: `${money(face)} × ${shareText}`,
      hint: 'Faiz nominal değer üzerinden işler.',
    },
  ];
  for (const { key, name, discount, formula, hint } of methods) {
    const net = face.minus(discount).minus(costs);
    // Text replaces both the net amount and the yearly cost when nothing is left, since the rate
    // function would throw on such an amount. Outer discount gets there by itself once the share
    // reaches 1; inner discount stays below the face value and needs costs on top.
    const nothingLeft = net.greaterThan(0)
      ? null
      : `${name} ve masraflar nominal değere ulaştığı için ele geçen tutar kalmıyor.`;
    add.money(`${key}Net`, `${name}: ele geçen`, nothingLeft ?? net);
    add.money(`${key}Iskonto`, `${name} tutarı`, discount, hint);
    add.percent(
      `${key}Maliyet`,
      `${name}: efektif yıllık maliyet`,
      nothingLeft ?? earlyPaymentAnnualizedRate(face, net, days),
      'Masraf dahil.',
    );
    out.steps.push(`${name} = ${formula} = ${money(discount)}`);
    if (nothingLeft) out.warnings.push(nothingLeft);
  }
  out.notes.push('BSMV ve diğer kesintiler ayrıca hesaplanmaz; varsa komisyon ve masrafa ekleyin.');
  out.headlineKey = 'icNet';
  return out;
}

function earlyPayment(
  out: HesapOutput,
  errors: string[],
  input: Input,
  full: Decimal | null,
  days: number | null,
): HesapOutput {
  const paid = readMoney(errors, input.discountedMinor, 'İndirimli tutar', { positive: true });
  // Equal amounts are allowed and simply give a saving and a period return of zero.
  if (full && paid?.greaterThan(full)) errors.push('İndirimli tutar vadedeki tutardan büyük olamaz.');
  if (!full || !days || !paid || errors.length) return failed(out, errors);
  const money = moneyText(input.currency);
  echo(out, {
    'Vadedeki tutar': money(full),
    'İndirimli tutar': money(paid),
    'Vadeye kalan gün': String(days),
  });
  const saving = full.minus(paid);
  const yearly = earlyPaymentAnnualizedRate(full, paid, days);
  const add = figureWriter(out, input.currency, [TYPED]);
  add.percent(
    'yillikOran',
    'İndirimin yıllık karşılığı',
    yearly,
    'Paranızın maliyetinden yüksekse erken ödemek kazandırır.',
  );
  add.money('indirim', 'İndirim tutarı', saving);
  add.percent('donemGetirisi', 'Dönem getirisi', saving.div(paid), 'İndirim ÷ indirimli tutar.');
  out.steps.push(
    `Yıllık oran = (1 + ${money(saving)} ÷ ${money(paid)})^(${ANNUALIZATION_DAYS.value} ÷ ${days}) − 1 = ${percentText(yearly)}`,
  );
  out.headlineKey = 'yillikOran';
  return out;
}

export function discountTool(input: Input, env: HesapEnv): HesapOutput {
  const errors: string[] = [];
  const face = readMoney(errors, input.faceValueMinor, 'Vadedeki tutar', { positive: true });
  const days = readCount(errors, input.days, 'Vadeye kalan gün', 1, HESAP_MAX_DAYS.value);
  // The first amount serves as face value in one mode and as the full amount due in the other, so
  // it is read once, before the choice. A mode other than 'cek_senet' is handled as early payment.
  return (input.mode === 'cek_senet' ? discountNote : earlyPayment)(
    newOutput('iskonto', env),
    errors,
    input,
    face,
    days,
  );
}
