// Patents and other intellectual property.

type Labels<Code extends string> = Readonly<Record<Code, string>>;

/**
 * The list is the single source of the type below it. A code added here won't compile until the
 * label table has an entry for it.
 */
export const GIRIS_IP_TYPES = ['patent', 'faydali_model', 'marka', 'tasarim', 'diger'] as const;
export type IpType = (typeof GIRIS_IP_TYPES)[number];
export const GIRIS_IP_TYPE_LABELS: Labels<IpType> = {
  patent: 'Patent',
  faydali_model: 'Faydalı model',
  marka: 'Marka',
  tasarim: 'Tasarım',
  diger: 'Diğer fikrî hak',
};
/** Only their income may be exempt. */
export const GIRIS_IP_EXEMPTION_TYPES: readonly IpType[] = ['patent', 'faydali_model'];

/** To have applied is not to be registered. */
export const GIRIS_IP_STAGES = ['hazirlaniyor', 'basvuruldu', 'tescilli', 'reddedildi', 'sona_erdi'] as const;
/**
 * Compare stages by name and not by position: a right that has ended was registered once, and the
 * income check accepts both stages.
 */
export type IpStage = (typeof GIRIS_IP_STAGES)[number];
export const GIRIS_IP_STAGE_LABELS: Labels<IpStage> = {
  hazirlaniyor: 'Hazırlanıyor',
  basvuruldu: 'Başvuruldu',
  tescilli: 'Tescilli',
  reddedildi: 'Reddedildi',
  sona_erdi: 'Sona erdi',
};

/**
 * For the exemption the company, an exclusive licence and joint ownership pass. The employee, the
 * university and an unknown holder leave the decision open. Only 'sirket' is checked against the
 * day of a sale.
 */
export const GIRIS_IP_HOLDERS = [
  'belirsiz',
  'sirket',
  'tekel_lisans',
  'ortak_hak',
  'calisan',
  'universite',
] as const;
export type IpHolder = (typeof GIRIS_IP_HOLDERS)[number];
export const GIRIS_IP_HOLDER_LABELS: Labels<IpHolder> = {
  belirsiz: 'Belirsiz',
  sirket: 'Şirket',
  tekel_lisans: 'Şirkette tekel niteliğinde lisans',
  ortak_hak: 'Ortak hak sahipliği',
  calisan: 'Çalışan ya da ortak',
  universite: 'Üniversite',
};

/**
 * 'belirsiz' is an answer of its own: a 'hayir' on the research link rules the exemption out,
 * while 'belirsiz' leaves it to be confirmed.
 */
export const GIRIS_TRI_STATES = ['belirsiz', 'evet', 'hayir'] as const;
export type TriState = (typeof GIRIS_TRI_STATES)[number];
export const GIRIS_TRI_STATE_LABELS: Labels<TriState> = {
  belirsiz: 'Belirsiz',
  evet: 'Evet',
  hayir: 'Hayır',
};

/**
 * None of these states enters the exemption decision.
 */
export const GIRIS_IP_SUPPORTS = ['bilinmiyor', 'destek_yok', 'basvuruldu', 'destek_alindi'] as const;
export type IpSupport = (typeof GIRIS_IP_SUPPORTS)[number];
/**
 * The sentence built from a label adds the full stop, so labels carry none.
 */
export const GIRIS_IP_SUPPORT_LABELS: Labels<IpSupport> = {
  bilinmiyor: 'Destek durumu bilinmiyor',
  destek_yok: 'Kamu desteği alınmadı',
  basvuruldu: 'Kamu desteğine başvuruldu',
  destek_alindi: 'Kamu desteği alındı',
};

/**
 * 'devir' and 'tazminat' may follow the sale of the right without raising doubt; 'diger' always
 * leaves the decision open.
 */
export const GIRIS_IP_INCOME_KINDS = [
  'lisans',
  'devir',
  'urun_satisi',
  'uretimde_kullanim',
  'tazminat',
  'diger',
] as const;
export type IpIncomeKind = (typeof GIRIS_IP_INCOME_KINDS)[number];
export const GIRIS_IP_INCOME_KIND_LABELS: Labels<IpIncomeKind> = {
  lisans: 'Kiralama ya da lisans',
  devir: 'Devir ya da satış',
  urun_satisi: "Türkiye'de üretilen ürünün satışı",
  uretimde_kullanim: 'Üretim sürecinde kullanım',
  tazminat: 'Tazminat ya da sigorta',
  diger: 'Diğer',
};

/**
 * 'kapsam_disi' comes with an exemption of zero and 'dogrulanmali' with a missing one. Even
 * 'kapsam_icinde' may lack a sum, if the attributed earnings or the rate are unknown.
 */
export const GIRIS_IP_DECISIONS = ['kapsam_icinde', 'kapsam_disi', 'dogrulanmali'] as const;
export type IpDecision = (typeof GIRIS_IP_DECISIONS)[number];
export const GIRIS_IP_DECISION_LABELS: Labels<IpDecision> = {
  kapsam_icinde: 'İstisna kapsamında',
  kapsam_disi: 'Kapsam dışı',
  dogrulanmali: 'Doğrulanmalı',
};

export const GIRIS_IP_TASK_KINDS = [
  'basvuru',
  'itiraz',
  'yillik_ucret',
  'yenileme',
  'lisans',
  'diger',
] as const;
export type IpTaskKind = (typeof GIRIS_IP_TASK_KINDS)[number];
/**
 * 'lisans' and 'diger' are codes of incomes as well, with other labels, so the two tables can't be
 * swapped.
 */
export const GIRIS_IP_TASK_KIND_LABELS: Labels<IpTaskKind> = {
  basvuru: 'Başvuru işlemi',
  itiraz: 'İtiraz ya da görüş',
  yillik_ucret: 'Yıllık ücret',
  yenileme: 'Yenileme',
  lisans: 'Lisans sözleşmesi',
  diger: 'Diğer',
};
