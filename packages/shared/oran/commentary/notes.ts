/*
 * Holds the notes, rule texts and limits that ratio commentary shares, and words the trend of
 * profitability ratios. Limits and tolerances are read from their defined rules when a sentence is
 * built, so text and calculation cannot drift apart. trendOf classifies a change, and
 * trendSentence expects that result for the same pair of values.
 */
import { type Decimal, HUNDRED } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { isInterimPeriod, periodDaysText, periodMonthsOf } from '../../sirket/periods/period-length.ts';
import { formatFraction, formatNumberTR } from '../../text/numbers.ts';
import { PROFITABILITY_TIER_RULES } from '../evaluation/profitability-tier.ts';

const VALID_FROM = '2026-10-17';

/**
 * The limit itself is not fast: targetGap compares with a strict less-than, so 29.9 days count and
 * 30 do not.
 */
export const DPO_FAST_PAYMENT_DAYS = defined<number>(
  30,
  'Zevra kuralı: bir aydan kısa ödeme süresi zayıflık değil, peşin ödeme alışkanlığı göstergesidir.',
  VALID_FROM,
);

export const DAYS_VAT_NOTE = defined<string>(
  'Alacak ve borç bakiyeleri KDV dahil, satış ve maliyet KDV hariçtir; süreler KDV payı kadar uzun görünür.',
  'KDV Kanunu md. 20: matrah KDV hariç bedeldir.',
  VALID_FROM,
);

/**
 * The "Bilgi: " prefix is cut off where the note is embedded in another sentence, so rewording it
 * means changing those replacements too.
 */
export const FAST_PAYMENT_NOTE =
  'Bilgi: Satıcılar hızlı ödeniyor; peşin ödeme iskontosu alınmıyorsa vade uzatılarak nakit rahatlatılabilir.';
export const NEGATIVE_CASH_CYCLE_NOTE =
  'Süre eksi ise satıcı vadesi faaliyeti finanse ediyordur; bu durum satıcı vadeleri sürdükçe olumludur.';
export const CASH_RATIO_EXCESS_NOTE =
  'Fazla nakit borç kapatmada, yatırımda ya da getirili araçlarda değerlendirilmelidir.';

/**
 * Keyed by ratio code; a code without an entry yields undefined, which generalActions takes as no
 * rule.
 */
export const NOT_APPLICABLE_RULE_TEXT: Readonly<Record<string, string>> = {
  DIO: 'Dönem sonu stoğu olmayan işletmede bu oran uygulanmaz ve sağlık puanına katılmaz.',
  DSO: 'Vadeli satış alacağı olmayan işletmede bu oran uygulanmaz ve sağlık puanına katılmaz.',
  FAIZ_KARSILAMA: 'Finansman gideri olmayan işletmede bu oran uygulanmaz ve sağlık puanına katılmaz.',
};

/** What an excess below the good band means, where it may mean something. */
export const lowerExcessGuidance = (ratioCode: string): string =>
  ratioCode === 'DPO'
    ? FAST_PAYMENT_NOTE.replace('Bilgi: ', '')
    : 'Zayıflık sayılmaz; nedeni bilinerek izlenmelidir.';

export const profitabilityTierRuleText = (): string => {
  // The tolerance is stored as a fraction and shown in points, so 0.01 would read 1,0.
  const tolerance = formatNumberTR(PROFITABILITY_TIER_RULES.value.flatTolerance.times(HUNDRED), 1);
  return `Bu oranın bandı sektör kıyası bağlanana kadar kârlılık kademe kuralıyla atanır: negatif değer Kritik; pozitif değer önceki döneme göre artıyorsa İyi, yatay (${tolerance} puandan az değişim) ya da karşılaştırılacak dönem yoksa Kabul edilebilir, azalıyorsa Zayıf. Özkaynak kârlılığında yıllık TÜFE parametresi varsa reel getiri (ROE − TÜFE) kıyaslanır.`;
};

/** How the days of an interim period were counted, and that balances hold VAT; none for a plain year. */
export function daysNote(months: number | null | undefined, vat: boolean): string | undefined {
  const length = periodMonthsOf(months);
  // Both notes can apply at once and are then joined into one text, the interim period first. Six
  // months give 365 × 6 / 12 = 182,5 days.
  const notes = [
    ...(isInterimPeriod(months)
      ? [
          `Ara dönem: ${length} aylık dönem için ${periodDaysText(months)} gün (365 × ${length} / 12) esas alındı.`,
        ]
      : []),
    ...(vat ? [DAYS_VAT_NOTE.value] : []),
  ];
  // Undefined, not an empty string, tells the caller there is no note.
  return notes.length ? notes.join(' ') : undefined;
}

export type Trend = 'artis' | 'azalis' | 'yatay';

const TREND_WORDS: Readonly<Record<Trend, string>> = {
  artis: 'artış',
  azalis: 'azalış',
  yatay: 'yatay seyir',
};

/** How a profitability ratio moved, in percentage points. */
export function trendSentence(value: Decimal, previous: Decimal | null, trend: Trend | null): string {
  // A previous value of zero is still a Decimal object and passes this check; only a missing one
  // stops here.
  if (!previous || !trend) return 'Önceki dönem verisi olmadığı için yön belirlenemedi.';
  // From 0.10 to 0.15 the change is 0.05, written as +5,0 puan: the difference of the two
  // percentages, not relative growth.
  const change = value.minus(previous).times(HUNDRED);
  const points = `${change.greaterThan(0) ? '+' : ''}${formatNumberTR(change, 1)} puan`;
  return `Önceki dönem ${formatFraction(previous)}, bu dönem ${formatFraction(value)} (${points}): ${TREND_WORDS[trend]}.`;
}

export function trendOf(value: Decimal, previous: Decimal | null): Trend | null {
  if (!previous) return null;
  const change = value.minus(previous);
  // Flatness is tested first, so the sign below decides only for changes of at least the
  // tolerance. A change exactly equal to it counts as a rise or fall.
  if (change.abs().lessThan(PROFITABILITY_TIER_RULES.value.flatTolerance)) return 'yatay';
  return change.greaterThan(0) ? 'artis' : 'azalis';
}
