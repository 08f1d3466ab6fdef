/**
 * Names the calculators and ties to each its label, its procedure and its page. The HesapKind type
 * is derived from this array, and the three maps below are keyed by that type. A kind added here
 * therefore fails to compile until it has an entry in every map, and a removed one until its
 * entries are gone.
 */
export const HESAP_KINDS = [
  'basit_faiz',
  'bilesik_faiz',
  'efektif_faiz',
  'deger',
  'kredi',
  'kredi_karsilastirma',
  'taksit',
  'iskonto',
  'basabas',
  'reel_getiri',
  'varlik_getiri',
  'kur',
  'yasal_oran',
  'ee_esdegerlik',
  'ee_seriler',
  'ee_degerleme',
  'ee_yenileme',
] as const;
export type HesapKind = (typeof HESAP_KINDS)[number];

export const HESAP_KIND_LABELS: Readonly<Record<HesapKind, string>> = {
  basit_faiz: 'Basit Faiz',
  bilesik_faiz: 'Bileşik Faiz',
  efektif_faiz: 'Nominal ve Efektif Faiz',
  deger: 'Bugünkü ve Gelecek Değer',
  kredi: 'Kredi Hesaplama',
  kredi_karsilastirma: 'Kredi Karşılaştırma',
  taksit: 'Taksit ve Vade Farkı',
  iskonto: 'İskonto',
  basabas: 'Başabaş Analizi',
  reel_getiri: 'Reel Getiri',
  varlik_getiri: 'Varlık Getirisi',
  kur: 'Kur Çevirici',
  yasal_oran: 'Yasal Faiz ve Oranlar',
  ee_esdegerlik: 'Eşdeğerlik Dönüşümleri',
  ee_seriler: 'Özel Seriler',
  ee_degerleme: 'Değerleme Zinciri',
  ee_yenileme: 'Yenileme Kararı',
};

/**
 * `as const satisfies` keeps each procedure name as a literal type while still checking that no
 * kind is missing; the label and route maps are typed as plain strings. The names can't be built
 * from the keys by a single rule: `yasal_oran` turns into camel case, and `ee_seriler` also loses
 * its prefix.
 */
export const HESAP_TOOL_PROCEDURES = {
  basit_faiz: 'hesap.basitFaiz',
  bilesik_faiz: 'hesap.bilesikFaiz',
  efektif_faiz: 'hesap.efektifFaiz',
  deger: 'hesap.deger',
  kredi: 'hesap.kredi',
  kredi_karsilastirma: 'hesap.krediKarsilastirma',
  taksit: 'hesap.taksit',
  iskonto: 'hesap.iskonto',
  basabas: 'hesap.basabas',
  reel_getiri: 'hesap.reelGetiri',
  varlik_getiri: 'hesap.varlikGetiri',
  kur: 'hesap.kur',
  yasal_oran: 'hesap.yasalOran',
  ee_esdegerlik: 'hesap.esdegerlik',
  ee_seriler: 'hesap.seriler',
  ee_degerleme: 'hesap.degerleme',
  ee_yenileme: 'hesap.yenileme',
} as const satisfies Record<HesapKind, string>;

export const HESAP_MERKEZ_ROUTE = '/karar/hesap';
/**
 * This path and the next lie on the same level as the pages of the calculators, so no kind may
 * take 'gecmis' or 'muhendislik-ekonomisi' as its last segment.
 */
export const HESAP_GECMIS_ROUTE = '/karar/hesap/gecmis';
export const MUHENDISLIK_ROUTE = '/karar/hesap/muhendislik-ekonomisi';

/**
 * Underscores become hyphens and the `ee_` prefix is dropped, so two kinds that differ only in
 * that prefix would collide.
 */
export const HESAP_KIND_ROUTES: Readonly<Record<HesapKind, string>> = {
  basit_faiz: '/karar/hesap/basit-faiz',
  bilesik_faiz: '/karar/hesap/bilesik-faiz',
  efektif_faiz: '/karar/hesap/efektif-faiz',
  deger: '/karar/hesap/deger',
  kredi: '/karar/hesap/kredi',
  kredi_karsilastirma: '/karar/hesap/kredi-karsilastirma',
  taksit: '/karar/hesap/taksit',
  iskonto: '/karar/hesap/iskonto',
  basabas: '/karar/hesap/basabas',
  reel_getiri: '/karar/hesap/reel-getiri',
  varlik_getiri: '/karar/hesap/varlik-getiri',
  kur: '/karar/hesap/kur',
  yasal_oran: '/karar/hesap/yasal-oran',
  ee_esdegerlik: '/karar/hesap/esdegerlik',
  ee_seriler: '/karar/hesap/seriler',
  ee_degerleme: '/karar/hesap/degerleme',
  ee_yenileme: '/karar/hesap/yenileme',
};

/** As many columns as the comparison shows side by side. */
export const HESAP_COMPARE_MAX = 5;
