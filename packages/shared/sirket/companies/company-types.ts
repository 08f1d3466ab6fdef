import { addDays } from '../../dates/iso-date.ts';
import { foldChars } from '../../text/folding.ts';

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

/** Their tax number is that of their owner. */
export const OF_ONE_PERSON: readonly CompanyType[] = ['SAHIS', 'SERBEST_MESLEK'];

/** Their partners are taxed, not they. */
const TAXED_BY_PARTNERS: readonly CompanyType[] = ['ADI_ORTAKLIK', 'KOLLEKTIF'];
export const isTaxedByPartners = (type: CompanyType): boolean => TAXED_BY_PARTNERS.includes(type);

/** Activities that grow, raise or catch something (GVK md. 52), not the services for them. */
const FARMING = /^(01\.[1-57]|02\.[1-3]|03\.[12])/;

/** Whose earnings are those of a farmer, also where he has a shop or a factory beside it. */
export const isFarmer = (type: CompanyType, naceCode: string | null | undefined): boolean =>
  type === 'SAHIS' && FARMING.test(naceCode ?? '');

const NOT_OF_FARMING =
  'Çiftçi, zirai kazancından geçici vergi ödemez (GVK md. 52 ve mükerrer md. 120); yalnız dükkân veya sanayi işletmesi gibi ayrı bir ticari kazancı varsa onun için öder.';

/** "Bornova 3. Noterliği": each notary's office is called so. */
export const isNotary = (type: CompanyType, name = ''): boolean =>
  type === 'SERBEST_MESLEK' && /\bnoter(?:li[gk]i?)?\b/.test(foldChars(name));

const NOT_OF_NOTARIES = 'Noter, noterlik kazancından geçici vergi ödemez (GVK mükerrer md. 120).';

/** Why such a company pays no provisional tax. */
export function provisionalTaxExemption(
  type: CompanyType,
  {
    bookType,
    naceCode,
    name,
  }: { bookType?: string; naceCode?: string | null | undefined; name?: string | undefined } = {},
): string | null {
  if (isNotary(type, name)) return NOT_OF_NOTARIES;
  if (isFarmer(type, naceCode)) return NOT_OF_FARMING;
  if (bookType === 'basit_usul')
    return 'Basit usulde vergilendirilenler geçici vergi ödemez (GVK mük. md. 120).';
  if (isTaxedByPartners(type))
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

/** Whose owners certainly pay income tax: an "adi ortaklık" may have chosen corporate tax (KVK md. 2). */
export const paysIncomeTax = (type: CompanyType): boolean =>
  type !== 'ADI_ORTAKLIK' && MERKEZ_GV_SIRKET_TURLERI.includes(type);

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
  /** What held before that, as `earlierText` writes it. */
  companyTypesEarlier: string | null;
  bookType: string;
  bookTypeSince: string | null;
  bookTypeBefore: string | null;
  bookTypesEarlier: string | null;
}

/** A type that a card once had, and the first day on which it no longer did. */
interface Former<Type> {
  type: Type;
  until: string;
}

interface Held<Type> {
  now: Type;
  since: string | null;
  before: Type | null;
  earlier: string | null;
}

const earlierText = (former: readonly Former<string>[]): string | null =>
  former.map(({ type, until }) => `${type}<${until}`).join(' ') || null;

/** The oldest first. */
function formerOf<Type extends string>({ since, before, earlier }: Held<Type>): Former<Type>[] {
  if (!since || !before) return [];
  const older = (earlier ?? '').split(' ').flatMap((entry): Former<Type> | [] => {
    const [type, until] = entry.split('<');
    return type && until ? { type: type as Type, until } : [];
  });
  return [...older, { type: before, until: since }];
}

const companyTypes = (card: DatedCard): Held<CompanyType> => ({
  now: card.companyType,
  since: card.companyTypeSince,
  before: card.companyTypeBefore,
  earlier: card.companyTypesEarlier,
});
const bookTypes = (card: DatedCard): Held<string> => ({
  now: card.bookType,
  since: card.bookTypeSince,
  before: card.bookTypeBefore,
  earlier: card.bookTypesEarlier,
});

const heldOn = <Type extends string>(held: Held<Type>, day: string): Type =>
  formerOf(held).find(({ until }) => day < until)?.type ?? held.now;

export const companyTypeOn = (card: DatedCard, day: string): CompanyType => heldOn(companyTypes(card), day);

export const bookTypeOn = (card: DatedCard, day: string): string => heldOn(bookTypes(card), day);

/** The types that a company had on some day of a period. */
export const companyTypesWithin = (card: DatedCard, from: string, to: string): CompanyType[] => [
  ...new Set(
    [from, ...formerOf(companyTypes(card)).map(({ until }) => until), to]
      .filter((day) => from <= day && day <= to)
      .map((day) => companyTypeOn(card, day)),
  ),
];

/** The types that a company had before its present one, the oldest first. */
export const formerCompanyTypes = (card: DatedCard) => formerOf(companyTypes(card));

/** What a card keeps when another type takes its place from a day on; a later one of these days never held. */
function changedFrom<Type extends string>(held: Held<Type>, from: string) {
  const older = formerOf(held).filter(({ until }) => until < from);
  return { since: from, before: heldOn(held, addDays(from, -1)), earlier: earlierText(older) };
}

const ALWAYS = { since: null, before: null, earlier: null };

/** Without a day the new type always held. */
export function companyTypeChangedFrom(card: DatedCard, from: string | null) {
  const { since, before, earlier } = from ? changedFrom(companyTypes(card), from) : ALWAYS;
  return { companyTypeSince: since, companyTypeBefore: before, companyTypesEarlier: earlier };
}

export function bookTypeChangedFrom(card: DatedCard, from: string | null) {
  const { since, before, earlier } = from ? changedFrom(bookTypes(card), from) : ALWAYS;
  return { bookTypeSince: since, bookTypeBefore: before, bookTypesEarlier: earlier };
}
