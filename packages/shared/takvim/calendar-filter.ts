// The tax calendar holds the deadlines of all taxpayers; a company owes either corporate or income tax.
import { monthEnd } from '../dates/months.ts';
import { isProvisionalTax, monthsOfLabel, taxesNamedIn } from '../parametre/tax-deadline.ts';
import { isTaxedAbroad, type Seat, TAXED_ABROAD } from '../sirket/companies/abroad.ts';
import { isAssociationsBusiness } from '../sirket/companies/association-business.ts';
import {
  bookTypeOn,
  type CompanyType,
  companyTypeOn,
  companyTypesWithin,
  type DatedCard,
  formerCompanyTypes,
  isFarmer,
  isNotary,
  provisionalTaxExemption,
} from '../sirket/companies/company-types.ts';
import { formatDateTR } from '../text/dates.ts';
import { normalizeForSearch } from '../text/folding.ts';

export const VERGI_MUKELLEFIYETI_ADLARI = {
  kurumlar: 'Kurumlar vergisi mükellefi',
  gelir: 'Gelir vergisi mükellefi',
} as const;
export type Mukellefiyet = keyof typeof VERGI_MUKELLEFIYETI_ADLARI;

const KINDS: Readonly<Partial<Record<CompanyType, Mukellefiyet>>> = {
  AS: 'kurumlar',
  LTD: 'kurumlar',
  KOOP: 'kurumlar',
  SAHIS: 'gelir',
  SERBEST_MESLEK: 'gelir',
};
const BASES: Readonly<Record<Mukellefiyet, string>> = { kurumlar: 'KVK md. 1', gelir: 'GVK md. 1' };

/** None for associations, foundations and partnerships: what they or their partners are taxed as, their type alone doesn't tell. */
export function sirketMukellefiyeti(
  type: CompanyType,
): { mukellefiyet: Mukellefiyet; dayanak: string } | null {
  const mukellefiyet = KINDS[type];
  return mukellefiyet ? { mukellefiyet, dayanak: BASES[mukellefiyet] } : null;
}

/**
 * Whoever pays corporate tax keeps a balance sheet (VUK md. 177): an "adi ortaklık" with other books hasn't chosen it, and its
 * partners are taxed as those of a "kollektif şirket" are. Such books of an association are its own, not those of a business,
 * and it pays no more than a building does; its business pays what a company of its own does, whatever books it keeps.
 */
export function taxedAs(type: CompanyType, bookType: string, name = ''): CompanyType {
  if (isAssociationsBusiness(type, name)) return 'LTD';
  if (!bookType || bookType === 'bilanco') return type;
  if (type === 'ADI_ORTAKLIK') return 'KOLLEKTIF';
  return type === 'DERNEK' || type === 'VAKIF' ? 'APARTMAN' : type;
}

const EITHER: readonly Mukellefiyet[] = ['kurumlar', 'gelir'];

/**
 * Of an association or a foundation only a business of its own is taxed, of a building's owners each by himself. So are
 * partners, who declare their shares (GVK md. 37), unless an "adi ortaklık" has chosen corporate tax, or a "komandit
 * şirket" has shares (KVK md. 2).
 */
const POSSIBLE: Readonly<Partial<Record<CompanyType, readonly Mukellefiyet[]>>> = {
  KOLLEKTIF: [],
  ADI_ORTAKLIK: ['kurumlar'],
  KOMANDIT: ['kurumlar'],
  DERNEK: ['kurumlar'],
  VAKIF: ['kurumlar'],
  APARTMAN: [],
};

/** The taxes on profits that such a company may declare itself. */
export function possibleTaxes(type: CompanyType): readonly Mukellefiyet[] {
  const known = KINDS[type];
  return known ? [known] : (POSSIBLE[type] ?? EITHER);
}

export const TOLD_TAXES = ['kdv', 'gecici', 'kurumlar', 'gelir'] as const;
export type ToldTax = (typeof TOLD_TAXES)[number];
/** Since when something tells that a company owes them. */
export type ToldTaxes = Readonly<Partial<Record<ToldTax, string>>>;

interface Evidence {
  /** Whose book tells nothing but rents of his own property in a year has no business. */
  livesOfRents?: (year: string) => boolean;
  toldTaxes?: () => ToldTaxes;
}

const NEVER = '9999-99';

/**
 * What a company owes on a day though its card says otherwise: an association that sells with VAT has a business, a building
 * may sell something, too, and who is taxed "basit usulde" may have waived his exemption or have other income.
 */
export function taxesToldOf(
  {
    companyType,
    bookType,
    name,
    toldTaxes,
  }: Evidence & Seat & { companyType: CompanyType; bookType: string },
  day: string,
): readonly ToldTax[] {
  const isSimple = bookType === 'basit_usul';
  if (!toldTaxes || (!isSimple && taxedAs(companyType, bookType, name) !== 'APARTMAN')) return [];
  const since = toldTaxes();
  const told = TOLD_TAXES.filter((tax) => (since[tax] ?? NEVER) <= day);
  if (isSimple) return told.filter((tax) => tax === 'kdv' || tax === 'gelir');
  if (companyType === 'APARTMAN') return told.filter((tax) => tax === 'kdv');
  return told.some((tax) => tax !== 'gelir') ? ['kdv', 'gecici', 'kurumlar'] : [];
}

/** What the company's card held before its present type or kind of books. */
type Earlier = Partial<DatedCard> & Seat & Evidence & { naceCode?: string | null };

export function takvimSuzgeci(companyName: string, type: CompanyType, card: Earlier = {}) {
  const dated: DatedCard & Seat & Evidence & Pick<Earlier, 'naceCode'> = {
    ...UNCHANGED,
    ...card,
    companyType: type,
  };
  const taxed = taxedAs(type, dated.bookType, companyName);
  const found = sirketMukellefiyeti(taxed);
  const name = found && VERGI_MUKELLEFIYETI_ADLARI[found.mukellefiyet];
  const other = formerCompanyTypes(dated)
    .map(({ type: former, until }) => ({ until, taxed: sirketMukellefiyeti(former)?.mukellefiyet }))
    .findLast(({ taxed }) => taxed && taxed !== found?.mukellefiyet);
  const changed = other?.taxed
    ? ` ${formatDateTR(other.until)} gününden önceki dönemler için ${VERGI_MUKELLEFIYETI_ADLARI[other.taxed].toLocaleLowerCase('tr')} satırları kalır.`
    : '';
  const told = taxesToldOf({ ...dated, name: companyName }, LATEST);
  const isSimple = dated.bookType === 'basit_usul';
  const hasNoVat = (isSimple && !told.includes('kdv')) || dated.livesOfRents?.(LATEST);
  const untaxed = taxed === 'APARTMAN' && type !== taxed ? WITHOUT_BUSINESS : NOT_TAXED[taxed];
  const notTaxed = (told.length > 0 && TAXED_ALL_THE_SAME[type]) || untaxed;
  if (isTaxedAbroad(dated))
    return {
      uygulandi: true,
      mukellefiyet: null,
      mukellefiyetAdi: null,
      dayanak: null,
      dated,
      aciklama: `${companyName}: ${TAXED_ABROAD} Vergi takviminin satırları gizlendi.`,
    };
  return {
    uygulandi: possibleTaxes(taxed) !== EITHER,
    mukellefiyet: found?.mukellefiyet ?? null,
    mukellefiyetAdi: name,
    dayanak: found?.dayanak ?? null,
    dated,
    aciklama:
      (name
        ? `${companyName}: ${name.toLocaleLowerCase('tr')} (${found.dayanak}). Karşı mükellefiyetin yıllık beyan ve ödeme satırları gizlendi; ${hasNoVat ? '' : 'KDV, '}muhtasar, damga, SGK, e-Defter, MTV ve emlak satırları şirketin başka durumlarına bağlı olduğundan hep gösterilir.`
        : notTaxed
          ? `${companyName}: ${notTaxed}`
          : `${companyName} için mükellefiyet türü (kurumlar ya da gelir vergisi) şirket türünden anlaşılamıyor; takvimin tümü gösteriliyor. Şirket türünü Veri > Şirketler ekranından belirlerseniz takvim şirkete göre daralır.`) +
      changed +
      (isSimple ? ` ${SIMPLE}${hasNoVat ? ` ${EXEMPT}` : ''}` : '') +
      (isFarmer(type, card.naceCode) || isNotary(type, companyName)
        ? ` ${provisionalTaxExemption(type, { ...card, name: companyName })}`
        : '') +
      (card.livesOfRents?.(LATEST) ? ` ${OF_RENTS}` : ''),
  };
}

/** No book has entries of it. */
const LATEST = '9999';
const OF_RENTS =
  'Defterdeki gelir taşınmaz kirası görünüyor: geçici vergi ve KDV satırları gizlendi (GVK mükerrer md. 120, KDVK md. 17/4-d). Taşınmaz bir ticari işletmeye kayıtlıysa kirasını KDV’siyle yazın; kiradan başka bir işi varsa şirket kartına o işin NACE kodunu yazın.';
const SIMPLE =
  'Basit usulde geçici vergi ödenmez (GVK mükerrer md. 120); satırları gizlendi. Kazanç gelir vergisinden müstesnadır (GVK mükerrer md. 20/A): yıllık beyanname satırları yalnız başka gelirini beyan eden mükellefi ilgilendirir.';
const EXEMPT =
  'Satışlar KDV’den müstesna olduğundan KDV satırları da gizlendi (KDVK md. 17/4-a). İstisnadan vazgeçenin (KDVK md. 18) satırları, KDV’li satışı, beyannamesi ya da ofiste KDV yükümlülüğü kaydedilince görünür.';
const ASSOCIATION =
  'dernek ve vakıf gelir vergisi ödemez; satırları gizlendi. Kurumlar vergisi ve geçici vergi satırları yalnız iktisadi işletmesini ilgilendirir (KVK md. 1).';
const WITHOUT_BUSINESS =
  'dernek ve vakfın kendisi gelir ya da kurumlar vergisi mükellefi değildir (KVK md. 1 ve 2), KDV’yi de iktisadi işletmesi öder; bu vergilerin ve geçici verginin satırları gizlendi. İktisadi işletmesi varsa onu adıyla (“… İktisadi İşletmesi”) ayrı şirket olarak ekleyin.';
const BUSINESS_TOLD =
  'Sürekli ya da KDV’li satışı, beyannamesi ya da kaydedilmiş vergi yükümlülüğü olan dernek ve vakfın iktisadi işletmesi vardır; KDV, geçici vergi ve kurumlar vergisi satırları onundur (KVK md. 1 ve 2). Kazancını aidat ve bağışlardan ayırmak için onu adıyla (“… İktisadi İşletmesi”) ayrı şirket olarak ekleyin.';
const TAXED_ALL_THE_SAME: Readonly<Partial<Record<CompanyType, string>>> = {
  DERNEK: BUSINESS_TOLD,
  VAKIF: BUSINESS_TOLD,
  APARTMAN:
    'apartman ve site yönetimi gelir ya da kurumlar vergisi mükellefi değildir (GVK md. 1, KVK md. 1); bu vergilerin ve geçici verginin satırları gizlendi. KDV satırları, KDV’li satışı, beyannamesi ya da kaydedilmiş KDV yükümlülüğü olduğu için gösterilir.',
};
const BY_PARTNERS =
  'yıllık gelir vergisi beyannamesi vermez, her ortak kazançtaki payını kendi beyannamesinde bildirir (GVK md. 37);';
const NOT_TAXED: Readonly<Partial<Record<CompanyType, string>>> = {
  KOLLEKTIF: `${BY_PARTNERS} gelir, kurumlar ve geçici vergi satırları gizlendi.`,
  ADI_ORTAKLIK: `${BY_PARTNERS} gelir vergisi satırları gizlendi. Kurumlar vergisi ve geçici vergi satırları yalnız kurumlar vergisi mükellefi olmayı seçen iş ortaklığını ilgilendirir (KVK md. 2).`,
  KOMANDIT: `${BY_PARTNERS} gelir vergisi satırları gizlendi. Kurumlar vergisi ve geçici vergi satırları yalnız sermayesi paylara bölünmüş komandit şirketi ilgilendirir (KVK md. 2).`,
  DERNEK: ASSOCIATION,
  VAKIF: ASSOCIATION,
  APARTMAN:
    'apartman ve site yönetimi gelir ya da kurumlar vergisi mükellefi değildir (GVK md. 1, KVK md. 1), KDV’ye tabi satışı yoktur; bu vergilerin ve geçici verginin satırları gizlendi.',
};

const UNCHANGED = {
  companyTypeSince: null,
  companyTypeBefore: null,
  companyTypesEarlier: null,
  bookType: '',
  bookTypeSince: null,
  bookTypeBefore: null,
  bookTypesEarlier: null,
};

/** The filter of a company as its card tells it. */
export const companyFilter = (company: DatedCard & Required<Seat> & Evidence & { naceCode: string | null }) =>
  takvimSuzgeci(company.name, company.companyType, company);

interface CalendarRow {
  title: string;
  taxType: string;
  periodLabel?: string | null;
  dueDate?: string;
  note?: string | null;
}

/** The period that a row is about; a row without one is about its own day. */
function daysOf({ periodLabel, dueDate = '9999-12-31' }: CalendarRow): { from: string; to: string } {
  const months = monthsOfLabel(periodLabel ?? '');
  return months ? { from: `${months.first}-01`, to: monthEnd(months.last) } : { from: dueDate, to: dueDate };
}

/** Withholding and electronic ledgers name both taxes in their titles, and concern every company. */
const isOfIncomeTaxes = ({ taxType }: CalendarRow): boolean =>
  /gelir|kurum|gecici/.test(normalizeForSearch(taxType)) &&
  !/muhtasar|stopaj/.test(normalizeForSearch(taxType));

function kindOfRow(row: CalendarRow): Mukellefiyet | null {
  const title = normalizeForSearch(row.title);
  const corporate = title.includes('kurum');
  if (!isOfIncomeTaxes(row) || corporate === title.includes('gelir')) return null;
  return corporate ? 'kurumlar' : 'gelir';
}

/** Of its own sales; what whoever buys withholds for others is "2 No.lu KDV". */
const isOfSales = ({ title }: CalendarRow): boolean => taxesNamedIn(title).has('kdv');

function taxOf(row: CalendarRow): ToldTax | null {
  if (isOfSales(row)) return 'kdv';
  const kind = kindOfRow(row);
  if (!isProvisionalTax(row)) return kind;
  return kind === 'gelir' ? null : 'gecici';
}

/** Hotels, guest houses and camps: nobody else owes the tax on stays (6802 md. 34). */
const HAS_GUESTS = /^55/;
const isOfGuests = ({ title, taxType }: CalendarRow): boolean =>
  taxesNamedIn(`${taxType} ${title}`).has('konaklamavergisi');

/** A row whose taxpayer can't be told stays. */
export function takvimiSuz<Row extends CalendarRow>(
  rows: readonly Row[],
  { dated }: { dated: DatedCard & Seat & Evidence & Pick<Earlier, 'naceCode'> },
) {
  if (isTaxedAbroad(dated)) return { kalan: [], gizlenen: rows.length, belirlenemeyen: 0 };
  let belirlenemeyen = 0;
  const hasGuests = HAS_GUESTS.test(dated.naceCode ?? '');
  const ofTrade = rows.filter((row) => hasGuests || !isOfGuests(row));
  const kalan = ofTrade.filter((row) => {
    const { from, to } = daysOf(row);
    const bookType = bookTypeOn(dated, to);
    // Who changes within a year declares each part of it as what he was then.
    const types = companyTypesWithin(dated, from, to).map((type) => taxedAs(type, bookType, dated.name));
    const tax = taxOf(row);
    const told = taxesToldOf({ ...dated, companyType: companyTypeOn(dated, to), bookType }, to);
    if (tax && told.includes(tax)) return true;
    if (isProvisionalTax(row) && isNotary(companyTypeOn(dated, to), dated.name)) return false;
    if (bookType === 'basit_usul' && (isOfSales(row) || isProvisionalTax(row))) return false;
    if ((isProvisionalTax(row) || isOfSales(row)) && dated.livesOfRents?.(to.slice(0, 4))) return false;
    const owed = [...new Set(types.flatMap(possibleTaxes))];
    // A building has no business, and sells nothing.
    if (!isOfIncomeTaxes(row)) return types.some((type) => type !== 'APARTMAN') || !isOfSales(row);
    const kind = kindOfRow(row);
    if (!kind && owed.length === 1) belirlenemeyen++;
    return kind ? owed.includes(kind) : owed.length > 0;
  });
  return { kalan, gizlenen: ofTrade.length - kalan.length, belirlenemeyen };
}
