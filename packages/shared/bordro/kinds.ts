/**
 * Supplies the closed vocabulary of payroll: lists of literal values, the union types drawn from
 * them, and the Turkish labels and page paths looked up by those values. Each list is `as const`
 * and its type is taken from its elements, so adding a value to a list widens the type at once.
 * The `Record` tables keyed by such a type then fail to compile until they have an entry for the
 * new value. A few single constants, such as the disclaimer, stand beside these tables.
 */
export const PAYROLL_KINDS = [
  'brut_net',
  'net_brut',
  'yillik',
  'toplu',
  'kidem_ihbar',
  'tesvik',
  'iscilik',
] as const;
export type PayrollKind = (typeof PAYROLL_KINDS)[number];

export const PAYROLL_KIND_LABELS: Readonly<Record<PayrollKind, string>> = {
  brut_net: 'Brütten nete',
  net_brut: 'Netten brüte',
  yillik: 'Yıllık bordro',
  toplu: 'Toplu bordro',
  kidem_ihbar: 'Kıdem ve ihbar',
  tesvik: 'SGK teşvikleri',
  iscilik: 'İşçilik alacakları',
};

export const PAYROLL_CENTER_PATH = '/uyum/bordro/merkez';
export const SGK_UYGUNLUK_PATH = '/uyum/bordro/sgk-uygunluk';

/**
 * Both directions between gross and net open the same page, so a path can't be turned back into
 * one kind.
 */
export const PATH_OF_KIND: Readonly<Record<PayrollKind, string>> = {
  brut_net: '/uyum/bordro/brut-net',
  net_brut: '/uyum/bordro/brut-net',
  yillik: '/uyum/bordro/yillik',
  toplu: '/uyum/bordro/toplu',
  kidem_ihbar: '/uyum/bordro/kidem-ihbar',
  tesvik: '/uyum/bordro/sgk-tesvikleri',
  iscilik: '/uyum/bordro/iscilik-alacaklari',
};

export const TREASURY_KINDS = ['genel', 'imalat', 'yok'] as const;
export type TreasuryKind = (typeof TREASURY_KINDS)[number];

export const TREASURY_LABELS: Readonly<Record<TreasuryKind, string>> = {
  genel: 'Genel',
  imalat: 'İmalat',
  yok: 'İndirim yok',
};

/** Work whose wage bears neither income tax nor stamp duty (GVK md. 23/6; DVK table 2, IV/34). */
export const EXEMPT_WORKS = ['yok', 'konut', 'ev'] as const;
export type ExemptWork = (typeof EXEMPT_WORKS)[number];

export const EXEMPT_WORK_LABELS: Readonly<Record<ExemptWork, string>> = {
  yok: 'Yok',
  konut: 'Kapıcı',
  ev: 'Ev hizmetlisi',
};

export const INTEREST_KIND_LABELS = {
  yok: 'Faiz hesaplanmasın',
  kanuni: 'Her alacağa kanundaki faizi',
  yasal: 'Yasal faiz',
  mevduat: 'En yüksek mevduat faizi',
} as const;

/** The first year for which the program carries the wage tariff. */
export const FIRST_YEAR = 2023;

export const BORDRO_DISCLAIMER =
  'Bordro hesapları bilgilendirme amaçlıdır. Girilen tutarlardan ve Parametreler defterindeki değerlerden hesaplanır; bordro, beyanname ya da SGK bildirimi yerine geçmez. Ödemeden ve bildirimden önce mali müşavirinize danışın.';
