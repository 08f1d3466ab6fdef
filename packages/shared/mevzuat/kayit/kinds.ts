/** The kinds of the documents in the legislation store, as users choose among them. */
export const MEVZUAT_TURLERI_DTO = [
  'kanun',
  'khk',
  'cbk',
  'cb_karari',
  'tuzuk',
  'yonetmelik',
  'teblig',
  'genelge',
  'kurul_karari',
  'ozelge',
  'eski_rapor',
  'diger',
] as const;
export type MevzuatTuru = (typeof MEVZUAT_TURLERI_DTO)[number];

export const MEVZUAT_TUR_ADLARI: Readonly<Record<MevzuatTuru, string>> = {
  kanun: 'Kanun',
  khk: 'Kanun hükmünde kararname',
  cbk: 'Cumhurbaşkanlığı kararnamesi',
  cb_karari: 'Cumhurbaşkanı kararı',
  tuzuk: 'Tüzük',
  yonetmelik: 'Yönetmelik',
  teblig: 'Tebliğ',
  genelge: 'Genelge',
  kurul_karari: 'Kurul kararı',
  ozelge: 'Özelge',
  eski_rapor: 'Eski panel raporu',
  diger: 'Diğer',
};

const isMevzuatTuru = (tur: string): tur is MevzuatTuru => Object.hasOwn(MEVZUAT_TUR_ADLARI, tur);
export const mevzuatTurAdi = (tur: string): string => (isMevzuatTuru(tur) ? MEVZUAT_TUR_ADLARI[tur] : tur);

/** Where a document was read. */
export type MevzuatKaynakTuru = 'mevzuat-gov' | 'gib' | 'eski-panel';

export const MEVZUAT_KAYNAK_ADLARI: Readonly<Record<MevzuatKaynakTuru, string>> = {
  'mevzuat-gov': 'Mevzuat Bilgi Sistemi',
  gib: 'Gelir İdaresi Başkanlığı özelgeleri',
  'eski-panel': 'Eski mevzuat paneli',
};

/** The form in which a text came. */
export type MevzuatKaynakBicimi = 'pdf' | 'html' | 'metin' | 'json';

export type Yururluk = 'yururlukte' | 'mulga';
