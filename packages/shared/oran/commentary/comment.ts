/*
 * Composes the written comment on each ratio of a run, from its state and evidence to cause,
 * effect, action and target. A ratio marked as not applicable gets a fixed explanation, one with a
 * value gets the full comment, and one with neither is skipped. The advice functions supply the
 * last three steps, while the cause is put together here from the band's meaning, the trend and
 * notes on the period. Texts of the numbers used are collected alongside as evidence, under the
 * same formatting as in the sentences.
 */
import { NOT_APPLICABLE_BAND_CODE, type StoredBandCode } from '../../analiz/bands.ts';
import { LONG_TERM_WORK_NOTE, PROGRESS_PAYMENTS_NOTE } from '../../analiz/long-term-work.ts';
import type { Decimal } from '../../money/decimal.ts';
import { formatTRY } from '../../text/display.ts';
import { capitalized } from '../../text/folding.ts';
import { formatRatioValue, termUnitOf } from '../../text/ratio-value.ts';
import { owesTradeAlone, type RatioResult, type RatioTerm, resultBandCode } from '../evaluation/result.ts';
import { INCOME_BASED_CODES, LIABILITY_BASED_CODES } from '../library/library.ts';
import { actionOf, effectOf, targetOf } from './advice.ts';
import { daysNote, trendOf, trendSentence } from './notes.ts';
import { targetGap } from './target-gap.ts';

/** What a ratio says of the company, in six steps. */
export interface RatioComment {
  code: string;
  title: string;
  band: StoredBandCode | null;
  durum: string;
  kanit: string;
  neden: string;
  etki: string;
  aksiyon: string;
  hedef: string;
  /** The text of each number that the steps use. */
  evidence: Readonly<Record<string, string>>;
}

/**
 * What the sentences need to know of the period beyond the ratios; an absent optional field just
 * leaves its note out.
 */
export interface CommentedPeriod {
  periodLabel: string;
  /**
   * Read only for the note on ratios in days.
   */
  periodMonths: number;
  /** Construction over several years is open, or was a year before. */
  longTermWork?: boolean;
  /** Sales invoiced for months to come, as school fees are: receivables hold them, sales don't yet. */
  unearned?: Decimal;
}

/**
 * Ratios whose days include the collection of receivables; only these get the note on income
 * invoiced ahead.
 */
const OF_RECEIVABLES = ['DSO', 'NAKIT_DONUSUM'];
const unearnedNote = (amount: Decimal) =>
  `Gelecek dönemler için faturalanan ${formatTRY(amount)} gelir (380, 480) henüz satışlarda yok; alacağı tahsil edilmediyse süre olduğundan uzun görünür.`;

/** The comments of a run's ratios, in their order; a ratio without a value has nothing to say. */
export function commentRatios(ratios: readonly RatioResult[], period: CommentedPeriod): RatioComment[] {
  return ratios.flatMap((result) => {
    const { code, notApplicable, value } = result;
    // Tested before the value, so a ratio marked this way is explained even when its value is
    // null.
    if (notApplicable)
      return [notApplicableComment(result, period.periodLabel, notApplicable.reason, termEvidence(result))];
    // Only null drops out; a ratio of zero is a Decimal object and still gets its comment.
    if (!value) return [];
    const comment = valueComment(result, value, period);
    // The check looks at the whole run, not just this ratio. Its texts are spread last and so
    // replace effect, action and target, while the evidence keeps the gap already computed.
    return [owesTradeAlone(code, ratios) ? { ...comment, ...DEBTS_OF_TRADE } : comment];
  });
}

/**
 * Only the three steps that would otherwise advise against short-term debt; state, evidence and
 * cause stay as computed.
 */
const DEBTS_OF_TRADE = {
  etki: 'Şirketin mali borcu yok; borçları ticaretten doğduğu için kısa vadelidir. Bu tek başına zayıflık değildir.',
  aksiyon: 'Borçların vadesini uzatmak gerekmez; vadesinde ödenebildiklerini likidite oranlarından izleyin.',
  hedef: 'Hedef: borçları vadesinde ödemeyi sürdürmek.',
};

/** "Dönen Varlıklar: 1.200,00 ₺, Kısa Vadeli Yabancı Kaynaklar: yok" */
const termsText = ({ def, numerator, denominator }: RatioResult): string =>
  [numerator, denominator].map((term) => `${term.label}: ${termText(term, def.code) ?? 'yok'}`).join(', ');

/**
 * The unit depends on the ratio to which the term belongs. Null means the amount is absent; a zero
 * amount is written as a number, so "yok" in the sentence never stands for zero.
 */
export const termText = ({ value }: RatioTerm, ratioCode: string): string | null =>
  value && formatRatioValue(termUnitOf(ratioCode), value);

/**
 * An absent term leaves its key out instead of storing a null or the word "yok".
 */
function termEvidence({ def, numerator, denominator }: RatioResult): Record<string, string> {
  const pay = termText(numerator, def.code);
  const payda = termText(denominator, def.code);
  return { ...(pay && { pay }), ...(payda && { payda }) };
}

/**
 * The gap is computed once and used twice, in the target sentence and in the evidence, so both
 * quote the same numbers. The cause begins with causeOf, and up to three notes follow, each tied
 * to the codes it concerns. A previous value of zero is still mentioned; only a missing one is
 * left out.
 */
function valueComment(result: RatioResult, value: Decimal, period: CommentedPeriod): RatioComment {
  const { def, band, prevValue } = result;
  const text = formatRatioValue(def.unit, value);
  const previous = prevValue && formatRatioValue(def.unit, prevValue);
  const gap = targetGap(def, result);
  return {
    code: def.code,
    title: def.name,
    band: resultBandCode(result),
    durum: `${def.name} ${text} (${period.periodLabel})${band ? `; "${band.label}" bandında` : ''}.`,
    kanit: `Formül: ${def.formulaText}. Eldeki değerler — ${termsText(result)}.${previous ? ` Önceki dönem ${previous}.` : ''}`,
    neden: [
      causeOf(result, value, period.periodMonths),
      ...(period.longTermWork && INCOME_BASED_CODES.has(def.code) ? [LONG_TERM_WORK_NOTE] : []),
      ...(period.longTermWork && LIABILITY_BASED_CODES.has(def.code) ? [PROGRESS_PAYMENTS_NOTE] : []),
      ...(period.unearned?.gt(0) && OF_RECEIVABLES.includes(def.code) ? [unearnedNote(period.unearned)] : []),
    ].join(' '),
    etki: effectOf(result),
    aksiyon: actionOf(result),
    hedef: targetOf(result, gap),
    evidence: { deger: text, ...(previous && { onceki: previous }), ...termEvidence(result), ...gap },
  };
}

function causeOf(
  { def, band, prevValue, incomparable }: RatioResult,
  value: Decimal,
  months: number,
): string {
  const meaning = band ? `${capitalized(band.meaning)}.` : `Bu oran ${def.meaning} ölçer.`;
  // Profitability is told by its trend. When the periods can't be compared, the reason takes the
  // place of the trend sentence. This branch returns first, so such a ratio never gets the note on
  // days.
  if (def.group === 'KARLILIK')
    return `${meaning} ${incomparable ? `${capitalized(incomparable)}.` : trendSentence(value, prevValue, trendOf(value, prevValue))}`;
  // Neither the stock nor its cost holds VAT.
  const note = def.unit === 'gün' && daysNote(months, def.code !== 'DIO');
  // The note is false for ratios not measured in days, and the meaning then stands alone.
  return note ? `${meaning} ${note}` : meaning;
}

/**
 * Takes the reason and evidence as arguments instead of reading them from the result, so the
 * caller decides what is quoted. The reason closes the first sentence and no full stop is added
 * after it, so it has to bring its own. It is also stored under uygulanmaz, which overrides the
 * same key in the evidence passed in.
 */
export function notApplicableComment(
  result: RatioResult,
  periodLabel: string,
  reason: string,
  evidence: Readonly<Record<string, string>>,
): RatioComment {
  const { code, name, formulaText, meaning } = result.def;
  return {
    code,
    title: name,
    band: NOT_APPLICABLE_BAND_CODE,
    durum: `${name} bu işletmede uygulanmaz (${periodLabel}): ${reason}`,
    kanit: `Formül: ${formulaText}. Eldeki değerler — ${termsText(result)}. Oranın tabanı sıfır olduğu için değer üretilmedi (0 varsayımı yapılmadı).`,
    neden: `Bu oran ${meaning} ölçer; tabanı olmayan işletmede ölçülecek bir süre ya da yük yoktur (1 oran uygulanmaz).`,
    etki: 'Oran sağlık puanına katılmaz; bileşen puanı aynı bileşendeki diğer oranlardan hesaplanır, bileşende puanlanacak oran kalmazsa ağırlığı diğer bileşenlere dağıtılır. Bu durum bir zayıflık değildir (0 puan cezası).',
    aksiyon:
      'Eylem gerekmez. İşletmenin yapısı değişirse (stok tutulması, vadeli satış ya da kredi kullanımı başlarsa) oran bir sonraki analiz çalıştırmasında otomatik hesaplanır (1 çalıştırma).',
    hedef:
      'İzleme: oranın tabanı sıfırdan farklı olduğu ilk dönemde değer ve bant otomatik üretilecek; hedef: bir sonraki analiz çalıştırması (1 çalıştırma içinde).',
    evidence: { ...evidence, uygulanmaz: reason },
  };
}
