// Entries that may be no income or cost at all: debts, taxes, moved money, a client's or a household's. And those whose words
// don't tell what they were for.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText, type Row } from '../../../../sheets/sheet.ts';
import { PURCHASE_KINDS, SALES_KINDS, SPENDING_KINDS } from '../../entries.ts';
import { isSpentOnDriving } from '../../larger-vehicles.ts';
import { isNameless, isUsedUpOrWork } from '../../ordinary-words.ts';
import { ownerReader } from '../../owners-money.ts';
import {
  homeReader,
  isCardPaid,
  isHomeOffice,
  isPaidForCustomer,
  isPaidOutOfAdvance,
  isSpentAtHome,
  mayBeClients,
  mayBeUncounted,
  uncountedEntry,
} from '../../uncounted.ts';
import { BY_TRANSFER, isCashPaidIn } from '../accounts/own-cash.ts';
import { forTheirWords, isIncome } from '../book/left-out-before.ts';
import { proceedsIn } from '../book/paid-invoices.ts';
import { isOfDues } from '../book/told-already.ts';
import { placeOf } from '../doubts.ts';
import { SHOP } from '../headings/party-headings.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { isFilledAt } from '../list/amounts.ts';
import { hasEarlierPart } from '../rows/instalments.ts';
import { areJobs } from '../trades/job-parts.ts';
import { withTaxRows } from '../withheld/tax-rows.ts';
import { type CountedList, salesOf } from './counted-list.ts';
import { isOfHomesLoan } from './letting.ts';
import {
  hasCar,
  isOwnersAccount,
  maybeOwners,
  ownWordsReader,
  rentsOfOwner,
  withParty,
} from './owners-account.ts';
import { tellsJob } from './text-parts.ts';
import { mayBeOwners, type ToldByParty, toldByParty } from './told-by-party.ts';
import {
  type BookedName,
  bookedReader,
  EARNED_UNTAXED,
  movedEntries,
  unclearEntries,
} from './unclear-entries.ts';

const OF_LAWYER = /\b(?:muvekkil|vekalet|avukat)/;

function isLawyers({ list, entries, money }: CountedList): boolean {
  if (list.bookType !== 'serbest_meslek') return false;
  if (list.naceCode) return /^69\.?1/.test(list.naceCode);
  return [...list.headings.map(normalizeImportText), ...entries.map(money.textOf)].some((text) =>
    OF_LAWYER.test(text),
  );
}

export function atHomeReader({ list, entries, money }: CountedList): (entry: ImportedEntry) => boolean {
  const { textOf, isPaidOut } = money;
  const isOfHome = homeReader(entries);
  // "Dayım Kebap" is nobody's uncle: what a seller's name tells, `sellsToHouseholds` knows.
  const isSellersName = ({ vatMinor, description, counterparty }: ImportedEntry) =>
    vatMinor > 0 && description === counterparty;
  return (entry) =>
    !isHomeOffice(textOf(entry), list.bookType) &&
    ((isPaidOut(entry) && !isSellersName(entry) && isSpentAtHome(textOf(entry))) ||
      (PURCHASE_KINDS.includes(entry.kind) && isOfHome(textOf(entry))));
}

/** Whether an entry's words, or its fellows, speak of money that is neither income nor cost. */
function unsureReader(counted: CountedList): (entry: ImportedEntry) => boolean {
  const { list, entries, money, uncounted } = counted;
  const { textOf, moneyOf, isPaidOut, unproven, hasNoPaper } = money;
  const { bookType, invoices = [] } = list;
  const moved = new Set(movedEntries(unproven.filter((entry) => !isOfDues(list, entry)).map(moneyOf)));
  const isAtHome = atHomeReader(counted);
  const isLawyer = isLawyers(counted);
  const ofClients = uncounted.flatMap(({ kind, description, counterparty }) =>
    kind === 'gelir' && uncountedEntry(description, { kind, bookType }) === 'muvekkil'
      ? `${description} ${counterparty ?? ''}`
      : [],
  );
  const known = [...entries, ...invoices];
  const isPaidForOthers = (entry: ImportedEntry) =>
    isPaidForCustomer(textOf(entry), known) ||
    isPaidOutOfAdvance(`${entry.description} ${entry.counterparty ?? ''}`, ofClients);
  return (entry) => {
    const [text, { kind }] = [textOf(entry), moneyOf(entry)];
    // A bank's receipt has a number, too, but no VAT.
    const isUntaxedCost = isPaidOut(entry) && !entry.vatMinor;
    return (
      moved.has(moneyOf(entry)) ||
      isAtHome(entry) ||
      (isLawyer && hasNoPaper(entry) && mayBeClients(text, kind)) ||
      (!isHomeOffice(text, bookType) &&
        (((hasNoPaper(entry) || isUntaxedCost) && mayBeUncounted(text, kind)) ||
          (isUntaxedCost && isPaidForOthers(entry))))
    );
  };
}

const ADVANCE = /\b(?:avans(?:i|lar|lari)?|kapora(?:si)?|on odeme(?:si)?|pesinat(?:i)?)\b/;
const REST = /\b(?:kalan|bakiye|son odeme|\d taksit)\b/;

/** The whole price of the work may stand in the list, too, unless the rest of it does. */
function advancesIn({ list, entries, money }: CountedList, unsure: ReadonlySet<ImportedEntry>) {
  const { textOf, isReceived, unproven } = money;
  const isRestTold = entries.some((entry) => REST.test(textOf(entry)));
  return list.bookType === 'serbest_meslek' || list.livesOfDues || isRestTold
    ? []
    : unproven.filter((entry) => isReceived(entry) && ADVANCE.test(textOf(entry)) && !unsure.has(entry));
}

/** Of a list's rows: its column tells whose list it is, or who sold, and not who had the money. */
const NAMED_THROUGHOUT = 0.75;

/** A bank calls “Harcama” whatever its card has paid, a household's shops as well. */
const isOfCard = ({ headings, below, mapping: { description = -1 } }: CountedList['list']): boolean =>
  SHOP.test(normalizeImportText(headings[description])) || below.some((row) => isCardPaid(row[description]));

/** The book has “Koton · Harcama” of what stands as “Koton” in that column. */
const asListed = (booked: readonly BookedName[], headings: Row): BookedName[] =>
  booked.map((name) => {
    const heading = headings.find((one) => cellText(one) && name.description.endsWith(` · ${cellText(one)}`));
    return heading
      ? { ...name, description: name.description.slice(0, -cellText(heading).length - 3) }
      : name;
  });

/** A few receipts without VAT leave most of the sales taxed. */
const MOST_TAXED = 1.5;

function unclearIn(
  counted: CountedList,
  isTold: (entry: ImportedEntry) => boolean,
  advances: readonly ImportedEntry[],
  ofOwner: readonly ImportedEntry[],
): Pick<UnsureEntries, 'unclear'> & { passed: ImportedEntry[] } {
  const { list, entries, money, letting } = counted;
  const { rows, headings, mapping, booked = [] } = list;
  const { textOf, moneyOf, plainOf, isReceived, isPaidOut, isToldByChoice, unproven, hasNoPaper } = money;
  const { isLandlordsAccount } = letting;
  // Months of nothing but "Gelir" and "Gider" have said all they know.
  const isDescribed = mapping.description !== undefined || mapping.expenseCategory !== undefined;
  if (!isDescribed || (list.isByKinds && !isOfCard(list)) || areJobs(headings, mapping))
    return { unclear: [], passed: [] };
  // "Alışveriş" beside a payment is how his bank calls it: who lets homes buys no goods to sell.
  const isBought = ({ kind }: ImportedEntry) => isLandlordsAccount && kind === 'emtia_alis';
  // Its column tells what it was for, and the others that all of them are income.
  const isBeside = ({ kind }: ImportedEntry) => list.beside !== null && SPENDING_KINDS.includes(kind);
  const judged = isLandlordsAccount
    ? entries.filter((entry) => hasNoPaper(entry) || isPaidOut(entry) || isBought(entry))
    : unproven;
  const sales = salesOf(entries);
  const costs = entries.filter((entry) => !sales.includes(entry));
  // Receipts that name but their customers say no more beside costs than on a list of their own.
  const isOfNames = [sales, costs].filter(
    (side) =>
      !list.isAccount &&
      !list.isAccountsList &&
      side.every(({ counterparty, description }) => counterparty === description),
  );
  const open = judged.filter(
    (entry) =>
      !isTold(entry) &&
      !isBeside(entry) &&
      !advances.includes(entry) &&
      !isToldByChoice(entry) &&
      !isOfNames.some((side) => side.includes(entry)),
  );
  const earned = sales.filter((entry) => !advances.includes(entry));
  const isOfRent = earned.length > 0 && earned.every((entry) => /\bkira/.test(textOf(entry)));
  const livesOfRents = isLandlordsAccount ? 'landlordsAccount' : isOfRent ? 'rents' : null;
  const taxed = sales.filter(({ vatMinor }) => vatMinor > 0).length;
  const untaxed = unproven.filter((entry) => isReceived(entry) && !EARNED_UNTAXED.test(textOf(entry))).length;
  const categoryOf = ({ rowNo, kind }: ImportedEntry) => {
    const row = rows[rowNo - 1] ?? [];
    const { expenseAmount, expenseCategory, incomeCategory } = mapping;
    // What a day's money was spent on says nothing of its takings.
    const isOfCost = SALES_KINDS.includes(kind) && isFilledAt(row, expenseAmount);
    return cellText(row[(isOfCost ? undefined : expenseCategory) ?? incomeCategory ?? -1]);
  };
  const isOwner = ownerReader(list.ownedTitle ?? '');
  // An owner fetches money from his savings each week, and shops pay him back: only a till's cards are his trade by their habit.
  const isOwn = isOwnersAccount(counted);
  const ofSales = new Set(proceedsIn(entries, list.invoices ?? []).map(placeOf));
  const placesOfOwner = new Set(ofOwner.map(placeOf));
  const mayBeOwn = (entry: ImportedEntry) => placesOfOwner.has(placeOf(entry));
  const ownRows = entries.filter(({ counterparty }) => isOwner(counterparty));
  const unclear = unclearEntries(
    open.map((entry) => ({
      ...plainOf(entry),
      kind: isBought(entry) ? 'gider' : moneyOf(entry).kind,
      description: mayBeOwn(entry) ? withParty(entry) : entry.description,
    })),
    categoryOf,
    // A supplier's invoice tells what its other rows are.
    bookedReader(
      [
        ...asListed(booked, headings),
        ...(isLandlordsAccount ? [] : entries.filter((entry) => !hasNoPaper(entry))),
      ],
      // Of cloth one buys more in one month than in another.
      (description) => isUsedUpOrWork(normalizeImportText(description)),
    ),
    list.livesOfDues ? 'dues' : livesOfRents,
    taxed > 0 && taxed * MOST_TAXED >= taxed + untaxed,
    ownRows.length >= entries.length * NAMED_THROUGHOUT ? undefined : isOwner,
    list.isAccount || list.isAccountsList,
    mayBeOwn,
    (entry) => !isOwn || ofSales.has(placeOf(entry)),
  );
  const isKept = keptReader(list);
  const isDriven = hasCar(list);
  const textOfCopy = ({ description }: ImportedEntry) => normalizeImportText(description);
  const isOfCar = (entry: ImportedEntry) =>
    isDriven && !isIncome(entry) && isSpentOnDriving(textOfCopy(entry));
  const saysWhatItIs = ownWordsReader(list);
  const isPassed = (entry: ImportedEntry) =>
    isKept(entry) && !mayBeOwn(entry) && !saysWhatItIs(textOfCopy(entry), isIncome(entry));
  const left = without(unclear, isOfCar);
  return {
    unclear: without(left, isPassed),
    passed: left.flatMap((side) => side.entries.filter((entry) => !isIncome(entry) && isPassed(entry))),
  };
}

const without = (
  unclear: ReturnType<typeof unclearEntries>,
  isSettled: (entry: ImportedEntry) => boolean,
): ReturnType<typeof unclearEntries> =>
  unclear.flatMap(({ entries, tell }) => {
    const left = entries.filter((entry) => !isSettled(entry));
    return left.length ? [{ entries: left, tell }] : [];
  });

/** Fewer tell of no habit. */
const FEWEST_KEPT = 3;
const FAR_ABOVE = 3;
/** "Giden havale" tells nothing but the way; a new customer may pay by "Gelen havale Ece Ural" each month. */
const SAYS_HOW = /\b(?:havale|eft|fast|transfer|virman|para(?:si)?|cek|senet|atm)\b/;
const saysOnlyHow = (entry: ImportedEntry): boolean => {
  const text = normalizeImportText(entry.description);
  return SAYS_HOW.test(text) && !(isIncome(entry) && BY_TRANSFER.test(text) && !isNameless(text));
};
/** Loans and presents are round sums. */
const ABOVE_IF_ROUND = 2;
const ROUND_MINOR = 1000_00;

/** 5.000 of 15.000, 500 of 10.500 and 50 of 7.350: as round as a sum is. */
function roundnessOf(minor: number): number {
  const sum = Math.abs(Math.round(minor)) || 1;
  const ten = 10 ** (/0*$/.exec(String(sum))?.[0].length ?? 0);
  return sum % (ten * 5) === 0 ? ten * 5 : ten;
}

/**
 * A hairdresser's book names her customers and her combs, and its user has let them all through in earlier months: of such a list
 * only what stands out is asked about, by its sum or as a round one: as round as any that he has left out.
 */
function keptReader({ ofSameList, refused = [] }: CountedList['list']): (entry: ImportedEntry) => boolean {
  // A bank's loan says itself that it is no income: who leaves it out has said nothing of his customers' names.
  const reviewed = forTheirWords(refused).filter(
    (one) =>
      !isIncome(one) || isCashPaidIn(one) || !mayBeUncounted(normalizeImportText(one.description), one.kind),
  );
  const before = Array.from(ofSameList ?? [], (entry) => ({
    ...entry,
    rowNo: 0,
    kind: isIncome(entry) ? ('gelir' as const) : ('gider' as const),
    expenseCategory: null,
    collected: true,
    collectedOn: null,
  }));
  const kept = unclearEntries(
    before.filter(({ vatMinor, withholdingMinor }) => !vatMinor && !withholdingMinor),
    () => '',
    () => false,
  );
  const sums = kept.flatMap(({ entries }) => {
    const [first] = entries;
    const own = entries.map(({ amountMinor }) => amountMinor).sort((one, other) => one - other);
    if (!first || own.length < FEWEST_KEPT) return [];
    const side = isIncome(first);
    const leftOut = reviewed
      .filter((one) => isIncome(one) === side)
      .map((one) => roundnessOf(one.amountMinor));
    return [
      {
        side,
        most: own.at(-1) ?? 0,
        median: own[Math.floor(own.length / 2)] ?? 0,
        // A job of 12.000 that came twice is none that stands out.
        usual: own.filter((minor) => minor % ROUND_MINOR === 0).at(-2) ?? 0,
        round: Math.min(...leftOut),
      },
    ];
  });
  return (entry) =>
    !saysOnlyHow(entry) &&
    sums.some(
      ({ side, most, median, usual, round }) =>
        side === isIncome(entry) &&
        !(entry.amountMinor % round === 0) &&
        entry.amountMinor <= Math.max(most, median * FAR_ABOVE) &&
        !(
          entry.amountMinor % ROUND_MINOR === 0 &&
          entry.amountMinor > Math.max(usual, median * ABOVE_IF_ROUND)
        ),
    );
}

export interface UnsureEntries extends ToldByParty {
  /** Those that speak of debts, taxes, moved money or a home. */
  unsure: ImportedEntry[];
  /** What was received for work that may not be done yet. */
  advances: ImportedEntry[];
  /** Whose words don't tell what it was for, and how to ask. */
  unclear: ReturnType<typeof unclearEntries>;
  /** Rents of what the owner lets beside his business. */
  ofLetting: ImportedEntry[];
}

export function unsureEntries(counted: CountedList): UnsureEntries {
  const { list, entries, names, told, letting } = counted;
  const taxes = list.livesOfDues ? [] : withTaxRows(entries.map(names.nameRent), list.bookType).rows;
  const taxRows = new Set(taxes.map(({ rowNo }) => rowNo));
  const { taxes: taxesPaid, nets } = told.ofLists;
  const provenOfStaff = new Set([...taxesPaid.keys(), ...nets].map(placeOf));
  const isTold = (entry: ImportedEntry) =>
    told.inGross.has(entry) ||
    provenOfStaff.has(placeOf(entry)) ||
    isOfHomesLoan(letting, entry) ||
    taxRows.has(entry.rowNo);
  const isUnsure = unsureReader(counted);
  const isBooked = bookedReader(list.booked ?? []);
  // Who has kept a shop's cash as its income does so each month.
  const isKept = (entry: ImportedEntry) =>
    list.written?.has(names.bookedAs(entry)) ||
    (isCashPaidIn(entry) && isBooked(entry)) ||
    hasEarlierPart(entry, list.listed ?? []);
  // "Ev" and "Cami" are where the job was whose fee stands in the same row.
  const isOfJobs = tellsJob(list);
  const earnedIn = new Set(entries.flatMap(({ kind, rowNo }) => (SALES_KINDS.includes(kind) ? [rowNo] : [])));
  const isOfJob = ({ kind, rowNo }: ImportedEntry) =>
    isOfJobs && SPENDING_KINDS.includes(kind) && earnedIn.has(rowNo);
  const unsure = entries.filter(
    (entry) => !isTold(entry) && !isOfJob(entry) && isUnsure(entry) && !isKept(entry),
  );
  const advances = advancesIn(counted, new Set(unsure));
  const isAsked = (entry: ImportedEntry) => isUnsure(entry) || told.maybePayments.has(entry) || isTold(entry);
  const { unclear, passed } = unclearIn(counted, isAsked, advances, maybeOwners(counted));
  const asked = new Set([...unsure, ...unclear.flatMap((side) => side.entries)].map(placeOf));
  const byParty = toldByParty(counted, atHomeReader(counted), (entry) => asked.has(placeOf(entry)));
  const sold = new Set(byParty.soldAssets.filter(mayBeOwners).map(placeOf));
  return {
    unsure,
    advances,
    unclear: without(unclear, (entry) => sold.has(placeOf(entry))),
    ofLetting: rentsOfOwner(counted),
    ...byParty,
    // Whom else an owner has paid from his account is seen there, and nothing has to be answered.
    ofStrangers: [...byParty.ofStrangers, ...(isOwnersAccount(counted) ? passed : [])],
  };
}
