// Projects in technology development zones and their income exemption (Law 4691).

type Labels<Code extends string> = Readonly<Record<Code, string>>;

/**
 * Each list in this module is the single source of its codes: the union type is derived from it,
 * and the label table must have an entry for every member. A new code therefore fails to compile
 * until it has a label.
 */
export const TGB_STAGES = [
  'taslak',
  'basvuruldu',
  'degerlendirildi',
  'kabul_edildi',
  'tamamlandi',
  'cikti',
  'iptal_edildi',
] as const;
export type TgbStage = (typeof TGB_STAGES)[number];
/**
 * Only for display, as in the refusal messages of applyTgbEvent; logic compares the codes.
 */
export const TGB_STAGE_LABELS: Labels<TgbStage> = {
  taslak: 'Taslak',
  basvuruldu: 'Başvuruldu',
  degerlendirildi: 'Değerlendirildi',
  kabul_edildi: 'Kabul edildi',
  tamamlandi: 'Tamamlandı',
  cikti: 'Bölgeden çıkıldı',
  iptal_edildi: 'İptal edildi',
};
/**
 * applyTgbEvent refuses every event at these stages. "tamamlandi" is left out on purpose of the
 * rules, since a finished project can still leave the zone through "cikis".
 */
export const TGB_TERMINAL_STAGES: readonly TgbStage[] = ['cikti', 'iptal_edildi'];

/**
 * A new kind also needs a row in TRANSITIONS, which is typed to cover all of them, and a case in
 * the switches that check and store an event.
 */
export const TGB_EVENT_KINDS = [
  'basvuru',
  'hakem_sonucu',
  'kabul',
  'uzatma',
  'kapsam_degisikligi',
  'kapanis',
  'cikis',
  'iptal',
] as const;
export type TgbEventKind = (typeof TGB_EVENT_KINDS)[number];
export const TGB_EVENT_LABELS: Labels<TgbEventKind> = {
  basvuru: 'Başvuru',
  hakem_sonucu: 'Hakem / değerlendirme sonucu',
  kabul: 'Kabul edildi',
  uzatma: 'Süre uzatma',
  kapsam_degisikligi: 'Kapsam değişikliği',
  kapanis: 'Projenin kapanışı',
  cikis: 'Bölgeden çıkış',
  iptal: 'İptal',
};

/**
 * Any of the three moves the project to "degerlendirildi"; the difference shows at acceptance,
 * which only "olumlu" or the absence of a result lets through.
 */
export const TGB_REFEREE_RESULTS = ['olumlu', 'olumsuz', 'duzeltme_istendi'] as const;
export type TgbRefereeResult = (typeof TGB_REFEREE_RESULTS)[number];
/**
 * applyTgbEvent puts these into the middle of a sentence and lowercases them with Turkish rules,
 * so they should read well in that form.
 */
export const TGB_REFEREE_LABELS: Labels<TgbRefereeResult> = {
  olumlu: 'Olumlu',
  olumsuz: 'Olumsuz',
  duzeltme_istendi: 'Düzeltme istendi',
};

/**
 * "yazilim" and "tasarim" are also members of TGB_NATURES. The compiler cannot tell such equal
 * strings apart, so a value has to be kept with the list it belongs to.
 */
export const TGB_ACTIVITY_KINDS = ['urun', 'yazilim', 'tasarim', 'hizmet'] as const;
export type TgbActivityKind = (typeof TGB_ACTIVITY_KINDS)[number];
export const TGB_ACTIVITY_LABELS: Labels<TgbActivityKind> = {
  urun: 'Ürün',
  yazilim: 'Yazılım',
  tasarim: 'Tasarım',
  hizmet: 'Ar-Ge hizmeti',
};

/**
 * "tasarim" here is labelled as a registered design, unlike the activity and the nature with the
 * same code, so the label must come from this list's own table.
 */
export const TGB_IP_TYPES = [
  'patent',
  'faydali_model',
  'yazilim_telifi',
  'tasarim',
  'entegre_devre',
  'islahci_hakki',
  'diger',
] as const;
export type TgbIpType = (typeof TGB_IP_TYPES)[number];
export const TGB_IP_TYPE_LABELS: Labels<TgbIpType> = {
  patent: 'Patent',
  faydali_model: 'Faydalı model',
  yazilim_telifi: 'Yazılım telif hakkı',
  tasarim: 'Tasarım tescili',
  entegre_devre: 'Entegre devre topografyası',
  islahci_hakki: 'Yeni bitki çeşidi ıslahçı hakkı',
  diger: 'Diğer',
};

/**
 * "tescilli" and "sona_erdi" count as registered only with a number or a date, "basvuruldu" needs
 * a date too, and "reddedildi" fails the scope check outright.
 */
export const TGB_IP_STATUSES = ['basvurulmadi', 'basvuruldu', 'tescilli', 'reddedildi', 'sona_erdi'] as const;
export type TgbIpStatus = (typeof TGB_IP_STATUSES)[number];
export const TGB_IP_STATUS_LABELS: Labels<TgbIpStatus> = {
  basvurulmadi: 'Başvurulmadı',
  basvuruldu: 'Başvuruldu',
  tescilli: 'Tescilli',
  reddedildi: 'Reddedildi',
  sona_erdi: 'Koruma sona erdi',
};

/**
 * "faaliyet_disi" rules a revenue out and "belirsiz" keeps it open. "fikri_hak" also makes the
 * scope check ask for a linked right.
 */
export const TGB_INCOME_CLASSES = ['faaliyet', 'fikri_hak', 'faaliyet_disi', 'belirsiz'] as const;
export type TgbIncomeClass = (typeof TGB_INCOME_CLASSES)[number];
export const TGB_INCOME_CLASS_LABELS: Labels<TgbIncomeClass> = {
  faaliyet: 'Ürün ya da hizmet geliri',
  fikri_hak: 'Fikrî hak satışı, devri ya da lisansı',
  faaliyet_disi: 'Faaliyet dışı gelir (faiz, kur farkı, varlık satışı)',
  belirsiz: 'Belirsiz',
};

/**
 * Work outside the zone with permission passes the scope check just like work inside it; only
 * "bolge_disi" fails.
 */
export const TGB_PLACES = ['bolgede', 'bolge_disi_izinli', 'bolge_disi', 'belirsiz'] as const;
export type TgbPlace = (typeof TGB_PLACES)[number];
export const TGB_PLACE_LABELS: Labels<TgbPlace> = {
  bolgede: 'Bölgede',
  bolge_disi_izinli: 'Bölge dışında, izinli',
  bolge_disi: 'Bölge dışında',
  belirsiz: 'Belirsiz',
};

/**
 * The first three pass the scope check, "seri_uretim" and "ticari" fail it, and "belirsiz" leaves
 * it open.
 */
export const TGB_NATURES = ['arge', 'yazilim', 'tasarim', 'seri_uretim', 'ticari', 'belirsiz'] as const;
export type TgbNature = (typeof TGB_NATURES)[number];
export const TGB_NATURE_LABELS: Labels<TgbNature> = {
  arge: 'Ar-Ge',
  yazilim: 'Yazılım',
  tasarim: 'Tasarım',
  seri_uretim: 'Seri üretim',
  ticari: 'Alım satım ya da aracılık',
  belirsiz: 'Belirsiz',
};

/**
 * "icinde" alone does not settle the scope: the check also wants a linked activity or right and a
 * written basis.
 */
export const TGB_SCOPE_ANSWERS = ['icinde', 'disinda', 'belirsiz'] as const;
export type TgbScopeAnswer = (typeof TGB_SCOPE_ANSWERS)[number];
export const TGB_SCOPE_ANSWER_LABELS: Labels<TgbScopeAnswer> = {
  icinde: 'Onaylı kapsamda',
  disinda: 'Onaylı kapsamın dışında',
  belirsiz: 'Belirsiz',
};

/**
 * "belirsiz" is a stored answer in its own right; the scope checks treat it as a question still
 * open, not as a no.
 */
export const TGB_ANSWERS = ['evet', 'hayir', 'belirsiz'] as const;
export type TgbAnswer = (typeof TGB_ANSWERS)[number];
export const TGB_ANSWER_LABELS: Labels<TgbAnswer> = { evet: 'Evet', hayir: 'Hayır', belirsiz: 'Belirsiz' };

export const TGB_COST_CLASSES = [
  'dogrudan_gider',
  'ortak_gider',
  'amortisman',
  'finansman_gideri',
  'kur_farki',
] as const;
export type TgbCostClass = (typeof TGB_COST_CLASSES)[number];
export const TGB_COST_CLASS_LABELS: Labels<TgbCostClass> = {
  dogrudan_gider: 'Doğrudan gider',
  ortak_gider: 'Ortak gider',
  amortisman: 'Amortisman',
  finansman_gideri: 'Finansman gideri',
  kur_farki: 'Kur farkı',
};

/**
 * Separate from the cost class: no table here derives one from the other.
 */
export const TGB_TREATMENTS = ['dogrudan_istisnali', 'ortak', 'vergiye_tabi'] as const;
export type TgbTreatment = (typeof TGB_TREATMENTS)[number];
export const TGB_TREATMENT_LABELS: Labels<TgbTreatment> = {
  dogrudan_istisnali: 'İstisnalı faaliyete',
  ortak: 'Ortak',
  vergiye_tabi: 'Vergiye tabi faaliyete',
};

/**
 * Describes the measure without entering the arithmetic. validateKey and splitByKey take the key
 * without its kind, so 40 of 100 square metres and 40 of 100 people both give a share of 0.4.
 */
export const TGB_KEY_KINDS = ['alan', 'personel', 'calisma_suresi', 'hasilat', 'maliyet', 'diger'] as const;
export type TgbKeyKind = (typeof TGB_KEY_KINDS)[number];
export const TGB_KEY_KIND_LABELS: Labels<TgbKeyKind> = {
  alan: 'Alan (m²)',
  personel: 'Personel sayısı',
  calisma_suresi: 'Çalışma süresi',
  hasilat: 'Hasılat',
  maliyet: 'Maliyet',
  diger: 'Diğer ölçü',
};

/** The kinds of record whose status `teknokent.durumDegistir` changes. */
export const TGB_TARGETS = [
  'kabul',
  'faaliyet',
  'fikri-hak',
  'degerlendirme',
  'atif',
  'hesap',
  'havuz',
  'rapor',
] as const;
/**
 * Some of these codes are hyphenated, so "fikri-hak" here and the income class "fikri_hak" are
 * different strings and cannot stand in for each other.
 */
export type TgbTarget = (typeof TGB_TARGETS)[number];

export const TEKNOKENT_RAPOR_REPORT_CODE = 'tesvik.teknokent';

export const TEKNOKENT_PATHS = {
  projeler: '/tesvik/destek/teknokent',
  raporlama: '/tesvik/destek/teknokent-rapor',
} as const;
