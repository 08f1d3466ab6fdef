// Entries that may be another year's: mistyped, paid since, or of a book that lacks them.

import type { RecordedDocument } from '#shared/analiz/defter/import/book/duplicates.ts';
import { contentOf, numberOf } from '#shared/analiz/defter/import/book/duplicates.ts';
import {
  type MistypedYear,
  mayBeOfThisYear,
  mistypedYearDoubts,
  mistypedYears,
  oldYearDoubts,
} from '#shared/analiz/defter/import/days/mistyped-years.ts';
import { futureDoubt, rentAheadDoubt } from '#shared/analiz/defter/import/days/turn-of-year.ts';
import { ofYearBefore, yearBeforeDoubt } from '#shared/analiz/defter/import/days/year-before.ts';
import { type Doubt, plainDoubts } from '#shared/analiz/defter/import/doubts.ts';
import { writtenSum } from '#shared/analiz/defter/import/headings/chosen-columns.ts';
import type { ImportedEntry } from '#shared/analiz/defter/import/imported-rows.ts';
import { OF_MONTH } from '#shared/analiz/defter/import/kinds/words.ts';
import { mayPayWithheld } from '#shared/analiz/defter/import/payroll/taxes-paid.ts';
import { mayBeUncounted, whyUncounted } from '#shared/analiz/defter/uncounted.ts';
import { addMonthsClamped, monthOf } from '#shared/dates/months.ts';
import { minorToDecimal, sumMinor } from '#shared/money/minor.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import { cellText } from '#shared/sheets/sheet.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../../db/connection.ts';
import type { BookEntryRow } from '../../../db/stores/analiz/books.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../../db/stores/sirket/periods.ts';
import { returnsDutyReader } from '../duties.ts';
import { lateFees, writtenAfter, writtenBefore } from '../year.ts';
import { type BesideBook, placeOf } from './beside-book.ts';
import { documentKey, named, sumsOf } from './book-sums.ts';
import type { TaxedBook } from './untold-taxes.ts';

/** Of a list's days with another year than those around them such as no book has, by that year or by the right one. */
function untoldMistyped(
  db: Db,
  period: FiscalPeriodRow,
  entries: readonly ImportedEntry[],
  written: readonly BookEntryRow[],
): MistypedYear<ImportedEntry>[] {
  const mistyped = mistypedYears(entries);
  if (!mistyped.length) return [];
  const sums = sumsOf([...writtenBefore(db, period), ...written, ...writtenAfter(db, period)]);
  return mistyped.filter(
    ({ entry, day }) => ![entry.entryDate, day].some((one) => sums.has(writtenSum(one, entry.amountMinor))),
  );
}

/** A list whose every day may bear last year's number, unless the books have most of it. */
function untoldOldYear(
  db: Db,
  period: FiscalPeriodRow,
  entries: readonly ImportedEntry[],
  written: readonly BookEntryRow[],
  today: string,
): readonly ImportedEntry[] {
  const readBooks = () => [...writtenBefore(db, period), ...written, ...writtenAfter(db, period)];
  // A fee is listed with the day of its receipt, however late it is paid.
  const isPaidNow = entries.some(({ collectedOn }) => collectedOn?.slice(0, 4) === today.slice(0, 4));
  if (isPaidNow || !mayBeOfThisYear(entries, period, today, readBooks)) return [];
  const ofMonth = (day: string, minor: number) => writtenSum(monthOf(day), minor);
  const sums = sumsOf(readBooks().map((entry) => ({ ...entry, entryDate: monthOf(entry.entryDate) })));
  // The same rent came a year ago, too: whoever opens this year's book for it means this year.
  const untold = entries.filter(
    ({ entryDate, amountMinor }) =>
      !sums.has(ofMonth(addMonthsClamped(entryDate, 12), amountMinor)) &&
      (entryDate < period.startDate || !sums.has(ofMonth(entryDate, amountMinor))),
  );
  return untold.length * 2 > entries.length ? untold : [];
}

/** Flats pay alike: of a day's equal sums the book may have fewer than the list, which names the others. */
function beyondBook(own: readonly ImportedEntry[], inBook: readonly BookEntryRow[]): ImportedEntry[] {
  const sumOf = ({ entryDate, amountMinor }: RecordedDocument) => writtenSum(entryDate, amountMinor);
  const [written, contents] = [Map.groupBy(inBook, sumOf), new Set(inBook.map(contentOf))];
  return [...Map.groupBy(own, sumOf)].flatMap(([sum, alike]) => {
    const count = written.get(sum)?.length ?? 0;
    const unnamed = alike.filter((entry) => !contents.has(contentOf(entry)));
    return count > 0 && alike.length - unnamed.length === count ? unnamed : [];
  });
}

/**
 * Money and papers of the year before or after come along at the turn of a year: December's rent that was paid in January, an
 * invoice that arrived late. They count in that year's book alone, so it is told where that has neither their number nor their sum.
 */
function untoldInOtherYears(db: Db, period: FiscalPeriodRow, entries: readonly ImportedEntry[]): string[] {
  const years = companyYears(db, period.companyId);
  const { startDate, endDate } = years.fiscalYearOf(period);
  const untoldIn = (own: readonly ImportedEntry[], readBook: typeof writtenBefore, hasBook: boolean) => {
    const inBook = own.length ? readBook(db, period) : [];
    // Nobody keeps the earlier years of a client who came with this one.
    if (!own.length || (hasBook && !inBook.length)) return [];
    const [sums, numbers] = [sumsOf(inBook), new Set(inBook.map(numberOf))];
    const further = new Set(beyondBook(own, inBook));
    const untold = own.filter(
      (entry) =>
        (further.has(entry) || !sums.has(writtenSum(entry.entryDate, entry.amountMinor))) &&
        !(numberOf(entry) && numbers.has(numberOf(entry))),
    );
    const [first] = untold;
    if (!first) return [];
    const names = untold.map(
      ({ entryDate, description, amountMinor }) =>
        `“${description}” (${formatDateTR(entryDate)}, ${formatMoneyMinor(amountMinor)})`,
    );
    const year = years.nameAt(first.entryDate);
    return [
      `${untold.length} kayıt ${year} yılının, ama o yılın defterinde yok (toplam ${formatMoneyMinor(sumMinor(untold.map(({ amountMinor }) => amountMinor)))}): ${named(names)}. Bu döneme eklenmez: başka bir listeyle gelmeyecekse dosyayı ${year} dönemine de yükleyin.`,
    ];
  };
  const [yearBefore, yearAfter] = [addMonthsClamped(startDate, -12), addMonthsClamped(endDate, 12)];
  return [
    ...untoldIn(
      entries.filter(({ entryDate }) => entryDate >= yearBefore && entryDate < startDate),
      writtenBefore,
      true,
    ),
    ...untoldIn(
      entries.filter(({ entryDate }) => entryDate > endDate && entryDate <= yearAfter),
      writtenAfter,
      false,
    ),
  ];
}

/** What was received for an earlier year's documents is this year's, and comes from that year's book alone. */
function paidSinceDoubt(paid: readonly ImportedEntry[], late: readonly BookEntryRow[]): string[] {
  const told = new Set(late.filter(({ collectedOn }) => collectedOn).map(documentKey));
  const untold = paid.filter((entry) => !told.has(documentKey(entry)));
  if (!untold.length) return [];
  const names = untold.map(({ documentNo, counterparty, description }) =>
    [documentNo, counterparty ?? description].filter(Boolean).join(' · '),
  );
  return [
    `${untold.length} makbuz önceki dönemin, ama parası bu dönemde alınmış (toplam ${formatMoneyMinor(sumMinor(untold.map(({ amountMinor }) => amountMinor)))}): ${named(names)}. Geliri bu dönemindir ve bu listeyle eklenmez: önceki dönemin defterinde tahsil gününü girin; makbuz orada yoksa tahsil günüyle oraya ekleyin.`,
  ];
}

/** "Kira Ayı", "İlgili Dönem" */
const MONTH_OF_RENT = /^(?:kira|ilgili|hangi|ait oldugu) (?:ay|donem)i?$/;

/** Below "Brüt Kira" or beside "Kiracı" a row says no more than its months, or has them in a column of their own. */
function rentTextReader({ session, sheet, sheetIndex, rules }: BesideBook['asked']) {
  const given = session.given?.[sheetIndex]?.rows ?? [];
  const rows = given.length === sheet.rows.length ? given : sheet.rows;
  const headings = (rows[rules.headerRow] ?? []).map(normalizeImportText);
  const ofMonth = headings.findIndex((heading) => OF_MONTH.test(heading) || MONTH_OF_RENT.test(heading));
  const isOfRents = headings.some((heading) => /\bkira(?:si|lari|lar|ci|cisi)?\b/.test(heading));
  return ({ description, rowNo }: ImportedEntry): string =>
    isOfRents || ofMonth >= 0
      ? [description, cellText(rows[rowNo - 1]?.[ofMonth]), 'kirası'].filter(Boolean).join(' ')
      : description;
}

/** What may be December's: the duty on a return is owed in January, when it is handed in, though December's least wages had no tax. */
function maybeDecembers<Entry extends ImportedEntry>(db: Db, entries: readonly Entry[]): Entry[] {
  const isDuty = returnsDutyReader(db);
  return entries.filter(
    (entry) =>
      !mayPayWithheld(entry) || !isDuty({ date: entry.entryDate, amount: minorToDecimal(entry.amountMinor) }),
  );
}

/** Rents are earned in the year that brings them, whichever month they are for (GVK md. 72). */
function turnOfYear({ asked, db, rows, known, added }: BesideBook, { letting, all }: TaxedBook): Doubt[] {
  const { bookType, livesOfDues } = asked.rules;
  if (bookType !== 'isletme' || livesOfDues) return [];
  if (letting) return rentAheadDoubt(rows.entries, (entry) => !known.has(entry), all, rentTextReader(asked));
  // What pays a cost that the book has is asked about as such.
  const paying = new Set(rows.payments.map(placeOf));
  return yearBeforeDoubt(
    maybeDecembers(
      db,
      added.filter((entry) => !paying.has(placeOf(entry))),
    ),
    () => writtenBefore(db, asked.period),
  );
}

/** What its user leaves out for the book of the year before. */
export function leftToYearBefore({ asked, db, rows }: BesideBook): ReadonlySet<ImportedEntry> {
  const { bookType, livesOfDues } = asked.rules;
  if (bookType !== 'isletme' || livesOfDues || !rows.leftOut) return new Set();
  const { told, due } = ofYearBefore(maybeDecembers(db, rows.leftOut.entries), () =>
    writtenBefore(db, asked.period),
  );
  return new Set([...told, ...due]);
}

interface OtherYears {
  /** What is asked about the list's own days. */
  ofDays: Doubt[];
  /** What no book of its year has. */
  untold: string[];
  paidSince: Doubt[];
}

export function otherYearsAsked(beside: BesideBook, taxed: TaxedBook): OtherYears {
  const { asked, db, rows, written, known } = beside;
  const { period, rules } = asked;
  const dated = [...rows.entries, ...rows.ofOtherPeriods];
  const mistyped = untoldMistyped(db, period, dated, written);
  const ofOldYear = untoldOldYear(db, period, dated, written, rules.today);
  const isMistyped = new Set<RecordedDocument>([...mistyped.map(({ entry }) => entry), ...ofOldYear]);
  const counts = (entry: ImportedEntry) =>
    !whyUncounted(entry, rules.bookType, rules.livesOfDues) &&
    // Its user leaves it out of that year's book, too.
    (entry.vatMinor !== 0 || !mayBeUncounted(normalizeImportText(entry.description), entry.kind));
  return {
    ofDays: [
      ...futureDoubt(rows.entries, rules.today),
      ...mistypedYearDoubts(
        mistyped.filter(({ entry }) => !known.has(entry)),
        period,
        rules.today,
      ),
      ...(ofOldYear.length ? oldYearDoubts(ofOldYear, period) : []),
      ...turnOfYear(beside, taxed),
    ],
    untold: untoldInOtherYears(
      db,
      period,
      rows.ofOtherPeriods.filter(
        (entry) => !isMistyped.has(entry) && entry.entryDate <= rules.today && counts(entry),
      ),
    ),
    paidSince: plainDoubts(paidSinceDoubt(rows.paidSince, lateFees(db, period))),
  };
}
