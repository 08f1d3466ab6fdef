/*
 * Turns rule hits on an account into a score up to 100 and a band, and explains the method in
 * Turkish. exposureOf picks a multiplier from the account's share of total assets; by the formula
 * text a contribution is a base point times that multiplier. scoreOf adds the contributions up and
 * bandOf places the score in a band. hesapRiskFormulaText reads the same tables, so a changed
 * number reaches the explanation without an edit there.
 */
import { sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { D, type Decimal, roundTo, toRatio } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { formatFraction } from '../../text/numbers.ts';

export const HESAPRISK_PACK_VERSION = '1.0.0';

/** A value of the program's own method, which no law prescribes. */
export const ownMethod = <const Value>(value: Value, basis = 'Programın kendi genel dikkat eşiği.') =>
  defined(value, basis, '2026-01-01');

/**
 * Gravest first; the formula text lists the base points in this order.
 */
export const HESAPRISK_SEVERITIES = ['KRITIK', 'YUKSEK', 'ORTA', 'DUSUK'] as const;
export type RiskSeverity = (typeof HESAPRISK_SEVERITIES)[number];
export const HESAPRISK_BANDS = ['TEMIZ', 'DUSUK', 'ORTA', 'YUKSEK', 'KRITIK'] as const;
export type RiskBand = (typeof HESAPRISK_BANDS)[number];

export const HESAPRISK_SEVERITY_LABELS = {
  KRITIK: 'Kritik',
  YUKSEK: 'Yüksek',
  ORTA: 'Orta',
  DUSUK: 'Düşük',
} as const;
export const HESAPRISK_BAND_LABELS = { TEMIZ: 'Temiz', ...HESAPRISK_SEVERITY_LABELS } as const;

export const RULE_STATUSES = ['uygulandi', 'hesaplanamadi', 'kapsam_disi'] as const;
export const RULE_STATUS_LABELS = {
  uygulandi: 'Uygulandı',
  hesaplanamadi: 'Hesaplanamadı',
  kapsam_disi: 'Kapsam dışı',
} as const;

/**
 * The three upper points equal the lower edges of their bands in HESAPRISK_BANTLAR, so change both
 * together. Even the largest multiplier keeps a single hit in its band: 50 × 1.4 = 70 is still
 * below 75, and 10 × 1.4 = 14 is below 25.
 */
export const HESAPRISK_SIDDET_PUANI = ownMethod(
  { KRITIK: 75, YUKSEK: 50, ORTA: 25, DUSUK: 10 },
  'Program yöntemi: tek isabet, hesabı kendi şiddetinin bandına taşır.',
);
export const HESAPRISK_MARUZIYET_CARPANLARI = ownMethod(
  { lowerBound: '0.01', upperBound: '0.1', dusuk: '1', orta: '1.2', yuksek: '1.4', bilinmiyor: '1' },
  'Program yöntemi: aynı hata, aktifte büyük yer tutan hesapta daha ağırdır; tek başına bant değiştirmez.',
);
export const HESAPRISK_PUAN_TAVANI = ownMethod(100, 'Program yöntemi: puanlar yüz üzerindendir.');
/**
 * Must stay in ascending order, because bandOf takes the last row whose min the score reaches. It
 * ignores max, so a fractional 24.5 is still DUSUK.
 */
export const HESAPRISK_BANTLAR = [
  { band: 'TEMIZ', min: 0, max: 0 },
  { band: 'DUSUK', min: 1, max: 24 },
  { band: 'ORTA', min: 25, max: 49 },
  { band: 'YUKSEK', min: 50, max: 74 },
  { band: 'KRITIK', min: 75, max: 100 },
] as const;

export const HESAPRISK_GENEL_ESIK = 'Genel eşik — sektör verisi bulunmuyor';
export const HESAPRISK_DISCLAIMER =
  'Tarama yalnız mizan bakiyelerine bakar; isabet bir hatanın kanıtı değil, incelenmesi gereken bir göstergedir. Resmî derecelendirme veya denetim görüşü değildir.';

export function exposureOf(net: Decimal, aktif: Decimal) {
  const { lowerBound, upperBound, dusuk, orta, yuksek, bilinmiyor } = HESAPRISK_MARUZIYET_CARPANLARI.value;
  // Without positive total assets a share has no meaning, so the multiplier is neutral and the
  // note says why.
  if (!aktif.gt(0))
    return {
      share: null,
      multiplier: D(bilinmiyor),
      note: 'Aktif toplamı hesaplanamadığı için maruziyet payı bilinmiyor; nötr çarpan uygulandı.',
    };
  // The size of the balance counts, not its side.
  const share = net.abs().div(aktif);
  // Both bounds belong to the middle step: shares of exactly 0.01 and 0.1 give 1.2. The choice
  // uses the share before toRatio.
  const fromLower = share.gt(upperBound) ? yuksek : orta;
  return { share: toRatio(share), multiplier: D(share.lt(lowerBound) ? dusuk : fromLower), note: null };
}

export function scoreOf(contributions: readonly Decimal[]) {
  const raw = sumOf(contributions, (contribution) => contribution);
  // Contributions of 105 and 30 give raw 135, capped true and score 100; raw keeps the excess
  // visible. A sum of exactly 100 is not capped.
  const capped = raw.gt(HESAPRISK_PUAN_TAVANI.value);
  return { raw, capped, score: capped ? HESAPRISK_PUAN_TAVANI.value : roundTo(raw, 0).toNumber() };
}

/** A company's score may lie between zero and one, and is not clean then. */
export const bandOf = (score: number): RiskBand =>
  score <= 0 ? 'TEMIZ' : (HESAPRISK_BANTLAR.findLast(({ min }) => min > 0 && score >= min)?.band ?? 'DUSUK');

export const multiplierText = (multiplier: string): string => `×${multiplier.replace('.', ',')}`;

export function hesapRiskFormulaText(): string {
  const { lowerBound, upperBound, dusuk, orta, yuksek } = HESAPRISK_MARUZIYET_CARPANLARI.value;
  const [lower, upper] = [formatFraction(lowerBound), formatFraction(upperBound)];
  const points = HESAPRISK_SEVERITIES.map(
    (key) => `${HESAPRISK_SEVERITY_LABELS[key]} ${HESAPRISK_SIDDET_PUANI.value[key]}`,
  );
  // A band of one value prints one number, "0 Temiz", the others a span, "1–24 Düşük".
  const bands = HESAPRISK_BANTLAR.map(
    ({ band, min, max }) => `${min === max ? min : `${min}–${max}`} ${HESAPRISK_BAND_LABELS[band]}`,
  );
  return [
    `Hesap puanı = Σ (şiddet taban puanı × maruziyet çarpanı), en çok ${HESAPRISK_PUAN_TAVANI.value}; sonuç tam sayıya yuvarlanır.`,
    `Taban puanlar: ${points.join(', ')}.`,
    `Maruziyet payı = |bakiye| / aktif toplamı; ${lower} altı ${multiplierText(dusuk)}, ${lower}–${upper} ${multiplierText(orta)}, ${upper} üstü ${multiplierText(yuksek)}.`,
    `Bantlar: ${bands.join(', ')}.`,
    'Şirketin hesap risk puanı, 1–7 sınıflarındaki hesapların puanlarının mutlak bakiyeyle ağırlıklı ortalamasıdır; Sağlık ve Güven Skoru’na katılmaz.',
  ].join(' ');
}
