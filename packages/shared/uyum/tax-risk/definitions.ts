/*
 * Defines the ten tax inspection signals, each with its name, legal or program basis and level
 * thresholds, plus the levels, sources and disclaimers shown with them. The codes come from the
 * applicability rows, so both areas cover the same set. Nothing is graded here: the thresholds are
 * data for whoever computes the ratios.
 */
import type { TaxRiskCode } from '../applicability/rows/trial-balance-risks.ts';

export const TAX_RISK_PACK_VERSION = '1.0.0';

/** The gravest first. */
export const RAW_ORDER = ['YUKSEK', 'ORTA', 'DUSUK', 'BILGI', 'VERI_YOK'] as const;
export type TaxRiskLevel = (typeof RAW_ORDER)[number];

export const TAX_RISK_LEVEL_LABELS: Readonly<Record<TaxRiskLevel, string>> = {
  YUKSEK: 'Yüksek',
  ORTA: 'Orta',
  DUSUK: 'Düşük',
  BILGI: 'Bilgi',
  VERI_YOK: 'Hesaplanamadı',
};

/**
 * Both minimums are optional. A signal may lack them where its note describes the level in words,
 * so a reader must not take a missing minimum for zero.
 */
export interface TaxRiskDefinition {
  code: TaxRiskCode;
  name: string;
  basis: string;
  /** The ratios from which the level is ORTA and YUKSEK: the program's own, not the law's. */
  thresholds: { ortaMin?: number; yuksekMin?: number; note: string };
}

/**
 * Writes the note from the same numbers, so text and limits can't drift apart: graded(0.1, 0.25)
 * gives %10 and %25. Rounding hides binary remainders, but it also means that 0.125 would be shown
 * as %13; use whole percentages.
 */
const graded = (ortaMin: number, yuksekMin: number) => ({
  ortaMin,
  yuksekMin,
  note: `Orta: %${Math.round(ortaMin * 100)} ve üzeri; yüksek: %${Math.round(yuksekMin * 100)} ve üzeri (programın dikkat eşiği)`,
});

/**
 * Lets an entry be written on one line.
 */
const signal = (
  code: TaxRiskCode,
  name: string,
  basis: string,
  thresholds: TaxRiskDefinition['thresholds'],
): TaxRiskDefinition => ({ code, name, basis, thresholds });

/**
 * The code is given twice, as key and as first argument. The compiler checks that each is a valid
 * code, not that they agree, so keep them equal. ORTULU_SERMAYE has no yuksekMin because its high
 * level starts above the legal limit.
 */
export const TAX_RISK_DEFS: Readonly<Record<TaxRiskCode, TaxRiskDefinition>> = {
  ORTAKLARDAN_ALACAKLAR: signal(
    'ORTAKLARDAN_ALACAKLAR',
    'Ortaklardan Alacaklar',
    'KVK md. 13',
    graded(0.1, 0.25),
  ),
  ORTULU_SERMAYE: signal('ORTULU_SERMAYE', 'Örtülü Sermaye', 'KVK md. 12', {
    ortaMin: 0.8,
    note: 'Orta: yasal sınırın %80’i ve üzeri; yüksek: sınırın üstü',
  }),
  FINANSMAN_GIDER_KISITI: signal('FINANSMAN_GIDER_KISITI', 'Finansman Gider Kısıtlaması', 'KVK md. 11/1-i', {
    ortaMin: 1,
    yuksekMin: 3,
    note: 'Kapsam: yabancı kaynak özkaynağı aşarsa',
  }),
  DEVREDEN_KDV: signal('DEVREDEN_KDV', 'Devreden KDV', 'KDVK md. 29', graded(0.05, 0.15)),
  ZARAR_BEYANI: signal('ZARAR_BEYANI', 'Zarar Beyanı', 'KVK md. 9', { note: 'Dönem net sonucu zarar' }),
  SERMAYE_KAYBI: signal('SERMAYE_KAYBI', 'Sermaye Kaybı', 'TTK md. 376', {
    note: 'Orta: ilk yasal eşik; yüksek: ikinci yasal eşik veya borca batıklık',
  }),
  SIPARIS_AVANSLARI: signal(
    'SIPARIS_AVANSLARI',
    'Alınan Sipariş Avansları',
    'VUK md. 231; KDVK md. 10',
    graded(0.2, 0.4),
  ),
  SUPHELI_ALACAKLAR: signal('SUPHELI_ALACAKLAR', 'Şüpheli Alacaklar', 'VUK md. 323', graded(0.1, 0.25)),
  KARLILIK_GOSTERGESI: signal(
    'KARLILIK_GOSTERGESI',
    'Kârlılık Göstergesi',
    'Program yöntemi: aktif kârlılığı',
    { note: 'Yalnızca bilgi' },
  ),
  BANKA_MUTABAKATI: signal('BANKA_MUTABAKATI', 'Banka Mutabakatı', 'VUK md. 186', {
    note: 'Banka ekstresi mutabakatı ayrı modülde yapılır',
  }),
};

export const TAX_RISK_SOURCES = [
  { title: 'Mevzuat Bilgi Sistemi (kanun metinleri)', url: 'https://www.mevzuat.gov.tr' },
  { title: 'Gelir İdaresi Başkanlığı', url: 'https://www.gib.gov.tr' },
] as const;

export const TAX_RISK_DISCLAIMERS = [
  'Göstergeler tek dönemin mizanından hesaplanır; inceleme yapılacağını veya yapılmayacağını göstermez.',
  'İdarenin risk eşikleri yayımlanmaz; kanundan gelmeyen eşikler programın kendi dikkat eşikleridir.',
] as const;
