/**
 * Holds the fixed codes of customer records with their Turkish labels, and the limits for attached
 * documents. Some code lists are written out as tuples from which a union type is derived, and the
 * label table must then cover that union. The others are read from the keys of their label table,
 * so a code added there joins the list by itself, but its type is a plain string.
 */
type Labels = Readonly<Record<string, string>>;

/** The codes of a table of labels, as a contract's choices. */
const codesOf = (labels: Labels) => Object.keys(labels);

export const MUSTERI_STATUSES = ['aktif', 'kapali'] as const;
export type CustomerStatus = (typeof MUSTERI_STATUSES)[number];
/**
 * The record over the union makes the compiler reject a status without a label.
 */
export const MUSTERI_STATUS_LABELS: Readonly<Record<CustomerStatus, string>> = {
  aktif: 'Açık',
  kapali: 'Kapalı',
};

export const MUSTERI_ENTRY_KIND_LABELS: Labels = {
  istihbarat: 'İstihbarat notu',
  yorum: 'Yorum',
  ziyaret: 'Ziyaret notu',
  referans: 'Referans görüşmesi',
};
/**
 * Object.keys keeps the order of writing for keys like these, so reordering the labels reorders
 * the codes.
 */
export const MUSTERI_ENTRY_KINDS = codesOf(MUSTERI_ENTRY_KIND_LABELS);

export const MUSTERI_DEPARTMENTS = ['pazarlama', 'finans', 'yonetim'] as const;
export type Department = (typeof MUSTERI_DEPARTMENTS)[number];
/**
 * The intersection demands a label for each department, yet still lets the table be used wherever
 * Labels is expected.
 */
export const MUSTERI_DEPARTMENT_LABELS: Labels & Record<Department, string> = {
  pazarlama: 'Pazarlama',
  finans: 'Finans',
  yonetim: 'Yönetim',
};

export const MUSTERI_DECISION_LABELS: Labels = {
  olumlu: 'Olumlu',
  sartli_olumlu: 'Şartlı olumlu',
  incelemede: 'İncelemede',
  olumsuz: 'Olumsuz',
};
export const MUSTERI_DECISIONS = codesOf(MUSTERI_DECISION_LABELS);

export const MUSTERI_LIMIT_KIND_LABELS: Labels = {
  acik_hesap: 'Açık hesap',
  cek: 'Çekli satış',
  senet: 'Senetli satış',
  dbs: 'DBS',
  teminatli: 'Teminatlı satış',
  diger: 'Diğer',
};
export const MUSTERI_LIMIT_KINDS = codesOf(MUSTERI_LIMIT_KIND_LABELS);

/**
 * A kind outside the table is shown as 'Limit', and an empty label drops out together with its
 * separator: 'cek' with 'Kuzey' gives 'Çekli satış · Kuzey', with '' just 'Çekli satış'.
 */
export const limitName = ({ limitKind, label }: { limitKind: string; label: string }): string =>
  [MUSTERI_LIMIT_KIND_LABELS[limitKind] ?? 'Limit', label].filter(Boolean).join(' · ');

export const LIMIT_STATES = ['icinde', 'dolu', 'asim', 'eksik'] as const;
export type LimitState = (typeof LIMIT_STATES)[number];
export const LIMIT_STATE_LABELS: Readonly<Record<LimitState, string>> = {
  icinde: 'Limit içinde',
  dolu: 'Limit dolu',
  asim: 'Limit aşıldı',
  eksik: 'Bilgi eksik',
};

export const MUSTERI_FINANCIAL_ITEM_LABELS: Labels = {
  donen_varliklar: 'Dönen varlıklar',
  duran_varliklar: 'Duran varlıklar',
  kv_yabanci_kaynaklar: 'Kısa vadeli yabancı kaynaklar',
  uv_yabanci_kaynaklar: 'Uzun vadeli yabancı kaynaklar',
  ozkaynaklar: 'Özkaynaklar',
  net_satislar: 'Net satışlar',
  net_kar: 'Net kâr',
};
export const MUSTERI_FINANCIAL_ITEMS = codesOf(MUSTERI_FINANCIAL_ITEM_LABELS);

export const MUSTERI_DOC_TYPE_LABELS: Labels = {
  istihbarat_raporu: 'İstihbarat raporu',
  ticaret_sicili: 'Ticaret sicili',
  mali_tablo: 'Mali tablo',
  referans: 'Referans',
  sozlesme: 'Sözleşme',
  diger: 'Diğer',
};
export const MUSTERI_DOC_TYPES = codesOf(MUSTERI_DOC_TYPE_LABELS);
/**
 * Written in lower case and without a dot, so a value must have that form to match.
 */
export const MUSTERI_DOC_EXTENSIONS = [
  'pdf',
  'png',
  'jpg',
  'jpeg',
  'gif',
  'webp',
  'doc',
  'docx',
  'xls',
  'xlsx',
  'txt',
  'csv',
  'zip',
];
export const MUSTERI_DOC_MAX_MB = 20;
/**
 * Derived from the megabyte limit so that the two can't drift apart: 20 × 1024 × 1024 = 20,971,520
 * bytes.
 */
export const MUSTERI_DOC_MAX_BYTES = MUSTERI_DOC_MAX_MB * 1024 * 1024;

export const INTELLIGENCE_NOTICE =
  'İstihbarat bilgileri kullanıcıların girdiği kayıtlardır ve gizlidir. Yalnız şirket içi ticari değerlendirmede kullanın; üçüncü kişilerle paylaşmayın.';
