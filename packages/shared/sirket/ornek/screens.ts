/** Screens that can show how they would look with data. */
export const ORNEK_EKRAN_ETIKETLERI = {
  oranlar: 'Oranlar',
  saglik: 'Finansal sağlık',
  'genel-bakis': 'Genel Bakış',
  'banka-risk': 'Banka',
  cekler: 'Çekler',
  'musteri-dosyasi': 'Müşteri dosyası',
  'gunluk-finans': 'Günlük finans',
} as const;

export type OrnekEkran = keyof typeof ORNEK_EKRAN_ETIKETLERI;

/**
 * `Object.keys` returns plain strings; this guard lets the filter below give a list typed as
 * `OrnekEkran[]` without a cast. The screens keep the order of the labels above.
 */
const isOrnekEkran = (key: string): key is OrnekEkran => key in ORNEK_EKRAN_ETIKETLERI;
export const ORNEK_EKRANLAR = Object.keys(ORNEK_EKRAN_ETIKETLERI).filter(isOrnekEkran);

export const ORNEK_SERIT_METNI = 'ÖRNEK: bu penceredeki hiçbir bilgi gerçek kaydınız değildir.';
