// The kinds and statuses of bank records, with the words that users read for them.

type Labels<Codes extends readonly string[]> = Readonly<Record<Codes[number], string>>;

/** Of records that are only ever kept or put away. */
export const PLAIN_STATUSES = ['aktif', 'arsiv'] as const;
/**
 * Labels asks for a word for each listed code and refuses others, so a code added to the list
 * without its word doesn't compile.
 */
export const PLAIN_STATUS_LABELS: Labels<typeof PLAIN_STATUSES> = { aktif: 'Aktif', arsiv: 'Arşivde' };

/** Of banks, accounts, products and processes, which end before they are put away. */
export const CLOSABLE_STATUSES = ['aktif', 'kapali', 'arsiv'] as const;
/**
 * Drawn from the list, so the two can't drift apart. This rests on 'as const': without it the type
 * would widen to string, and Labels would take any key.
 */
export type ClosableStatus = (typeof CLOSABLE_STATUSES)[number];
export const CLOSABLE_STATUS_LABELS: Labels<typeof CLOSABLE_STATUSES> = {
  aktif: 'Aktif',
  kapali: 'Kapalı',
  arsiv: 'Arşivde',
};

export const ACCOUNT_TYPES = ['vadesiz', 'vadeli', 'kredili', 'pos', 'yatirim', 'diger'] as const;
export const ACCOUNT_TYPE_LABELS: Labels<typeof ACCOUNT_TYPES> = {
  vadesiz: 'Vadesiz',
  vadeli: 'Vadeli',
  kredili: 'Kredili mevduat',
  pos: 'POS hesabı',
  yatirim: 'Yatırım',
  diger: 'Diğer',
};

export const LIMIT_SOURCES = ['findeks', 'manuel', 'excel'] as const;
export type LimitSource = (typeof LIMIT_SOURCES)[number];
export const LIMIT_SOURCE_LABELS: Labels<typeof LIMIT_SOURCES> = {
  findeks: 'Findeks raporu',
  manuel: 'Elle girildi',
  excel: 'Limit listesi',
};

export const COLLATERAL_TYPES = [
  'teminat_mektubu',
  'ipotek',
  'rehin',
  'cek_senet',
  'nakit_blokaj',
  'diger',
] as const;
export type CollateralType = (typeof COLLATERAL_TYPES)[number];
export const COLLATERAL_TYPE_LABELS: Labels<typeof COLLATERAL_TYPES> = {
  teminat_mektubu: 'Teminat mektubu',
  ipotek: 'İpotek',
  rehin: 'Rehin',
  cek_senet: 'Çek / senet',
  nakit_blokaj: 'Nakit blokaj',
  diger: 'Diğer',
};

/**
 * collateralSpan gives a span to 'aktif' alone; 'iade' and 'arsiv' both get NEVER. Its status is
 * typed as a plain string, so the compiler wouldn't notice there if 'aktif' were renamed here.
 */
export const COLLATERAL_STATUSES = ['aktif', 'iade', 'arsiv'] as const;
export type CollateralStatus = (typeof COLLATERAL_STATUSES)[number];
export const COLLATERAL_STATUS_LABELS: Labels<typeof COLLATERAL_STATUSES> = {
  aktif: 'Aktif',
  iade: 'İade alındı',
  arsiv: 'Arşivde',
};

export const PUBLIC_PRIVATE = ['kamu', 'ozel'] as const;
export type PublicPrivate = (typeof PUBLIC_PRIVATE)[number];
export const PUBLIC_PRIVATE_LABELS: Labels<typeof PUBLIC_PRIVATE> = { kamu: 'Kamu', ozel: 'Özel' };

/**
 * What came back is 'alindi' here but 'iade' among the collaterals, so a code of one list can't be
 * looked up in the labels of the other.
 */
export const GUARANTEE_STATUSES = ['iade_bekliyor', 'alindi', 'iptal', 'arsiv'] as const;
export type GuaranteeStatus = (typeof GUARANTEE_STATUSES)[number];
export const GUARANTEE_STATUS_LABELS: Labels<typeof GUARANTEE_STATUSES> = {
  iade_bekliyor: 'İade bekliyor',
  alindi: 'Geri alındı',
  iptal: 'İptal',
  arsiv: 'Arşivde',
};

export const RENEWAL_STATUSES = ['bekliyor', 'tamamlandi', 'iptal', 'arsiv'] as const;
export type RenewalStatus = (typeof RENEWAL_STATUSES)[number];
export const RENEWAL_STATUS_LABELS: Labels<typeof RENEWAL_STATUSES> = {
  bekliyor: 'Bekliyor',
  tamamlandi: 'Tamamlandı',
  iptal: 'İptal',
  arsiv: 'Arşivde',
};

/**
 * Keyed by the status type: a status added to the list doesn't compile until it is decided here
 * whether it is still open.
 */
const STILL_TO_RENEW: Readonly<Record<RenewalStatus, boolean>> = {
  bekliyor: true,
  tamamlandi: false,
  iptal: false,
  arsiv: false,
};
export const isOpenRenewal = ({ status }: { status: RenewalStatus }): boolean => STILL_TO_RENEW[status];
/**
 * Filtered from the table that isOpenRenewal reads, so the list and the check of a single record
 * agree. As the table stands, it holds 'bekliyor' alone.
 */
export const OPEN_RENEWAL_STATUSES: readonly RenewalStatus[] = RENEWAL_STATUSES.filter(
  (status) => STILL_TO_RENEW[status],
);

export const PROCESS_OUTCOMES = [
  'bekliyor',
  'onaylandi',
  'kismen_onaylandi',
  'reddedildi',
  'vazgecildi',
] as const;
export const PROCESS_OUTCOME_LABELS: Labels<typeof PROCESS_OUTCOMES> = {
  bekliyor: 'Bekliyor',
  onaylandi: 'Onaylandı',
  kismen_onaylandi: 'Kısmen onaylandı',
  reddedildi: 'Reddedildi',
  vazgecildi: 'Vazgeçildi',
};

export const PROCESS_NOTE_KINDS = ['gorusme', 'teklif', 'evrak', 'not'] as const;
export const PROCESS_NOTE_KIND_LABELS: Labels<typeof PROCESS_NOTE_KINDS> = {
  gorusme: 'Görüşme',
  teklif: 'Teklif',
  evrak: 'Evrak',
  not: 'Not',
};

export const COST_TYPES = ['komisyon', 'faiz', 'tahsis', 'ekspertiz', 'transfer', 'pos', 'diger'] as const;
/**
 * 'pos' is a code of accounts too, with another word: 'POS hesabı' there, 'POS ücreti' here. A
 * code has a meaning only together with its table.
 */
export const COST_TYPE_LABELS: Labels<typeof COST_TYPES> = {
  komisyon: 'Komisyon',
  faiz: 'Faiz',
  tahsis: 'Tahsis ücreti',
  ekspertiz: 'Ekspertiz ücreti',
  transfer: 'Havale / EFT ücreti',
  pos: 'POS ücreti',
  diger: 'Diğer',
};

/** Records taken over from elsewhere may hold a word of their own, which stands as it is. */
export const labelOf = (labels: Readonly<Record<string, string>>, code: string): string =>
  labels[code] ?? code;

/**
 * Takes any string, not just a listed code: 'faiz' gives 'Faiz', while an unlisted 'sigorta' comes
 * back unchanged.
 */
export const costTypeLabel = (costType: string): string => labelOf(COST_TYPE_LABELS, costType);

/**
 * Both allow the threshold itself. marginOf asks only for '<=' and treats whatever else it gets as
 * '>=', so a third operator would need a branch there.
 */
export const COVENANT_OPERATORS = ['>=', '<='] as const;
export type CovenantOperator = (typeof COVENANT_OPERATORS)[number];
export const COVENANT_OPERATOR_LABELS: Labels<typeof COVENANT_OPERATORS> = { '>=': 'en az', '<=': 'en çok' };

/** The ratios as reported, or with the balances that stand on the wrong side reclassified. */
export const COVENANT_BASES = ['raporlanan', 'duzeltilmis'] as const;
export type CovenantBasis = (typeof COVENANT_BASES)[number];
export const COVENANT_BASIS_LABELS: Labels<typeof COVENANT_BASES> = {
  raporlanan: 'Raporlanan bilanço',
  duzeltilmis: 'Düzeltilmiş bilanço',
};

/**
 * statusOf gives 'ihlal' for a margin below zero, 'sinirda' within the buffer and 'olculemedi'
 * without a value; measureCovenant can also find a breach that has no value. covenantExplanation
 * has a case for each result and no default, so a new one needs its sentence there.
 */
export const COVENANT_RESULTS = ['uygun', 'sinirda', 'ihlal', 'olculemedi'] as const;
export type CovenantResult = (typeof COVENANT_RESULTS)[number];
export const COVENANT_RESULT_LABELS: Labels<typeof COVENANT_RESULTS> = {
  uygun: 'Uygun',
  sinirda: 'Sınırda',
  ihlal: 'İhlal',
  olculemedi: 'Ölçülemedi',
};
