// What somebody who lets his own homes and shops may deduct of his costs (GVK md. 74).
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { FOLDED_MONTH_NAMES } from '../../text/dates.ts';
import { type BookEntryKind, SALES_KINDS } from './entries.ts';
import { FILLER } from './ordinary-words.ts';
import { mayBeAsset } from './uncounted.ts';

const BUSINESS_PLACE =
  /\b(?:dukkan|is ?yeri|ofis|buro|magaza|depo|atolye|imalathane|fabrika|muayenehane|klinik|eczane|market|kafe|cafe|lokanta|restoran|kuafor|firin|banka|plaza|showroom|kres|otel|hangar)(?:s?[iu])?(?:n?[iu]n|ni|ya|ye)?\b/;
const HOME =
  /\b(?:daire|konut|mesken|ev|villa|yazlik|apart)(?:s?[iu])?(?:n?[iu]n|m|mi[zn]\w*)?\b|\bkonut\w*|\bmortgage|\b[1-7] [01]\b/;

/** The words of a folded text that name premises, "Muayenehane" as well as "Dükkan"; they tell neither where nor whose. */
export const premisesIn = (folded: string): string[] => folded.match(new RegExp(BUSINESS_PLACE, 'g')) ?? [];

/** "Dükkan 3 kirası", but not "Ofis Apt. daire 4": whoever pays it has a business there. */
export const isOfBusinessPlace = (text: unknown): boolean => {
  const folded = normalizeImportText(text);
  return BUSINESS_PLACE.test(folded) && !HOME.test(folded);
};

/** Letting them is a business, too (NACE 68.2); an agency (68.3) has a commission of the rent. */
const OF_PROPERTY = /^68\.?2/;
/**
 * Whether a card's activity tells of a business. A landlord without one is given the code of letting, too: that his property
 * belongs to a business only the VAT on its rents shows (KDVK md. 17/4-d).
 */
export const tellsBusiness = (naceCode: string | null): boolean => !!naceCode && !OF_PROPERTY.test(naceCode);

/** Whether a card's activity is to let what its owner has: he needs no word for what his tenants pay. */
export const letsProperty = (naceCode: string | null): boolean => !!naceCode && OF_PROPERTY.test(naceCode);

/** The accountant, the agent and the bank work for him as somebody who lets; a household has no withheld tax. */
const FOR_LETTING =
  /\b(?:kiraci\w*|muhasebe\w*|(?:mali )?musavir\w*|emlakci\w*|stopaj\w*|muhtasar\w*|(?:eft|fast|havale) (?:islem )?(?:masraf|ucret|komisyon)\w*|hesap isletim\w*|bsmv)\b/;
/** A market, a chemist's or a café is where he shops himself, and a bank calls every shop an "işyeri": the place alone tells nothing. */
const LET_PLACE =
  /\b(?:kiralik|kirada|kiraya|dukkan|is ?yeri|ofis|buro|magaza|depo|atolye|imalathane|fabrika)/;
/** What it costs whoever lets it (GVK md. 74). */
const UPKEEP =
  /\b(?:elektrik|su(?:yu)?\b|dogalgaz|isinma|aidat|asansor|yonetim|sigorta|dask|police|\w*vergi|tamir|tadilat|onarim|bakim|boya|badana|cati|tesisat|kombi|yalitim|izolasyon)/;
/** What he bought by card, his car, his loans and his savings. */
const HIS_OWN =
  /\b(?:harcama|alisveris|uye is|oto\b|arac(?!ilik)|araba|kredi|karti?\b|kmh\b|faiz|vadeli|mevduat)/;

/** Whether what a landlord paid from his account was for what he lets: whatever doesn't say so may be of his own household. */
export const isOfLetting = (text: unknown): boolean => {
  const folded = normalizeImportText(text);
  return (
    !HIS_OWN.test(folded) && (FOR_LETTING.test(folded) || (LET_PLACE.test(folded) && UPKEEP.test(folded)))
  );
};

/** What a tenant uses himself: who takes the money for it mostly hands it on. */
export const isTenantsOwn = (heading: string): boolean =>
  /^(?!.*\bkira).*\b(?:aidat|yakit|isinma|dogalgaz|elektrik|su|internet)(?:[iu]|si|lari)?\b/.test(
    normalizeImportText(heading),
  );

const INTEREST = /\bfai(?:z|zi|zleri)\b/;
/** Since then the interest of a home's loan lowers no rent any more. */
const NO_INTEREST_SINCE = '2025-01-01';

/** Whether a cost is the interest of the loan with which a home was bought; where only homes are let, of any loan but a shop's. */
export const isLoansInterest = (text: unknown, date: string, hasOnlyHomes: boolean): boolean => {
  const folded = normalizeImportText(text);
  return (
    date >= NO_INTEREST_SINCE &&
    INTEREST.test(folded) &&
    /\b(?:kredi|mortgage|borc)/.test(folded) &&
    (hasOnlyHomes || HOME.test(folded)) &&
    !BUSINESS_PLACE.test(folded.replace(/\bbanka\w*/, ''))
  );
};

const OWN_HOMES_RENT = new RegExp(
  `^(?:(?:kendi|bizim|kirada|kiraci|ikamet|otur\\w+|ev|evi|evin|evim\\w*|konut\\w*|daire\\w*|aylik|ayi|20\\d\\d|${FOLDED_MONTH_NAMES.join('|')}) )*(?:ev|evi|evin|evim\\w*|otur\\w+(?: \\w+)?) (?:(?:${FOLDED_MONTH_NAMES.join('|')}|ayi|20\\d\\d) )*kira(?:si|miz|m)?(?: (?:odemesi|bedeli|odendi|${FOLDED_MONTH_NAMES.join('|')}|20\\d\\d))*$`,
);
/** The rent of the home in which he lives himself, not that of his children. */
export const isOwnHomesRent = (text: unknown): boolean => OWN_HOMES_RENT.test(normalizeImportText(text));

/** "Göztepe kirası" names a place, "Minibüs kirası" what a business hires out, and a hall or a dress is hired for a day. */
export const OF_RENT = /\bkira(?:si|lari|yi)?(?:n?in?)?\b/;
const HIRED_OUT =
  /\b(?:kepce|vinc|ekskavator|bicerdover|konteyner|tekne|yat|karavan|oto|araba|bisiklet|plaka|iskele|kalip|cadir|salon|studyo|toplanti|saha|motor|cekici|stan[dt]|oyun|yazilim|program|lisans|at|gelinlik|damatlik|abiye|smokin|kostum|kiyafet|masa|sandalye|pos|terminal)(?:si|[iu])?\b/;
/** Of a folded text: the rent of a home, a shop or land, by its name or its tenant's, or a mere "kira". */
export const isRentOfPlace = (text: string): boolean => {
  if (!OF_RENT.test(text)) return false;
  // Whose bakery is let hires out no oven.
  const thing = text
    .replace(OF_RENT, '')
    .replace(/\bfirin\b/, '')
    .trim();
  return !HIRED_OUT.test(thing) && !mayBeAsset(thing, Number.POSITIVE_INFINITY);
};

/** "Kasım kira geliri": of whatever it is. */
const RENT_ALONE = /^(?:kira|gelir(?:i|leri)?)$/;
const FOR_AGENT = /\b(?:komisyon|hizmet|aracilik|danisman)/;
/** Lodging, letting and hiring out are the business itself. */
const LETS_FOR_LIVING = /^(?:55|68|77)/;
/** Whether a rent that a business received may be that of its owner's own home or shop, which is taxed apart (GVK md. 70). */
export function mayBeOwnersRent(
  text: unknown,
  naceCode: string | null,
  /** Where his tenant's transfer tells no more than whose it is. */
  isOnOwnAccount: boolean,
): boolean {
  const folded = normalizeImportText(text);
  return (
    /\bkira(?:si|lari)?\b/.test(folded) &&
    !FOR_AGENT.test(folded) &&
    !LETS_FOR_LIVING.test(naceCode ?? '') &&
    (HOME.test(folded) ||
      isOfBusinessPlace(folded) ||
      (isOnOwnAccount && isRentOfPlace(folded)) ||
      (/\bkira gelir/.test(folded) &&
        folded.split(' ').every((word) => RENT_ALONE.test(word) || FILLER.test(word))))
  );
}

/** Whether a list's money is that of homes and shops that are let. */
export function areRents(
  entries: readonly { kind: BookEntryKind; description: string; amountMinor: number; vatMinor: number }[],
): boolean {
  const earned = entries.filter(({ kind }) => SALES_KINDS.includes(kind));
  const sumOf = (some: typeof earned) => some.reduce((sum, { amountMinor }) => sum + amountMinor, 0);
  const rents = earned.filter(({ description }) => /\b(?:kira|icar)/.test(normalizeImportText(description)));
  return (
    earned.every(({ kind, vatMinor }) => kind === 'gelir' && !vatMinor) && sumOf(rents) * 2 > sumOf(earned)
  );
}
