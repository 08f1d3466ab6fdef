// The words of mappings and of the impacts that changes of the law have on them.
import { defined } from '../../money/defined.ts';
import { YURURLUK_TURU } from '../../parametre/tax-deadline.ts';

/** What of the program rests on an article: a legal value, a communiqué's item, a screen, or a row of the scope matrix. */
export const ESLEME_HEDEF_TURLERI = ['parametre', 'teblig49', 'hesaplayici', 'ekran', 'kapsam'] as const;
export type EslemeHedefTuru = (typeof ESLEME_HEDEF_TURLERI)[number];

export const ESLEME_HEDEF_TUR_ADLARI: Readonly<Record<EslemeHedefTuru, string>> = {
  parametre: 'Yasal parametre',
  teblig49: '49 No’lu Tebliğ kalemi',
  hesaplayici: 'Hesaplayıcı',
  ekran: 'Ekran',
  kapsam: 'Kapsam satırı',
};

/** Built in, found in a parameter's basis, or entered by a user. */
export const ESLEME_KAYNAKLARI = ['tohum', 'oneri', 'kullanici'] as const;
export type EslemeKaynagi = (typeof ESLEME_KAYNAKLARI)[number];

export const ESLEME_KAYNAK_ADLARI: Readonly<Record<EslemeKaynagi, string>> = {
  tohum: 'Yerleşik',
  oneri: 'Dayanak metninden',
  kullanici: 'Kullanıcı',
};

export const ESLEME_DURUMLARI = ['gecerli', 'oneri', 'reddedildi', 'pasif'] as const;
export type EslemeDurumu = (typeof ESLEME_DURUMLARI)[number];

export const ESLEME_DURUM_ADLARI: Readonly<Record<EslemeDurumu, string>> = {
  gecerli: 'Geçerli',
  oneri: 'Öneri',
  reddedildi: 'Reddedildi',
  pasif: 'Pasif',
};

export const ESLEME_KARARLARI = ['onayla', 'reddet', 'pasifle', 'etkinlestir'] as const;
export type EslemeKarari = (typeof ESLEME_KARARLARI)[number];

interface KararKurali {
  ad: string;
  kimden: readonly EslemeDurumu[];
  durum: EslemeDurumu;
  /** Said when the mapping is in another state. */
  ret: string;
}

export const ESLEME_KARAR_KURALLARI: Readonly<Record<EslemeKarari, KararKurali>> = {
  onayla: {
    ad: 'Onayla',
    kimden: ['oneri'],
    durum: 'gecerli',
    ret: 'Yalnız “öneri” durumundaki eşleme onaylanabilir.',
  },
  reddet: {
    ad: 'Reddet',
    kimden: ['oneri'],
    durum: 'reddedildi',
    ret: 'Yalnız “öneri” durumundaki eşleme reddedilebilir.',
  },
  pasifle: {
    ad: 'Pasife al',
    kimden: ['gecerli'],
    durum: 'pasif',
    ret: 'Yalnız geçerli eşleme pasife alınabilir.',
  },
  etkinlestir: {
    ad: 'Yeniden etkinleştir',
    kimden: ['pasif', 'reddedildi'],
    durum: 'gecerli',
    ret: 'Yalnız pasif ya da reddedilmiş eşleme yeniden etkinleştirilebilir.',
  },
};

export const ETKI_DURUMLARI = ['yeni', 'incelendi', 'ilgisiz', 'parametre_guncellendi'] as const;
export type EtkiDurumu = (typeof ETKI_DURUMLARI)[number];

export const ETKI_DURUM_ADLARI: Readonly<Record<EtkiDurumu, string>> = {
  yeni: 'Yeni',
  incelendi: 'İncelendi',
  ilgisiz: 'İlgisiz',
  parametre_guncellendi: 'Parametre güncellendi',
};

/** Nobody has settled them yet. */
export const ETKI_ACIK_DURUMLAR: readonly EtkiDurumu[] = ['yeni', 'incelendi'];

export const ESLEME_SINIRLARI = defined(
  { kartTaramaSiniri: 5000, etkiListeSiniri: 500 },
  'Teknik sınır: beş bin kart, her gün çözümlenen sayıların birkaç yılıdır; 500 etki bir ekranda taranabilir.',
  '2026-01-01',
).value;

/** Stands on a legal value whose article has changed. */
export const MEVZUAT_ETKI_ISARET_ETIKETI = 'Dayanağı değişmiş olabilir';

export const DEGER_NOTU =
  'Program hiçbir parametre değerini kendiliğinden değiştirmez. Etki, değişen maddeye dayanan bir değeri ya da hesabı gösterir; resmî metni okuyup gerekiyorsa değeri siz güncellersiniz.';

/** How the effective date of a change stands in the due calendar. */
export const VADE_TAKVIMI = {
  baslikOnEki: 'Yürürlük: ',
  vergiTuru: YURURLUK_TURU,
  not: 'Bu bir vergi son günü değil, mevzuat değişikliğinin yürürlük tarihidir. Eşleme ve Etki ekranından eklendi.',
} as const;

/** The documents that are cited by a number of their own. */
export const ESLEME_BELGE_TURLERI = [
  'kanun',
  'khk',
  'cbk',
  'cb_karari',
  'tuzuk',
  'yonetmelik',
  'teblig',
] as const;

export const ESLEME_MADDE_TURLERI = ['madde', 'gecici', 'mukerrer', 'ek', 'ek_gecici'] as const;
export type EslemeMaddeTuru = (typeof ESLEME_MADDE_TURLERI)[number];

export const ESLEME_MADDE_TUR_ADLARI: Readonly<Record<EslemeMaddeTuru, string>> = {
  madde: 'Madde',
  gecici: 'Geçici madde',
  mukerrer: 'Mükerrer madde',
  ek: 'Ek madde',
  ek_gecici: 'Ek geçici madde',
};
