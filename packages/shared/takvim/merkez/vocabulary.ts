/**
 * Holds the codes that the duty list and its evaluation share, each with the Turkish text shown
 * for it. The types are derived from the lists, so a code is added in the list first and then in
 * its table of texts. Other modules compare the codes, never the texts, which can therefore be
 * reworded freely.
 */
export const MERKEZ_PATH = '/uyum/yukumluluk-merkezi';
export const MERKEZ_REPORT_CODE = 'merkez.yukumluluk';
export const MERKEZ_SURUMU = '2026.1';
export const MERKEZ_SORUMLULUK_NOTU =
  'Bu liste hatırlatma içindir; şirketin bütün yükümlülüklerini kapsamaz. Bir kaydın var olması işin doğru ya da eksiksiz yapıldığını göstermez; kararı mali müşaviriniz verir.';

/**
 * The order here is the order of the groups in the scope report, where the letter also becomes
 * part of a code such as 'KAPSAM-A'.
 */
export const GRUPLAR = ['A', 'B', 'C', 'E', 'F', 'G'] as const;
export type MerkezGrubu = (typeof GRUPLAR)[number];
export const MERKEZ_GRUP_ADLARI = {
  A: 'Vergi ve beyan',
  B: 'Bordro ve SGK',
  C: 'Teşvik ve destekler',
  E: 'Nakit ve bankalar',
  F: 'Defter ve kapanış',
  G: 'Yönetim ve tasdik',
} as const;

export const MERKEZ_SORUMLULAR = ['smmm', 'finans', 'yonetici'] as const;
export type MerkezSorumlusu = (typeof MERKEZ_SORUMLULAR)[number];
export const MERKEZ_SORUMLU_ADLARI = {
  smmm: 'Mali müşavir (SMMM)',
  finans: 'Şirket finans',
  yonetici: 'Yönetici',
} as const;

/**
 * The first three views bear the names of the roles, which lets a view be compared directly with a
 * row's sorumlu; 'salt' belongs to no role and shows every row.
 */
export const GORUNUMLER = [...MERKEZ_SORUMLULAR, 'salt'] as const;
export type MerkezGorunumu = (typeof GORUNUMLER)[number];
export const MERKEZ_GORUNUM_ADLARI = {
  smmm: 'Mali müşavir',
  finans: 'Finans',
  yonetici: 'Yönetici',
  salt: 'Salt okunur',
} as const;
export const MERKEZ_GORUNUM_ACIKLAMALARI = {
  smmm: 'Beyan, bordro ve defter işleri.',
  finans: 'Nakit, banka ve destek işleri.',
  yonetici: 'Yönetimin işleri ve dikkat gerektirenler.',
  salt: 'Bütün işler; görev açılmaz.',
} as const;

/**
 * 'uygulanmaz' follows from seat, type or books, 'profil_uygulanmaz' from a no in the profile,
 * which the company can change.
 */
export const MERKEZ_UYGUNLUKLAR = ['uygulanir', 'uygulanmaz', 'bilgi_eksik', 'profil_uygulanmaz'] as const;
export type MerkezUygunlugu = (typeof MERKEZ_UYGUNLUKLAR)[number];
export const MERKEZ_UYGUNLUK_ADLARI = {
  uygulanir: 'Uygulanır',
  uygulanmaz: 'Uygulanmaz',
  bilgi_eksik: 'Bilgi eksik',
  profil_uygulanmaz: 'Profile göre uygulanmaz',
} as const;

/**
 * 'kayit_yok' is the one state that points to missing work; 'kayit_tutulmaz' and 'ekran_yok' say
 * that no record can be expected.
 */
export const MERKEZ_DURUMLAR = [
  'kayit_var',
  'kayit_yok',
  'kayit_tutulmaz',
  'ekran_yok',
  'gerekmiyor',
  'modul_kapali',
] as const;
export type MerkezDurumu = (typeof MERKEZ_DURUMLAR)[number];
export const MERKEZ_DURUM_ADLARI = {
  kayit_var: 'Kayıt var',
  kayit_yok: 'Kayıt yok',
  kayit_tutulmaz: 'Kayıt tutulmaz',
  ekran_yok: 'Ekran yok',
  gerekmiyor: 'Gerekmiyor',
  modul_kapali: 'Modül kapalı',
} as const;

/**
 * What somebody answered, as opposed to the value worked out from it: "bilmiyorum" may still
 * become 'evet' through records.
 */
export const CEVAPLAR = ['evet', 'hayir', 'bilmiyorum'] as const;
export type ProfilCevabi = (typeof CEVAPLAR)[number];
export const CEVAP_ADLARI = { evet: 'Evet', hayir: 'Hayır', bilmiyorum: 'Bilmiyorum' } as const;
export const PROFIL_DEGER_ADLARI = {
  evet: 'Evet sayılıyor',
  hayir: 'Hayır sayılıyor',
  belirsiz: 'Belirsiz',
} as const;

export const KAPSAM_KARARLARI = ['mevcut', 'tamamlanacak', 'eklenecek', 'profil_uygulanmaz'] as const;
export const KAPSAM_KARAR_ADLARI = {
  mevcut: 'Mevcut',
  tamamlanacak: 'Tamamlanacak',
  eklenecek: 'Eklenecek',
  profil_uygulanmaz: 'Şirket profiline göre uygulanmaz',
} as const;
