// One sale or purchase that two lists tell, whichever of them comes first: as its document, and as the money that came or went
// for it, or its order.

import { addMonths, monthOf } from '../../../../dates/months.ts';
import { formatInteger, formatMoneyMinor } from '../../../../text/display.ts';
import { type Doubt, whetherToTake } from '../doubts.ts';
import { haveOnePayer } from '../owed/payer-of-dues.ts';
import { paidOfOwnLists } from '../payroll/listed-wages.ts';
import { namesTakenOff, supportsIn } from '../payroll/support-taken-off.ts';
import { type DutiesByMonth, namesBesideWages, taxesPaidOf } from '../payroll/taxes-paid.ts';
import { withoutEarlierPurchases } from '../rows/instalments.ts';
import { paidLessCommission } from './card-payouts.ts';
import { contentOf } from './duplicates.ts';
import { paidForEarlier } from './earlier-payrolls.ts';
import {
  alsoToldBy,
  type Document,
  isRent,
  isSales,
  isWage,
  isWithin,
  type ListedEntry,
  listDays,
  papersOf,
  partedBy,
  sumOf,
  textOf,
} from './listed-entries.ts';
import { namesOfAll } from './named-entries.ts';
import { keptBefore, paidAtOnce, paidInParts, paidOf } from './one-payment.ts';
import { areOneTax, isNamedIn, namesOfPair } from './one-thing.ts';
import {
  isPaidToStaff,
  monthOfWages,
  nothingPaid,
  ofSharesUntold,
  type PaidToStaff,
  paidToStaff,
  payrollIn,
} from './paid-payrolls.ts';
import { costsPaidIn, grossWagesIn, staffCostIn } from './staff-cost.ts';

/**
 * Who cancels a payment for its payroll loses the duty that was paid with its taxes, and what the state paid of its premiums. December's
 * payroll may ask about payments that are November's.
 */
function ofPaymentsCancelled(
  { taxes, supports }: PaidByLists<ListedEntry>,
  stored: ReadonlySet<ListedEntry>,
  told: readonly ListedEntry[],
  duties: DutiesByMonth,
): string {
  const [paid, payroll] = [[...stored], [...payrollIn(told)]];
  const [taxesTold, less] = [
    new Map([...taxesPaidOf(paid, payroll, told, duties), ...taxes]),
    new Map([...supportsIn(paid, payroll, duties), ...supports]),
  ];
  const ofTaxes = namesBesideWages(paid.flatMap((entry) => taxesTold.get(entry) ?? []));
  const ofPremiums = namesTakenOff(paid.flatMap((entry) => less.get(entry) ?? []));
  return [
    ofTaxes &&
      ` Vergi ödemesinin içinde ücretlerin vergisinden başka ${ofTaxes} da var: ödemeyi iptal ederseniz onu Kayıtlar sekmesinde gider olarak ekleyin.`,
    ofPremiums &&
      ` SGK ödemesinden ${ofPremiums} düşülmüş: ödemeyi iptal ederseniz onu Kayıtlar sekmesinde gelir olarak ekleyin.`,
  ].join('');
}

/** Wages may be paid in the first half of the next month. */
const areOfOneMonth = (paid: ListedEntry, told: ListedEntry): boolean =>
  monthOf(paid.entryDate) === monthOf(told.entryDate) ||
  (isWage(paid) && monthOfWages(paid) === monthOf(told.entryDate));

/**
 * What earlier files of a list brought; where they tell the same days otherwise than this one, the lists have no more than their headings
 * in common.
 */
function goneOnFrom(
  rows: readonly ListedEntry[],
  earlier: ReadonlySet<ListedEntry>,
  known: readonly ListedEntry[],
): ReadonlySet<ListedEntry> {
  const again = new Set(known.map(contentOf));
  const days = withoutEarlierPurchases(rows)
    .map(({ entryDate }) => entryDate)
    .sort();
  const told = { from: days[0] ?? '', to: days.at(-1) ?? '' };
  const isOther = (entry: ListedEntry) => isWithin(entry.entryDate, told) && !again.has(contentOf(entry));
  return Array.from(earlier).some(isOther) ? new Set() : earlier;
}

/** A month's costs in a column each are one row: its user can't leave out the rent alone, but cancel what the book has of it. */
function partsOfRows<Entry extends ListedEntry>(money: readonly Entry[]): Entry[] {
  const rows = Map.groupBy(
    money.filter((entry) => entry.rowNo !== undefined && !isSales(entry)),
    ({ rowNo }) => rowNo,
  );
  return [...rows.values()].filter(({ length }) => length > 1).flat();
}

export interface PaidByLists<Entry> extends PaidToStaff<Entry> {
  rows: Set<Entry>;
  stored: Set<Entry>;
  /** What the book has with the sums of those rows that nothing else pairs. */
  alike: Map<Entry, Entry>;
  /** The rows that more than a sum makes one with an entry of the book in their month. */
  proven: Set<Entry>;
  /** Money that came, of which another list has the sale to the kuruş. */
  sold: Set<Entry>;
  /** What its user has kept beside another list's of one sum in earlier months, by their names. */
  kept: Set<Entry>;
}

/**
 * The rows of a list that only pay what the book has from another one, and the book's entries that only pay what the list
 * has: each sum counts once where these are left out.
 */
export function paidByLists<Entry extends ListedEntry>(
  rows: readonly Entry[],
  inBook: readonly Entry[],
  livesOfDues = false,
  ofSameList: ReadonlySet<ListedEntry> = new Set(),
  duties: DutiesByMonth = {},
  /** What the book has of those rows: only with it a month's wages stand beside its other costs. */
  known: readonly Entry[] = [],
): PaidByLists<Entry> {
  const sides = [rows, inBook] as const;
  const ofRows = payrollIn([...rows, ...known], inBook);
  const payrolls = [new Set(rows.filter((entry) => ofRows.has(entry))), payrollIn(inBook, rows)];
  // The employer's shares in a payroll are no payment of premiums.
  const besidePayrolls = sides.map((some, at) => some.filter((entry) => !payrolls[at]?.has(entry)));
  const gross = new Set(
    besidePayrolls.flatMap((some, at) => grossWagesIn(some, besidePayrolls[1 - at] ?? [], duties)),
  );
  // The state's support may leave of a gross wage's premiums as large a share as they are of a cost.
  const whole = new Set(
    [
      ...sides.flatMap((some, at) => staffCostIn(some, besidePayrolls[1 - at] ?? [])),
      ...besidePayrolls.flatMap((some, at) => costsPaidIn(some, besidePayrolls[1 - at] ?? [], duties)),
    ].filter((entry) => !gross.has(entry)),
  );
  const [list, book] = sides.map((some, at) => {
    // Beside a payroll another list's wages are its payments.
    const told = new Set(Array.from(payrolls[1 - at] ?? [], ({ entryDate }) => monthOf(entryDate)));
    const isPaid = (month: string) => told.has(month) || told.has(addMonths(month, -1));
    const isOfPayroll = (entry: Entry) =>
      (whole.has(entry) || gross.has(entry)) && !isPaid(monthOf(entry.entryDate));
    const payroll = new Set([...(payrolls[at] ?? []), ...some.filter(isOfPayroll)]);
    const others = some.filter((entry) => !payroll.has(entry));
    return { ...partedBy(others, livesOfDues), payroll: [...payroll] };
  });
  const alike = new Map<Entry, Entry>();
  const [proven, sold, kept] = [new Set<Entry>(), new Set<Entry>(), new Set<Entry>()];
  const ofStaff = nothingPaid<Entry>();
  const found = { alike, proven, sold, kept, ...ofStaff };
  if (!list || !book) return { rows: new Set(), stored: new Set(), ...found };
  const [ofList, ofBook] = [papersOf(list.papers), papersOf(book.papers)];
  const daysOf = new Map([...listDays(rows), ...listDays(inBook)]);
  const earlier = goneOnFrom(rows, ofSameList, known);
  const isOfOther = (entry: Entry) => !earlier.has(entry);
  const keptNames = keptBefore(inBook, earlier, daysOf);
  const ofMonths = new Set([...daysOf].flatMap(([entry, { isSummary }]) => (isSummary ? entry : [])));
  const ofOwnLists = paidOfOwnLists(list.money, book.money.filter(isOfOther), isPaidToStaff);
  const told = (
    money: readonly Entry[],
    own: readonly Document<Entry>[],
    documents: readonly Document<Entry>[],
    payroll: readonly Entry[],
    others: readonly Entry[],
  ) => {
    const beside = { others, earlier, whole, gross, ofOwnLists, ofMonths, duties };
    const wages = paidToStaff(money, payroll, beside, ofStaff);
    const noWages = money.filter((entry) => !wages.has(entry));
    const paid = paidOf(noWages, documents, own, daysOf, earlier).flatMap(
      ({ entry, other, isBySum, isFee }) => {
        // A fee that its own list has once more was corrected, or is another treatment.
        if (isBySum && isSales(entry) && [entry, other].some((one) => ofSameList.has(one))) return [];
        const mayBeTwo = isBySum || (!isSales(entry) && !other.vatMinor && !other.withholdingMinor);
        const isKept = mayBeTwo && keptNames.has(namesOfPair(entry, other));
        if (!isKept && isSales(entry)) sold.add(entry);
        if (isKept) kept.add(entry).add(other);
        else if (isBySum) alike.set(entry, other);
        else if (isFee || areOfOneMonth(entry, other) || areOneTax(entry, other)) proven.add(entry);
        return isKept ? [] : entry;
      },
    );
    const parts = paidInParts(
      noWages.filter((entry) => !paid.includes(entry)),
      documents.filter(({ span }) => span),
    );
    return new Set([...wages, ...paid, ...parts]);
  };
  const ofEarlier = paidForEarlier(book.money, list.payroll, book.payroll, duties);
  const mayBePaid = book.money.filter((entry) => ofMonths.has(entry) || !ofEarlier.has(entry));
  const stored = new Set([
    ...told(mayBePaid, ofBook, [...ofList, ...partsOfRows(list.money).map(alsoToldBy)], list.payroll, rows),
    ...paidLessCommission(book.money.filter(isOfOther), rows),
    ...paidAtOnce(book.money.filter(isOfOther), list.money, daysOf),
  ]);
  const further = book.money.filter((entry) => !stored.has(entry)).map(alsoToldBy);
  const paid = told(list.money, ofList, [...ofBook, ...further], book.payroll, inBook);
  const ofOthers = book.money.filter((entry) => isOfOther(entry) && !stored.has(entry));
  return {
    rows: new Set([
      ...paid,
      ...paidLessCommission(list.money, inBook.filter(isOfOther)),
      ...paidAtOnce(list.money, ofOthers, daysOf),
    ]),
    stored,
    ...found,
  };
}

/**
 * Of the rows that may pay what other lists have, those of which these tell the day, the sum and the payer as well: nobody pays
 * his dues twice a day. Each entry of the book answers for one of them.
 */
export function toldAlike<Entry extends ListedEntry>(
  rows: Iterable<Entry>,
  inBook: readonly ListedEntry[],
): Set<Entry> {
  const placeOf = (entry: ListedEntry) => `${isSales(entry)} ${entry.entryDate} ${entry.amountMinor}`;
  const left = Map.groupBy(inBook, placeOf);
  return new Set(
    Array.from(rows).filter((row) => {
      const alike = left.get(placeOf(row)) ?? [];
      const at = alike.findIndex((own) =>
        isSales(row) ? haveOnePayer(row, own) : isNamedIn(own.counterparty, textOf(row)),
      );
      return at >= 0 && alike.splice(at, 1).length > 0;
    }),
  );
}

export const sharesOf = <Entry>(
  { shares }: PaidByLists<Entry>,
  asked: ReadonlySet<Entry>,
): Map<Entry, number> => new Map([...shares].filter(([entry]) => asked.has(entry)));

interface ListedBook {
  livesOfDues?: boolean;
  /** What other files of the same list brought. */
  ofSameList?: ReadonlySet<ListedEntry>;
  /** What the books of later years have: a list may come after the money that was paid for it. */
  later?: readonly ListedEntry[];
  /** What the year before has: what was paid on its last days may have its document in the new year. */
  before?: readonly ListedEntry[];
  livesOfFees?: boolean;
  /** Documents of the list and the money that is known to have paid them. */
  paid?: ReadonlySet<unknown>;
  duties?: DutiesByMonth;
  /** What else to do about money that came later than its document. */
  ofPayments?: string;
}

/** A fee is earned when it is paid, its VAT owed with its receipt: where a year lies between, both entries stay, each with its part. */
export const FEE_PAID_BEFORE =
  'Serbest meslek kazancı paranın alındığı yılın geliridir (GVK md. 67), KDV’si makbuzun ayında kalır. İkisi aynı paraysa Kayıtlar sekmesinde önceki yılın kaydını iptal edip makbuzun ücreti ve stopajıyla, KDV’siz yeniden ekleyin; sonraki yılın makbuzunda tahsil gününü boş kaydedin.';

/** What to ask before a list's entries are added to a book that has their payments or orders. */
export function twoListsDoubts(
  inBook: readonly ListedEntry[],
  added: readonly ListedEntry[],
  {
    livesOfDues = false,
    ofSameList,
    later = [],
    before = [],
    livesOfFees = false,
    paid = new Set(),
    duties,
    ofPayments = '',
  }: ListedBook = {},
): string[] {
  const isOpen = (entry: ListedEntry) => !paid.has(entry);
  const written = [...before, ...inBook, ...later];
  const ofLists = paidByLists(added.filter(isOpen), written.filter(isOpen), livesOfDues, ofSameList, duties);
  const found = new Set([...written.filter((entry) => !isOpen(entry)), ...ofLists.stored]);
  const earned = new Set(livesOfFees ? before.filter((entry) => found.has(entry) && isSales(entry)) : []);
  const stored = new Set([...found].filter((entry) => !earned.has(entry)));
  const ofYears = [
    ...(before.some((entry) => stored.has(entry)) ? ['önceki'] : []),
    ...(later.some((entry) => stored.has(entry)) ? ['sonraki'] : []),
  ];
  const ofOthers = ofYears.length ? ` (${ofYears.join(' ve ')} yılınkiler için o yılın dönemini seçin)` : '';
  return [
    ...(stored.size
      ? [
          `Bu listedeki satışlar ya da alışlar defterde KDV’siz ve belgesiz ${formatInteger(stored.size)} kayıtla zaten duruyor olabilir (toplam ${formatMoneyMinor(sumOf(stored))}): ${namesOfAll(stored)}. Onlar bu belgelerin siparişi, tahsilatı ya da ödemesiyse iki kez sayılır: öyleyse defterdekileri Kayıtlar sekmesinde iptal edin${ofOthers}.${ofSharesUntold(sharesOf(ofLists, stored))}${ofPaymentsCancelled(ofLists, stored, [...written, ...added], duties ?? {})}${ofPayments}`,
        ]
      : []),
    ...(earned.size
      ? [
          `Bu listedeki makbuzların parası önceki yılın defterinde ${formatInteger(earned.size)} kayıtla gelir sayılmış olabilir (toplam ${formatMoneyMinor(sumOf(earned))}): ${namesOfAll(earned)}. ${FEE_PAID_BEFORE}`,
        ]
      : []),
  ];
}

/** A list of rents by month has December's, which came in January: it is earned in the year that brings it (GVK md. 72). */
export const rentsPaidLaterDoubt = (added: readonly ListedEntry[], later: readonly ListedEntry[]): Doubt[] =>
  whetherToTake(
    [...paidByLists(added, later).rows].filter((entry) => isSales(entry) && isRent(entry)),
    (rents) =>
      `${formatInteger(rents.length)} kira sonraki yılın defterinde de duruyor, parası o yıl gelmiş görünüyor (toplam ${formatMoneyMinor(sumOf(rents))}): ${namesOfAll(rents)}. Aynı kira iki yılda da sayılır; kira alındığı yılın geliridir (GVK md. 72).`,
  );
