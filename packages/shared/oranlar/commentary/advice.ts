/*
 * Chooses the sentences on effect, action and target that go with a calculated ratio. effectOf and
 * actionOf go by the ratio's band and share isWeak, so they agree on what is weak; targetOf goes
 * by the evidence of the gap to the target.
 */
import type { RatioGroup } from '../definitions/definition.ts';
import type { RatioResult } from '../evaluation/result.ts';
import type { TargetEvidence } from './target-gap.ts';

/**
 * Keyed by every ratio group, so a new group won't compile without both sentences.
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

const isWeak = ({ band }: RatioResult) => band?.band === 'KRITIK' || band?.band === 'ZAYIF';

export function effectOf(result: RatioResult): string {
  const { band, def } = result;
  // These cases must leave first: isWeak is false for them, and they would otherwise be praised
  // with the good sentence.
  if (!band || band.info || band.band === 'ASIRI')
    return 'Tek başına güçlü ya da zayıf sayılmaz; diğer oranlarla birlikte okunmalıdır.';
  const effects = EFFECTS[def.group];
  return isWeak(result) ? effects.weak : effects.good;
}

export function actionOf(result: RatioResult): string {
  const { band, def, numerator, denominator } = result;
  if (band?.band === 'ASIRI')
    return 'Fazlalığın hangi kalemden geldiğini inceleyin ve kaynağı daha verimli kullanın.';
  if (!band || !isWeak(result)) return 'Mevcut düzeyi koruyun ve gelecek dönem yeniden bakın.';
  // Where lower is better, the ratio falls when its denominator grows. For debt over equity that
  // means raising equity or cutting debt.
  const [raise, lower] =
    def.direction === 'dusuk_iyi'
      ? [denominator.label, numerator.label]
      : [numerator.label, denominator.label];
  return `"${raise}" tarafını artıran ya da "${lower}" tarafını azaltan adımlar planlayın.`;
}

export function targetOf({ band }: RatioResult, gap: TargetEvidence): string {
  // Without a target text no gap is told, even if one is given.
  if (!gap.hedef_metin)
    return band ? 'Hedef: bulunduğu bandı korumak.' : 'Hedef: önceki dönemle karşılaştırarak izlemek.';
  // A gap in the ratio's own terms goes before one in days.
  const distance = gap.hedef_fark ?? (gap.hedef_fark_gun && `${gap.hedef_fark_gun} gün`);
  // The sector's target, when there is one, replaces the general text.
  return `Hedef: ${gap.hedef_sektor ?? gap.hedef_metin}${distance ? ` (aradaki fark ${distance})` : ''}.`;
}
