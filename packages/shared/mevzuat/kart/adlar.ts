// The words of Gazette analyses and change cards.
import type { HedefTuru } from '../gazete/hukum/hedef.ts';
import type { KartIslemi } from '../gazete/kart/kart.ts';

/** Where the text of an analysis comes from. */
export const MEVZUAT_ANALIZ_KAYNAK_ADLARI = {
  pdf: 'PDF dosyası',
  baglanti: 'Resmî Gazete bağlantısı',
  fihrist: 'Günün fihristi',
} as const;
export type AnalizKaynagi = keyof typeof MEVZUAT_ANALIZ_KAYNAK_ADLARI;

export const MEVZUAT_ANALIZ_DURUMLARI = ['kuyrukta', 'calisiyor', 'tamam', 'hata', 'iptal'] as const;
export type AnalizDurumu = (typeof MEVZUAT_ANALIZ_DURUMLARI)[number];

export const MEVZUAT_ANALIZ_DURUM_ADLARI: Readonly<Record<AnalizDurumu, string>> = {
  kuyrukta: 'Kuyrukta',
  calisiyor: 'Çalışıyor',
  tamam: 'Tamamlandı',
  hata: 'Hata',
  iptal: 'Durduruldu',
};

export const acikMi = (durum: AnalizDurumu): boolean => durum === 'kuyrukta' || durum === 'calisiyor';

export const ANALIZ_PARCA_DURUMLARI = ['bekliyor', 'metin_hazir', 'tamam', 'hata'] as const;
export type AnalizParcaDurumu = (typeof ANALIZ_PARCA_DURUMLARI)[number];

/** What a user made of a card. */
export const MEVZUAT_KART_DURUMLARI = ['yeni', 'incelendi', 'not_alindi', 'ilgisiz', 'gorev'] as const;
export type KartDurumu = (typeof MEVZUAT_KART_DURUMLARI)[number];

export const MEVZUAT_KART_DURUM_ADLARI: Readonly<Record<KartDurumu, string>> = {
  yeni: 'Yeni',
  incelendi: 'İncelendi',
  not_alindi: 'Not alındı',
  ilgisiz: 'İlgisiz',
  gorev: 'Görev',
};

/** What a list of cards may be narrowed to. */
export const KART_SUZGECLERI = [
  'hepsi',
  'yeni',
  'elle',
  'incelendi',
  'not_alindi',
  'ilgisiz',
  'gorev',
] as const;
export type KartSuzgeci = (typeof KART_SUZGECLERI)[number];

/** An issue may have hundreds of cards, each with its article twice. */
export const KART_SAYFASI = 20;

export const KART_ISLEM_ADLARI: Readonly<Record<KartIslemi, string>> = {
  degistirme: 'Değiştirme',
  ekleme: 'Ekleme',
  yururlukten_kaldirma: 'Yürürlükten kaldırma',
  ibare_degistirme: 'İbare değiştirme',
  ibare_ekleme: 'İbare ekleme',
  ibare_cikarma: 'İbare çıkarma',
  baslik_degistirme: 'Başlık değiştirme',
};

/** What became of the search for the article's text before the change. */
export const ONCEKI_DURUMLARI = ['depoda', 'belge_yok', 'madde_yok', 'yeni_madde', 'uygulanamaz'] as const;
export type OncekiDurum = (typeof ONCEKI_DURUMLARI)[number];

export const ONCEKI_DURUM_ADLARI: Readonly<Record<OncekiDurum, string>> = {
  depoda: 'Önceki metin mevzuat deposundan alındı.',
  belge_yok: 'Değişen belge mevzuat deposunda yok; indirirseniz önceki metni burada görürsünüz.',
  madde_yok: 'Değişen madde belgenin depodaki metninde bulunamadı.',
  yeni_madde: 'Yeni bir madde ekleniyor; önceki metni yok.',
  uygulanamaz: 'Bu kart için karşılaştırılacak önceki metin yok.',
};

export const HEDEF_TUR_ADLARI: Readonly<Record<HedefTuru, string>> = {
  kanun: 'Kanun',
  khk: 'Kanun hükmünde kararname',
  cbk: 'Cumhurbaşkanlığı kararnamesi',
  tuzuk: 'Tüzük',
  yonetmelik: 'Yönetmelik',
  teblig: 'Tebliğ',
  diger: 'Diğer mevzuat',
};
