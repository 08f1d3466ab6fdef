// Invoices of which a list tells nothing but the other party, as the tax authority's own lists do: among the goods and the bills
// stand the car, the machine and what the owner bought for his home.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { partyReader } from '../../../../text/party-key.ts';
import { dearOfStrangers, namesPartyAlone, soldToStrangers } from '../../dear-purchases.ts';
import { PURCHASE_KINDS } from '../../entries.ts';
import { sellsToHouseholds } from '../../household-sellers.ts';
import { isOrdinaryCost } from '../../ordinary-words.ts';
import { ownerReader, surnameReader } from '../../owners-money.ts';
import { sellsThings } from '../../uncounted.ts';
import type { CountedInvoice } from '../book/paid-invoices.ts';
import { taxedInvoices } from '../book/told-already.ts';
import { mayBeGoods } from '../headings/cells.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { type CountedList, paysTax } from './counted-list.ts';
import { type BookedName, hasPaper } from './unclear-entries.ts';

export interface ToldByParty {
  /** Costs that may be the price of what lasts for years. */
  assets: ImportedEntry[];
  /** Sales that may be those of such things. */
  soldAssets: ImportedEntry[];
  /** What the owner may have bought for himself, by its seller's name. */
  household: ImportedEntry[];
  /** What else was bought from whom the book doesn't know yet. */
  ofStrangers: ImportedEntry[];
  /** Wages and rent that he may pay himself or his family. */
  family: ImportedEntry[];
}

/** An invoice or its VAT proves that the business has sold a thing; without them it may be its owner's car. */
export const mayBeOwners = (sold: ImportedEntry): boolean => !sold.vatMinor && !hasPaper(sold, '');

type Trades = Pick<ToldByParty, 'assets' | 'soldAssets'>;

function assetsTraded(
  counted: CountedList,
  ofHome: readonly ImportedEntry[],
  isAtHome: (entry: ImportedEntry) => boolean,
): Trades {
  const { list } = counted;
  // A year's school says nothing of what the business mostly pays; only furniture may be for either.
  const entries = counted.entries.filter(
    (entry) => !ofHome.includes(entry) || sellsThings(normalizeImportText(entry.counterparty)),
  );
  const { booked = [], refused = [], naceCode = null, directLimitMinor } = list;
  if (!directLimitMinor || !paysTax(counted)) return { assets: [], soldAssets: [] };
  const tradeOf = (entry: ImportedEntry | CountedInvoice | BookedName) => ({
    kind: entry.kind,
    description: entry.description,
    counterparty: 'counterparty' in entry ? entry.counterparty : null,
    timesLimit: entry.amountMinor / directLimitMinor,
    isTaxed: 'vatMinor' in entry && entry.vatMinor > 0,
    isFee: 'withholdingMinor' in entry && entry.withholdingMinor > 0,
    isBill: entry.kind === 'gider' && !mayBeGoods(entry.description),
  });
  const invoices = taxedInvoices(list);
  const business = {
    before: (invoices.length ? invoices : booked).map(tradeOf),
    naceCode,
    sellsGoods: list.bookType !== 'serbest_meslek',
  };
  // What its user left out before he wrote it as an asset stays left out.
  const isBooked = ({ amountMinor }: ImportedEntry) =>
    booked.some((one) => one.kind === 'demirbas' && one.amountMinor === amountMinor) &&
    !refused.some((one) => one.isSingle && one.amountMinor === amountMinor);
  return {
    assets: dearOfStrangers(entries, tradeOf, business).filter(
      (entry) => !isAtHome(entry) && !isBooked(entry) && !list.written?.has(counted.names.bookedAs(entry)),
    ),
    soldAssets: soldToStrangers(entries, tradeOf, business),
  };
}

const partyOf = ({ counterparty, description }: Pick<ImportedEntry, 'counterparty' | 'description'>) =>
  counterparty ?? description;

/** Whether the book has nothing of an entry's party yet. */
export function unknownTo({ parties = [], booked = [] }: CountedList['list']) {
  const isKnown = partyReader([
    ...parties,
    // Who has left out his wife's wage has said nothing of the next one.
    ...booked.flatMap(({ kind, description }) => (kind === 'kkeg' ? [] : description)),
  ]);
  return (entry: ImportedEntry) => !isKnown(partyOf(entry));
}

const STAFF = /^(?:personel|calisan|isci|eleman|usta|kalfa|cirak|sofor)/;

/** Whoever is in the book already was seen by its user, or has always been paid by the business. */
function boughtOfStrangers({ list, entries, money }: CountedList): ImportedEntry[] {
  if (!list.isOfOnePerson) return [];
  // A list of nothing but sellers needs no paper to be one of purchases; staff is none of them.
  const areSellers =
    !list.headings.some((heading) => STAFF.test(normalizeImportText(heading))) &&
    entries.every(
      ({ kind, description, counterparty }) => PURCHASE_KINDS.includes(kind) && description === counterparty,
    );
  const mayBe = entries.filter(
    (entry) =>
      PURCHASE_KINDS.includes(entry.kind) &&
      (areSellers || !money.hasNoPaper(entry)) &&
      entry.counterparty &&
      (namesPartyAlone(entry) || !isOrdinaryCost(normalizeImportText(entry.description))),
  );
  return mayBe.filter(unknownTo(list));
}

const WAGES = /\b(?:maas|ucret|yevmiye|haftalik)/;
const IS_FAMILY = /^(?:esi|isveren(?:in esi)?|patron|(?:isyeri|isletme) sahibi)$/;

/** Others bear his surname, too: its user is asked about each of them once. */
function paidToFamily({ list, entries, money, told }: CountedList): ImportedEntry[] {
  const { isOfOnePerson, ownedTitle, bookType, rows, given = rows, headerRow } = list;
  // The profit of the simple method bears no tax (GVK mük. md. 20/A).
  if (!isOfOnePerson || !ownedTitle || bookType === 'basit_usul') return [];
  const [isOwner, bearsSurname] = [ownerReader(ownedTitle), surnameReader(ownedTitle)];
  const areWages = given[headerRow]?.some((cell) => WAGES.test(normalizeImportText(cell)));
  const mayBe = entries.filter((entry) => {
    const party = partyOf(entry);
    const isWage = areWages || entry.expenseCategory === 'personel';
    return (
      money.isPaidOut(entry) &&
      ((isOwner(party) && (isWage || entry.expenseCategory === 'kira')) ||
        (isWage &&
          (bearsSurname(party) ||
            rows[entry.rowNo - 1]?.some((cell) => IS_FAMILY.test(normalizeImportText(cell))))))
    );
  });
  // Whose payroll the book has is asked about as its payment.
  return mayBe.filter((entry) => !told.maybePayments.has(entry)).filter(unknownTo(list));
}

export function toldByParty(
  counted: CountedList,
  isAtHome: (entry: ImportedEntry) => boolean,
  isAsked: (entry: ImportedEntry) => boolean,
): ToldByParty {
  const ofAll = boughtOfStrangers(counted);
  const buyer = normalizeImportText(counted.list.ownedTitle);
  const ofHome = ofAll.filter(
    (entry) =>
      // Goods that the list itself calls so are told.
      counted.money.isPaidOut(entry) &&
      sellsToHouseholds(normalizeImportText(entry.counterparty), counted.list.naceCode, buyer),
  );
  const { assets, soldAssets } = assetsTraded(counted, ofHome, isAtHome);
  return {
    assets: assets.filter((entry) => !isAsked(entry)),
    soldAssets,
    household: ofHome.filter((entry) => !assets.includes(entry) && !isAsked(entry)),
    ofStrangers: ofAll.filter((entry) => ![...assets, ...ofHome].includes(entry) && !isAsked(entry)),
    family: paidToFamily(counted).filter((entry) => !isAsked(entry)),
  };
}
