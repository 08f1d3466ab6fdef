// Which support rate holds for a file, and what it comes to.
import { D, Decimal, toMoney } from '../../money/decimal.ts';
import { estimated, type Figure, missing } from '../../money/figure.ts';
import { decimalToMinor, minorToDecimal } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import type { TierResolution } from './tier.ts';

/**
 * Settles which support rate and cap hold for a file and works them out into an estimate.
 * effectiveRate weighs the letter, the contract and the catalogue tier, and returns one rate with
 * its origin, a cap and a note to show. estimateSupport accepts a rate and cap in that same form,
 * so the result of the first can feed the second. Rates travel as text and caps in minor units;
 * decimals appear only inside the calculations. An unknown rate or base is not an error: it comes
 * back as a null rate or a missing figure with the reason.
 */
export const RATE_ORIGINS = ['karar', 'sozlesme_dondurulmus', 'katalog_kademe', 'hesaplanamiyor'] as const;
export type RateOrigin = (typeof RATE_ORIGINS)[number];
export const RATE_ORIGIN_LABELS: Readonly<Record<RateOrigin, string>> = {
  karar: 'Destek karar yazısındaki oran',
  sozlesme_dondurulmus: 'Sözleşmede dondurulmuş oran',
  katalog_kademe: 'Katalog kademe kuralından ön hesap',
  hesaplanamiyor: 'Hesaplanamıyor',
};

export interface RateInput {
  decisionRateText: string | null;
  decisionCapMinor: number | null;
  frozenRateText: string | null;
  frozenCapMinor: number | null;
  contracted: boolean;
  /**
   * Read only when no rate text is given and the file is not contracted.
   */
  tier: Pick<TierResolution, 'status' | 'reason' | 'rate' | 'cap'> | null;
}

export interface EffectiveRate {
  origin: RateOrigin;
  rateText: string | null;
  capMinor: number | null;
  note: string;
}

/**
 * A catalogue rate of 0.75 becomes "0.750000"; rates from the letter or the contract keep their
 * own spelling.
 */
const RATE_PLACES = 6;

/**
 * The decision letter goes first, then what the contract froze; the catalogue only speaks before a contract. Rate and
 * cap each on their own: a letter may name one of them only.
 */
export function effectiveRate(input: RateInput): EffectiveRate {
  const { decisionRateText, decisionCapMinor, frozenRateText, frozenCapMinor, contracted, tier } = input;
  // Falls back on null alone, so a cap of 0 in the letter stays 0.
  const knownCapMinor = decisionCapMinor ?? frozenCapMinor;
  const unknownRate = (note: string): EffectiveRate => ({
    origin: 'hesaplanamiyor',
    rateText: null,
    capMinor: knownCapMinor,
    note,
  });
  const capNote = decisionCapMinor === null ? '' : ' Tavan, karar yazısında yazandır.';
  // An empty text counts as no rate and falls through to the contract; "0" is a rate and is kept.
  if (decisionRateText)
    return {
      origin: 'karar',
      rateText: decisionRateText,
      capMinor: knownCapMinor,
      note: 'Karar yazısında yazan oran uygulanır; katalogdaki kademe kuralı bu dosya için kullanılmaz.',
    };
  if (frozenRateText)
    return {
      origin: 'sozlesme_dondurulmus',
      rateText: frozenRateText,
      capMinor: knownCapMinor,
      note: `Sözleşmede dondurulan oran uygulanır; sonradan değişen çağrı ya da katalog kuralı eski sözleşmeye taşınmaz.${capNote}`,
    };
  // Has to stand before the tier branch, or a signed file without a frozen rate would get a
  // catalogue rate.
  if (contracted)
    return unknownRate(
      'Sözleşme imzalanmış ama oran dondurulmamış ve karar yazısı oranı girilmemiş. Katalog kuralı sözleşmeli dosyaya uygulanmaz; oranı karar yazısından girin.',
    );
  if (tier?.rate.value && tier.status !== 'belirsiz')
    return {
      origin: 'katalog_kademe',
      rateText: tier.rate.value.toFixed(RATE_PLACES),
      capMinor: knownCapMinor ?? (tier.cap.value && decimalToMinor(tier.cap.value)),
      note: `Sözleşme öncesi ön hesaptır; kesin oran sözleşmede ve karar yazısında yazar.${capNote}`,
    };
  return unknownRate(tier?.reason ?? 'Oran için kaynaklı bir kural yok; karar yazısından girin.');
}

/** What a decision may bring; the amount itself is the institution's to say. */
export function estimateSupport(
  baseMinor: number | null,
  rateText: string | null,
  capMinor: number | null,
): Figure {
  if (baseMinor === null)
    return missing(
      'Desteğe esas gider tutarı bilinmediği için destek hesaplanamadı.',
      [],
      ['gider tutarı'],
      'para',
    );
  if (!rateText)
    return missing(
      'Uygulanacak destek oranı bilinmediği için destek hesaplanamadı.',
      [],
      ['destek oranı'],
      'para',
    );
  // A base of 100,000 at 0.75 gives 75,000; with a cap of 60,000 the smaller amount, 60,000, is
  // the estimate.
  const raw = minorToDecimal(baseMinor).times(D(rateText));
  return estimated(
    toMoney(capMinor === null ? raw : Decimal.min(raw, minorToDecimal(capMinor))),
    [src('girdi', 'destek', 'Oran ve gider girdisi')],
    capMinor === null
      ? 'Ön hesap: oran × gider; proje başına tavan bilinmediği için tavan uygulanmadı.'
      : 'Ön hesap: oran × gider, proje başına tavanı aşamaz.',
    'para',
  );
}
