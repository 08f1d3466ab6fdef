// What a single-entry book holds of a fiscal year, whichever periods were made for it.
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { type BookSummaryInput, withVatInCost } from '#engine/analiz/books/summary.ts';
import { dearOfStrangers, soldToStrangers } from '#shared/analiz/defter/dear-purchases.ts';
import { type BookEntryKind, PURCHASE_KINDS, SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { lowersNoProfit } from '#shared/analiz/defter/fines.ts';
import { goodsSoldReader } from '#shared/analiz/defter/goods-sold.ts';
import { besideNote, typedSinceLists } from '#shared/analiz/defter/import/again/typed-beside.ts';
import { bothYearsNote } from '#shared/analiz/defter/import/book/both-years.ts';
import { numberOf } from '#shared/analiz/defter/import/book/duplicates.ts';
import { paidInvoices } from '#shared/analiz/defter/import/book/paid-invoices.ts';
import { nameKey } from '#shared/analiz/defter/import/judged/unclear-entries.ts';
import {
  latePremiumsOf,
  owedAtYearsEnd,
  paidAfterYearsEnd,
} from '#shared/analiz/defter/import/payroll/late-premiums.ts';
import { neverPaid, unpaidPremiumsOf } from '#shared/analiz/defter/import/payroll/unpaid-premiums.ts';
import { isOwnHomesRent } from '#shared/analiz/defter/landlords-costs.ts';
import { namesMake } from '#shared/analiz/defter/larger-vehicles.ts';
import { instalmentsNote } from '#shared/analiz/defter/loan-instalments.ts';
import { ORDINARY } from '#shared/analiz/defter/ordinary-words.ts';
import { ownerReader } from '#shared/analiz/defter/owners-money.ts';
import { type BookPart, bookParts } from '#shared/analiz/defter/spans.ts';
import {
  beyondMonthsIncome,
  boughtOnce,
  homeReader,
  isHomeOffice,
  isPaidForCustomer,
  isSpentAtHome,
  mayBeLent,
  mayBeUncounted,
  namesRunningCost,
  PRICE_OF_VEHICLE,
  possibleAssets,
  UNCOUNTED_REASONS,
  whyUncounted,
} from '#shared/analiz/defter/uncounted.ts';
import { atOnce, forEachInSteps, type Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonths, addMonthsClamped, monthEnd, monthOf, monthRange } from '#shared/dates/months.ts';
import { D, Decimal, ZERO } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import { isPartyAbroad } from '#shared/sirket/companies/abroad.ts';
import { isAssociationsBusiness, taxedTypeOn } from '#shared/sirket/companies/association-business.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { bookTypeOn, isFarmer, WITHOUT_PARTNERS } from '#shared/sirket/companies/company-types.ts';
import { FOUNDING_DAY_PLACE, isOfCompany } from '#shared/sirket/periods/company-months.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { monthNames } from '#shared/sirket/periods/quarter-names.ts';
import { formatDateTR, formatMonth } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import { partyKey } from '#shared/text/party-key.ts';
import type { Db } from '../../db/connection.ts';
import { bookTypeOfPeriod, singleEntryTypes } from '../../db/stores/analiz/book-types.ts';
import {
  type BookEntryRow,
  entriesOfDaysInSteps,
  listAssetTrades,
  listBookSummaries,
  listLateIncome,
} from '../../db/stores/analiz/books.ts';
import { monthsOfBusiness } from '../../db/stores/beyanname/declarations.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { type FiscalPeriodRow, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { carNotes, carsWithVat } from './car-notes.ts';
import { clubsBusinessNote } from './club-business.ts';
import { directExpenseLimit } from './direct-limit.ts';
import { netRentsTax, returnsDutyReader } from './duties.ts';
import { NAMED, named, nameOf } from './entry-names.ts';
import {
  deductedThoughCancelled,
  deductedTooMuch,
  differingReturns,
  filedVat,
  forgottenCarries,
} from './filed-vat.ts';
import { depreciatedCosts, depreciationNotes, MONTHS_DEPRECIATED, soldAssetNote } from './fixed-assets.ts';
import type { KeptEntry } from './former-books.ts';
import { hiresThingsOut } from './hired-out.ts';
import { formerLists, premiumsLeftOut } from './import/answers.ts';
import { letsHomes } from './landlord-notes.ts';
import { missingListNotes, missingListsReader } from './missing-lists.ts';
import { missingSales } from './missing-sales.ts';
import { outgrownNote } from './outgrown-book.ts';
import { owedFeeReader } from './owed-fees.ts';
import { monthsOf, unpartedCosts } from './parted-costs.ts';
import { premiumsDue, premiumsTwiceNote, sharesUntoldNote } from './premiums.ts';
import { balancesFromMinor, toEngineEntry, toKeptEntry } from './records.ts';
import { rentNotes, rentsBeside, rentsBesideNote, rentsOf, rentsPaidLater, soldBeside } from './rent-note.ts';
import { returnsNote } from './returned-goods.ts';
import { keepsBackTax, type TaxedEntry, untoldOfFees, untoldOfPaid } from './untold-tax.ts';
import { wagesTaxUntold } from './wages-tax.ts';

/** Archived periods say nothing, but for the one that is looked at. */
const periodsBeside = (db: Db, period: FiscalPeriodRow): FiscalPeriodRow[] =>
  period.status === 'arsiv' ? [period] : listFiscalPeriods(db, period.companyId);

/** Everything that the books hold for the days of the period's fiscal year, cancelled entries, too. */
const recordedInSteps = (db: Db, period: FiscalPeriodRow): Steps<BookEntryRow[]> =>
  entriesOfDaysInSteps(
    db,
    periodsBeside(db, period),
    companyYears(db, period.companyId).fiscalYearOf(period),
  );

const isCancelled = ({ status }: BookEntryRow): boolean => status === 'iptal';

/** What counts of it: each document once. */
export function* writtenInSteps(db: Db, period: FiscalPeriodRow): Steps<BookEntryRow[]> {
  return countedOnce(yield* recordedInSteps(db, period));
}

/** Beside it what was taken back. */
export function* writtenAndCancelledInSteps(
  db: Db,
  period: FiscalPeriodRow,
): Steps<{ written: BookEntryRow[]; cancelled: BookEntryRow[] }> {
  const recorded = yield* recordedInSteps(db, period);
  return { written: countedOnce(recorded), cancelled: recorded.filter(isCancelled) };
}

/** What makes entries of two periods one: a document's number, else all that they tell. */
function identityOf(row: BookEntryRow): string {
  const { entryDate, kind, documentNo, description, vatRate, amountMinor } = row;
  const number = numberOf(row);
  return number
    ? [entryDate, kind, number].join(' ')
    : [entryDate, kind, normalizeImportText(documentNo ?? description), vatRate, amountMinor].join(' ');
}

/** Two sellers may use one number on one day. */
function documentsOf(alike: readonly BookEntryRow[]): Iterable<readonly BookEntryRow[]> {
  const sellerOf = ({ counterparty }: BookEntryRow) => normalizeImportText(counterparty);
  const sellers = Map.groupBy(alike, sellerOf);
  return sellers.has('') ? [alike] : sellers.values();
}

/** What one period's book holds of a document. */
function copyOf(rows: readonly BookEntryRow[]) {
  const standing = rows.filter(({ status }) => status !== 'iptal');
  const newest = rows.reduce((last, row) => (row.updatedAt > last.updatedAt ? row : last));
  return {
    standing,
    changedAt: newest.updatedAt,
    /** By its user, after it was written. */
    isChanged: rows.some(({ version, updatedAt }) => version > 1 && updatedAt === newest.updatedAt),
    content: standing
      .map(({ vatRate, amountMinor }) => `${vatRate} ${amountMinor}`)
      .sort()
      .join(),
    collected: Math.max(...standing.map((row) => (row.collectedOn ? 2 : Number(row.collected)))),
    isNumbered: rows.some(numberOf),
  };
}
type Copy = ReturnType<typeof copyOf>;

/** The newest state of a document decides; of what merely looks alike and nobody has changed, the copy that holds more. */
function decides(one: Copy, other: Copy): boolean {
  const isNewer =
    one.changedAt === other.changedAt ? one.isChanged && !other.isChanged : one.changedAt > other.changedAt;
  const newer = isNewer ? one : other;
  if (newer.isChanged || (newer.isNumbered && one.content !== other.content)) return isNewer;
  // Of as many, those that tell of the payment.
  return (one.standing.length - other.standing.length || one.collected - other.collected) > 0;
}

/** Periods may hold the same days, and so the same documents. */
function countedOnce(rows: readonly BookEntryRow[]): BookEntryRow[] {
  const counted = new Set<BookEntryRow>();
  for (const alike of Map.groupBy(rows, identityOf).values())
    for (const document of documentsOf(alike)) {
      const copies = [...Map.groupBy(document, ({ periodId }) => periodId).values()].map(copyOf);
      const { standing } = copies.reduce((best, copy) => (decides(copy, best) ? copy : best));
      for (const row of standing) counted.add(row);
    }
  return rows.filter((row) => counted.has(row));
}

/** Of earlier years' rows those that still hold: of an archived year, too, but not of one in whose place another came. */
function earlierRows(
  db: Db,
  period: FiscalPeriodRow,
  read: (periods: readonly FiscalPeriodRow[], startDate: string) => BookEntryRow[],
): BookEntryRow[] {
  const { startDate } = companyYears(db, period.companyId).fiscalYearOf(period);
  const periods = listFiscalPeriods(db, period.companyId, { includeArchived: true });
  const live = periods.filter(({ status }) => status !== 'arsiv');
  const isTold = ({ periodId, entryDate: day }: BookEntryRow) => {
    const holding = live.filter((one) => one.startDate <= day && one.endDate >= day);
    return !holding.length || live.some(({ id }) => id === periodId);
  };
  return countedOnce(read(periods, startDate).filter(isTold));
}

const monthsBefore = (startDate: string, months: number) => ({
  startDate: addMonthsClamped(startDate, -months),
  endDate: addDays(startDate, -1),
});

/** What the books hold of the months before the period's fiscal year. */
export const writtenBefore = (db: Db, period: FiscalPeriodRow, months = 12): BookEntryRow[] =>
  earlierRows(db, period, (periods, startDate) =>
    atOnce(entriesOfDaysInSteps(db, periods, monthsBefore(startDate, months))),
  );

/** What was taken back of these months. */
export function takenBackBefore(db: Db, period: FiscalPeriodRow, months: number): BookEntryRow[] {
  const { startDate } = companyYears(db, period.companyId).fiscalYearOf(period);
  const days = monthsBefore(startDate, months);
  return atOnce(entriesOfDaysInSteps(db, periodsBeside(db, period), days)).filter(isCancelled);
}

/** What they hold of the months after it. */
export function writtenAfter(db: Db, period: FiscalPeriodRow, months = 12): BookEntryRow[] {
  const { endDate } = companyYears(db, period.companyId).fiscalYearOf(period);
  const after = { startDate: addDays(endDate, 1), endDate: addMonthsClamped(endDate, months) };
  return countedOnce(atOnce(entriesOfDaysInSteps(db, periodsBeside(db, period), after)));
}

/** Who pays a premium of the year before does so within months, or in instalments that no list names. */
const MONTHS_LATE = 3;

/** Enough to tell a habit from one paper on both sides of the turn. */
const MONTHS_BESIDE = 2;

/**
 * What the books hold next to the period's fiscal year, since a paper may be typed before the turn and listed after it, or
 * the other way round. Of what was typed once in each month, as a rent, the new year's first list only brings the next.
 */
export function writtenBeside(db: Db, period: FiscalPeriodRow): BookEntryRow[] {
  const alike = Map.groupBy(
    writtenBefore(db, period, MONTHS_BESIDE),
    ({ kind, amountMinor }) => `${kind} ${amountMinor}`,
  );
  const isMonthly = (rows: readonly BookEntryRow[]) =>
    rows.length === MONTHS_BESIDE &&
    rows.every(({ source }) => source === 'elle') &&
    new Set(rows.map(({ entryDate }) => monthOf(entryDate))).size === MONTHS_BESIDE;
  return [
    ...[...alike.values()].filter((rows) => !isMonthly(rows)).flat(),
    ...writtenAfter(db, period, MONTHS_BESIDE),
  ];
}

/** Income of earlier years' books of a type that is owed at the beginning of the period's fiscal year. */
function lateIncome(db: Db, period: FiscalPeriodRow, bookType: BookType): BookEntryRow[] {
  const late = earlierRows(db, period, (periods, startDate) => listLateIncome(db, periods, startDate));
  // Whoever kept another book then has declared the income with its document.
  const types = new Map(
    [...new Set(late.map(({ periodId }) => periodId))].map((id) => [
      id,
      bookTypeOfPeriod(db, period.companyId, id),
    ]),
  );
  return late.filter(({ periodId }) => types.get(periodId) === bookType);
}

export const lateFees = (db: Db, period: FiscalPeriodRow): BookEntryRow[] =>
  lateIncome(db, period, 'serbest_meslek');

/** Rents of earlier years that weren't paid in them, to somebody who lives of them. */
export function lateRents(db: Db, period: FiscalPeriodRow): BookEntryRow[] {
  const late = lateIncome(db, period, 'isletme');
  if (!late.length) return [];
  const { startDate } = companyYears(db, period.companyId).fiscalYearOf(period);
  const company = requireCompany(db, period.companyId);
  const rents: BookEntryRow[] = [];
  let endDate = addDays(startDate, -1);
  // Of older ones only those that were paid since.
  const isOfYears = (months: number) =>
    late.some(({ entryDate, collectedOn }) => entryDate <= endDate && (months === 12 || collectedOn));
  for (let months = 12; isOfYears(months); months += 12) {
    const days = { startDate: addMonthsClamped(startDate, -months), endDate };
    const written = writtenBefore(db, period, months + 12).filter(
      ({ entryDate }) => entryDate <= days.endDate,
    );
    rents.push(
      ...rentsPaidLater(company, written, days, () =>
        written.filter((row) => row.entryDate < days.startDate).map((row) => toEngineEntry(row, 'isletme')),
      ),
    );
    endDate = addDays(days.startDate, -1);
  }
  return late.filter(({ id }) => rents.some((rent) => rent.id === id));
}

export interface BookYear {
  /** Those that count. */
  entries: KeptEntry[];
  /** Those that were taken back. */
  cancelled(): KeptEntry[];
  /** The first month of the year that was kept by this book's method. */
  firstMonth: string;
  /** Nothing tells whether the business is as young as its first book, which begins amid a year. */
  mayBeOlder: boolean;
  /** What a part of the year is summed up from. */
  partOf(
    part: BookPart,
    today?: string,
  ): Pick<BookSummaryInput, 'part' | 'entries' | 'gap' | 'notes' | 'ofRent'> & {
    /**
     * Which of its months another office may have kept, and that its profit is still in question: also whoever takes the
     * profit over has to know.
     */
    perhapsLacking: readonly string[];
  };
}

/**
 * Whether a day is of the book's own months. Who leaves the simple method amid a year (GVK md. 46) pays no tax on what he
 * earned by it, and deducts no VAT that he paid then.
 */
function daysOfBook(db: Db, { companyId }: FiscalPeriodRow, bookType: BookType): (day: string) => boolean {
  const typeOn = singleEntryTypes(db, requireCompany(db, companyId));
  return (day) => (typeOn(day) === 'basit_usul') === (bookType === 'basit_usul');
}

const OTHER_METHOD =
  'Yılın bir kısmında basit usul uygulandı. Basit usuldeki kazanç gelir vergisinden müstesnadır (GVK mük. md. 20/A); bu özette yalnız kendi usulünün aylarındaki kayıtlar var.';

/** The entries of a fiscal year as they count in its profit and its VAT. Whatever sums up a book asks here. */
export function* bookYearInSteps(db: Db, period: FiscalPeriodRow, bookType: BookType): Steps<BookYear> {
  const isOwnDay = daysOfBook(db, period, bookType);
  const recorded = yield* recordedInSteps(db, period);
  const written = countedOnce(recorded);
  const rows = written.filter(({ entryDate }) => isOwnDay(entryDate));
  const methodNote = rows.length < written.length ? [OTHER_METHOD] : [];
  yield;
  const years = companyYears(db, period.companyId);
  const { startDate, endDate: yearsEnd } = years.fiscalYearOf(period);
  const company = requireCompany(db, period.companyId);
  const { naceCode, name: companyName } = company;
  const companyType = taxedTypeOn(company, period.endDate);
  let yearBefore: BookEntryRow[] | undefined;
  const rowsBefore = () => (yearBefore ??= writtenBefore(db, period));
  const entriesBefore = () => rowsBefore().map((row) => toEngineEntry(row, bookType));
  const mayLiveOfRents = bookType === 'isletme' && !hiresThingsOut(db, period.companyId);
  const ownRents = mayLiveOfRents
    ? rentsPaidLater({ companyType, naceCode }, rows, { startDate, endDate: yearsEnd }, entriesBefore)
    : [];
  const rentsBefore = bookType === 'isletme' ? lateRents(db, period) : [];
  const booked: KeptEntry[] = [];
  const uncounted: string[] = [];
  const writtenIn = new Map<TaxedEntry, string>();
  const livesOfDues = WITHOUT_PARTNERS.includes(companyType);
  yield* forEachInSteps(rows, (row) => {
    if (ownRents.includes(row)) return;
    const entry = toKeptEntry(row, bookType);
    writtenIn.set(entry, monthOf(row.createdAt));
    const other = whyUncounted({ ...row, kind: entry.kind }, bookType, livesOfDues);
    if (other) uncounted.push(`${nameOf(entry)} özete katılmadı: ${UNCOUNTED_REASONS[other]}.`);
    else booked.push(entry);
  });
  const late = lateFees(db, period).map((row) => toKeptEntry(row, 'serbest_meslek'));
  const own = [...booked];
  booked.push(...late);
  for (const { collectedOn, ...row } of rentsBefore)
    if (collectedOn) booked.push(toKeptEntry({ ...row, collectedOn, entryDate: collectedOn }, bookType));
  const rentsIn = (some: readonly BookEngineEntry[], days: Days) =>
    mayLiveOfRents ? rentsOf({ companyType, naceCode }, some, days, entriesBefore) : null;
  const ofYear = rentsIn(booked, { startDate, endDate: yearsEnd });
  const sold = ofYear ? ofYear.sold : soldBeside({ companyType, naceCode }, booked);
  const entries = sold.length ? booked.filter((entry) => !sold.includes(entry)) : booked;
  const mayBeOlder = years.mayBeOlder && years.beganOn === startDate;
  const isTaxed = bookType !== 'basit_usul' && !livesOfDues;
  const paid = typedPayments(rows, rowsBefore, bookType, isTaxed);
  const cancelled = recorded.filter(isCancelled);
  const typed = typedSinceLists(rows, cancelled).filter(
    (row) => !paid.has(row.id) && !whyUncounted(row, bookType, livesOfDues),
  );
  const formerTrades = () =>
    earlierRows(db, period, (periods, startDate) =>
      listAssetTrades(db, periods, {
        startDate: addMonthsClamped(startDate, -MONTHS_DEPRECIATED),
        endDate: addDays(startDate, -1),
      }),
    )
      .filter(({ entryDate }) => isOwnDay(entryDate))
      .map((row) => toEngineEntry(row, bookType));
  const noLonger = () =>
    cancelled
      .filter((row) => isOwnDay(row.entryDate) && !whyUncounted(row, bookType, livesOfDues))
      .map((row) => toKeptEntry(row, bookType));
  /** What this year and one beside it count twice, by the day on which they meet. */
  const turns = new Map<string, string[]>();
  const ofTurn = (day: string, readBeside: typeof writtenAfter): string[] => {
    const beside = turns.has(day) ? [] : readBeside(db, period, 1);
    const own = rows.filter(({ entryDate }) => monthOf(entryDate) === monthOf(day));
    const [before, after] = day === startDate ? [beside, own] : [own, beside];
    const told = turns.get(day) ?? bothYearsNote(before, after, bookType === 'serbest_meslek');
    turns.set(day, told);
    return told;
  };
  let taxOfRents: ReadonlyMap<string, number> | undefined;
  /** A rent that only a bank tells has no tax of its own, though it is owed with the next return. */
  const withRentsTaxed = (some: readonly KeptEntry[]): readonly KeptEntry[] => {
    taxOfRents ??= keepsBackTax(companyType, bookType)
      ? netRentsTax(db, rows, rowsBefore, yearsEnd)
      : new Map();
    const taxes = taxOfRents;
    return taxes.size
      ? some.map((entry) =>
          taxes.has(entry.id) ? { ...entry, withholding: fromMinor(taxes.get(entry.id) ?? 0) } : entry,
        )
      : some;
  };
  let latePremiums: ReturnType<typeof latePremiumsOf> | undefined;
  let leftOut: ReturnType<typeof premiumsLeftOut> | undefined;
  const ofLeftOut = () => (leftOut ??= premiumsLeftOut(lists()));
  const premiumsPaidLater = () =>
    (latePremiums ??= latePremiumsOf(
      ofLeftOut().premiums,
      { before: rowsBefore, own: rows, after: writtenAfter(db, period, MONTHS_LATE) },
      { startDate, endDate: yearsEnd },
      premiumsDue(db),
      ofLeftOut().isShown,
    ));
  const premiumsUnpaid = (today: string) =>
    unpaidPremiumsOf(
      ofLeftOut().premiums,
      { before: rowsBefore, own: rows, after: writtenAfter(db, period, MONTHS_LATE) },
      today,
      premiumsDue(db),
      ofLeftOut().isShown,
    );
  const entriesAfter = () => writtenAfter(db, period, 1).map((row) => toEngineEntry(row, bookType));
  let listsOfBook: ReturnType<typeof formerLists> | undefined;
  const lists = () => (listsOfBook ??= formerLists(db, period.companyId));
  const instalments = () =>
    lists().flatMap(({ refused }) =>
      refused.flatMap(({ description, instalmentOf }) =>
        instalmentOf ? { description, month: instalmentOf } : [],
      ),
    );
  let missingReader: ReturnType<typeof missingListsReader> | undefined;
  const missingListsIn = () =>
    (missingReader ??= missingListsReader(
      [...rowsBefore(), ...rows, ...writtenAfter(db, period, MONTHS_BESIDE)],
      cancelled,
      lists(),
      ofLeftOut().premiums,
    ));
  return {
    entries,
    cancelled: noLonger,
    mayBeOlder,
    firstMonth:
      monthRange(monthOf(startDate), monthOf(yearsEnd)).find((month) => isOwnDay(monthEnd(month))) ??
      monthOf(startDate),
    partOf(part, today = '') {
      const isInPart = (day: string) => day >= part.startDate && day <= part.endDate;
      const { gap, emptyNote } = gapsOf(db, period, part, entries, isOwnDay);
      const perhapsLacking = [...(mayBeOlder ? [beginsOn(startDate)] : []), ...emptyNote];
      const assets = isTaxed ? expensedAssets(db, entries, part, { bookType, naceCode }) : [];
      const rentsOfPart = rentsIn(entries, part);
      const ofRent = rentNotes(rentsOfPart, writtenIn);
      const beside = ofRent.all.length ? [] : rentsBeside({ companyType, naceCode }, entries);
      const ofSale = soldOwnNote(booked.filter((entry) => sold.includes(entry) && isInPart(entry.date)));
      const ofPart = entries.filter(({ date }) => isInPart(date));
      const untoldTax = [
        ...(bookType === 'serbest_meslek' ? untoldOfFees(ofPart, entries) : []),
        // Who lives of rents keeps back no tax.
        ...(keepsBackTax(companyType, bookType) && !rentsOfPart
          ? [
              ...untoldOfPaid(withRentsTaxed(ofPart), entries, returnsDutyReader(db)),
              ...wagesTaxUntold(db, ofPart, () => lists().flatMap(({ choice }) => choice?.wages ?? [])),
            ]
          : []),
      ];
      const ofPaid = paidNote(
        entries.filter(({ id }) => paid.has(id)),
        part,
      );
      const ofTurns = [
        ...(part.startDate === startDate ? ofTurn(startDate, writtenBefore) : []),
        ...(part.endDate === yearsEnd ? ofTurn(yearsEnd, writtenAfter) : []),
      ];
      const ofSales =
        livesOfDues || rentsOfPart
          ? { months: [], notes: [] }
          : missingSales(
              [...rowsBefore(), ...rows],
              cancelled,
              lists().map(({ proceeds }) => proceeds),
              part,
              today,
            );
      const ofLists = missingListNotes(
        missingListsIn()(part, today, (month) => isOfCompany(years, month)),
        ofSales.months,
      );
      const ofMissing = [...ofSales.notes, ...ofLists];
      const ofProfit = isTaxed
        ? [
            ...ofTurns,
            ...ofMissing,
            ...(part.endDate === yearsEnd
              ? depreciationNotes(
                  entries,
                  formerTrades(),
                  years.taxQuartersOf({ startDate, endDate: yearsEnd }),
                  today > yearsEnd,
                )
              : []),
            ...soldAssetNote(
              entries,
              part,
              formerTrades,
              bookType === 'serbest_meslek' ? (directExpenseLimit(db, part)?.value ?? null) : null,
              soldToStrangers(entries, tradeReader(db, part), { naceCode }),
            ),
            ...lentNote(entries, part),
            ...ofPaid,
            ...fineNote(entries, part),
            ...returnsNote(entries, naceCode, isInPart, (some) => named(some, 'kayıt')),
            ...withheldTwiceNote(entries, part, entriesBefore),
            ...premiumsTwiceNote(db, entries, part, entriesBefore),
            ...(part.endDate === yearsEnd ? owedAtYearsEnd(premiumsPaidLater().owed) : []),
            ...(part.endDate === yearsEnd && today > yearsEnd ? neverPaid(premiumsUnpaid(today)) : []),
            ...paidAfterYearsEnd(premiumsPaidLater().paid.filter(({ paidOn }) => isInPart(paidOn))),
            ...sharesUntoldNote(
              db,
              ofPart,
              () => [...entries, ...entriesAfter()],
              () => ofLeftOut().premiums,
            ),
            ...(bookType === 'serbest_meslek' ? homeOfficeNote(entries, part) : []),
            ...(rentsOfPart
              ? []
              : instalmentsNote(
                  instalments().filter(({ month }) => isInPart(monthEnd(month))),
                  ofPart,
                )),
            ...ownSpendingNote(
              // Whoever lets homes deducts the rent of his own.
              rentsOfPart && letsHomes(rentsOfPart.rents)
                ? entries.filter(({ description }) => !isOwnHomesRent(description))
                : entries,
              part,
              bookType,
              companyName,
            ),
            ...(isAssociationsBusiness(company.companyType, companyName)
              ? handedOverNote(entries, part, companyName)
              : []),
            ...expensedAssetNote(db, assets, part),
            // Who lets his own flats owes no VAT on them.
            ...(ofRent.all.length
              ? []
              : untaxedSalesNote(
                  naceCode,
                  entries.filter((entry) => !beside.includes(entry)),
                  part,
                )),
            ...carNotes(
              db,
              naceCode,
              entries.filter((entry) => !assets.includes(entry)),
              part,
              () => [
                ...formerTrades(),
                ...entries.filter((entry) => entry.kind === 'demirbas' || assets.includes(entry)),
              ],
              entriesBefore,
            ),
            ...ofRent.summary,
            ...rentsBesideNote(beside.filter(({ date }) => isInPart(date))),
          ]
        : [
            ...ofTurns,
            ...ofMissing,
            ...ofPaid,
            ...clubsBusinessNote(
              companyType,
              entries.filter(({ date }) => isInPart(date)),
            ),
          ];
      const returns = filedVat.get().of(db, period.companyId);
      const neverDeducted = (some: readonly BookEngineEntry[]) => carsWithVat(naceCode, some);
      const isOfPart = (month: string) =>
        month >= startDate.slice(0, 7) && month <= part.endDate && isOwnDay(`${month}-01`);
      const isMerchant =
        bookType === 'isletme' &&
        companyType === 'SAHIS' &&
        !isFarmer(companyType, naceCode) &&
        part.endDate === yearsEnd;
      const lastYear = { startDate: addMonthsClamped(startDate, -12), endDate: addDays(startDate, -1) };
      const notes = [
        ...methodNote,
        ...(isMerchant && isOwnDay(lastYear.endDate)
          ? outgrownNote(db, company, entriesBefore(), lastYear)
          : []),
        ...(isMerchant && bookTypeOn(company, addDays(yearsEnd, 1)) !== 'bilanco'
          ? outgrownNote(db, company, entries, { startDate, endDate: yearsEnd })
          : []),
        ...listed(uncounted),
        ...listed(differingReturns(returns, own, isOfPart, noLonger)),
        ...listed(forgottenCarries(returns, own, isOfPart)),
        ...listed(deductedThoughCancelled(returns, own, isOfPart, noLonger)),
        ...listed(deductedTooMuch(returns, own, isOfPart, noLonger, { entriesBefore, neverDeducted })),
        ...owedNote(late, part),
        ...ofSale,
        ...owedRentNote(
          [...rentsBefore, ...ownRents]
            .filter(({ collected, entryDate }) => !collected && entryDate <= part.endDate)
            .map((row) => toEngineEntry(row, bookType)),
        ),
        ...besideNote(typed.filter(({ entryDate }) => isInPart(entryDate))),
        ...ofProfit,
        ...untoldTax,
        ...perhapsLacking,
      ];
      // A landlord has no VAT from which to deduct what his repairs bore, unless he opens a shop later in the year.
      const counted = rentsIn(entries, { startDate, endDate: yearsEnd })
        ? entries.map(withVatInCost)
        : withRentsTaxed(entries);
      return {
        part,
        entries: counted,
        gap,
        notes,
        ofRent: !ofRent.all.length ? undefined : [...ofRent.all, ...ofSale].join(' '),
        perhapsLacking: [...readFirst(ofProfit), ...untoldTax, ...perhapsLacking],
      };
    },
  };
}

const readFirst = (ofProfit: readonly string[]): string[] =>
  ofProfit.length
    ? [`Hesap özetinde bu kazancı değiştirebilecek ${ofProfit.length} uyarı var: önce onları okuyun.`]
    : [];

const beginsOn = (day: string) =>
  `Defter ${formatDateTR(day)} gününde başlıyor. İş daha eskiyse yılın önceki ayları bu özette yok: o ayların dönemini açıp kayıtlarını ekleyin. O gün başladıysa kuruluş tarihini ${FOUNDING_DAY_PLACE} yazın.`;

const listed = (texts: readonly string[]): string[] =>
  texts.length > NAMED
    ? [...texts.slice(0, NAMED), `${texts.length - NAMED} kayıt daha aynı nedenle katılmadı.`]
    : [...texts];

function owedNote(late: readonly BookEngineEntry[], { endDate }: Days): string[] {
  const owed = late.filter(({ earnedOn }) => earnedOn === null || earnedOn > endDate);
  if (!owed.length) return [];
  return [
    `Önceki yıllardan tahsil edilmemiş: ${named(owed, 'gelir')}. Tahsil edilince Kayıtlar sekmesinde tahsil gününü girin; gelir o günün kazancına katılır, KDV’si belgenin gününde kalır.`,
  ];
}

const soldOwnNote = (sold: readonly BookEngineEntry[]): string[] =>
  sold.length
    ? [
        `Kendi malınızın satış bedeli gelire katılmadı: ${named(sold, 'kayıt')}. İşletmeye kayıtlı olmayan taşınmazın satışı ticari kazanç değildir. Satın aldıktan sonra beş yıl içinde sattıysanız kazancını Gelir Vergisi Hesabı’nda “Değer artışı kazancı” kalemiyle hesaplayın (GVK mük. md. 80).`,
      ]
    : [];

const owedRentNote = (owed: readonly BookEngineEntry[]): string[] =>
  owed.length
    ? [
        `Tahsil edilmemiş kira gelire katılmadı: ${named(owed, 'kira')}. Kira tahsil edildiği yılın geliridir (GVK md. 72): tahsil edilince Kayıtlar sekmesinde tahsil gününü girin.`,
      ]
    : [];

const DEDUCTED_KINDS: readonly BookEntryKind[] = ['gider', 'emtia_alis'];

/** What its user has typed as an expense stays one until he changes it. */
function fineNote(entries: readonly BookEngineEntry[], { startDate, endDate }: Days): string[] {
  const fines = entries.filter(
    ({ kind, date, description }) =>
      DEDUCTED_KINDS.includes(kind) && date >= startDate && date <= endDate && lowersNoProfit(description),
  );
  return fines.length
    ? [
        `Gider yazılamayan ödemeler kazançtan düşüldü: ${named(fines, 'kayıt')}. Devlete ödenen ceza ve gecikme zammı (GVK md. 90) ile özel iletişim vergisi (6802 sayılı Kanun md. 39) gider yazılamaz: kaydı iptal edip kanunen kabul edilmeyen gider türüyle yeniden ekleyin.`,
      ]
    : [];
}

/** The tax that was withheld from wages and rents is a part of them. */
const WITHHELD = /\b(?:muhtasar|muhsgk|stopaj)/;

/** A shop may sell for homes, and an electrician wire them; "Evim Mobilya" is a supplier. */
const OWN_HOME =
  /\b(?:kendi ev(?:im|in|i)\w*|evimin|evin (?:elektrigi|dogal ?gazi|suyu|interneti|kirasi|(?:(?:elektrik|dogal ?gaz|su|internet) )?(?:fatura\w*|parasi|gideri|odemesi))|okul taksi[dt]\w*)\b/;

const WAGE = /^(?:maas|ucret|(?:ay|hafta)li[gk]|yevmiye)(?!lar|ler)/;
/** "Oya Tan’ın net maaş avansı", "Ecz. Oya Tan" */
const BESIDE_NAME =
  /^(?:maas\w*|ucret\w*|(?:ay|hafta)li[gk]\w*|yevmiye\w*|avans\w*|odeme\w*|net|brut|[iu]n|n[iu]n|av|dr|dt|ecz)$/;

/**
 * "Oya Tan" in "Oya Tan Eczanesi": many businesses are called after whoever owns them. What is paid in the name of a shop is
 * its staff's, and an owner's own premiums are costs.
 */
function ownersWageReader(company: string): (entry: BookEngineEntry) => boolean {
  const nameIn = (text: string) =>
    text
      .split(' ')
      .filter((word) => !BESIDE_NAME.test(word))
      .join(' ');
  const isOwner = ownerReader(nameIn(normalizeImportText(company)));
  return ({ expenseCategory, description, counterparty }) => {
    const text = normalizeImportText(description);
    const name = nameIn(nameKey(description)) || nameIn(normalizeImportText(counterparty ?? ''));
    return expenseCategory === 'personel' && text.split(' ').some((word) => WAGE.test(word)) && isOwner(name);
  };
}

/**
 * What is typed without VAT and speaks of loans, one's own taxes or a home, which a list's rows are asked about when it comes;
 * and what owners pay themselves as wages.
 */
function ownSpendingNote(
  entries: readonly BookEngineEntry[],
  { startDate, endDate }: Days,
  bookType: BookType,
  company: string,
): string[] {
  const isOwnersWage = ownersWageReader(company);
  const isOfHome = homeReader(entries);
  const own = entries.filter((entry) => {
    const { kind, date, vat, source, description } = entry;
    const text = normalizeImportText(description);
    if (kind !== 'gider' || date < startDate || date > endDate) return false;
    if (isOwnersWage(entry)) return true;
    return (
      source === 'elle' &&
      (vat.isZero() || isOfHome(text) || (bookType === 'isletme' && OWN_HOME.test(text))) &&
      !WITHHELD.test(text) &&
      !lowersNoProfit(description) &&
      !isHomeOffice(text, bookType) &&
      (isSpentAtHome(text) ||
        isOfHome(text) ||
        (vat.isZero() && (mayBeUncounted(text, kind) || isPaidForCustomer(text, entries))))
    );
  });
  return own.length
    ? [
        `Gider olmayabilecek ödemeler kazançtan düşüldü: ${named(own, 'kayıt')}. Kredinin anaparası, kendi verginiz, kişisel harcama, müşteri adına ödenen masraf ve sahibin ya da ortağın kendi ücreti (GVK md. 41) gider değildir: öyleyse kaydı Kayıtlar sekmesinde iptal edin, kredi taksitinin yalnız faizini ekleyin.`,
      ]
    : [];
}

const TO_ASSOCIATION = /\b(?:dernege|vakfa)\b/;
const SHARE_OF_COSTS = /^(?:gider|masraf|harcama)/;

/** What its business hands over to an association is profit, unless it names what it pays for: "Derneğe ödenen elektrik payı". */
function handedOverNote(
  entries: readonly BookEngineEntry[],
  { startDate, endDate }: Days,
  company: string,
): string[] {
  const whole = normalizeImportText(company);
  const handedOver = entries.filter(({ kind, date, vat, withholding, description, counterparty }) => {
    const [text, to] = [description, counterparty].map(normalizeImportText);
    return (
      kind === 'gider' &&
      date >= startDate &&
      date <= endDate &&
      vat.isZero() &&
      withholding.isZero() &&
      ((to && to !== whole && whole.startsWith(to)) || TO_ASSOCIATION.test(text ?? '')) &&
      !text?.split(' ').some((word) => ORDINARY.spent.test(word) || SHARE_OF_COSTS.test(word))
    );
  });
  return handedOver.length
    ? [
        `Derneğe ya da vakfa aktarılan kâr gider sayılmış olabilir: ${named(handedOver, 'kayıt')}. Aktarılan kâr gider değildir: öyleyse kaydı Kayıtlar sekmesinde iptal edin.`,
      ]
    : [];
}

const HALF = D('0.5');
const BURNT_AT_HOME = /\b(?:elektri[kg]|dogal ?gaz|isinma|isitma|aydinlatma|su (?:fatura|para|bedel|gider))/;

/** Whoever works at home deducts the whole rent, but half of its heating and light. */
function homeOfficeNote(entries: readonly BookEngineEntry[], { startDate, endDate }: Days): string[] {
  const isNamed = (isMeant: (text: string) => boolean, wanted: BookEntryKind) => (entry: BookEngineEntry) =>
    entry.kind === wanted && isMeant(normalizeImportText(entry.description));
  const own = entries.filter(({ date }) => date >= startDate && date <= endDate);
  const burnt = (kind: BookEntryKind) => own.filter(isNamed((text) => BURNT_AT_HOME.test(text), kind));
  if (!entries.some(isNamed((text) => isHomeOffice(text, 'serbest_meslek'), 'gider'))) return [];
  const whole = unpartedCosts(burnt('gider'), burnt('kkeg'), HALF);
  const total = whole.reduce((sum, { amount }) => sum.plus(amount), ZERO);
  return whole.length
    ? [
        `Ev ofisin ısıtma ve aydınlatma giderlerinin tamamı (${formatMoney(total)}, ${monthsOf(whole)}) kazançtan düşüldü. Evinin bir kısmını işyeri olarak kullanan, kiranın tamamını, bu giderlerin yarısını indirir (GVK md. 68/1): kaydı iptal edip yarısını gider, yarısını kanunen kabul edilmeyen gider türüyle yeniden ekleyin.`,
      ]
    : [];
}

const MONTHS_OF_RETURN = [1, 3];

/** What was typed when the tax of the rents and wages was paid: its sum is that which their entries have as withheld. */
function withheldTwiceNote(
  entries: readonly BookEngineEntry[],
  { startDate, endDate }: Days,
  yearBefore: () => readonly BookEngineEntry[],
): string[] {
  const isPaid = ({ date, amount }: BookEngineEntry) =>
    MONTHS_OF_RETURN.some((months) => {
      const [first, last] = [addMonths(monthOf(date), -months), addMonths(monthOf(date), -1)];
      const ofReturn = [...yearBefore(), ...entries].filter(
        (entry) => entry.kind === 'gider' && monthOf(entry.date) >= first && monthOf(entry.date) <= last,
      );
      return ofReturn.reduce((sum, { withholding }) => sum.plus(withholding), ZERO).eq(amount);
    });
  const twice = entries.filter(
    (entry) =>
      entry.source === 'elle' &&
      entry.kind === 'gider' &&
      entry.vat.isZero() &&
      entry.withholding.isZero() &&
      WITHHELD.test(normalizeImportText(entry.description)) &&
      entry.date >= startDate &&
      entry.date <= endDate &&
      isPaid(entry),
  );
  return twice.length
    ? [
        `Kesilen stopajın ödemesi ayrıca gider yazılmış görünüyor: ${named(twice, 'kayıt')}. Tutarı önceki ayların kira ve ücretlerinden kesilen stopaja eşit; stopaj onların brüt tutarında zaten gider: kaydı Kayıtlar sekmesinde iptal edin.`,
      ]
    : [];
}

/** A till's "Kredi" is what came by cards: it comes often, or beside the cash of its day and is no many times as much. */
const OFTEN = 3;
const TIMES_CASH = 5;
const BY_CASH = /^(?:nakit|pos|kart)\b/;
const FROM_WHOM = /^.*[dt][ae]n /;

/** What its user has written as income stays it, too. */
function lentNote(entries: readonly BookEngineEntry[], { startDate, endDate }: Days): string[] {
  const textOf = ({ description }: BookEngineEntry) => normalizeImportText(description);
  const received = entries.filter(({ kind, vat }) => kind === 'gelir' && vat.isZero());
  const cash = received.filter((entry) => BY_CASH.test(textOf(entry)));
  const tills = new Set(cash.map(({ date }) => date));
  const mostTaken = Decimal.max(ZERO, ...cash.map(({ amount }) => amount)).times(TIMES_CASH);
  // A grocer's "Ali'den borç" and "Veli'den borç" are what his customers owed.
  const lent = [...Map.groupBy(received, (entry) => textOf(entry).replace(FROM_WHOM, '')).values()]
    .filter((own) => own.length < OFTEN)
    .flat()
    .filter(({ date }) => date >= startDate && date <= endDate)
    .filter((entry) => mayBeLent(textOf(entry)))
    .filter(({ date, amount }) => !tills.has(date) || amount.gt(mostTaken));
  return lent.length
    ? [
        `Borç, depozito ya da sermaye olabilecek para gelir sayıldı: ${named(lent, 'kayıt')}. Geri verilecek ya da işletmeye konulan para gelir değildir: öyleyse kaydı Kayıtlar sekmesinde iptal edin.`,
      ]
    : [];
}

/** What came by cards is in the till's report, too; what a customer pays beforehand is in his invoice. */
const BY_CARD =
  /^(?:(?:gunluk|haftalik|aylik) )?(?:pos|kredi kart\w*|banka kart\w*|kart(?!us|on|vizit|postal)\w*)\b/;
const OF_TILL = /\bz (?:no|rapor)/;
const PAID = /\b(?:kapora|on odeme|odeme|hakedis|tahsil|havale|yatan|gelen)/;
/** Nor is what his money earns at the bank one. */
const NO_SALE = /\b(?:iade|fazla|repo|fon(?:u|lari)?\b|getiri|temettu|kar pay|promosyon)/;

/**
 * Whether a cost is its month's own bill: somebody asks as much month after month, and this one has no other of him. Lists tell
 * its VAT, and who types it may write the whole.
 */
function ownBillReader(rows: readonly BookEntryRow[]): (row: BookEntryRow) => boolean {
  const keyOf = ({ counterparty, description, amountMinor, vatMinor }: BookEntryRow) =>
    `${partyKey(counterparty) || nameKey(description)} ${amountMinor + vatMinor}`;
  const months = Map.groupBy(rows, keyOf);
  return (row) => {
    const same = months.get(keyOf(row)) ?? [];
    const billed = new Set(same.flatMap(({ vatMinor, entryDate }) => (vatMinor ? monthOf(entryDate) : [])));
    const all = new Set(same.map(({ entryDate }) => monthOf(entryDate)));
    return !billed.has(monthOf(row.entryDate)) && all.size >= MONTHLY;
  };
}
const MONTHLY = 3;

/**
 * Typed entries that only pay what this or the last year's book has with its VAT: a list's own ones are asked about when it
 * comes.
 */
function typedPayments(
  rows: readonly BookEntryRow[],
  rowsBefore: () => readonly BookEntryRow[],
  bookType: BookType,
  isTaxed: boolean,
): ReadonlySet<string> {
  if (!rows.some(({ source }) => source === 'elle')) return new Set();
  const taxed = rows.filter((row) => row.vatMinor > 0);
  // The form begins with an invoice, which has a number or VAT.
  const others = rows.flatMap((row) =>
    row.vatMinor
      ? []
      : row.source === 'elle' && !row.documentNo && row.documentType !== 'banka_dekontu'
        ? { ...row, documentType: 'diger' as const }
        : row,
  );
  const { payments, perhaps } = paidInvoices(others, [
    ...rowsBefore().filter((row) => row.vatMinor > 0),
    ...taxed,
  ]);
  const paid = new Set([...payments, ...perhaps].map(({ id }) => id));
  const isSale = ({ kind }: BookEntryRow) => SALES_KINDS.includes(kind);
  const tills = new Set(
    taxed
      .filter(
        (row) => row.source !== 'elle' && isSale(row) && OF_TILL.test(normalizeImportText(row.description)),
      )
      .map(({ entryDate }) => monthOf(entryDate)),
  );
  const hasSales = bookType === 'isletme' && taxed.some(isSale);
  const paysOwedFee = bookType === 'serbest_meslek' ? owedFeeReader(rows, rowsBefore) : () => false;
  const isOwnBill = ownBillReader([...rowsBefore(), ...rows]);
  const isTyped = (row: BookEntryRow) => {
    const text = normalizeImportText(row.description);
    if (!isSale(row)) return paid.has(row.id) && !mayBeUncounted(text, row.kind) && !isOwnBill(row);
    // Dues and gifts pay no invoice.
    if (!isTaxed) return false;
    // Who sells with VAT gets little else at the bank.
    const isOfSale =
      hasSales &&
      !row.vatMinor &&
      !mayBeLent(text) &&
      (row.documentType === 'banka_dekontu' || PAID.test(text)) &&
      ![RIGHTLY_UNTAXED, EXEMPT_SALE, NO_SALE].some((pattern) => pattern.test(text));
    return (
      paid.has(row.id) ||
      isOfSale ||
      paysOwedFee(row) ||
      (tills.has(monthOf(row.entryDate)) && BY_CARD.test(text))
    );
  };
  return new Set(rows.filter((row) => row.source === 'elle' && isTyped(row)).map(({ id }) => id));
}

function paidNote(paid: readonly BookEngineEntry[], { startDate, endDate }: Days): string[] {
  const own = paid.filter(({ date }) => date >= startDate && date <= endDate);
  return own.length
    ? [
        `Faturası ya da Z raporu defterde ayrıca sayılan ödemeler yeniden gelir ya da gider sayılmış olabilir: ${named(own, 'kayıt')}. Öyleyse kaydı Kayıtlar sekmesinde iptal edin.`,
      ]
    : [];
}

/** Of the limit: who earns little pays a month's income for a course or a painter, too. */
const FAR_ABOVE = 5;

/** How many times as much something cost or brought as a thing may that is deducted at once. */
function tradeReader(db: Db, { startDate }: Pick<Days, 'startDate'>) {
  const limit = directExpenseLimit(db, { startDate })?.value;
  return (entry: BookEngineEntry) => ({
    ...entry,
    timesLimit: limit ? entry.amount.div(limit).toNumber() : 0,
    isTaxed: entry.vat.gt(0),
    isFee: entry.withholding.gt(0),
  });
}

/** Things that last, above the price up to which they may be deducted at once. */
function expensedAssets(
  db: Db,
  entries: readonly BookEngineEntry[],
  { startDate, endDate }: Days,
  { bookType, naceCode }: { bookType: BookType; naceCode: string | null },
): BookEngineEntry[] {
  const limit = directExpenseLimit(db, { startDate })?.value;
  const timesLimit = ({ amount }: BookEngineEntry) => (limit ? amount.div(limit).toNumber() : 0);
  const own = entries.filter(({ date }) => date >= startDate && date <= endDate);
  const named = possibleAssets(
    own,
    ({ kind }) => [kind],
    (entry) =>
      timesLimit(entry) > 1 && entry.description !== entry.counterparty
        ? {
            text: normalizeImportText(entry.description),
            timesLimit: timesLimit(entry),
            month: monthOf(entry.date),
            seller: namesRunningCost(entry) ? null : entry.counterparty,
          }
        : null,
    naceCode,
  );
  const unnamed = beyondMonthsIncome(entries).filter(({ amount, description }) =>
    limit?.times(namesMake(description) ? PRICE_OF_VEHICLE : FAR_ABOVE).lt(amount),
  );
  // A shop, a workshop or a haulier uses up dear things that no list of words has: jars, a gearbox, a painter.
  if (limit && bookType === 'serbest_meslek') unnamed.push(...boughtOnce(entries, limit.times(FAR_ABOVE)));
  if (limit) unnamed.push(...depreciatedCosts(entries, limit));
  unnamed.push(
    ...dearOfStrangers(entries, tradeReader(db, { startDate }), {
      naceCode,
      sellsGoods: bookType !== 'serbest_meslek',
    }),
  );
  const isOfHome = homeReader(entries);
  const areGoods = bookType === 'serbest_meslek' ? () => false : goodsSoldReader(entries);
  return own.filter((entry) => {
    const text = normalizeImportText(entry.description);
    const isPrivate = isOfHome(text) && !isHomeOffice(text, bookType);
    return !isPrivate && (named.includes(entry) || (unnamed.includes(entry) && !areGoods(text)));
  });
}

function expensedAssetNote(db: Db, dear: readonly BookEngineEntry[], { startDate }: Days): string[] {
  const limit = directExpenseLimit(db, { startDate });
  return limit && dear.length
    ? [
        `Tamamı kazançtan düşülen demirbaş olabilir: ${named(dear, 'kayıt')}. Değeri ${limit.remark ? 'yılın' : formatMoney(limit.value)} sınırını aşan demirbaş yıllara yayılarak gider olur (VUK md. 313): kaydı iptal edip demirbaş alımı türüyle yeniden ekleyin, amortismanını gider yazın.${limit.remark ? ` ${limit.remark}` : ''}`,
      ]
    : [];
}

/** Sales abroad and of printed books are free of VAT and leave that of the purchases deductible; interest and grants are no sales, nor do authors charge any. */
const RIGHTLY_UNTAXED =
  /\b(?:ihrac\w*|yurt ?disi\w*|export|transit|uluslararasi|diplomat\w*|serbest bolge|faiz\w*|kur farki|destek\w*|destegi|hibe\w*|tesvik\w*|tazminat\w*|telif\w*|kitap\w*|kitab\w*|dergi\w*|gazete\w*)\b/;
/** A stationer sells taxed goods beside his newspapers. */
const SELLS_BOOKS = /^(?:47\D?61|58\D?1)/;
/** Farmers, banks, insurers and landlords mostly charge none (KDVK md. 17/4). */
const EXEMPT_TRADE = /^(?:0[1-3]|6[4-68])/;
const EXEMPT_SALE = /\b(?:kira(?!z)|daire|sigorta|acente|police|piyango|hurda|altin)/;
/** One taxed sale, as of an old car, leaves the others in question. */
const FEW = 0.1;

/** Sales without VAT of the months that have next to none with it, where other months' are taxed: a cash book told them. */
function ofUntaxedMonths(
  untaxed: readonly BookEngineEntry[],
  taxed: readonly BookEngineEntry[],
): BookEngineEntry[] {
  const sumIn = (sales: readonly BookEngineEntry[], month: string) =>
    sales.reduce((sum, { date, amount }) => (monthOf(date) === month ? sum.plus(amount) : sum), ZERO);
  const months = [...new Set([...untaxed, ...taxed].map(({ date }) => monthOf(date)))].map((month) => ({
    month,
    without: sumIn(untaxed, month),
    withVat: sumIn(taxed, month),
  }));
  const usual = months.filter(({ without, withVat }) => without.lte(withVat.times(FEW)));
  const odd = months.filter(
    ({ without, withVat }) =>
      withVat.lte(without.times(FEW)) &&
      // A little scrap or a tip is no month's sales, nor is a grant beside as many taxed ones as ever.
      usual.some((other) => {
        const few = other.withVat.times(FEW);
        return without.gte(few) && withVat.lte(few);
      }),
  );
  return untaxed.filter(({ date }) => odd.some(({ month }) => month === monthOf(date)));
}

/**
 * Who deducts the VAT of what he buys owes that of what he sells: a marketplace's prices and a taxi's fares have it in
 * them. Beside taxed sales only those are in question of which somebody keeps a commission.
 */
function untaxedSalesNote(
  naceCode: string | null,
  entries: readonly BookEngineEntry[],
  { startDate, endDate }: Days,
): string[] {
  if (SELLS_BOOKS.test(naceCode ?? '')) return [];
  const own = entries.filter(({ date }) => date >= startDate && date <= endDate);
  const untaxed = own.filter(
    ({ kind, amount, vat, description, counterparty }) =>
      SALES_KINDS.includes(kind) &&
      amount.gt(ZERO) &&
      vat.isZero() &&
      !RIGHTLY_UNTAXED.test(normalizeImportText(description)) &&
      !isPartyAbroad(counterparty ?? description),
  );
  const taxed = own.filter(({ kind, vat }) => SALES_KINDS.includes(kind) && !vat.isZero());
  const isColumn = (named: RegExp, { description }: BookEngineEntry) =>
    named.test(normalizeImportText(description.split(' · ').at(-1)));
  const orderOf = ({ date, description }: BookEngineEntry) =>
    [date, ...description.split(' · ').slice(0, -1)].join(' · ');
  const charged = new Set(
    own.filter((entry) => entry.kind === 'gider' && isColumn(/komisyon/, entry)).map(orderOf),
  );
  const told =
    taxed.length <= untaxed.length * FEW
      ? untaxed
      : untaxed.filter(
          (sale) => isColumn(/^(?:brut )?satis(?: tutari.*)?$/, sale) && charged.has(orderOf(sale)),
        );
  const sumOf = (rows: readonly BookEngineEntry[], part: 'amount' | 'vat') =>
    rows.reduce((sum, row) => sum.plus(row[part]), ZERO);
  const deducted = sumOf(
    own.filter(({ kind }) => PURCHASE_KINDS.includes(kind)),
    'vat',
  );
  const isTaxable = ({ description, counterparty }: BookEngineEntry) =>
    !EXEMPT_SALE.test(normalizeImportText(`${description} ${counterparty ?? ''}`));
  const mayBear = told.filter(isTaxable);
  const ofAll = sumOf(
    own.filter(({ kind }) => SALES_KINDS.includes(kind)),
    'amount',
  );
  // A little interest beside them, or a grant, leaves a café's sales in question.
  const isWithoutVat =
    mayBear.length > 0 &&
    own.every(({ vat }) => vat.isZero()) &&
    !EXEMPT_TRADE.test(naceCode ?? '') &&
    ofAll.minus(sumOf(mayBear, 'amount')).lte(ofAll.times(FEW));
  if (isWithoutVat)
    return [
      `Satışların hiçbirinde KDV yok (${formatMoney(sumOf(mayBear, 'amount'))}). Tutarların içinde KDV varsa kayıtları iptal edip KDV’sini ayırarak yeniden ekleyin: kazanç azalır, KDV doğar. Satışlar KDV’den istisnaysa bir şey yapmayın.`,
    ];
  const isDeducted = told.length > 0 && deducted.gt(ZERO);
  const ofMonths = EXEMPT_TRADE.test(naceCode ?? '')
    ? []
    : ofUntaxedMonths(
        untaxed.filter((sale) => isTaxable(sale) && !(isDeducted && told.includes(sale))),
        taxed,
      );
  const months = [...new Set(ofMonths.map(({ date }) => monthOf(date)))].sort();
  return [
    isDeducted &&
      `KDV’siz yazılmış satışlar var (${formatMoney(sumOf(told, 'amount'))}), alışların KDV’si (${formatMoney(deducted)}) ise indirildi. Satış tutarlarının içinde KDV varsa kayıtları iptal edip KDV’sini ayırarak yeniden ekleyin: kazanç azalır, KDV doğar. Satışlar ihracatsa bir şey yapmayın; başka bir istisnadaysa alışların KDV’si indirilemez (KDVK md. 30/a).`,
    months.length > 0 &&
      `${months.map(formatMonth).join(', ')} satışlarında KDV yok (${formatMoney(sumOf(ofMonths, 'amount'))}), öbür aylarınkinde var. Tutarların içinde KDV varsa kayıtları iptal edip KDV’sini ayırarak yeniden ekleyin: kazanç azalır, KDV doğar. Satışlar KDV’den istisnaysa bir şey yapmayın.`,
  ].filter((note) => note !== false);
}

/** The months of the part for which returns tell of business, though the book begins after them. */
function declaredBefore(
  db: Db,
  companyId: string,
  { startDate, endDate }: Days,
  entries: readonly BookEngineEntry[],
): Days | null {
  const [firstDay = endDate] = entries.map(({ date }) => date).sort();
  const months = monthsOfBusiness(db, companyId, monthOf(startDate))
    .filter((own) => own.every((month) => month < monthOf(firstDay)))
    .flat()
    .sort();
  const [first, last] = [months.at(0), months.at(-1)];
  return first && last ? { startDate: `${first}-01`, endDate: monthEnd(last) } : null;
}

/**
 * Quarters of the part of which nobody entered more than sums, or nothing at all. Those without an entry before the first
 * one may have been kept elsewhere, as by the office from which a client came: unless returns tell, only the user knows.
 */
function gapsOf(
  db: Db,
  period: FiscalPeriodRow,
  part: BookPart,
  entries: readonly BookEngineEntry[],
  isOwnDay: (day: string) => boolean,
): { gap: string | null; emptyNote: string[] } {
  const { companyId } = period;
  const years = companyYears(db, companyId);
  const periods = periodsBeside(db, period);
  const summed = periods.flatMap((one) => {
    const parts = bookParts(years, one);
    return listBookSummaries(db, { companyId, periodId: one.id }).flatMap((summary) => {
      const own = parts.find(({ span }) => span === summary.span);
      return own && balancesFromMinor(summary, summary.id, summary.source).totals ? [own] : [];
    });
  });
  const touches = (days: Days) => (other: Days) =>
    other.startDate <= days.endDate && other.endDate >= days.startDate;
  const year = years.fiscalYearOf(period);
  const ofYear = entries.filter(({ date }) => date >= year.startDate);
  const declared = ofYear.length
    ? declaredBefore(db, companyId, { startDate: year.startDate, endDate: part.endDate }, ofYear)
    : null;
  const empty: string[] = [];
  const lacking = years.taxQuartersOf(year).flatMap((quarter) => {
    const isOfPart = quarter.startDate <= part.endDate && isOwnDay(quarter.endDate);
    if (!isOfPart || entries.some(({ date }) => date >= quarter.startDate && date <= quarter.endDate))
      return [];
    if (summed.some(touches(quarter))) return `${monthNames(quarter)} yalnız toplam olarak girildi`;
    const isBeforeCompany = years.beganOn !== null && years.beganOn > quarter.endDate;
    if (isBeforeCompany) return [];
    if (!periods.some(touches(quarter))) return `${monthNames(quarter)} için dönem yok`;
    if (!(declared && touches(declared)(quarter)) && entries.some(({ date }) => date > quarter.endDate))
      empty.push(monthNames(quarter));
    return [];
  });
  if (declared && isOwnDay(declared.endDate) && !summed.some(touches(declared)))
    lacking.unshift(`${monthNames(declared)} beyan edilmiş, defterde kaydı yok`);
  const [firstDay = ''] = ofYear.map(({ date }) => date).sort();
  const mayHaveBegunLater =
    (years.beganOn === null || years.mayBeOlder) &&
    !years.openingOf(period) &&
    firstDay > (years.taxQuartersOf(year)[0]?.endDate ?? firstDay);
  return {
    gap: lacking.length
      ? `Özette eksik aylar var: ${lacking.join(', ')}. O ayların kayıtlarını deftere ekleyin.`
      : null,
    emptyNote: empty.length
      ? [
          `Defterde ${empty.join(', ')} aylarının hiç kaydı yok. O ayların defteri başka yerde tutulduysa kayıtlarını ekleyin; bu özet onları kapsamaz.${mayHaveBegunLater ? ` İş daha sonra başladıysa kuruluş tarihini ${FOUNDING_DAY_PLACE} yazın.` : ''}`,
        ]
      : [],
  };
}
