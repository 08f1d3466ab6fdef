// Exported services, the supports for them, international R&D and the company's special standings.

type Labels<Code extends string> = Readonly<Record<Code, string>>;

/**
 * The list is the source of its type: `as const` keeps each code as a literal, so one edit here
 * changes both the run-time list and ServiceKind. Without it the type would widen to string and
 * the label map below would stop demanding an entry for each code. The other lists here are built
 * the same way.
 */
export const IHRAC_SERVICE_KINDS = [
  'yazilim',
  'muhendislik',
  'mimarlik',
  'tasarim',
  'tibbi_raporlama',
  'muhasebe_kaydi',
  'cagri_merkezi',
  'urun_testi',
  'sertifikasyon',
  'veri_hizmeti',
  'mesleki_egitim',
  'egitim',
  'saglik',
  'diger',
] as const;
export type ServiceKind = (typeof IHRAC_SERVICE_KINDS)[number];
/**
 * A Record over the union: a code without a label, or a label for a code that is not in the list,
 * fails the type check. A new code therefore needs its label in the same change.
 */
export const IHRAC_SERVICE_KIND_LABELS: Labels<ServiceKind> = {
  yazilim: 'Yazılım',
  muhendislik: 'Mühendislik',
  mimarlik: 'Mimarlık',
  tasarim: 'Tasarım',
  tibbi_raporlama: 'Tıbbi raporlama',
  muhasebe_kaydi: 'Muhasebe kaydı tutma',
  cagri_merkezi: 'Çağrı merkezi',
  urun_testi: 'Ürün testi',
  sertifikasyon: 'Sertifikasyon',
  veri_hizmeti: 'Veri saklama, işleme ya da analizi',
  mesleki_egitim: 'Mesleki eğitim',
  egitim: 'Eğitim',
  saglik: 'Sağlık',
  diger: 'Diğer',
};

/**
 * Three states and not a boolean, so a question still to be verified is not read as "hayir". Each
 * code is a non-empty string and so truthy: compare with 'evet' instead of testing for truth.
 */
export const IHRAC_ANSWERS = ['dogrulanmali', 'evet', 'hayir'] as const;
export type IhracAnswer = (typeof IHRAC_ANSWERS)[number];
export const IHRAC_ANSWER_LABELS: Labels<IhracAnswer> = {
  dogrulanmali: 'Doğrulanmalı',
  evet: 'Evet',
  hayir: 'Hayır',
};

/**
 * The two known places are not plain opposites. By its label 'yurt_ici' means at home as well, so
 * a service that is of use both abroad and at home belongs there; 'yurt_disi' is for use abroad
 * alone.
 */
export const IHRAC_BENEFIT_PLACES = ['belirsiz', 'yurt_disi', 'yurt_ici'] as const;
export type BenefitPlace = (typeof IHRAC_BENEFIT_PLACES)[number];
export const IHRAC_BENEFIT_PLACE_LABELS: Labels<BenefitPlace> = {
  belirsiz: 'Belirsiz',
  yurt_disi: 'Yalnız yurt dışında',
  yurt_ici: 'Yurt içinde de',
};

/** The VAT exemption has conditions of its own. */
export const IHRAC_KDV_STATES = [
  'degerlendirilmedi',
  'istisna',
  'iade_sureci',
  'iade_alindi',
  'vergili',
] as const;
export type KdvState = (typeof IHRAC_KDV_STATES)[number];
/**
 * A refund that is under way and one that was received have codes of their own, so the first is
 * not taken for money in hand.
 */
export const IHRAC_KDV_STATE_LABELS: Labels<KdvState> = {
  degerlendirilmedi: 'Değerlendirilmedi',
  istisna: 'İstisna uygulandı',
  iade_sureci: 'İade sürecinde',
  iade_alindi: 'İade alındı',
  vergili: 'KDV hesaplandı',
};

/**
 * 'dogrulanmali' is also a code of IHRAC_ANSWERS and IHRAC_CARRY_DECISIONS. The types are plain
 * string unions, so the compiler accepts that one value in place of another list's and will not
 * notice a mix-up.
 */
export const IHRAC_DECISIONS = [
  'uygun',
  'dogrulanmali',
  'kapsam_disi',
  'transfer_bekliyor',
  'transfer_eksik',
] as const;
export type ServiceDecision = (typeof IHRAC_DECISIONS)[number];
export const IHRAC_DECISION_LABELS: Labels<ServiceDecision> = {
  uygun: 'Uygun',
  dogrulanmali: 'Doğrulanmalı',
  kapsam_disi: 'Kapsam dışı',
  transfer_bekliyor: 'Transfer bekliyor',
  transfer_eksik: 'Transfer eksik',
};

export const IHRAC_SCHEMES = [
  'fuar',
  'tanitim',
  'pazar_arastirma',
  'yurtdisi_birim',
  'marka',
  'e_ihracat',
  'belgelendirme',
  'diger',
] as const;
export type TradeScheme = (typeof IHRAC_SCHEMES)[number];
export const IHRAC_SCHEME_LABELS: Labels<TradeScheme> = {
  fuar: 'Fuar katılımı',
  tanitim: 'Reklam ve tanıtım',
  pazar_arastirma: 'Pazar araştırması ve heyet',
  yurtdisi_birim: 'Yurt dışı birim',
  marka: 'Marka desteği',
  e_ihracat: 'E-ihracat',
  belgelendirme: 'Belgelendirme',
  diger: 'Diğer',
};

/**
 * 'onceki' stands for earlier legislation as a regime of its own, while 'belirsiz' says that the
 * regime is not known. Neither may be folded into 'hizmet' or 'mal'.
 */
export const IHRAC_REGIMES = ['hizmet', 'mal', 'onceki', 'belirsiz'] as const;
export type TradeRegime = (typeof IHRAC_REGIMES)[number];
export const IHRAC_REGIME_LABELS: Labels<TradeRegime> = {
  hizmet: 'Hizmet ihracatı destekleri',
  mal: 'Mal ihracatı destekleri',
  onceki: 'Önceki mevzuat',
  belirsiz: 'Belirsiz',
};

/** Whether what was used of the file before counts against this one's limit. */
export const IHRAC_CARRY_DECISIONS = ['dogrulanmali', 'devrediyor', 'devretmiyor'] as const;
export type CarryDecision = (typeof IHRAC_CARRY_DECISIONS)[number];
/**
 * The labels speak of earlier use being counted or not, as the codes do, and leave the undecided
 * case visible as a third choice.
 */
export const IHRAC_CARRY_LABELS: Labels<CarryDecision> = {
  dogrulanmali: 'Doğrulanmalı',
  devrediyor: 'Önceki kullanım sayılıyor',
  devretmiyor: 'Önceki kullanım sayılmıyor',
};

export const IHRAC_PROGRAMS = ['ufuk_avrupa', 'eureka', 'eurostars', 'cost', 'ikili', 'diger'] as const;
export type IntlProgram = (typeof IHRAC_PROGRAMS)[number];
export const IHRAC_PROGRAM_LABELS: Labels<IntlProgram> = {
  ufuk_avrupa: 'Ufuk Avrupa',
  eureka: 'EUREKA',
  eurostars: 'Eurostars',
  cost: 'COST',
  ikili: 'İkili iş birliği',
  diger: 'Diğer',
};

export const IHRAC_ROLES = ['ortak', 'koordinator', 'tek_basvuran', 'taseron'] as const;
export type IntlRole = (typeof IHRAC_ROLES)[number];
export const IHRAC_ROLE_LABELS: Labels<IntlRole> = {
  ortak: 'Ortak',
  koordinator: 'Koordinatör',
  tek_basvuran: 'Tek başvuran',
  taseron: 'Alt yüklenici',
};

/** To be selected abroad is not to be funded at home. */
export const IHRAC_INTL_STATUSES = [
  'hazirlaniyor',
  'basvuruldu',
  'secildi',
  'reddedildi',
  'tamamlandi',
] as const;
export type IntlStatus = (typeof IHRAC_INTL_STATUSES)[number];
export const IHRAC_INTL_STATUS_LABELS: Labels<IntlStatus> = {
  hazirlaniyor: 'Hazırlanıyor',
  basvuruldu: 'Başvuruldu',
  secildi: 'Seçildi',
  reddedildi: 'Reddedildi',
  tamamlandi: 'Tamamlandı',
};
/**
 * The answer at home is kept apart from IntlStatus, so a project can be 'secildi' abroad and 'ret'
 * here. The refusals differ in code, 'reddedildi' there and 'ret' here, but share the label
 * "Reddedildi": a label cannot be turned back into its code.
 */
export const IHRAC_NATIONAL_STATUSES = ['basvuru_yok', 'basvuruldu', 'kabul', 'ret'] as const;
export type NationalStatus = (typeof IHRAC_NATIONAL_STATUSES)[number];
export const IHRAC_NATIONAL_STATUS_LABELS: Labels<NationalStatus> = {
  basvuru_yok: 'Başvuru yok',
  basvuruldu: 'Başvuruldu',
  kabul: 'Kabul edildi',
  ret: 'Reddedildi',
};

export const IHRAC_PROFILE_KINDS = ['hit30', 'altyapi_6550', 'nitelikli_hizmet'] as const;
export type ProfileKind = (typeof IHRAC_PROFILE_KINDS)[number];
export const IHRAC_PROFILE_KIND_LABELS: Labels<ProfileKind> = {
  hit30: 'HIT-30 ilişkisi',
  altyapi_6550: '6550 araştırma altyapısı',
  nitelikli_hizmet: 'Nitelikli hizmet merkezi',
};
export const IHRAC_CERTIFICATES = ['yok', 'basvuruldu', 'var'] as const;
export type CertificateState = (typeof IHRAC_CERTIFICATES)[number];
export const IHRAC_CERTIFICATE_LABELS: Labels<CertificateState> = {
  yok: 'Yok',
  basvuruldu: 'Başvuruldu',
  var: 'Var',
};
/**
 * Some codes cover two kinds of paper: 'karar' is a presidential decision or a communiqué,
 * 'sozlesme' a contract or a decision letter. The label is what tells the user so.
 */
export const IHRAC_BASIS_KINDS = ['belirsiz', 'kanun', 'karar', 'cagri', 'sozlesme'] as const;
export type BasisKind = (typeof IHRAC_BASIS_KINDS)[number];
export const IHRAC_BASIS_KIND_LABELS: Labels<BasisKind> = {
  belirsiz: 'Belirsiz',
  kanun: 'Kanun',
  karar: 'Cumhurbaşkanı kararı ya da tebliğ',
  cagri: 'Çağrı duyurusu',
  sozlesme: 'Sözleşme ya da karar yazısı',
};

/** The kinds of record whose status `ihrac.durumDegistir` changes. */
export const IHRAC_TARGETS = [
  'hizmet-satiri',
  'ticaret-destegi',
  'ticaret-kullanimi',
  'uluslararasi-katilim',
  'ozel-profil',
] as const;
/**
 * These codes are written with hyphens, unlike the underscores of the other lists here, and have
 * no label map. A target has to be spelled exactly so to match the type.
 */
export type IhracTarget = (typeof IHRAC_TARGETS)[number];

export const IHRAC_REPORT_CODE = 'tesvik.ihracat';
export const IHRAC_PATH = '/tesvik/ihracat/hizmet';
