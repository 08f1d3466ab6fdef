/** The grounds on which a company sells foreign currency to the central bank. */
export const DD_ISLEM_TURLERI = [
  'ihracat',
  'ihracat_aracili',
  'ihracat_pesin',
  'hizmet',
  'serbest_bolge',
] as const;
export type DdIslemTuru = (typeof DD_ISLEM_TURLERI)[number];

export const DD_ISLEM_TURU_ADLARI: Readonly<Record<DdIslemTuru, string>> = {
  ihracat: 'Mal ihracatı',
  ihracat_aracili: 'Aracılı ihracat',
  ihracat_pesin: 'Peşin ihracat',
  hizmet: 'Hizmet ihracatı',
  serbest_bolge: 'Serbest bölgeden satış',
};

interface DayanakTarihi {
  ad: string;
  /** Asks for the date when it isn't there. */
  istek: string;
}

/** The kinds whose sale has to follow within a period of a date of its own (instruction art. 5/9). */
export const DD_DAYANAK_TARIHLERI: Readonly<Partial<Record<DdIslemTuru, DayanakTarihi>>> = {
  hizmet: {
    ad: 'En eski kesin fatura tarihi',
    istek: 'En eski kesin fatura tarihini seçin; 180 günlük satış süresi bu tarihten başlar.',
  },
  serbest_bolge: {
    ad: 'Çıkışın onaylandığı tarih',
    istek: 'Serbest bölgeden çıkışın onaylandığı tarihi seçin; 180 günlük satış süresi bu tarihten başlar.',
  },
};

export const DD_ISLEM_DURUMLARI = [
  'simulasyon',
  'hazirlik',
  'gerceklesti',
  'iptal',
  'iade',
  'reddedildi',
] as const;
export type DdIslemDurumu = (typeof DD_ISLEM_DURUMLARI)[number];

export const DD_ISLEM_DURUMU_ADLARI: Readonly<Record<DdIslemDurumu, string>> = {
  simulasyon: 'Simülasyon',
  hazirlik: 'Başvuru hazırlığı',
  gerceklesti: 'Gerçekleşti',
  iptal: 'İptal edildi',
  iade: 'İade edildi',
  reddedildi: 'Reddedildi',
};

/**
 * A realised sale goes on counting against the limits when it is cancelled or refunded. One that was entered wrongly goes
 * back from there to the preparation, and counts no more until it is realised anew.
 */
export const DD_LIMIT_TUKETEN_DURUMLAR = ['gerceklesti', 'iptal', 'iade'] as const;
export type LimitTuketenDurum = (typeof DD_LIMIT_TUKETEN_DURUMLAR)[number];

/** Sales that need their documents, and whose calculation says something of the file. */
export const isYuruyenIslem = (state: DdIslemDurumu): boolean =>
  state === 'hazirlik' || state === 'gerceklesti';

/** Only what the bank carried out brings a support, and a refunded sale gives it back. */
export const isOdenebilir = (state: DdIslemDurumu): boolean => state === 'gerceklesti' || state === 'iade';

/** What can still be corrected. */
export const isDuzeltilebilir = (state: DdIslemDurumu): boolean =>
  state === 'hazirlik' || state === 'simulasyon';

export const DD_HEDEF_DURUMLAR = ['gerceklesti', 'iptal', 'iade', 'reddedildi', 'hazirlik'] as const;
export type DdHedefDurum = (typeof DD_HEDEF_DURUMLAR)[number];

const GECISLER: Readonly<Record<DdIslemDurumu, readonly DdHedefDurum[]>> = {
  simulasyon: ['hazirlik'],
  hazirlik: ['gerceklesti', 'iptal', 'reddedildi'],
  gerceklesti: ['iptal', 'iade'],
  iptal: ['hazirlik'],
  iade: [],
  reddedildi: ['hazirlik'],
};

/** Whether a sale may move there. */
export const gecisGecerli = ({ state }: { state: DdIslemDurumu }, target: DdHedefDurum): boolean =>
  GECISLER[state].includes(target);

/** So many sales of a file are shown at a time. */
export const DD_SATIS_SAYFASI = 100;
