// The money of one list that another one tells, too: by its sum, its day and who paid it.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { FOLDED_MONTH_NAMES } from '../../../../text/dates.ts';
import { firmWords, sameParty } from '../../../../text/party-key.ts';
import { isOrdinaryCost, namesIn } from '../../ordinary-words.ts';
import { areRentsPaid, areToldApartInLists, categoryOf } from '../again/typed-entries.ts';
import { monthTold } from '../days/month-told.ts';
import { flatsIn, haveOnePayer, namesFlat, readOnce } from '../owed/payer-of-dues.ts';
import { areTwoInstalments } from '../rows/instalments.ts';
import { isWithoutInvoice } from '../rows/row-meaning.ts';
import { areOneParty } from './duplicates.ts';
import { toldByDays } from './equal-sums.ts';
import {
  apart,
  areOnceAMonth,
  type Document,
  isMonthly,
  isOfDues,
  isRent,
  isSales,
  isWage,
  isWithin,
  type ListDays,
  type ListedEntry,
  sumOf,
  textOf,
} from './listed-entries.ts';
import {
  areOfTwo,
  areOneTax,
  isCommonSum,
  isNextOf,
  isOneBill,
  isOneThing,
  isUntold,
  namesOfPair,
  ROUND_MINOR,
} from './one-thing.ts';
import { namesFirm, namesFirmAlone } from './paid-invoices.ts';
import { MAY_BE_FEES, namesFeeOf } from './sums-owed.ts';

/** What lists without documents tell of one day; a rent or a wage may come late. */
const NEAR_DAYS = 3;

const LATE_DAYS = 20;

const MONTH_DAYS = 31;

const LARGE_MINOR = 1000_00;

/** A business seldom pays as much twice within days. */
const MUCH_MINOR = 5000_00;

/** Fewer sums may agree by chance. */
const SEVERAL = 2;

/** "Buğday parası", "kalan", "2. taksit", "havale": a part of what a document has whole. */
const FOR_A_PART =
  /\b(?:parasi|kalan|kapora|pesinat|avans|taksit|ara odeme|ode(?:me|ndi|nen)\w*|havale\w*|eft|fast|tahsil\w*)\b/;

const monthPaid = readOnce(monthTold);

/** "ARALIK KİRASI" of January pays what another list has in December. */
const paysMonthOf = (payment: ListedEntry, other: ListedEntry): boolean =>
  isSales(payment) &&
  (isRent(payment) || isOfDues(payment)) &&
  monthOf(payment.entryDate) !== monthOf(other.entryDate) &&
  monthPaid(payment) === monthOf(other.entryDate) &&
  // "KASIM AK KİRA" is that of a tenant.
  !normalizeImportText(other.counterparty).includes(
    FOLDED_MONTH_NAMES[Number(other.entryDate.slice(5, 7)) - 1] ?? '',
  );

/** The next week's list has the next wage. */
const goesOn = (one: ListDays | undefined, other: ListDays | undefined): boolean =>
  one !== undefined && other !== undefined && (one.to < other.from || other.to < one.from);

/** Of a rent that one pays himself, a list may name the place and none of the people. */
const areOfTwoPayers = (one: ListedEntry, other: ListedEntry): boolean =>
  (areRentsPaid(one, other) ? areOneParty : haveOnePayer)(one, other) === false;

/** How many days apart two lists tell what may be one payment; null where it is another. */
function daysBetween<Entry extends ListedEntry>(
  one: Entry,
  other: Entry,
  daysOf: ReadonlyMap<Entry, ListDays>,
): number | null {
  const days = apart(one, other);
  const isToldLater = paysMonthOf(one, other) || paysMonthOf(other, one);
  if (days > MONTH_DAYS && !isToldLater) return null;
  const isOneMonth = isToldLater || monthOf(one.entryDate) === monthOf(other.entryDate);
  const some = (isOne: (entry: ListedEntry) => boolean) => isOne(one) || isOne(other);
  const [own, theirs] = [daysOf.get(one), daysOf.get(other)];
  if (own?.isByMonth || theirs?.isByMonth)
    return isOneMonth || (days <= LATE_DAYS && some(isWage)) ? 0 : null;
  const isOfMonth = isOneMonth && (some(isRent) || some(isOfDues));
  if (isOfMonth || !days) return days;
  return !goesOn(own, theirs) && days <= (some(isRent) ? LATE_DAYS : NEAR_DAYS) ? days : null;
}

const areNextMonths = (one: ListedEntry, other: ListedEntry): boolean =>
  [-1, 1].some((months) => addMonths(monthOf(one.entryDate), months) === monthOf(other.entryDate));

/** A bill of one month's list is paid in the next month: the same thing for the same money. */
function daysUntilPaid<Entry extends ListedEntry>(
  one: Entry,
  other: Entry,
  daysOf: ReadonlyMap<Entry, ListDays>,
): number | null {
  const days = apart(one, other);
  // What a month's wages owe the state is due until the end of the next one.
  if (areOneTax(one, other) && areNextMonths(one, other)) return days;
  const isByMonth = [one, other].some((entry) => daysOf.get(entry)?.isByMonth);
  const isBill = !isSales(one) && !isMonthly(one) && !isMonthly(other);
  const isOfBill = isByMonth || !isCommonSum(one.amountMinor) ? isOneThing : isOneBill;
  return isBill && days <= LATE_DAYS && isOfBill(one, other) ? days : null;
}

/** Nothing but its kuruş tells a payment again that long after it. */
const WITHIN_DAYS = 10;

const sideOf = (entry: ListedEntry, minor: number): string => `${isSales(entry)} ${minor}`;

/** "4.357,00" and "1.711,20", but neither "4.350", to which a day's takings easily come, nor what many patients pay. */
export const hasOwnSum = ({ amountMinor }: ListedEntry): boolean =>
  /[1-9]\d{2,}[1-9]0*$/.test(String(amountMinor));

/**
 * Whether entries of two lists with one sum may be the same money, whatever they are called: "EFT USTA KEMAL" is the owner's
 * "Boya badana". Words make them one on days further apart; they part only round sums, and what several people earn or owe.
 */
function haveOneSum<Entry extends ListedEntry>(
  one: Entry,
  other: Entry,
  isHabit: boolean,
  daysOf: ReadonlyMap<Entry, ListDays>,
): boolean {
  const isOneMonth = monthOf(one.entryDate) === monthOf(other.entryDate);
  const [own, theirs] = [daysOf.get(one), daysOf.get(other)];
  const isByMonth = own?.isByMonth || theirs?.isByMonth;
  const days = isByMonth && isOneMonth ? 0 : apart(one, other);
  if (isSales(one)) {
    const isNoChance = hasOwnSum(one) || (own?.hasFewSales && theirs?.hasFewSales) === true;
    return !isHabit && days <= NEAR_DAYS && isNoChance && haveOnePayer(one, other) !== false;
  }
  if (isHabit ? days > NEAR_DAYS || goesOn(own, theirs) : !isOneMonth && days > WITHIN_DAYS) return false;
  const areOfTwoPeople = areOfTwoPayers(one, other) || areToldApartInLists(one, other);
  if ([one, other].every(isMonthly) && areOfTwoPeople) return false;
  const isCommon = isCommonSum(one.amountMinor);
  // "Kargo", but neither "Fatura ödemesi" nor "Usta Kemal".
  const areTold = [one, other].every((entry) => !isUntold(entry) && isOrdinaryCost(textOf(entry)));
  const isNamed = isOneThing(one, other);
  if (isNamed && days <= NEAR_DAYS) return true;
  if (isOneMonth && (isCommon ? isOneBill : isOneThing)(one, other)) return true;
  if (isCommon)
    return (
      !areTold &&
      one.amountMinor >= ROUND_MINOR &&
      days <= (one.amountMinor < MUCH_MINOR ? NEAR_DAYS : WITHIN_DAYS)
    );
  return days <= (areTold ? NEAR_DAYS : WITHIN_DAYS);
}

/** What a list and others told with one sum in earlier months, and their user has kept: by their names they are two things. */
export function keptBefore<Entry extends ListedEntry>(
  inBook: readonly Entry[],
  earlier: ReadonlySet<unknown>,
  daysOf: ReadonlyMap<Entry, ListDays>,
): Set<string> {
  const keyOf = (entry: Entry) => sideOf(entry, sumOf([entry]));
  const [own, others] = [true, false].map((isOwn) =>
    Map.groupBy(
      inBook.filter((entry) => earlier.has(entry) === isOwn),
      keyOf,
    ),
  );
  return new Set(
    [...(own ?? [])].flatMap(([key, entries]) => {
      const same = others?.get(key) ?? [];
      const isHabit = ![entries, same].every(areOnceAMonth);
      // Those who pay alike are told apart by more than their sums.
      if (isHabit && entries.some(isSales)) return [];
      return entries.flatMap((entry) => {
        const [nearest] = same
          .filter((other) => apart(entry, other) <= NEAR_DAYS || haveOneSum(entry, other, isHabit, daysOf))
          .sort((a, b) => apart(entry, a) - apart(entry, b));
        return nearest ? namesOfPair(entry, nearest) : [];
      });
    }),
  );
}

interface Paid<Entry> {
  entry: Entry;
  /** What it pays, or the same money in another list. */
  other: Entry;
  /** Nothing but their sums and days makes them one. */
  isBySum: boolean;
  /** It comes to what the law leaves of a fee: each month's payment is its own receipt's. */
  isFee: boolean;
}

/** What has a payment's sum: the documents that may be paid by it, and the other payments. */
interface SameSum<Entry> {
  owed: readonly Entry[];
  alike: readonly Entry[];
  /** Several pay as much, or one does so more than once a month. */
  isHabit: boolean;
}

/** Whether a payment pays a document of its sum, by more than that; how many days lie between, and whether it is proven. */
function paidBy<Entry extends ListedEntry>(
  entry: Entry,
  document: Document<Entry>,
  { owed, alike, isHabit }: SameSum<Entry>,
  daysOf: ReadonlyMap<Entry, ListDays>,
  earlier: ReadonlySet<unknown>,
): { days: number; isProof: boolean } | null {
  const isRare = !isCommonSum(entry.amountMinor);
  const [first] = document.entries;
  const days = document.span
    ? isWithin(entry.entryDate, document.span) && apart(entry, first)
    : (daysBetween(entry, first, daysOf) ??
      (earlier.has(entry) || earlier.has(first) ? null : daysUntilPaid(entry, first, daysOf)));
  if (days === false || days === null) return null;
  const some = (isOne: (one: Entry) => boolean) => isOne(entry) || isOne(first);
  const isOfOne = haveOnePayer(entry, first);
  // Another may pay an invoice, but a receipt of dues is no other member's.
  const isOfOther = areOfTwoPayers(entry, first) && some(document.span ? isOfDues : isMonthly);
  if (isOfOther || areOfTwo(entry, first) || isNextOf(entry, first, earlier)) return null;
  const isNamed = document.entries.some((own) => isOneThing(entry, own));
  if (document.span) return { days, isProof: isNamed || isRare };
  // One list may have the flats and the other their owners, and one of months has neither.
  const isToldByDay =
    days === 0 && (some(isMonthly) || (some(isUntold) && some((one) => daysOf.get(one)?.isByMonth === true)));
  const mayBeOfOne = isOfOne === null && ((isRent(entry) && isRent(first)) || isToldByDay);
  // "TOROSLAR EDAŞ" is the owner's "Elektrik": nothing else cost as much that day.
  const isOfDay = ({ entryDate }: Entry) => entryDate === entry.entryDate;
  const isCostOfDay =
    !isSales(entry) && isOfDay(first) && [owed, alike].every((some) => some.filter(isOfDay).length === 1);
  if (!isOfOne && !mayBeOfOne && !isCostOfDay && (isHabit || !isNamed)) return null;
  // Who names its patients beside their treatments has two of them on one day.
  const isOfPayer = isOfOne === true && (some(isMonthly) || some(({ counterparty }) => !counterparty));
  const isOfRent = isRent(entry) || (isRent(first) && namesFlat(entry));
  const isProof =
    isOfPayer ||
    (isCostOfDay && (isRare || isNamed)) ||
    isOneBill(entry, first) ||
    (entry.amountMinor >= LARGE_MINOR && (isRare || isOfRent));
  return { days, isProof };
}

/** Whether money that comes to what is left of a fee is the fee's, by its words. */
const paysFee = <Entry extends ListedEntry>(
  entry: Entry,
  { entries: [first], span }: Document<Entry>,
): boolean =>
  span !== null &&
  isWithin(entry.entryDate, span) &&
  (namesFeeOf(entry, first) ||
    (MAY_BE_FEES.includes(categoryOf(entry)) &&
      !areOfTwo(entry, first) &&
      (isOneThing(entry, first) || isOneThing(first, entry))));

/**
 * The money that documents tell, too: each pays one of them, or one of the money's own list. A common sum proves nothing
 * without a word, unless the lists have several sums in common.
 */
export function paidOf<Entry extends ListedEntry>(
  money: readonly Entry[],
  documents: readonly Document<Entry>[],
  own: readonly Document<Entry>[],
  daysOf: ReadonlyMap<Entry, ListDays>,
  earlier: ReadonlySet<unknown>,
): Paid<Entry>[] {
  const byAmount = Map.groupBy(
    [...documents, ...own].flatMap((document) => document.owedMinor.map((minor) => ({ minor, document }))),
    ({ minor, document }) => sideOf(document.entries[0], minor),
  );
  const asFees = Map.groupBy(
    [...documents, ...own].filter(
      ({ asFeeMinor, owedMinor }) => asFeeMinor !== null && !owedMinor.includes(asFeeMinor),
    ),
    ({ entries: [first], asFeeMinor }) => sideOf(first, asFeeMinor ?? 0),
  );
  const alike = Map.groupBy(money, (entry) => sideOf(entry, entry.amountMinor));
  const isOwn = new Set(own);
  const taken = new Set<Entry | Document<Entry>>();
  const habits = new Map(
    [...alike].map(([key, entries]) => {
      const both = [(byAmount.get(key) ?? []).map(({ document }) => document.entries[0]), entries];
      const areOften = both.map((some) => !areOnceAMonth(some));
      return [
        key,
        {
          // Flats pay alike, and so do patients; a bill that comes once a month may always be as high.
          isHabit: both.some((some, at) => some.length > 1 && (some.some(isSales) || areOften[at])),
          isOften: areOften.some(Boolean),
        },
      ] as const;
    }),
  );
  const pairs = money
    .flatMap((entry) => {
      const key = sideOf(entry, entry.amountMinor);
      const same = byAmount.get(key) ?? [];
      const { isHabit = false, isOften = false } = habits.get(key) ?? {};
      const owed = same.map(({ document }) => document.entries[0]);
      const sums = { owed, alike: alike.get(key) ?? [], isHabit };
      const fees = (asFees.get(key) ?? []).flatMap((document) =>
        paysFee(entry, document)
          ? {
              entry,
              document,
              days: apart(entry, document.entries[0]),
              isProof: true,
              isTold: true,
              isOneSum: false,
              isFee: true,
            }
          : [],
      );
      const others = same.flatMap(({ document }) => {
        const [first] = document.entries;
        const isOfOtherList = !isOwn.has(document) && !earlier.has(entry) && !earlier.has(first);
        const isOneSum = isOfOtherList && haveOneSum(entry, first, isOften, daysOf);
        const told = paidBy(entry, document, sums, daysOf, earlier);
        return (told || isOneSum) && !areTwoInstalments(entry.description, first.description)
          ? {
              entry,
              document,
              days: told?.days ?? apart(entry, first),
              isProof: told?.isProof === true,
              isTold: told !== null,
              isOneSum,
              isFee: false,
            }
          : [];
      });
      return [...others, ...fees];
    })
    // Of payments that are alike the earliest belong together.
    .sort(
      (a, b) =>
        Number(b.isProof) - Number(a.isProof) ||
        Number(b.isOneSum) - Number(a.isOneSum) ||
        a.days - b.days ||
        a.entry.entryDate.localeCompare(b.entry.entryDate) ||
        a.document.entries[0].entryDate.localeCompare(b.document.entries[0].entryDate),
    )
    .filter(({ entry, document }) => {
      const isFree = !taken.has(entry) && !taken.has(document);
      if (isFree) taken.add(entry).add(document);
      return isFree && !isOwn.has(document);
    });
  const told = pairs.filter(({ isTold }) => isTold);
  const proofs = told.filter(({ isProof }) => isProof);
  const areMost = told.length * 2 >= Math.min(money.length, documents.length);
  // Those who pay alike have one sum in common, however many of them there are.
  const sumsOf = (some: typeof told) => new Set(some.map(({ entry }) => entry.amountMinor)).size;
  const areSeveral = sumsOf(proofs) >= SEVERAL || (sumsOf(told) >= SEVERAL && areMost);
  const ofDays = toldByDays(
    told.map(({ entry, document }) => [entry, document.entries[0]] as const),
    [...money, ...[...documents, ...own].flatMap(({ entries }) => entries)],
  );
  const isToldByDays = new Set(Array.from(ofDays, ([entry]) => entry));
  return pairs.flatMap(({ entry, document, isProof, isTold, isOneSum, isFee }) => {
    const isBySum = !isProof && !(isTold && areSeveral) && !isToldByDays.has(entry);
    return isBySum && !isOneSum ? [] : { entry, other: document.entries[0], isBySum, isFee };
  });
}

/** Whom or which flat an entry names; of one that names neither, its row. */
const payerOf = (entry: ListedEntry): string =>
  normalizeImportText(entry.counterparty) ||
  [...namesIn(textOf(entry)), ...flatsIn(entry)].join(' ') ||
  String(entry.sourceRef ?? entry.rowNo);

/** The money that comes to what its payer has for several things of one day, as his dues and a gift. */
export function paidAtOnce<Entry extends ListedEntry>(
  money: readonly Entry[],
  others: readonly Entry[],
  daysOf: ReadonlyMap<Entry, ListDays>,
): Entry[] {
  const ofDays = Map.groupBy(others, (entry) =>
    [entry.entryDate, isSales(entry), payerOf(entry)].join(' '),
  ).values();
  const several = [...ofDays].filter((entries) => entries.length > 1);
  const bySum = Map.groupBy(several, sumOf);
  const isPaidBy = (entry: Entry, other: Entry) =>
    isSales(entry) === isSales(other) &&
    haveOnePayer(entry, other) === true &&
    daysBetween(entry, other, daysOf) !== null;
  return money.filter((entry) =>
    bySum.get(entry.amountMinor)?.some((entries) => entries.every((other) => isPaidBy(entry, other))),
  );
}

/** The money that names whom documents name, and comes to what they do, all at once or in parts. */
export function paidInParts<Entry extends ListedEntry>(
  money: readonly Entry[],
  documents: readonly Document<Entry>[],
): Entry[] {
  const partyOf = ({ entries: [first] }: Document<Entry>) => first.counterparty;
  const parties = [
    ...Map.groupBy(
      documents.filter((document) => firmWords(partyOf(document)).length),
      (document) => `${isSales(document.entries[0])} ${firmWords(partyOf(document)).join(' ')}`,
    ).values(),
  ].flatMap((theirs) => {
    const [first] = theirs;
    return first
      ? { name: partyOf(first), isSales: isSales(first.entries[0]), documents: theirs, own: [] as Entry[] }
      : [];
  });
  const byFirstWord = Map.groupBy(parties, (party) => `${party.isSales} ${firmWords(party.name)[0]}`);
  for (const entry of money) {
    const { entryDate, counterparty, description } = entry;
    if (!isSales(entry) && isWithoutInvoice(description)) continue;
    const words = normalizeImportText(description).split(' ');
    const isNamed = (party: string | null) =>
      counterparty && counterparty !== description
        ? sameParty(counterparty, party)
        : namesFirm(words, firmWords(party));
    const named = [...new Set([...firmWords(counterparty), ...words])]
      .flatMap((word) => byFirstWord.get(`${isSales(entry)} ${word}`) ?? [])
      .find(
        (party) =>
          isNamed(party.name) && party.documents.some(({ span }) => span && isWithin(entryDate, span)),
      );
    named?.own.push(entry);
  }
  return parties.flatMap(({ name, own, documents: theirs }) => {
    const owed = new Set(theirs.flatMap(({ owedMinor }) => owedMinor));
    const owedMinor = theirs.reduce((sum, document) => sum + (document.owedMinor[0] ?? 0), 0);
    const sum = sumOf(own);
    // A farmer may have sold more than what his receipts tell.
    const bills = theirs.some(({ entries }) => entries.some(({ vatMinor }) => vatMinor > 0));
    return own.filter(
      (entry) =>
        owed.has(entry.amountMinor) ||
        owed.has(sum) ||
        sum === owedMinor ||
        (entry.amountMinor < owedMinor &&
          (FOR_A_PART.test(textOf(entry)) ||
            (bills && namesFirmAlone(normalizeImportText(entry.description).split(' '), firmWords(name))))),
    );
  });
}
