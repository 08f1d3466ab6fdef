/** The tax calculators. */
export const VERGI_ARACLARI = [
  'kurumlar',
  'gelir',
  'kdv',
  'damga',
  'mtv',
  'yenidenDegerleme',
  'finansman',
  'binekOto',
  'tesvik',
  'makbuz',
  'adat',
  'geciciVergi',
  'kdvIade',
  'amortisman',
  'reeskont',
  'transferFiyat',
  'indirimliKv',
] as const;
/**
 * Derived from the list, so a key added there widens this union, and the compiler then demands an
 * entry for it in VERGI_ARAC_TANIMLARI.
 */
export type VergiAraci = (typeof VERGI_ARACLARI)[number];

/**
 * The texts of one calculator. The tables at the end of the file are built from them, so a changed
 * text reaches those without another edit.
 */
export interface VergiAraciTanimi {
  ad: string;
  /** Names its page and its report. */
  yol: string;
  /**
   * One sentence on what goes into the calculation and what comes out of it.
   */
  aciklama: string;
}

/**
 * Takes its three texts by position. All are strings, so the compiler can't notice two that were
 * swapped: the order is name, path, description.
 */
const arac = (ad: string, yol: string, aciklama: string): VergiAraciTanimi => ({ ad, yol, aciklama });

/**
 * The Record type requires an entry for each key and refuses unknown ones. Keep every `yol`
 * unique, because the report codes are made from it and two equal ones would give two tools the
 * same code.
 */
export const VERGI_ARAC_TANIMLARI: Readonly<Record<VergiAraci, VergiAraciTanimi>> = {
  kurumlar: arac(
    'Kurumlar Vergisi Hesabı',
    'kurumlar-vergisi',
    'Ticari kârdan matraha; indirimli oranlar, asgari kurumlar vergisi ve mahsuplar.',
  ),
  gelir: arac(
    'Gelir Vergisi Hesabı',
    'gelir-vergisi',
    'Yıllık beyanname: gelir kalemleri, istisnalar, tarife dilimleri ve mahsuplar.',
  ),
  kdv: arac(
    'KDV Hesabı',
    'kdv',
    'Tek işlemin KDV’si ve tevkifatı ya da bir ayın ödenecek veya devreden KDV’si.',
  ),
  damga: arac(
    'Damga Vergisi Hesabı',
    'damga-vergisi',
    'Sözleşme, beyanname ve öteki kâğıtların nispi ya da maktu vergisi.',
  ),
  mtv: arac(
    'Motorlu Taşıtlar Vergisi',
    'mtv',
    'Taşıtın tarife satırı, yaş grubu, yıllık vergisi ve taksitleri.',
  ),
  yenidenDegerleme: arac(
    'Yeniden Değerleme',
    'yeniden-degerleme',
    'Kıymetlerin ve birikmiş amortismanlarının değerlenmesi; değer artış fonu.',
  ),
  finansman: arac(
    'Finansman Gider Kısıtlaması',
    'finansman-gider-kisitlamasi',
    'Öz kaynağı aşan borca düşen finansman giderinin indirilemeyen kısmı.',
  ),
  binekOto: arac(
    'Binek Otomobil Giderleri',
    'binek-otomobil',
    'Kira, cari gider, ÖTV-KDV ve amortismanın hadlere göre gider ve KKEG ayrımı.',
  ),
  tesvik: arac(
    'Yatırım Teşviki ve İndirimli KV',
    'yatirim-tesviki',
    'Bir belgenin yatırıma katkı tutarı ve yıllara göre kullanım projeksiyonu.',
  ),
  makbuz: arac(
    'Serbest Meslek Makbuzu',
    'serbest-meslek-makbuzu',
    'Brüt ücretten stopaj, KDV, tevkifat ve ödenecek tutar.',
  ),
  adat: arac('Ortaklar Cari Adatı', 'adat', 'Ortak cari hesabındaki bakiyeye işleyen emsal faiz ve KDV’si.'),
  geciciVergi: arac(
    'Geçici Vergi Hesabı',
    'gecici-vergi',
    'Üçer aylık kümülatif matrah, asgari vergi ve dönemin ödenecek vergisi.',
  ),
  kdvIade: arac(
    'KDV İade Analizi',
    'kdv-iadesi',
    'Yüklenilen KDV, iade türünün sınırı ve iade edilebilecek tutar.',
  ),
  amortisman: arac(
    'Amortisman Hesabı',
    'amortisman',
    'Normal ya da azalan bakiyeler yöntemiyle yılın amortismanı ve bütün planı.',
  ),
  reeskont: arac(
    'Senet Reeskontu',
    'reeskont',
    'Alacak ve borç senetlerinin değerleme günündeki değeri ve kâra etkisi.',
  ),
  transferFiyat: arac(
    'Transfer Fiyatlandırması Hazırlığı',
    'transfer-fiyatlandirmasi',
    'İlişkili kişi işlemlerinin dökümü; gereken form ve raporlar.',
  ),
  indirimliKv: arac(
    'İndirimli Kurumlar Vergisi',
    'indirimli-kv',
    'Birden çok teşvik belgesiyle dönemin katkı kullanımı ve ödenecek vergisi.',
  ),
};

/** A table with an entry for every tool. */
export function byTool<Value>(valueFor: (arac: VergiAraci) => Value): Readonly<Record<VergiAraci, Value>>;
/**
 * Callers see only the signature above. This looser one is needed because Object.fromEntries
 * forgets which keys it was given, and the overload restores the exact record type.
 */
export function byTool(valueFor: (arac: VergiAraci) => unknown): object {
  // Entries come in the order of VERGI_ARACLARI, and `valueFor` runs once for each key.
  return Object.fromEntries(VERGI_ARACLARI.map((key) => [key, valueFor(key)]));
}

/**
 * Computed while the module loads, so it has to stand below VERGI_ARAC_TANIMLARI.
 */
export const VERGI_ARAC_ADLARI = byTool((key) => VERGI_ARAC_TANIMLARI[key].ad);
/**
 * Made from the path and not from the key: `kdvIade` becomes "vergi.kdv-iadesi". Renaming a path
 * therefore changes the report code as well.
 */
export const VERGI_ARAC_RAPOR_KODLARI = byTool((key) => `vergi.${VERGI_ARAC_TANIMLARI[key].yol}`);
/**
 * Made from the key, unlike the report codes: `kdvIade` becomes "vergiHesap.kdvIade". With `as
 * const` the values keep their literal type instead of widening to string.
 */
export const VERGI_HESAP_UCLARI = byTool((key) => `vergiHesap.${key}` as const);
