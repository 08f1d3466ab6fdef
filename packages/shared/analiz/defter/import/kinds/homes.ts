// Flats, their rents and their dues: who lets homes is paid what an office pays.

import { type ExpenseCategory, SALES_KINDS } from '../../entries.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { CATEGORY_SYNONYMS, COST_NAMED, kindNamed, synonymLookup } from '../headings/cells.ts';
import { DUES_OF_PLACE, LANDLORD, NO_KIND, OWES, PAYER, RESULT, ROW_TOTAL } from './words.ts';

/** "Daire 3" over amounts is what that flat paid: a rent or its dues. */
const NUMBERED_FLAT = /^(?:daire|kat|blok|no|ev|konut|dukkan) ?(?:\d{1,3}|[a-z])$/;

const PLACED_FLAT = /^((?:[a-z]+ ){1,2})(?:daire|ev|konut|dukkan|villa|yazlik)(?:si|i)?$/;

/** So is "Moda Daire", but not "Elektrik Dükkân". */
export function isFlat(text = ''): boolean {
  const place = PLACED_FLAT.exec(text)?.[1]?.trim();
  return (
    NUMBERED_FLAT.test(text) ||
    (place !== undefined &&
      !NO_KIND.test(place) &&
      !kindNamed(place) &&
      !synonymLookup(CATEGORY_SYNONYMS, place) &&
      !isOrdinaryCost(place))
  );
}

/** "Daire kirası", "Moda konut kirası": no business pays it, unless somebody who works there lives in it. */
export const OF_A_HOME =
  /^(?:(?:kat|blok)(?:lar)?|(?!.*\b(?:personel|calisan|isci|usta|sofor|lojman|ofis|buro)).*\b(?:daire|ev|konut)(?:si|i|ler|lar)?)(?: \d{1,2})? kira(?:si|lari)?$/;

export const LET_BY_TRADER = new RegExp(
  `^(?!(?:ev|evin|evimin)\\b)(?:kiraci(?: |$)|${OF_A_HOME.source.slice(1)})`,
);

const HOME = /\b(?:daire|kat|blok)(?:si|i|ler|lar|leri|lari)?(?: no)?(?: (?:\d{1,3}|[a-z]))?(?: |$)/g;

/** "Moda Daire Kirası", "Kira (üst kat)": of which home a rent or dues are, they are money. */
export const withoutHome = (text: string): string =>
  /\b(?:kira|aidat)(?:i|si|lari)?\b/.test(text) ? text.replace(HOME, '').trim() : text;

/** What a tenant pays beside the rent, or his landlord: only his user knows. All else of a flat is its owner's cost. */
export const USED_BY_TENANT =
  /\b(?:aidat|yakit|isinma|dogalgaz|elektrik|su|internet|depozito|gecikme|faiz)\w*/;

export const LET_BY_CLUB =
  /^(?!(?:dernek|kulup|ofis|buro|bina|merkez|lokal|arac|saha|depo)\b)\w.* kira(?:si|lari)?$/;

/** A hall or a printer may as well be hired: beside dues that say they are income, only this is surely let. */
export const LET_BY_OWNER =
  /^(?:baz istasyonu|cati|teras|reklam|pano|kantin|bufe|kafe|cafe|kafeterya|cay ocagi|dukkan|otopark|kapici dairesi|atm)\b/;

export const RENT = /\bkira(?:si|lari)?(?: (?:geliri|gelirleri|bedeli|tutari))?$/;

export const RENT_PAID = /\bkira(?:si|lari)?(?: (?:bedeli|tutari))?$/;

const A_HOME = /^(?:daire|ev|konut|mulk)(?: (?:no|adi))?$/;

/** "İşyeri kirası (brüt)", "Dükkan brüt kira": the rent with the tax that its tenant keeps. */
export const rentOf = (text: string, headings: readonly string[] = []): string =>
  (headings.some((one) => /\bbrut\b/.test(one)) ? text : text.replace(/^(\w+) net (?=kira)/, '$1 ')).replace(
    /^(\w+(?: \d{1,2})?) (?:brut (kira(?:si|lari)?)|(kira(?:si|lari)?) brut)$/,
    '$1 $2$3',
  );

const PAID_BY_OFFICES: readonly (ExpenseCategory | null)[] = [
  'kira',
  'personel',
  'sgk',
  'enerji_iletisim',
  'danismanlik',
];

/**
 * An office pays "Aidat" behind its rent, and a landlord is paid both: where no other column is told to be received, or
 * "Toplam" adds the dues to what an office pays, only the user knows the side of all.
 */
export function areDuesOpen(headings: readonly string[]): boolean {
  const dues = headings.findIndex((text) => DUES_OF_PLACE.test(text));
  const isCost = (text: string) => PAID_BY_OFFICES.includes(synonymLookup(CATEGORY_SYNONYMS, text));
  return (
    dues >= 0 &&
    (headings.slice(0, dues).some((text) => /\bkira(?:si|lari)?$/.test(text)) ||
      (headings.some((text) => ROW_TOTAL.test(text)) && headings.some(isCost))) &&
    headings.every(
      (text) =>
        DUES_OF_PLACE.test(text) ||
        !(
          PAYER.test(text) ||
          LANDLORD.test(text) ||
          OWES.test(text) ||
          isFlat(text) ||
          OF_A_HOME.test(text) ||
          A_HOME.test(text) ||
          COST_NAMED.test(text) ||
          /\btahsil/.test(text) ||
          SALES_KINDS.some((kind) => kind === kindNamed(text))
        ),
    )
  );
}

export const isPaidRents = (headings: readonly string[]): boolean => {
  const rent = headings.findIndex((text) => RENT_PAID.test(text));
  return (
    rent >= 0 &&
    (headings.indexOf('aidat') > rent ||
      headings.some((text) => OF_A_HOME.test(text) || A_HOME.test(text))) &&
    !headings.some(
      (text) =>
        !/^aidat|\baidati$/.test(text) &&
        !RESULT.test(text) &&
        SALES_KINDS.some((kind) => kind === kindNamed(text)),
    )
  );
};
