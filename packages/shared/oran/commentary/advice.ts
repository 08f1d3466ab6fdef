/*
 * Turns a ratio's result into advice: what its level means for the company, what to do about it
 * and what to aim for. The three exported functions work on the same result and don't depend on
 * each other's output. Band codes drive most choices; growth ratios have no bands, so a negative
 * value is recognised separately, ahead of the band checks. The side on which the good band lies
 * comes from pickTargetBand, while the gap to it is handed in by the caller.
 */
import type { RatioGroup } from '../definitions/definition.ts';
import { trailsInflation } from '../evaluation/profitability-tier.ts';
import type { RatioResult } from '../evaluation/result.ts';
import { pickTargetBand } from './bands.ts';
import type { TargetEvidence } from './target-gap.ts';

/**
 * Keyed by group, so a new group doesn't compile until it has both sentences.
 */
const EFFECTS: Readonly<Record<RatioGroup, { good: string; weak: string }>> = {
  LIKIDITE: {
    good: 'Kısa vadeli ödemeler güvence altında.',
    weak: 'Borçların vadesinde ödenmesi güçleşir; ek finansman gerekebilir.',
  },
  BORCLULUK: {
    good: 'Yeni borçlanma kapasitesi korunuyor.',
    weak: 'Faiz yükü ve bankaların gördüğü risk artar.',
  },
  FAALIYET: {
    good: 'Faaliyet az finansmanla dönüyor.',
    weak: 'Para faaliyete daha uzun süre bağlı kalır; finansman ihtiyacı büyür.',
  },
  KARLILIK: {
    good: 'Kâr özkaynağı ve borç ödeme gücünü büyütüyor.',
    weak: 'Özkaynak büyümesi ve borç ödeme gücü zayıflar.',
  },
  BUYUME: {
    good: 'İşletme büyüyor.',
    weak: 'İşletme küçülüyor.',
  },
  NAKIT: {
    good: 'Ödemeler faaliyetin ürettiği nakitle karşılanabilir.',
    weak: 'Kâr ödeme gücüne dönüşmez; borçlar dış kaynakla ödenir.',
  },
};

const ACCEPTABLE_EFFECT = 'Sorun göstermez ama güçlü de sayılmaz; gelişimi izlenmelidir.';

/** Growth has no bands, but a company that shrinks needs no comparison to tell. */
const isShrinking = ({ def, value }: RatioResult): boolean =>
  def.group === 'BUYUME' && (value?.lessThan(0) ?? false);

/**
 * A ratio without a band isn't weak, so it ends up with the cautious wording instead of a warning.
 */
const isWeak = ({ band }: RatioResult) => band?.band === 'KRITIK' || band?.band === 'ZAYIF';

/**
 * The order matters: a shrinking company would otherwise fall into the neutral sentence for
 * results without a band, and a long payment period into the one for any excess.
 */
export function effectOf(result: RatioResult): string {
  const { band, def } = result;
  if (isShrinking(result)) return EFFECTS.BUYUME.weak;
  // The health score counts too long a payment period as critical.
  if (band?.band === 'ASIRI' && def.unit === 'gün')
    return 'Satıcılar vadeyi kısaltabilir ya da peşin çalışmak isteyebilir.';
  if (!band || band.info || band.band === 'ASIRI')
    return 'Tek başına güçlü ya da zayıf sayılmaz; diğer oranlarla birlikte okunmalıdır.';
  if (band.band === 'KABUL') return ACCEPTABLE_EFFECT;
  const effects = EFFECTS[def.group];
  // Informative, excess and acceptable bands have returned by now, so what isn't weak here is
  // good.
  return isWeak(result) ? effects.weak : effects.good;
}

export function actionOf(result: RatioResult): string {
  const { band, def, value, numerator, denominator } = result;
  if (isShrinking(result))
    return 'Düşüşün hangi hesaplardan geldiğini inceleyin ve onu durduracak adımlar planlayın.';
  // Too long a payment period is no surplus of means.
  if (band?.band === 'ASIRI' && def.unit !== 'gün')
    return 'Fazlalığın hangi kalemden geldiğini inceleyin ve kaynağı daha verimli kullanın.';
  // Null when there is no band, no good band or no bound to aim for, and also when the ratio is
  // already good.
  const target = band && pickTargetBand(def.bands, band.band, def.direction, value);
  // A weak ratio passes on even without a target and then gets the sentence about raising the
  // numerator.
  if (!isWeak(result) && (!target || target.neutral))
    return 'Mevcut düzeyi koruyun ve gelecek dönem yeniden bakın.';
  // The value lies above the good band, so the numerator has to fall: 95 days against a good band
  // of 30 to 60.
  if (target?.side === 'ust') return `"${numerator.label}" tarafını azaltan adımlar planlayın.`;
  // Short-term debt is worth reducing; sales, profit or equity are not, though the ratio would rise.
  const orLess = def.group === 'LIKIDITE' ? ` ya da "${denominator.label}" tarafını azaltan` : '';
  return `"${numerator.label}" tarafını artıran${orLess} adımlar planlayın.`;
}

/**
 * A sector target takes precedence over the band's text. The gap in days is a bare number and gets
 * its unit here: a target of "45 gün" with a gap of "12" reads "Hedef: 45 gün (aradaki fark 12
 * gün)." Without a gap the bracket is dropped.
 */
export function targetOf(result: RatioResult, gap: TargetEvidence): string {
  if (!gap.hedef_metin) return targetWithoutBound(result);
  const distance = gap.hedef_fark ?? (gap.hedef_fark_gun && `${gap.hedef_fark_gun} gün`);
  return `Hedef: ${gap.hedef_sektor ?? gap.hedef_metin}${distance ? ` (aradaki fark ${distance})` : ''}.`;
}

/**
 * Used when no target text was found. From the inflation check on, the ratio is known to be weak,
 * so a negative value can be read as a loss.
 */
function targetWithoutBound(result: RatioResult): string {
  if (isShrinking(result)) return 'Hedef: önceki dönemin düzeyine dönmek.';
  if (!result.band) return 'Hedef: önceki dönemle karşılaştırarak izlemek.';
  if (!isWeak(result)) return 'Hedef: bulunduğu bandı korumak.';
  if (result.value && trailsInflation(result.band.band, result.value))
    return 'Hedef: enflasyonun üstünde bir getiri.';
  return result.value?.lessThan(0) ? 'Hedef: kâra geçmek.' : 'Hedef: önceki dönemin düzeyine dönmek.';
}
