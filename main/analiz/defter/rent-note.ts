// Who lets homes and shops of his own earns no commercial income, though his book shows it as such.
import { PURCHASE_KINDS, SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { nameKey } from '#shared/analiz/defter/import/judged/unclear-entries.ts';
import {
  isOwnHomesRent,
  isRentOfPlace,
  letsProperty,
  OF_RENT,
  tellsBusiness,
} from '#shared/analiz/defter/landlords-costs.ts';
import { isShareOfRent } from '#shared/analiz/defter/uncounted.ts';
import { monthOf } from '#shared/dates/months.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import type { CompanyType } from '#shared/sirket/companies/company-types.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { FOLDED_MONTH_NAMES } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import { partyKey, sameParty, wordReader } from '#shared/text/party-key.ts';
import type { BookEntryRow } from '../../db/stores/analiz/books.ts';
import { isShop, ownHomeNote, untoldOfShops, wronglySpent } from './landlord-notes.ts';
import { collectionOf, toEngineEntry } from './records.ts';
import { type TaxedEntry as Entry, listed, untoldOfRents, WITHHELD_SHARE } from './untold-tax.ts';

const PREMISES =
  '(?:daire|dukkan|ev|konut|mesken|villa|yazlik|kat|garaj|isyeri|is yeri|depo|ofis|magaza|atolye|imalathane|fabrika|bina|arsa|tarla)(?:s?[iu])?(?:n?[iu]n|n)?';
const MONTH = `(?:${FOLDED_MONTH_NAMES.join('|')})`;
const OF_ONE_MONTH = `${MONTH}(?: 20\\d\\d)?(?: ayi)? kira(?:si)?\\b`;
const LET = new RegExp(
  `^kira(?:si|lari?)?\\b|^(?:\\w+(?: \\w+)+ )?${OF_ONE_MONTH}|\\b${PREMISES}\\b.*\\bkira(?:si)?\\b|^daire(?: no)? \\d+$`,
);
/** "Ahmet Er kira" or "Ahmet Er Ocak kirası" names who pays; what is hired is named otherwise ("Ses sistemi kirası"). */
const TENANT = /^\w+(?: \w+)+ kira$/;
/** "Boya badana Kadıköy daire" was painted for others, and a shop's takings are no rent. */
const WORK =
  '(?:sati[sl]|hasilat|ciro|boya(?:si|ma)?\\b|badana|temizli[kg]|tadilat|tamir|onarim|bakim|montaj|insaat|dekorasyon|tesisat|elektrik|nakliy|tasima|hizmet|iscilik)';
/** Beside a flat that is let, "Üsküdar 3 nolu daire" is let, too, and "Kiracı Elif" lives in one. */
const MAY_BE_LET = new RegExp(
  `\\bkira$|\\b${OF_ONE_MONTH}|${LET.source}|\\bkiraci(?:si)?\\b|^(?!.*\\b${WORK}).*\\b${PREMISES}(?: \\d+)?$`,
);
/** "Daire 3 Ocak", "Göztepe daire 2026 Şubat ayı" */
const OF_MONTH = new RegExp(` ?\\b(?:${MONTH}|20\\d\\d|ayi?|donemi?)\\b`, 'g');
const COMMISSION = /\b(?:komisyon|aracili[kg]|hizmet|danisman)/;
const OF_TENANT = new RegExp(`^(?!.*\\b${WORK}).*\\b(?:daire$|kiraci\\b)`);
/** "Karşıyaka işyeri" or "Ofis - Delta Ltd. Şti.", month after month, but no "Ofis çay servisi" */
const OF_PREMISES = new RegExp(`^(?!.*\\b${WORK}).*\\b${PREMISES}$|^${PREMISES} .*\\b(?:ltd|sti|as|a s)$`);
const QUARTER = 3;
const BEFORE_AND_AFTER = 2;
/** One of so many may come late, ahead or in parts. */
const MANY = 4;

/** Nobody but a tenant withholds a fifth of what bears no VAT. */
const isWithheld = ({ amount, vat, withholding }: Entry): boolean =>
  vat.isZero() && !withholding.isZero() && withholding.eq(amount.times(WITHHELD_SHARE));

const monthsOf = (paid: readonly Entry[]): number => new Set(paid.map(({ date }) => monthOf(date))).size;

/** The same money month after month, but for a raise. */
function isPaidMonthly(paid: readonly Entry[]): boolean {
  const sums = [...Map.groupBy(paid, ({ amount }) => amount.toString()).values()].map(({ length }) => length);
  const usual = sums.sort((a, b) => b - a).slice(0, BEFORE_AND_AFTER);
  return (
    paid.length - monthsOf(paid) <= monthsOf(paid) / MANY &&
    paid.length - usual.reduce((all, one) => all + one, 0) <= paid.length / MANY
  );
}

/** What a tenant or an insurer pays beside the rents is no business, however often it comes. */
const BESIDE_RENT =
  /\b(?:aidat\w*|payi|ortak gider\w*|gider(?:i|leri)|(?:su|elektrik|dogal ?gaz|yakit|isinma) (?:fatura|para|bedel)\w*|gecikme\w*|hasar\w* (?:odeme|bedel)\w*|tazminat\w*|depozito\w*|iade\w*)\b/;
/** Nor is what his money or his work for others earns him, however much it comes to. */
const NO_TRADE = /^(?!.*\bgecikme).*\bfaiz|\b(?:temettu\w*|kar pay\w*|huzur hakk\w*|emekli\w*|maas\w*)\b/;
/** A shop's takings; an old refrigerator that its owner sells is none. */
const SOLD = /\b(?:hasilat|ciro)|^(?!.*\b(?:hurda|eski|ev esyasi|ikinci el)\b).*\bsatis/;
const ANY_WORK = new RegExp(`\\b${WORK}`);
const OF_TRADE = new RegExp(`\\b(?!sati[sl])${WORK}`);
const OWN =
  '(?:daire|ev|konut|mesken|villa|yazlik|arsa|tarla|bahce|gayrimenkul|tasinmaz|tapu|dukkan|isyeri|is yeri|ofis|depo|otomobil|araba)(?:m|si|i|in|nin|min|imin|sinin)?';
/** "Üsküdar daire satışı", "Evin satış kaporası", "Satılan arsa" */
const SOLD_OWN = new RegExp(`\\b${OWN}(?: \\d+| hissesi?)? sat(?:is|il|ti)|\\bsatilan (?:\\w+ )*${OWN}\\b`);
/** A shop's "Dükkan satışı" is what it took in; no premises are sold for less than a year's rent. */
const OF_SHOP = /\b(?:dukkan|isyeri|is yeri|ofis|depo)/;
const YEARS_RENT = 12;
const TAKINGS = /\b(?:hasilat|ciro)/;
/**
 * Nor do a few small receipts make one that tell nothing of a trade. Beside the rents of a quarter it takes more than a word:
 * a sister pays her half of a repair, gold is sold, and who does one job for somebody has no business yet.
 */
const FEW = 2;
const SMALL = 0.1;

const ALL_RENT = 'Gelirlerin hepsi taşınmaz kirası görünüyor';
const MOSTLY_RENT = 'Gelirlerin çoğu taşınmaz kirası görünüyor';
const RENT_AMONG = 'Gelirler arasında ticari kazanç değil, taşınmaz kirası görünüyor';

const sumOf = (entries: readonly Entry[]) => entries.reduce((sum, { amount }) => sum.plus(amount), ZERO);

/** "Kira Aralık", "Kira bedeli 2025 Aralık ayı" */
const RENT_OF_MONTH = new RegExp(
  `\\bkira(?:si)?(?: (?:bedel|ucret|odeme|para)\\w*)?(?: (20\\d\\d))? (${MONTH}(?: 20\\d\\d)?)(?: ayi?)?\\b`,
);
/** A field's "icar" is its rent, and "2+1" a flat; a month's rent is one whichever word stands first. */
const textOf = ({ description }: Entry) =>
  normalizeImportText(description.replace(/\b[1-7] ?\+ ?[01]\b/, 'daire'))
    .replace(/\bicari?\b/, 'kirasi')
    .replace(RENT_OF_MONTH, (_, year, month) => [year, month, 'kirasi'].filter(Boolean).join(' '));
/** "Hakan Yurt · Kira Geliri" */
const headingOf = ({ description }: Entry) => normalizeImportText(description.split(' · ').at(-1));
const isNoTrade = (entry: Entry) =>
  entry.kind === 'gelir' && entry.vat.isZero() && NO_TRADE.test(textOf(entry));

const soldThingOf = (entry: Entry): string => textOf(entry).replace(/ ?\bsat(?:is|il|ti).*$/, '');

/**
 * The price of a home, a field or a car of his own, also where it came in parts: it is no business of who lives of rents,
 * unless he sells several in a year.
 */
function soldOwn(earned: readonly Entry[], rents: readonly Entry[]): Entry[] {
  const sold = earned.filter((entry) => SOLD_OWN.test(textOf(entry)) && !COMMISSION.test(textOf(entry)));
  const things = new Set(sold.map(soldThingOf));
  const dearest = Decimal.max(ZERO, ...rents.map(({ amount }) => amount));
  const mayBeTakings = sold.some((entry) => OF_SHOP.test(textOf(entry)));
  return things.size > 1 || (mayBeTakings && sumOf(sold).lt(dearest.times(YEARS_RENT))) ? [] : sold;
}

/** Who builds or trades in them sells no property of his own. */
const SELLS_PROPERTY = /^(?:41|68)/;
/** "Dükkan satışı" and "Tarla satışı" are what came of them, unless they brought more than a year's trade. */
const MAY_BE_TAKINGS = new RegExp(`${OF_SHOP.source}|\\b(?:tarla|bahce|satislar)`);
/** Of a month's trade: a part of a home's price is more. */
const TIMES_TRADE = 3;
const IN_PARTS = /\b(?:taksi[dt]|pesinat|senet|senedi)/;
/** It may be the business’s own, of whose value something is left. */
const OF_CAR = /\b(?:otomobil|araba)/;

/**
 * The price of a home, a shop or a field that somebody sold beside his business: it brought more than a month's trade, and
 * without the VAT that it would bear as a part of the business.
 */
export function soldBeside(
  { companyType, naceCode }: { companyType: CompanyType; naceCode: string | null },
  entries: readonly Entry[],
): Entry[] {
  if (!['SAHIS', 'SERBEST_MESLEK'].includes(companyType) || SELLS_PROPERTY.test(naceCode ?? '')) return [];
  const earned = entries.filter(({ kind }) => SALES_KINDS.includes(kind));
  const taxed = earned.filter(({ vat }) => vat.gt(ZERO));
  if (!taxed.length) return [];
  const spent = entries.filter(({ kind }) => kind === 'gider' || kind === 'emtia_alis');
  const months = [taxed, spent].flatMap((side) => [
    ...Map.groupBy(side, ({ date }) => monthOf(date)).values(),
  ]);
  const most = Decimal.max(...months.map(sumOf));
  const isPrice = (entry: Entry) => {
    const text = textOf(entry);
    const least = MAY_BE_TAKINGS.test(text) ? most.times(YEARS_RENT) : most;
    return entry.vat.isZero() && entry.amount.gt(least) && !OF_CAR.test(text);
  };
  const sold = soldOwn(earned.filter(isPrice), []);
  // "Ev satışı" month after month is a trade, unless a home was paid for in parts.
  const isTrade =
    monthsOf(sold) >= QUARTER &&
    sold.every((entry) => entry.amount.lt(most.times(TIMES_TRADE)) && !IN_PARTS.test(textOf(entry)));
  if (isTrade) return [];
  // Its instalments may be small.
  const things = new Set(sold.map(soldThingOf));
  const isRest = (entry: Entry) =>
    entry.vat.isZero() && IN_PARTS.test(textOf(entry)) && things.has(soldThingOf(entry));
  return earned.filter((entry) => sold.includes(entry) || isRest(entry));
}

/** What a home that is let is mended with, whatever kind of purchase it was entered as. */
const FOR_HOME =
  /\b(?:boya|badana|tadilat|tamir|onarim|fayans|seramik|parke|laminat|musluk|kombi|petek|radyator|klozet|lavabo|dusakabin|dola[pb]|kapi|pencere|panjur|perde|klima)/;
/** Whether its VAT would be deducted if the landlord were about to open a shop: it serves nothing that he lets. */
const mayBeOfShop = (entry: Entry, rents: readonly Entry[]): boolean =>
  PURCHASE_KINDS.includes(entry.kind) &&
  entry.vat.gt(0) &&
  (!FOR_HOME.test(textOf(entry)) || (isShop(entry) && !rents.some(isShop)));

/** Whom and what nobody needs before he serves customers. */
const ONLY_IN_SHOPS = /\b(?:cirak|cirag|tezgahtar|kasiyer|garson|yazar ?kasa|okc\b|pos cihaz)/;

/**
 * Who buys goods to sell has a shop before he sells any, but for a few small things of a landlord; and only a business
 * withholds of the rent or the fees that it pays (GVK md. 94).
 */
function hasShop(own: readonly Entry[], known: readonly Entry[]): boolean {
  const goods = own.filter((entry) => entry.kind === 'emtia_alis' && !FOR_HOME.test(textOf(entry)));
  const mayBeHis =
    monthsOf(known) >= QUARTER && goods.length <= FEW && sumOf(goods).lte(sumOf(known).times(SMALL));
  return (
    (goods.length > 0 && !mayBeHis) ||
    own.some(
      (entry) =>
        !SALES_KINDS.includes(entry.kind) &&
        ((entry.kind === 'gider' && entry.withholding.gt(0) && !isHandedOn(entry)) ||
          ONLY_IN_SHOPS.test(textOf(entry))),
    )
  );
}

/** Whether what was earned beside the rents leaves their owner without a business. `before` are the rents of the year before. */
function isBesideRents(
  earned: readonly Entry[],
  rents: readonly Entry[],
  before: readonly Entry[],
  own: readonly Entry[],
  isLetting: boolean,
): boolean {
  const known = [...before, ...rents];
  if (hasShop(own, known)) return false;
  if (!earned.length) return true;
  const isKnown = monthsOf(known) >= QUARTER;
  const others = earned.filter((entry) => !isNoTrade(entry));
  const unknown = others.filter((entry) => !BESIDE_RENT.test(textOf(entry)));
  const tellsTrade = (entry: Entry) => {
    const text = textOf(entry);
    return isKnown
      ? TAKINGS.test(text)
      : COMMISSION.test(text) || SOLD.test(text) || (unknown.includes(entry) && OF_TRADE.test(text));
  };
  return (
    others.every((entry) => entry.kind === 'gelir' && !tellsTrade(entry)) &&
    // Whose trade is to let has no other because a tenant pays in parts without a word.
    ((isLetting && unknown.length <= rents.length) ||
      (unknown.length <= Math.max(FEW, monthsOf(rents) / MANY) &&
        ((isKnown && unknown.length <= FEW) || sumOf(unknown).lte(sumOf(known).times(SMALL))))) &&
    sumOf(others).lt(sumOf(rents))
  );
}

const MOST_SHARES = 10;

/** Whether it is a whole cost or an equal share of it, paid back: “Kombi tamirinin yarısı” from a sister is no business. */
function paidBackAmong(own: readonly Entry[]): (entry: Entry) => boolean {
  const costs = own.filter(({ kind }) => kind === 'gider');
  // Thousands of entries have a few names.
  const byName = [...Map.groupBy(costs, ({ description }) => partyKey(description))];
  return ({ kind, amount, vat, description }) => {
    if (kind !== 'gelir' || !amount.gt(0) || !vat.isZero()) return false;
    const isNamed = wordReader(description);
    const isShare = (whole: Decimal) => {
      const shares = whole.div(amount).round();
      return shares.gte(1) && shares.lte(MOST_SHARES) && whole.div(shares).minus(amount).abs().lt(1);
    };
    return byName.some(
      ([name, some]) =>
        isNamed(name) && some.some((cost) => isShare(cost.amount) || isShare(cost.amount.plus(cost.vat))),
    );
  };
}

/** To those who own the place as well: “Daire kirasından kardeşimin payı”. */
const isHandedOn = ({ kind, vat, description }: Entry): boolean =>
  kind === 'gider' && vat.isZero() && isShareOfRent(normalizeImportText(description));

const namesOf = ({ counterparty, description }: Entry): string[] =>
  [counterparty, description.replace(/ kira$/i, '')].flatMap(
    (name) => name?.replace(/ (?:bey|han[ıi]m)(?=$| )/i, '') || [],
  );
/** A raise or a part of the rent. */
const ABOUT_TWICE = 2;
/** "Yazlık kaporası"; that of a flat which is sold is dearer. */
const PAID_AHEAD = new RegExp(`^(?!.*\\b(?:${WORK}|iade)).*\\b${PREMISES} (?:kapora|pesinat|on odeme|avans)`);

/**
 * Whoever pays a rent pays it also where its entry doesn't say so: "Umut Bey" for about what Umut Kara pays, or "4 numara"
 * for the very sum of a rent that this month lacks.
 */
function paysRentAmong(rents: readonly Entry[]): (entry: Entry) => boolean {
  const bySum = Map.groupBy(rents, ({ amount }) => amount.toString());
  const isTenant = (entry: Entry) =>
    rents.some(
      (rent) =>
        entry.amount.lte(rent.amount.times(ABOUT_TWICE)) &&
        rent.amount.lte(entry.amount.times(ABOUT_TWICE)) &&
        namesOf(entry).some((name) => namesOf(rent).some((tenant) => sameParty(name, tenant))),
    );
  const dearest = Decimal.max(ZERO, ...rents.map(({ amount }) => amount));
  const isAhead = (entry: Entry) =>
    PAID_AHEAD.test(textOf(entry)) && entry.amount.lte(dearest.times(ABOUT_TWICE));
  const isLacking = ({ date, amount }: Entry) =>
    [
      ...Map.groupBy(bySum.get(amount.toString()) ?? [], ({ description }) => nameKey(description)).values(),
    ].some((paid) => {
      const months = new Set(paid.map((rent) => monthOf(rent.date)));
      return months.size > 1 && !months.has(monthOf(date));
    });
  return (entry) => {
    const text = textOf(entry);
    return (
      entry.kind === 'gelir' &&
      entry.vat.isZero() &&
      ![/\bkira/, NO_TRADE, BESIDE_RENT, COMMISSION, ANY_WORK].some((other) => other.test(text)) &&
      (isTenant(entry) || isAhead(entry) || isLacking(entry))
    );
  };
}

/** Once, they pay interest or for a damage. */
const BANK_OR_INSURER = /\b(?:\w*bank(?:asi)?|sigorta|emeklilik|menkul)\b/;
/** "Özel ders" and "Kurs ücreti" are paid each month, too. */
const TELLS_OTHERWISE = [/\bkira/, NO_TRADE, BESIDE_RENT, COMMISSION, ANY_WORK, /\b(?:ders|kurs|ucret|prim)/];

/** One tenant may pay in parts, and "Gelen FAST" be several: a month's sum is the same as another's, but for a raise. */
function bringsSameMonthly(paid: readonly Entry[]): boolean {
  const sums = [...Map.groupBy(paid, ({ date }) => monthOf(date)).values()].map(sumOf);
  const times = [...Map.groupBy(sums, String).values()].map(({ length }) => length).sort((a, b) => b - a);
  const [most = 0, next = 0] = times;
  return most > 1 && sums.length - most - next <= sums.length / MANY;
}

/**
 * Tenants whose transfers tell nothing but their name. The same name pays the same sum each month; where the trade is to let,
 * a single payment is a rent, too, if it is about as much as one.
 */
function unnamedRents<Rent extends Entry>(
  naceCode: string | null,
  earned: readonly Rent[],
  told: readonly Entry[],
): Rent[] {
  const mayBe = earned.filter(
    (entry) =>
      entry.kind === 'gelir' &&
      entry.amount.gt(0) &&
      entry.vat.isZero() &&
      !told.includes(entry) &&
      !TELLS_OTHERWISE.some((other) => other.test(textOf(entry))),
  );
  const isLetting = letsProperty(naceCode);
  const byName = [...Map.groupBy(mayBe, ({ description }) => nameKey(description)).values()];
  const [regular = [], others = []] = [true, false].map((isRegular) =>
    byName.filter(
      (paid) => (bringsSameMonthly(paid) && (isLetting || monthsOf(paid) >= QUARTER)) === isRegular,
    ),
  );
  const often = regular.flat();
  const known = [...told, ...(isLetting ? often : [])];
  const isAboutRent = ({ amount }: Entry) =>
    known.some(
      (rent) => amount.lte(rent.amount.times(ABOUT_TWICE)) && rent.amount.lte(amount.times(ABOUT_TWICE)),
    );
  if (!isLetting) {
    // Who has more customers than tenants may be paid monthly for his work.
    const perhaps = often.filter(isAboutRent);
    return sumOf(perhaps).lt(sumOf(told)) ? perhaps : [];
  }
  const single = others
    .filter((paid) => paid.length === monthsOf(paid) && paid.length < QUARTER)
    .flat()
    .filter((entry) => !BANK_OR_INSURER.test(textOf(entry)));
  // Guests of a few days come once, too, and no tenants beside them.
  if (monthsOf(mayBe) >= QUARTER && single.length > known.length) return often;
  const least = Decimal.min(...single.map(({ amount }) => amount), Number.POSITIVE_INFINITY);
  return [
    ...often,
    ...single.filter((entry) =>
      known.length ? isAboutRent(entry) : entry.amount.lt(least.times(YEARS_RENT)),
    ),
  ];
}

/**
 * What somebody earned who lives of rents, what beside them, and for what he had himself; of others nothing. By what he earned in the year before, his
 * tenants are known in January.
 */
export function rentsOf(
  { companyType, naceCode }: { companyType: CompanyType; naceCode: string | null },
  entries: readonly Entry[],
  { startDate, endDate }: Days,
  yearBefore: () => readonly Entry[],
): {
  rents: Entry[];
  /** Those of the rents that don't say so. */
  unnamed: Entry[];
  others: Entry[];
  sold: Entry[];
  handedOn: Entry[];
  spent: Entry[];
  borne: Entry[];
} | null {
  if (!['SAHIS', 'DIGER'].includes(companyType) || tellsBusiness(naceCode)) return null;
  const own = entries.filter(({ date }) => date >= startDate && date <= endDate);
  const earned = own.filter(({ kind }) => SALES_KINDS.includes(kind));
  // Only a business sells or lets with VAT.
  if (!earned.length || earned.some(({ vat }) => !vat.isZero())) return null;
  const former = yearBefore();
  const before = former.length
    ? rentsOf({ companyType, naceCode }, former, { startDate: '', endDate: startDate }, () => [])
    : null;
  const is = (entry: Entry, named: RegExp) => {
    const text = textOf(entry);
    return (
      !COMMISSION.test(text) &&
      (isWithheld(entry) ||
        [text, text.replace(OF_MONTH, ''), headingOf(entry)].some((one) => named.test(one)))
    );
  };
  const byName = Map.groupBy(earned, ({ description }) => nameKey(description));
  // A tenant pays each month, whoever hires a hall or a dress does so once.
  const paysMonthly = ([name, paid]: [string, Entry[]]) =>
    (TENANT.test(name) || OF_TENANT.test(name)) && monthsOf(paid) > 1;
  const tenants = [...byName].filter(paysMonthly);
  const places = [...byName].filter(
    ([name, paid]) =>
      (isRentOfPlace(name) || OF_PREMISES.test(name)) && !COMMISSION.test(name) && isPaidMonthly(paid),
  );
  const areLet = new Set([
    ...[...tenants, ...places].map(([name]) => name),
    ...(before?.rents.map(({ description }) => nameKey(description)) ?? []),
  ]);
  const told = earned.filter((entry) => is(entry, MAY_BE_LET) || areLet.has(nameKey(entry.description)));
  const paysRent = paysRentAmong([...(before?.rents ?? []), ...told]);
  const named = earned.filter((entry) => told.includes(entry) || paysRent(entry));
  const unnamed = unnamedRents(naceCode, earned, named);
  const rents = earned.filter((entry) => named.includes(entry) || unnamed.includes(entry));
  const isLandlord =
    letsProperty(naceCode) ||
    before ||
    tenants.length ||
    places.some(([, paid]) => monthsOf(paid) >= QUARTER) ||
    rents.some((entry) => is(entry, LET));
  if (!rents.length || !isLandlord) return null;
  const isPaidBack = paidBackAmong(own);
  const beside = earned.filter((entry) => !rents.includes(entry) && !isPaidBack(entry));
  const sold = soldOwn(beside, rents);
  const others = beside.filter((entry) => !sold.includes(entry));
  return isBesideRents(others, rents, before?.rents ?? [], own, letsProperty(naceCode))
    ? {
        rents,
        unnamed,
        others,
        sold,
        handedOn: own.filter(isHandedOn),
        spent: own.filter(({ kind }) => kind === 'gider'),
        borne: own.filter((entry) => mayBeOfShop(entry, rents)),
      }
    : null;
}

const PREMISES_LET = new RegExp(`\\b${PREMISES}\\b.*\\bkira(?:si)?\\b`);
/** What a lawyer does about a rent, and what somebody helps to pay it with, is none. */
const ABOUT_RENT = /\b(?:dava|tespit|tahliye|icra|alaca[gk]|sozlesme|yardim|deste[gk]|indirim|iade)/;
/** An agent passes on what his customers' tenants pay. */
const OF_OTHERS = /\b(?:musteri|(?:mal|ev|mulk) sahib|adina)/;
/** Hotels, agents and whoever hires things out. */
const EARNS_RENTS = /^(?:55|68(?!\.?2)|77)/;

/**
 * The homes and shops that whoever has a business lets beside it: the VAT that they lack shows that they are none of its
 * property (KDVK md. 17/4-d), and so their rent is none of its profit (GVK md. 70).
 */
export function rentsBeside<Rent extends Entry>(
  { companyType, naceCode }: { companyType: CompanyType; naceCode: string | null },
  entries: readonly Rent[],
): Rent[] {
  if (!['SAHIS', 'SERBEST_MESLEK'].includes(companyType) || EARNS_RENTS.test(naceCode ?? '')) return [];
  // Whoever charges VAT would also charge it on what he hires out.
  const isTaxed = entries.some(({ kind, vat }) => SALES_KINDS.includes(kind) && vat.gt(0));
  const isLetting = letsProperty(naceCode);
  const told = entries.filter((entry) => {
    const text = textOf(entry);
    return (
      entry.kind === 'gelir' &&
      entry.amount.gt(0) &&
      entry.vat.isZero() &&
      (PREMISES_LET.test(text) ||
        ((isTaxed || naceCode) && isRentOfPlace(text)) ||
        (OF_RENT.test(text) && isWithheld(entry))) &&
      ![COMMISSION, BESIDE_RENT, ABOUT_RENT, OF_OTHERS].some((other) => other.test(text))
    );
  });
  return isLetting ? [...told, ...unnamedRents(naceCode, entries, told)] : told;
}

export const rentsBesideNote = (rents: readonly Entry[]): string[] =>
  rents.length
    ? [
        `Taşınmaz kirası bu işin kazancına katıldı (${formatMoney(sumOf(rents))}): ${listed(rents.map(({ description }) => `“${description}”`))}. Taşınmaz işletmeye kayıtlı değilse kirası ayrı beyan edilir: kayıtlarını Kayıtlar sekmesinde iptal edin, yıllık vergisini Gelir Vergisi Hesabı’nda “Gayrimenkul sermaye iradı (kira)” kalemiyle hesaplayın. Kayıtlıysa KDV’siyle yeniden ekleyin.`,
      ]
    : [];

/**
 * The rents of a year that weren't paid in it, of somebody who lives of them: they are income of the year that pays them
 * (GVK md. 72). Where none was paid, nobody has told of it; a registered business earns them with their documents.
 */
export function rentsPaidLater(
  company: Parameters<typeof rentsOf>[0],
  rows: readonly BookEntryRow[],
  days: Days,
  yearBefore: () => readonly Entry[],
): BookEntryRow[] {
  const isLater = (row: BookEntryRow) => (collectionOf(row) ?? '9999') > days.endDate;
  if (tellsBusiness(company.naceCode) || !rows.some((row) => SALES_KINDS.includes(row.kind) && isLater(row)))
    return [];
  const entries = new Map<Entry, BookEntryRow>(rows.map((row) => [toEngineEntry(row, 'isletme'), row]));
  const found = rentsOf(company, [...entries.keys()], days, yearBefore);
  const rents = found?.rents.flatMap((rent) => entries.get(rent) ?? []);
  return rents?.some((row) => !isLater(row)) ? rents.filter(isLater) : [];
}

/**
 * What the owner of rents should know of them. `summary` leaves out what he has read there: it tells of rents, and of what
 * stands beside them, in the month in which they were first written.
 */
export function rentNotes(
  found: ReturnType<typeof rentsOf>,
  /** The month in which each entry of the year was written. */
  writtenIn: ReadonlyMap<Entry, string>,
): { all: string[]; summary: string[] } {
  if (!found) return { all: [], summary: [] };
  const { rents, unnamed, others, handedOn, spent, borne } = found;
  const whatIsRent = sumOf(others).lt(sumOf(rents)) ? MOSTLY_RENT : RENT_AMONG;
  const note = `${others.length ? whatIsRent : ALL_RENT} (${formatMoney(sumOf(rents))}). Taşınmaz bir ticari işletmeye kayıtlı değilse kirası ticari kazanç değildir (GVK md. 70): geçici vergisi ödenmez, yıllık vergisini Gelir Vergisi Hesabı’nda “Gayrimenkul sermaye iradı (kira)” kalemiyle hesaplayın.${
    handedOn.length
      ? ` Öbür maliklere verilen pay (${formatMoney(sumOf(handedOn))}) sizin kiranız değildir: oraya yalnız kendi payınızı yazın.`
      : ''
  }${
    unnamed.length
      ? ` Açıklaması kira demeyen ${formatMoney(sumOf(unnamed))} de kira sayıldı: ${listed(unnamed.map(({ description }) => `“${description}”`))}.`
      : ''
  }${
    others.length
      ? ` Kira görünmeyen ${formatMoney(sumOf(others))}: ${listed(others.map(({ description }) => `“${description}”`))}. Bir işin geliriyse vergisini ayrıca hesaplayın.`
      : ''
  }`;
  const untold = [...untoldOfRents(rents), ...wronglySpent(rents, spent)];
  const ofShops = untoldOfShops(rents, rents);
  const ofHome = ownHomeNote(rents, spent);
  const lastMonth = [...writtenIn.values()].sort().at(-1);
  const isNew = (some: readonly Entry[]) => some.every((entry) => writtenIn.get(entry) === lastMonth);
  const named = Map.groupBy([...unnamed, ...others], ({ description }) => nameKey(description));
  const isNews = [rents, ...named.values(), ...(handedOn.length ? [handedOn] : [])].some(isNew);
  // Of a tenant who withholds nothing, and of a home of his own, he has read in the month in which they came.
  const isFirst = (some: readonly Entry[]) => some.length > 0 && isNew(some);
  const read = [
    ...(isFirst(rents.filter(isShop)) ? ofShops : []),
    ...(isFirst(spent.filter(({ description }) => isOwnHomesRent(description))) ? ofHome : []),
  ];
  const lostVat = (some: readonly Entry[]) =>
    some.length
      ? [
          `KDV indirilmedi, gidere katıldı (${formatMoney(some.reduce((sum, { vat }) => sum.plus(vat), ZERO))}): ${listed(some.map(({ description }) => `“${description}”`))}. Taşınmaz kirası KDV’den müstesnadır (KDVK md. 17/4-d ve 30/a). Açacağınız bir işin gideriyse şirket kartına o işin NACE kodunu yazın: KDV’si o zaman devreder.`,
        ]
      : [];
  return {
    all: [note, ...untold, ...ofShops, ...ofHome, ...lostVat(borne)],
    summary: [
      ...(isNews ? [note] : []),
      ...untold,
      ...read,
      ...lostVat(borne.filter((entry) => isNew([entry]))),
    ],
  };
}
