// What of a list only pays, or tells once more, what the book or the list itself counts already.
import { monthOf } from '../../../../dates/months.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { SALES_KINDS } from '../../entries.ts';
import { namesDues } from '../../ordinary-words.ts';
import { paymentsReturned } from '../accounts/came-back.ts';
import { isOfMoney } from '../accounts/carried-rows.ts';
import { monthTold } from '../days/month-told.ts';
import { isLeftOut, placeOf } from '../doubts.ts';
import type { ImportedEntry, ImportedRows } from '../imported-rows.ts';
import type { BookList } from '../list/book-list.ts';
import { ofAwaitedPayroll } from '../payroll/awaited-payroll.ts';
import { ROUNDED } from '../payroll/late-premiums.ts';
import { sumTakenOff, type TakenOff } from '../payroll/support-taken-off.ts';
import { besideWages, type TaxPaid } from '../payroll/taxes-paid.ts';
import { paidInGross } from '../withheld/paid-in-gross.ts';
import type { BookNames } from './book-names.ts';
import { findRepeatedOfList } from './duplicates.ts';
import { isIncome, paidAgain, provenReader } from './left-out-before.ts';
import type { ListedEntry } from './listed-entries.ts';
import { paidFromAbroad } from './paid-from-abroad.ts';
import {
  type CountedInvoice,
  mayComeOfSales,
  type PaidInvoices,
  paidInvoices,
  proceedsIn,
  proceedsOfSales,
  settledBy,
  suppliersPaidAgain,
  type UntaxedSales,
  untaxedSales,
} from './paid-invoices.ts';
import { monthOfWages, payrollIn } from './paid-payrolls.ts';
import { type PaidByLists, paidByLists, toldAlike } from './two-lists.ts';

type Entries = readonly ImportedEntry[];

export interface ToldAlready {
  /** As the book would have the list's entries. */
  asBooked: Entries;
  paid: PaidInvoices<ImportedEntry>;
  ofLists: PaidByLists<ListedEntry>;
  /** Those that surely pay what counts already or came back, and those that may, as the list has them. */
  payments: ReadonlySet<ImportedEntry>;
  /** Payments that came back, and their returns. */
  returned: ReadonlySet<ImportedEntry>;
  maybePayments: ReadonlySet<ImportedEntry>;
  /** Whether dues that another list tells are among the payments. */
  hasDues: boolean;
  /** The others: what still counts. */
  entries: ImportedEntry[];
  /** What may pay something, as the book would have it, and what of that the figures prove. */
  perhaps: Entries;
  doubles: Entries;
  /** What came by cards and from marketplaces. */
  proceeds: Entries;
  /** What of that its user has left out in earlier months, too. */
  leftOutAgain: Entries;
  /** What a gross rent or fee of the book has in it. */
  inGross: ReadonlySet<ImportedEntry>;
  /** Income that may be what came of the book's own sales. */
  untaxed: UntaxedSales | null;
}

export const isOfDues = ({ livesOfDues }: BookList, { kind, description }: ImportedEntry): boolean =>
  livesOfDues === true && kind === 'gelir' && namesDues(normalizeImportText(description));

/** What the book has with VAT: what has none may be its payment. */
export const taxedInvoices = ({ invoices = [] }: BookList): CountedInvoice[] =>
  invoices.filter(({ vatMinor }) => vatMinor > 0);

export const ofOtherLists = ({
  listed = [],
  ofSameList,
}: Pick<BookList, 'listed' | 'ofSameList'>): ListedEntry[] =>
  listed.filter((entry) => !ofSameList?.has(entry));

export const isRentOfYearBefore = ({ startDate }: BookList, entry: ImportedEntry): boolean =>
  SALES_KINDS.includes(entry.kind) &&
  /\bkira/.test(normalizeImportText(entry.description)) &&
  (monthTold(entry) ?? startDate) < monthOf(startDate);

/** Who lives of fees deducts what he has paid (GVK md. 68): December's wages are January's cost where they are paid then. */
const isWagePaidLater = (
  { bookType, startDate }: BookList,
  { ofWages }: Pick<PaidByLists<ListedEntry>, 'ofWages'>,
  entry: ImportedEntry,
): boolean => bookType === 'serbest_meslek' && ofWages.has(entry) && monthOfWages(entry) < monthOf(startDate);

/** Once the payroll of the year before is cancelled its payments are costs like others. */
export const isCostAlone = (
  list: BookList,
  ofLists: PaidByLists<ListedEntry>,
  entry: ImportedEntry,
): boolean => isWagePaidLater(list, ofLists, entry) && ofLists.ofNoPayroll.has(entry);

/** Whether the year before has such a wage in its payroll. */
export const isWageOfYearBefore = (
  list: BookList,
  ofLists: PaidByLists<ListedEntry>,
  entry: ImportedEntry,
): boolean => isWagePaidLater(list, ofLists, entry) && !ofLists.ofNoPayroll.has(entry);

/** What those payrolls have cost beside what this year pays of them: it may have been paid in their own. */
export function restOfYearBefore(
  list: BookList,
  ofLists: PaidByLists<ListedEntry>,
  payments: Entries,
): number {
  const paid = payments.filter((entry) => isWageOfYearBefore(list, ofLists, entry));
  const months = new Set(paid.map(monthOfWages));
  const payroll = [...payrollIn(list.listed ?? [])].filter(({ entryDate }) => months.has(monthOf(entryDate)));
  const paidMinor = paid.map(
    (entry) =>
      entry.amountMinor - besideWages(ofLists.taxes.get(entry)) + sumTakenOff(ofLists.supports.get(entry)),
  );
  const sumOf = (some: readonly number[]) => some.reduce((sum, minor) => sum + minor, 0);
  const rest = sumOf(payroll.map(({ amountMinor }) => amountMinor)) - sumOf(paidMinor);
  return rest > ROUNDED ? rest : 0;
}

/** What this year has paid for the staff of the year before is its cost once, though two of its lists tell it. */
function withPaidAgain(
  ofLists: PaidByLists<ListedEntry>,
  paidLater: Entries,
  { listed = [], startDate, ofSameList }: BookList,
): PaidByLists<ListedEntry> {
  const payroll = payrollIn(paidLater.length ? listed : []);
  const ofYear = listed.filter((entry) => entry.entryDate >= startDate && !payroll.has(entry));
  const again = paidByLists<ListedEntry>(paidLater, paidLater.length ? ofYear : [], false, ofSameList);
  const isOther = (entry: ListedEntry) => !again.rows.has(entry);
  return {
    ...ofLists,
    ofWages: new Set([...ofLists.ofWages].filter(isOther)),
    ofPayroll: new Set([...ofLists.ofPayroll].filter(isOther)),
    ofNoPayroll: new Set([...ofLists.ofNoPayroll].filter(isOther)),
    alike: new Map([...ofLists.alike, ...again.alike]),
  };
}

/** What other lists tell of the same money. */
function toldByLists(list: BookList, asBooked: Entries): PaidByLists<ListedEntry> {
  const { listed = [], ofSameList, livesOfDues, duties } = list;
  const parts = asBooked.map((entry) => list.readParts(entry));
  const knownIn = (some: Entries) =>
    new Set(findRepeatedOfList(some, listed).flatMap((document) => document.known));
  const [asRows, asParts] = [knownIn(asBooked), knownIn(parts.flat())];
  // The book has “Ciro” of a row that says nothing but its column's name.
  const known = new Set(
    asBooked.filter((entry, at) => asRows.has(entry) || parts[at]?.every((part) => asParts.has(part))),
  );
  // A worker's whole cost is no payment of last month's, nor is that of an apprentice beside him.
  const payroll = parts.some((some) => payrollIn(some).size)
    ? payrollIn(parts.flat(), ofOtherLists(list))
    : new Set();
  const ofPayroll = new Set(asBooked.filter((_, at) => parts[at]?.some((part) => payroll.has(part))));
  const own = asBooked.filter((entry) => !known.has(entry) && !ofPayroll.has(entry));
  const ofLists = paidByLists<ListedEntry>(own, listed, livesOfDues, ofSameList, duties, [...known]);
  return withPaidAgain(
    ofLists,
    own.filter((entry) => isWagePaidLater(list, ofLists, entry)),
    list,
  );
}

/** Of two alike only one may have been paid for what the other list has once; two wages may be as much in both. */
function provenOf(
  list: BookList,
  perhaps: Entries,
  { ofLists, paid }: Pick<ToldAlready, 'ofLists' | 'paid'>,
) {
  const ofSum = Map.groupBy(perhaps, ({ kind, amountMinor }) => `${kind} ${amountMinor}`);
  return [...ofSum.values()].flatMap((alike) => {
    const areProven =
      alike.every((entry) => ofLists.proven.has(entry)) ||
      (alike.length === 1 && alike.every((entry) => paid.exact.has(entry)));
    return areProven ? alike.filter((entry) => !isRentOfYearBefore(list, entry)) : [];
  });
}

export interface PayingStaff extends Pick<ToldAlready, 'asBooked'> {
  ofLists: Pick<PaidByLists<ListedEntry>, 'taxes' | 'supports'>;
}

/** The payments of a payroll's taxes that may have other costs in them. */
export const taxesOfPayroll = ({ asBooked, ofLists }: PayingStaff): [ImportedEntry, TaxPaid][] =>
  asBooked.flatMap((entry) => {
    const tax = ofLists.taxes.get(entry);
    return tax?.isOfWages ? [[entry, tax]] : [];
  });

export const supportsOfPayroll = ({ asBooked, ofLists }: PayingStaff): [ImportedEntry, TakenOff][] =>
  asBooked.flatMap((entry) => {
    const less = ofLists.supports.get(entry);
    return less ? [[entry, less]] : [];
  });

export const placedTaxes = (told: ToldAlready): ImportedRows['taxes'] =>
  taxesOfPayroll(told).map(([entry, tax]) => ({ place: placeOf(entry), ...tax }));

/**
 * What may be the money of the book's sales though only its user knows it, as that of a marketplace whose name says no more: all that
 * came, or what he has left out as such before.
 */
function ofSalesBefore(
  others: Entries,
  taxed: readonly CountedInvoice[],
  refused: BookList['refused'] = [],
): Entries {
  const all = others.filter(mayComeOfSales);
  const found = new Set([
    ...(untaxedSales(others, taxed)?.sold ?? []),
    // It comes weeks after the sale.
    ...proceedsOfSales(paidAgain(all, refused), taxed),
  ]);
  return all.filter((entry) => found.has(entry));
}

/**
 * What a terminal or a till adds up for each day and calls nothing: never more than other lists have sold on that day. Which sales these
 * are only its user knows, until he has left it out once.
 */
function ofDaysSold(list: BookList, others: Entries): Entries {
  const came = others.filter(mayComeOfSales);
  const sumsOf = (some: readonly ListedEntry[]) => {
    const sums = new Map<string, number>();
    for (const { entryDate, amountMinor, vatMinor } of some)
      sums.set(entryDate, (sums.get(entryDate) ?? 0) + amountMinor + vatMinor);
    return sums;
  };
  const days = sumsOf(came);
  const sold = sumsOf(ofOtherLists(list).filter(({ kind }) => SALES_KINDS.includes(kind)));
  const isOneName = new Set(came.map(({ description }) => description)).size === 1;
  return isOneName && days.size > 1 && [...days].every(([day, minor]) => minor <= (sold.get(day) ?? 0))
    ? came
    : [];
}

export function toldAlready(list: BookList, all: Entries, names: BookNames): ToldAlready {
  const { livesOfDues, bookType, invoices = [], refused = [], withdrawn = [], settledBefore = [] } = list;
  const livesOfFees = bookType === 'serbest_meslek';
  const asBooked = names.withSigns(all.map(names.nameRent)).map(names.nameWhose);
  const back = isOfMoney(list.headings) ? paymentsReturned(asBooked) : new Set<ImportedEntry>();
  const lasting = asBooked.filter((entry) => !back.has(entry));
  const ofTrade = lasting.filter((entry) => !isOfDues(list, entry));
  const taxed = taxedInvoices(list);
  // Whoever had a statement before its invoices has cancelled what paid them.
  const settled = [...settledBefore, ...settledBy(paidInvoices(withdrawn, taxed, livesOfFees, true))];
  const paid = paidInvoices(ofTrade, taxed, livesOfFees, isOfMoney(list.headings), settled);
  const ofLists = toldByLists(list, lasting);
  const dues = toldAlike(livesOfDues ? ofLists.rows : [], ofOtherLists(list));
  const fromAbroad = paidFromAbroad(isOfMoney(list.headings) ? ofTrade : [], ofOtherLists(list));
  const isPayment = (entry: ImportedEntry) =>
    [paid.payments, dues, back, fromAbroad].some((some) => some.has(entry));
  const sumsPaid = new Set(Array.from(ofLists.rows, ({ amountMinor }) => amountMinor));
  const mayPay = (entry: ImportedEntry) =>
    paid.perhaps.has(entry) && !(paid.bySum.has(entry) && sumsPaid.has(entry.amountMinor));
  const perhaps = asBooked.filter(
    (entry) =>
      !isPayment(entry) && !isCostAlone(list, ofLists, entry) && (ofLists.rows.has(entry) || mayPay(entry)),
  );
  const asked = new Set(perhaps);
  const asListed = (isOne: (entry: ImportedEntry) => boolean) =>
    new Set(all.filter((_, at) => asBooked[at] && isOne(asBooked[at])));
  const payments = asListed(isPayment);
  const maybePayments = asListed((entry) => asked.has(entry));
  const entries = all.filter((entry) => !payments.has(entry));
  const others = entries.filter((entry) => !maybePayments.has(entry));
  const wages = perhaps.filter(
    (entry) => ofLists.ofPayroll.has(entry) && !isWageOfYearBefore(list, ofLists, entry),
  );
  const proceeds = proceedsIn(asBooked, taxed);
  const untaxed = untaxedSales(others, taxed);
  const booked = asBooked.filter((_, at) => all[at] && others.includes(all[at]));
  const doubles = [
    ...new Set([
      ...provenOf(list, perhaps, { ofLists, paid }),
      ...wages,
      ...ofAwaitedPayroll(
        perhaps.filter((entry) => ofLists.ofNoPayroll.has(entry)),
        list.listed ?? [],
        list.ofSameList ?? new Set(),
      ),
      ...proceedsOfSales(proceeds, [...taxed, ...ofOtherLists(list).filter(({ vatMinor }) => !vatMinor)]),
      ...ofSalesBefore(booked, taxed, refused),
      ...ofDaysSold(list, asBooked),
      ...perhaps.filter((entry) => ofLists.sold.has(entry)),
    ]),
  ];
  const leftOut = new Set(list.leftOut);
  return {
    asBooked,
    paid,
    ofLists,
    payments,
    returned: asListed((entry) => back.has(entry)),
    maybePayments,
    hasDues: dues.size > 0,
    entries,
    perhaps,
    doubles,
    proceeds,
    leftOutAgain: [
      ...new Set([
        ...paidAgain(doubles, refused, provenReader(ofLists)),
        ...suppliersPaidAgain(paid, refused).filter((entry) => asked.has(entry)),
      ]),
    ].filter((entry) => !isLeftOut(entry, leftOut)),
    inGross: paidInGross(others, invoices, withdrawn),
    untaxed,
  };
}

/**
 * Whether the money of the same list stood beside an earlier month's sales: its user was asked about it then, and has kept all of
 * it. An account may bring other money each month, and what is as much as a sale may be its payment.
 */
export function wasKeptBesideSales(
  { ofSameList = new Set(), refused = [], withdrawn = [], isAccount, isAccountsList }: BookList,
  now: Entries,
  inBook: readonly CountedInvoice[],
): boolean {
  const isLeftOutOnce =
    refused.some(isIncome) || withdrawn.some((entry) => isIncome(entry) && !entry.vatMinor);
  if (isAccount || isAccountsList || isLeftOutOnce) return false;
  const placeOfSum = ({ entryDate }: CountedInvoice, minor: number) => `${monthOf(entryDate)} ${minor}`;
  const sums = new Set(
    inBook.filter(isIncome).map((entry) => placeOfSum(entry, entry.amountMinor + entry.vatMinor)),
  );
  if (now.some((entry) => sums.has(placeOfSum(entry, entry.amountMinor)))) return false;
  const months = new Set(now.map(({ entryDate }) => monthOf(entryDate)));
  const earlier = Map.groupBy(ofSameList, ({ entryDate }) => monthOf(entryDate));
  return [...earlier].some(([month, entries]) => !months.has(month) && untaxedSales(entries, inBook));
}
