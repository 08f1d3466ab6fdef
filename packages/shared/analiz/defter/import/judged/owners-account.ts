// Most owners of a small business have one account for all: what their household pays and gets has the same words there as what the
// business does. What is theirs the trade, the book and the account itself tell; where these don't, its user is asked once.
import { monthOf } from '../../../../dates/months.ts';
import { isTaxCollector } from '../../../../parametre/payment-title.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { sellsToHouseholds } from '../../household-sellers.ts';
import { mayBeOwnersRent, tellsBusiness } from '../../landlords-costs.ts';
import { isSpentOnDriving, namesHiredCar, namesVehicle } from '../../larger-vehicles.ts';
import { isCardPaid, mayBeAsset, mayBeOfTrade } from '../../uncounted.ts';
import { hasBalance } from '../accounts/carried-rows.ts';
import { isIncome } from '../book/left-out-before.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { CountedList } from './counted-list.ts';
import { homeRentsIn, needsNoPlace } from './home-rents.ts';
import { unknownTo } from './told-by-party.ts';
import { bookedReader, isGranted } from './unclear-entries.ts';

/** A cash book with such columns has been told by its writer what counts. */
const SIDE_TOLD = /\b(?:gelir|gider|masraf|harcama|satis|alis|hasilat)/;

/** Whether a list is the bank account or the card of one person, who may pay his household with it. */
export function isOwnersAccount({ list, money, letting, uncounted }: CountedList): boolean {
  const { headings, mapping, isOfOnePerson, livesOfDues, isAccount, isAccountsList } = list;
  const isTold = [mapping.amount, mapping.expenseAmount].some((column) =>
    SIDE_TOLD.test(normalizeImportText(headings[column ?? -1] ?? null)),
  );
  return (
    isOfOnePerson === true &&
    !livesOfDues &&
    !letting.isLandlord &&
    !isTold &&
    (isAccount ||
      money.isTurned ||
      (isAccountsList && hasBalance(headings)) ||
      uncounted.some(({ description }) => isCardPaid(description)))
  );
}

/** By their NACE codes farmers, builders of roads, hauliers, couriers, driving schools and whoever trades in cars or lets them. */
const DRIVES_FOR_LIVING = /^(?:0[1-3]|42|431|45|49|5[0-3]|381|77|8553|953)/;
const DRIVES_BY_NAME = /\b(?:taksi|nakli|tasima|lojistik|kurye|servis|oto|surucu|hafriyat)/;

/** A car is the business's where its trade needs one, where it was bought or hired for it, or where its costs have counted before (GVK md. 40/5). */
export function hasCar({ naceCode, ownedTitle, booked = [] }: CountedList['list']): boolean {
  return (
    (naceCode
      ? DRIVES_FOR_LIVING.test(naceCode.replace(/\D/g, ''))
      : DRIVES_BY_NAME.test(normalizeImportText(ownedTitle))) ||
    booked.some(({ kind, description }) =>
      kind === 'demirbas'
        ? namesVehicle(description)
        : kind === 'gider' &&
          (namesHiredCar(description) || isSpentOnDriving(normalizeImportText(description))),
    )
  );
}

const BILLS = [/\belektri[kg]/, /\bsu\b/, /\bdogal ?gaz/, /\binternet/];
const BILL = /\b(?:fatura|abone|odeme|tahsil)/;

/** A place has one bill of each kind a month: who pays two has a home beside it. */
function homeBillsIn({ naceCode, bookType }: CountedList['list'], paid: readonly ImportedEntry[]) {
  const bills = BILLS.flatMap((kind) => {
    const own = paid.filter(({ description }) => {
      const text = normalizeImportText(description);
      return kind.test(text) && BILL.test(text);
    });
    return needsNoPlace(naceCode, bookType)
      ? own
      : [...Map.groupBy(own, ({ entryDate }) => monthOf(entryDate)).values()]
          .filter((some) => new Set(some.map(({ amountMinor }) => amountMinor)).size > 1)
          .flat();
  });
  return bills;
}

/** So nobody pays for work or goods, unless these are what a trade sells: a garage mends damage, and a jeweller sells gold. */
const NO_SALE = [
  'iade(?:si)?|refund|cashback',
  'odene[kg]\\w*|burs(?:u|lari)?|yardim(?:i|lari)?|deste[kg]\\w*',
  'ikramiye\\w*|aylig\\w*|harclik\\w*|miras\\w*|iskur',
  'hasar\\w*|tazminat\\w*',
  'hediye\\w*',
  'taki(?:si|lari)?|bilezik\\w*|altin\\w* (?:satis|boz)\\w*',
  'temettu\\w*|kripto\\w*|vezne(?:si)?|v ?d',
  'arkadas\\w*|kayin(?:peder|valide|birader)\\w*',
  'sahibinden|letgo|(?:ikinci|2) el',
  '(?:araba|arac|otomobil)\\w* satis\\w*',
  '(?:ev|daire|arsa|tarla)\\w* satis\\w*',
].map((words) => new RegExp(`\\b(?:${words})\\b`));

/** By their NACE codes who mends, washes or cares for what people have, and what his work needs of a household's shops. */
const SERVES = /^9[56]/;
const FOR_SERVICE = /\b(?:kozmeti|parfum|kuafor|guzellik|gratis|watsons|rossmann|havlu|tekstil|ayakkabi)/;

/** Unlike an invoice for the business, what is paid by card in such a shop is seldom for a barber's. */
const isPaidAtHomesShop = (folded: string, naceCode: string | null | undefined): boolean =>
  SERVES.test(naceCode ?? '')
    ? sellsToHouseholds(folded, null) && !FOR_SERVICE.test(folded)
    : sellsToHouseholds(folded, naceCode);

/** Tells whether a folded text says itself that the money isn't a customer's, or went to somebody who sells to households. */
export function ownWordsReader({
  naceCode,
  booked = [],
}: CountedList['list']): (folded: string, isReceived: boolean) => boolean {
  let foreign: readonly RegExp[] | undefined;
  const isForeign = (folded: string) => {
    const told = NO_SALE.filter((words) => words.test(folded));
    if (!told.length) return false;
    // What has counted as a customer's under such words is what he sells.
    foreign ??= NO_SALE.filter(
      (words) => !booked.some((one) => isIncome(one) && words.test(normalizeImportText(one.description))),
    );
    return told.some((words) => foreign?.includes(words));
  };
  return (folded, isReceived) =>
    isReceived
      ? isForeign(folded) || isTaxCollector(folded) || isGranted(folded)
      : isPaidAtHomesShop(folded, naceCode);
}

/** Who rents his shop insures its goods there, and no dwelling; cars have their own question. */
const INSURED =
  /^(?!.*\b(?:is ?yeri|dukkan|ofis|buro|depo|magaza|atolye|mesleki|sorumluluk|isveren|nakliyat|emtia|s[gs]k|bag ?kur|isci|personel|prim)).*\b(?:dask|sigorta(?:si)?|police(?:si)?)\b/;

/** His own used things: a business sells those of its trade. */
const SOLD_BY_PEOPLE = /\b(?:dolap com|gardrops|letgo|sahibinden)\b/;
const isOwnThingSold = (folded: string, naceCode: string | null | undefined): boolean =>
  SOLD_BY_PEOPLE.test(folded) ||
  (/\w sat(?:is|il)/.test(folded) &&
    !!naceCode &&
    mayBeAsset(folded.replace(/ sat(?:is|il).*/, ''), Number.POSITIVE_INFINITY) &&
    !mayBeOfTrade(naceCode, folded));

const SAVED = /^(?!.*\b(?:kredi|kmh|gecikme)).*\b(?:faiz|kar pay)/;

/** What comes again under one name to any sum. */
export const comesToAnySum = (description: string): boolean => {
  const text = normalizeImportText(description);
  return (
    SAVED.test(text) || INSURED.test(text) || isSpentOnDriving(text) || BILLS.some((kind) => kind.test(text))
  );
};

/** What was paid and to whom, where a column of its own tells that: "Kira Ayşe Demir". */
export const withParty = ({ description, counterparty }: ImportedEntry): string =>
  counterparty && !description.includes(counterparty) ? `${description} ${counterparty}` : description;

/** Of an owner's account, what may be his own though its words are those of a business. */
export function maybeOwners(counted: CountedList): ImportedEntry[] {
  const { list, money } = counted;
  if (!isOwnersAccount(counted)) return [];
  const paid = money.unproven.filter(money.isPaidOut);
  const isBooked = bookedReader(list.booked ?? [], comesToAnySum);
  // "Alışveriş" beside a shop's name says nothing of the next shop.
  const isStranger = unknownTo(list);
  const isNew = (entry: ImportedEntry) =>
    entry.counterparty ? isStranger(entry) : !isBooked(money.moneyOf(entry));
  const textOf = (entry: ImportedEntry) => normalizeImportText(withParty(entry));
  const isDriven = hasCar(list);
  return [
    ...homeRentsIn(list, paid),
    ...homeBillsIn(list, paid).filter(isNew),
    ...paid.filter((entry) => !isDriven && isSpentOnDriving(money.textOf(entry))),
    ...paid.filter(
      (entry) =>
        (isPaidAtHomesShop(textOf(entry), list.naceCode) ||
          (INSURED.test(textOf(entry)) && !isSpentOnDriving(textOf(entry)))) &&
        isNew(entry),
    ),
    ...money.unproven.filter(
      (entry) =>
        money.isReceived(entry) &&
        (SAVED.test(money.textOf(entry)) || isOwnThingSold(money.textOf(entry), list.naceCode)) &&
        isNew(entry),
    ),
  ];
}

/** The rents of homes and shops that an owner lets beside his business. */
export function rentsOfOwner(counted: CountedList): ImportedEntry[] {
  const { list, entries, money, told, letting } = counted;
  const { naceCode = null, booked = [] } = list;
  const livesOfRents = letting.isLandlord || (letting.isOfRents && !tellsBusiness(naceCode));
  if (livesOfRents || list.livesOfDues || told.untaxed) return [];
  const isBooked = bookedReader(booked);
  const isOwn = isOwnersAccount(counted);
  return entries.filter(
    (entry) =>
      money.isReceived(entry) &&
      !entry.vatMinor &&
      !entry.withholdingMinor &&
      !told.maybePayments.has(entry) &&
      mayBeOwnersRent(money.textOf(entry), naceCode, isOwn) &&
      !isBooked(entry),
  );
}
