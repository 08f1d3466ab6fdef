/** Legal forms of a company. */
export const COMPANY_TYPE_CODES = [
  'AS',
  'LTD',
  'KOOP',
  'KOLLEKTIF',
  'KOMANDIT',
  'ADI_ORTAKLIK',
  'SAHIS',
  'SERBEST_MESLEK',
  'DERNEK',
  'VAKIF',
  'APARTMAN',
  'DIGER',
] as const;
export type CompanyType = (typeof COMPANY_TYPE_CODES)[number];

export const COMPANY_TYPE_LABELS: Readonly<Record<CompanyType, string>> = {
  AS: 'Anonim şirket',
  LTD: 'Limited şirket',
  KOOP: 'Kooperatif',
  KOLLEKTIF: 'Kollektif şirket',
  KOMANDIT: 'Komandit şirket',
  ADI_ORTAKLIK: 'Adi ortaklık',
  SAHIS: 'Şahıs işletmesi',
  SERBEST_MESLEK: 'Serbest meslek erbabı',
  DERNEK: 'Dernek',
  VAKIF: 'Vakıf',
  APARTMAN: 'Apartman veya site yönetimi',
  DIGER: 'Diğer',
};

export const GROUP_ROLES = ['ana', 'bagli', 'bagimsiz'] as const;
export type GroupRole = (typeof GROUP_ROLES)[number];

export const GROUP_ROLE_LABELS: Readonly<Record<GroupRole, string>> = {
  ana: 'Ana şirket',
  bagli: 'Bağlı şirket',
  bagimsiz: 'Bağımsız',
};

export const COMPANY_STATUSES = ['aktif', 'kapali', 'arsiv'] as const;
export type CompanyStatus = (typeof COMPANY_STATUSES)[number];

const USE_ORDER: readonly (string | undefined)[] = COMPANY_STATUSES;

/** Sorts the cards of one taxpayer: the one in use goes before a closed one, that before an archived one. */
export const inUseFirst = (a: { status?: string }, b: { status?: string }): number =>
  USE_ORDER.indexOf(a.status) - USE_ORDER.indexOf(b.status);

export const COMPANY_STATUS_LABELS: Readonly<Record<CompanyStatus, string>> = {
  aktif: 'Etkin',
  kapali: 'Kapalı',
  arsiv: 'Arşivde',
};

/** The size class with whose sector figures a company is compared. */
export const SECTOR_SCALES = ['tum', 'kucuk', 'orta', 'buyuk'] as const;
export type SectorScale = (typeof SECTOR_SCALES)[number];

export const SECTOR_SCALE_LABELS: Readonly<Record<SectorScale, string>> = {
  tum: 'Tüm ölçekler',
  kucuk: 'Küçük ölçekli',
  orta: 'Orta ölçekli',
  buyuk: 'Büyük ölçekli',
};

/** What a company card holds until somebody says otherwise. */
export const NEW_COMPANY = {
  companyType: 'AS',
  groupRole: 'bagimsiz',
  defaultCurrency: 'TRY',
  sortOrder: 0,
} as const;

/** They have members, founders or residents, but nobody who holds a share of a capital. */
export const WITHOUT_PARTNERS: readonly CompanyType[] = ['DERNEK', 'VAKIF', 'APARTMAN'];

/** Their partners are taxed, not they. */
const TAXED_BY_PARTNERS: readonly CompanyType[] = ['ADI_ORTAKLIK', 'KOLLEKTIF'];

/** Why such a company pays no provisional tax. */
export function provisionalTaxExemption(type: CompanyType, bookType?: string): string | null {
  if (bookType === 'basit_usul')
    return 'Basit usulde vergilendirilenler geçici vergi ödemez (GVK mük. md. 120).';
  if (TAXED_BY_PARTNERS.includes(type))
    return 'Adi ortaklık ve kollektif şirket geçici vergi ödemez: her ortak kazançtaki payını kendi beyannamesinde bildirir (GVK md. 37 ve mükerrer md. 120).';
  return WITHOUT_PARTNERS.includes(type)
    ? 'Dernek, vakıf ve site yönetimi aidat, bağış ve kira gelirinden geçici vergi ödemez (GVK mükerrer md. 120, KVK md. 1). Yalnız dernek veya vakfın iktisadi işletmesi vergilendirilir: onun kazancını ayrı tutun, geçici vergisini kurumlar vergisi oranıyla hesaplayın.'
    : null;
}

/** Who pays corporate tax, and whose owners pay income tax. */
export const MERKEZ_KV_SIRKET_TURLERI: readonly CompanyType[] = ['AS', 'LTD', 'KOOP'];
export const MERKEZ_GV_SIRKET_TURLERI: readonly CompanyType[] = [
  'SAHIS',
  'SERBEST_MESLEK',
  'KOLLEKTIF',
  'ADI_ORTAKLIK',
];

/** Why such a company's profit bears no corporate tax. */
export function corporateTaxExemption(type: CompanyType): string | null {
  if (MERKEZ_GV_SIRKET_TURLERI.includes(type))
    return `${COMPANY_TYPE_LABELS[type]} kurumlar vergisi ödemez: kazanç, sahibinin veya ortaklarının gelir vergisine girer.`;
  return WITHOUT_PARTNERS.includes(type)
    ? `${COMPANY_TYPE_LABELS[type]} kurumlar vergisi ödemez; yalnız dernek veya vakfın iktisadi işletmesi öder (KVK md. 1).`
    : null;
}

/** A company's card, which holds from a day on; what it held before that is kept for the deadlines of earlier periods. */
export interface DatedCard {
  companyType: CompanyType;
  companyTypeSince: string | null;
  companyTypeBefore: CompanyType | null;
  bookType: string;
  bookTypeSince: string | null;
  bookTypeBefore: string | null;
}

const heldOn = <Type>(now: Type, since: string | null, before: Type | null, day: string): Type =>
  since && before && day < since ? before : now;

export const companyTypeOn = (card: DatedCard, day: string): CompanyType =>
  heldOn(card.companyType, card.companyTypeSince, card.companyTypeBefore, day);

export const bookTypeOn = (card: DatedCard, day: string): string =>
  heldOn(card.bookType, card.bookTypeSince, card.bookTypeBefore, day);

/** What held before a change that begins on a day; a second change of the same days leaves that as it was. */
export const heldBefore = <Type>(now: Type, since: string | null, before: Type | null, from: string): Type =>
  since && before && from <= since ? before : now;
