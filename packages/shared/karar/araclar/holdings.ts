// What a deposit, foreign currency or gold was bought and sold for.

import { daysBetween } from '../../dates/iso-date.ts';
import { findRate, rateSource } from '../../kur/rate-lookup.ts';
import { D, type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoney, formatNumber } from '../../text/display.ts';
import { NO_STOPAJ_RATE, resolveStopaj } from '../faiz/stopaj.ts';
import { ANNUALIZATION_DAYS, HESAP_MAX_DAYS } from '../hesap/constants.ts';
import type { HesapInputs, RateRef } from '../hesap/inputs.ts';
import { type HesapEnv, type HesapOutput, inputSource, quantityText, rateText } from '../hesap/output.ts';
import { readCount, readDate, readMoney, readQuantity, readRate } from '../hesap/readers.ts';

export type AssetInput = NonNullable<HesapInputs['varlik_getiri']['assets']>[number];

/**
 * The Record type makes a new asset type fail to compile until it has a label here; READERS is
 * indexed by the same type.
 */
export const ASSET_TYPE_LABELS: Readonly<Record<AssetInput['type'], string>> = {
  mevduat: 'Mevduat',
  doviz: 'Döviz',
  altin: 'Altın',
};

/**
 * A reader returns null when an input it needs could not be read. A Holding with a null trade is a
 * different case: the inputs were readable, but a rate was not on record.
 */
export interface Holding {
  /** None where a rate is missing, which the notes say. */
  trade: { buy: Decimal; sell: Decimal; days: number; withheld: Decimal } | null;
  sources: SourceRef[];
  notes: string[];
  description: string;
}

/**
 * A typed rate that is unusable pushes an error, while a rate that is not on record gives a null
 * rate and a note. So a gap in the records leaves the rest of the result standing.
 */
export function resolveRateRef(
  env: HesapEnv,
  errors: string[],
  ref: RateRef,
  currency: string,
  label: string,
): { rate: Decimal | null; source: SourceRef | null; note: string | null } {
  if (ref?.mode === 'elle') {
    const rate = readRate(errors, ref.rate, `${label} kuru`);
    // A zero Decimal is an object and so counts as true. The rate is still returned after this
    // error, and later truth tests do not stop it.
    if (rate?.isZero()) errors.push(`${label} kuru sıfır olamaz.`);
    return {
      rate,
      source: inputSource(`kur-${label}`, `Elle girilen ${label.toLocaleLowerCase('tr')} kuru`),
      note: null,
    };
  }
  // Without a date the rate of env.asOf is used, and without a field the selling rate.
  const date = ref?.date ?? env.asOf;
  const rateField = ref?.field ?? 'forexSelling';
  // A day to come has no rate yet, and the last one doesn't stand for it.
  const found = date <= env.asOf && findRate(env.fxRates, currency, date, { rateField, basis: 'ayni_gun' });
  if (!found)
    return {
      rate: null,
      source: null,
      note: `${currency} için ${formatDateTR(date)} tarihinde kayıtlı kur bulunamadı; kuru elle girin veya Kur Çevirici'den kontrol edin.`,
    };
  // When the match is not exact, the note names the date of the row that was used, so the reader
  // sees that the rate is from an earlier day.
  return {
    rate: found.rate,
    source: rateSource(found, currency, rateField),
    note: found.exact
      ? null
      : `${currency} kuru ${formatDateTR(found.row.rateDate)} tarihli en yakın önceki kayıttır.`,
  };
}

/**
 * The readers write into the shared errors array, and readDeposit also hands out to resolveStopaj.
 * A holding can come back while errors is not empty, so a non-null result alone does not mean the
 * input was accepted.
 */
interface Reading {
  out: HesapOutput;
  env: HesapEnv;
  errors: string[];
  currency: string;
}

const readDays = (errors: string[], { days }: AssetInput) =>
  readCount(errors, days, 'Süre (gün)', 1, HESAP_MAX_DAYS.value);

/**
 * Simple interest over the days held, rounded before the withholding is taken from it. With
 * 100,000 at 40% for 90 days on a 365 basis, interest is 100,000 × 0.4 × 90 ÷ 365 = 9,863.01, and
 * a 15% stopaj withholds 1,479.45. The sell value is gross, 109,863.01, with the tax kept apart in
 * withheld.
 */
function readDeposit({ out, env, errors, currency }: Reading, asset: AssetInput): Holding | null {
  const buy = readMoney(errors, asset.principalMinor, 'Anapara', { positive: true });
  const rate = readRate(errors, asset.rate, 'Yıllık faiz oranı');
  const days = readDays(errors, asset);
  // Resolved before the null check below, so its errors are collected together with those of the
  // other fields. The term is null when the days could not be read.
  const stopaj = resolveStopaj(out, env, errors, asset.stopaj, {
    currency,
    term: days === null ? null : D(days),
    unit: 'gun',
  });
  if (!buy || !rate || !days) return null;
  const basis = asset.dayBasis ?? ANNUALIZATION_DAYS.value;
  const interest = toMoney(buy.times(rate).times(days).div(basis));
  // A stopaj rate of zero still gives a trade, because a zero Decimal counts as true. Only a
  // missing rate makes the trade null, and then the note names what is missing.
  return {
    trade: stopaj.rate && {
      buy,
      sell: buy.plus(interest),
      days,
      withheld: toMoney(interest.times(stopaj.rate)),
    },
    sources: stopaj.sources,
    notes: stopaj.rate ? [] : [stopaj.missingName ?? NO_STOPAJ_RATE],
    description: `${formatMoney(buy, currency)} × ${rateText(rate)} × ${days} ÷ ${basis} · ${stopaj.label}`,
  };
}

/**
 * Days come from the two dates, not from a typed term. The checks push their errors without
 * returning, so several problems are reported at once.
 */
function readForeignCurrency({ env, errors, currency }: Reading, asset: AssetInput): Holding | null {
  const { fxCurrency } = asset;
  if (currency !== 'TRY')
    errors.push('Kurlar Türk lirası karşılığıdır; döviz getirisi için para birimini TRY seçin.');
  if (!fxCurrency || fxCurrency === 'TRY') errors.push('Döviz cinsi seçilmelidir.');
  const amount = readMoney(errors, asset.fxAmountMinor, 'Döviz tutarı', { positive: true });
  const from = readDate(errors, asset.buy?.date, 'Alış tarihi');
  const to = readDate(errors, asset.sell?.date, 'Satış tarihi');
  const days = from && to ? daysBetween(from, to) : null;
  if (days !== null && days <= 0) errors.push('Satış tarihi alış tarihinden sonra olmalıdır.');
  // Both rate lookups need a currency code, so this return has to come before them.
  if (!fxCurrency) return null;
  const bought = resolveRateRef(env, errors, asset.buy, fxCurrency, 'Alış');
  const sold = resolveRateRef(env, errors, asset.sell, fxCurrency, 'Satış');
  if (!amount || !days) return null;
  const buy = bought.rate && toMoney(amount.times(bought.rate));
  // A small amount can round to nothing: 0.01 × 0.3 = 0.003 becomes 0.00. The errors test keeps a
  // zero rate, already reported, from adding a second message here.
  if (buy?.isZero() && !errors.length) errors.push('Alış tutarı pozitif olmalıdır.');
  // Both rates are needed for a trade. The sources and notes of whichever side was found are kept
  // even when the trade is null.
  return {
    trade: buy && sold.rate && { buy, sell: toMoney(amount.times(sold.rate)), days, withheld: ZERO },
    sources: [bought, sold].flatMap(({ source }) => source ?? []),
    notes: [bought, sold].flatMap(({ note }) => note ?? []),
    description: `${formatMoney(amount, fxCurrency)} · alış kuru ${formatNumber(bought.rate, 4)} · satış kuru ${formatNumber(sold.rate, 4)} · ${days} gün`,
  };
}

/**
 * The buying price must be positive, but the selling price is read without that condition.
 */
function readGold({ errors, currency }: Reading, asset: AssetInput): Holding | null {
  const grams = readQuantity(errors, asset.grams, 'Miktar (gram)', { positive: true });
  const bought = readMoney(errors, asset.buyPriceMinor, 'Gram alış fiyatı', { positive: true });
  const sold = readMoney(errors, asset.sellPriceMinor, 'Gram satış fiyatı');
  const days = readDays(errors, asset);
  if (!grams || !bought || !sold || !days) return null;
  const buy = toMoney(grams.times(bought));
  // Positive grams and a positive price can still round to zero, as 0.001 × 4 = 0.004 does.
  if (buy.isZero()) errors.push('Alış tutarı pozitif olmalıdır.');
  return {
    trade: { buy, sell: toMoney(grams.times(sold)), days, withheld: ZERO },
    sources: [],
    notes: [],
    description: `${quantityText(grams)} gram · alış ${formatMoney(bought, currency)} · satış ${formatMoney(sold, currency)} · ${days} gün`,
  };
}

/**
 * The keys match AssetInput's type values, so readHolding can pick a reader without a switch.
 */
const READERS = { mevduat: readDeposit, doviz: readForeignCurrency, altin: readGold };

export const readHolding = (reading: Reading, asset: AssetInput): Holding | null =>
  READERS[asset.type](reading, asset);
