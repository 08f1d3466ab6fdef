import { BOOK_ENTRY_KINDS, SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { ownCashDoubt, withMoved } from '#shared/analiz/defter/import/accounts/own-cash.ts';
import {
  correctedDoubts,
  correctionsIn,
  findReplaced,
} from '#shared/analiz/defter/import/again/corrected-list.ts';
import { findGone, goneWarning } from '#shared/analiz/defter/import/again/gone-entries.ts';
import { besideNote, typedBeside } from '#shared/analiz/defter/import/again/typed-beside.ts';
import { findTyped, toldOtherwise, untoldOf } from '#shared/analiz/defter/import/again/typed-entries.ts';
import { boughtBeforeDoubt } from '#shared/analiz/defter/import/book/bought-before.ts';
import { chartedTwiceDoubt } from '#shared/analiz/defter/import/book/charted-twice.ts';
import {
  areOneParty,
  calledOf,
  contentOf,
  findPaidFurther,
  findRepeatedOfList,
  keptOf,
  numberOf,
  type RecordedDocument,
  type RepeatedDocument,
} from '#shared/analiz/defter/import/book/duplicates.ts';
import { cancelledLately, withLeftOut } from '#shared/analiz/defter/import/book/left-out-before.ts';
import {
  isOfList,
  moneyBeside,
  monthsWithIncome,
  otherListsDoubts,
  withMonthsOf,
  withOthers,
} from '#shared/analiz/defter/import/book/other-lists.ts';
import { nameOfDocument, paidBefore, withSettled } from '#shared/analiz/defter/import/book/paid-invoices.ts';
import {
  namesOfAll,
  rentsPaidLaterDoubt,
  twoListsDoubts,
} from '#shared/analiz/defter/import/book/two-lists.ts';
import { toldVatOf, withToldVat } from '#shared/analiz/defter/import/book/vat-told-before.ts';
import {
  type MistypedYear,
  mayBeOfThisYear,
  mistypedYearDoubts,
  mistypedYears,
  oldYearDoubts,
} from '#shared/analiz/defter/import/days/mistyped-years.ts';
import {
  futureDoubt,
  rentAheadDoubt,
  yearBeforeDoubt,
} from '#shared/analiz/defter/import/days/turn-of-year.ts';
import { isLeftOut, plainDoubts, whetherToTake } from '#shared/analiz/defter/import/doubts.ts';
import {
  choiceOf,
  entriesOfList,
  openedAs,
  otherListsReader,
  type WrittenSums,
  withKindOfSheet,
  writtenSum,
} from '#shared/analiz/defter/import/headings/chosen-columns.ts';
import { askedOnce, withAnswersOf } from '#shared/analiz/defter/import/headings/column-questions.ts';
import {
  BOOK_IMPORT_DETECTION,
  validateBookImportMapping,
} from '#shared/analiz/defter/import/headings/layout.ts';
import { besideOpenColumn } from '#shared/analiz/defter/import/headings/open-columns.ts';
import { shownRows } from '#shared/analiz/defter/import/headings/own-headings.ts';
import {
  type ImportedEntry,
  type ImportedRows,
  NOTHING_IMPORTED,
} from '#shared/analiz/defter/import/imported-rows.ts';
import { sourceReader } from '#shared/analiz/defter/import/orders/sold-orders.ts';
import { readingDoubts, withReading } from '#shared/analiz/defter/import/outcome/reading-question.ts';
import { withAnswers } from '#shared/analiz/defter/import/owed/collection.ts';
import { parseBookImportRows } from '#shared/analiz/defter/import/parse-rows.ts';
import { untoldOfWages } from '#shared/analiz/defter/import/payroll/untold-parts.ts';
import { prepareBookSheets } from '#shared/analiz/defter/import/prepare.ts';
import {
  advancesDoubt,
  paymentsDoubt,
  unsureDoubt,
} from '#shared/analiz/defter/import/remarks/entries/asked-entries.ts';
import {
  personOf,
  unreadQuestion,
  withoutLoaded,
} from '#shared/analiz/defter/import/sheets/unread-sheets.ts';
import { isOwnHomesRent } from '#shared/analiz/defter/landlords-costs.ts';
import { mayBeUncounted, whyUncounted } from '#shared/analiz/defter/uncounted.ts';
import {
  defterDosyaSec,
  defterIceAktar,
  defterOnizle,
  type PickedBookFile,
} from '#shared/contracts/analiz/defter-ice-aktar.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { atOnce } from '#shared/data/steps.ts';
import { addMonthsClamped, monthOf } from '#shared/dates/months.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { decimalToMinor, fromMinor, minorToDecimal, sumMinor } from '#shared/money/minor.ts';
import { hiddenRowsDoubt } from '#shared/sheets/best-sheet.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import { cellText } from '#shared/sheets/sheet.ts';
import { isAssociationsBusiness } from '#shared/sirket/companies/association-business.ts';
import { WITHOUT_PARTNERS } from '#shared/sirket/companies/company-types.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { partyKey } from '#shared/text/party-key.ts';
import type { Db } from '../../../db/connection.ts';
import {
  type BookEntryRow,
  companiesWithEntries,
  companiesWithFile,
  entriesOfPeriodInSteps,
  listBookedNames,
  listTaxedEntries,
  listUnnamedCosts,
} from '../../../db/stores/analiz/books.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../../db/stores/sirket/periods.ts';
import { type PickedList, PickedLists } from '../../../files/lists/picked-lists.ts';
import { LIST_FILTERS, type ReadList, readListFile, requireSheet } from '../../../files/lists/read-list.ts';
import { type HandlerContext, todayOf } from '../../../router/context.ts';
import type { Router } from '../../../router/router.ts';
import { ParseWorkerClient } from '../../../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../../../service-deps.ts';
import { otherCompanyWarning, sameFileWarning } from '../../../sirket/companies/other-company.ts';
import { requireBookContext } from '../book-context.ts';
import { clubsBusinessNote } from '../club-business.ts';
import { directExpenseLimit } from '../direct-limit.ts';
import { duplicateError, duplicateNotes } from '../duplicates.ts';
import { assertMonthsOpen, auditNewEntries, storeEntry } from '../entries.ts';
import { firstNamed, letsHomes, ownHomeNote, untoldOfShops, wronglySpent } from '../landlord-notes.ts';
import { rentsOf } from '../rent-note.ts';
import { assumedOfPaid, keepsBackTax, type TaxedEntry, untoldOfFees, untoldOfRents } from '../untold-tax.ts';
import { lateFees, writtenAfter, writtenBefore, writtenBeside, writtenInSteps } from '../year.ts';
import { answersOf, forgetLeftOut, rememberAnswers, toldVats } from './answers.ts';

const PREVIEWED_ROWS = 50;
/** So many entries tell whether another company's book holds the same list. */
const COMPARED_ENTRIES = 20;
/** Longer lists are read on a thread of their own, so that the window stays answered. */
const ROWS_AT_ONCE = 300;
const NAMED_DOCUMENTS = 5;
/** What is paid now may have been bought before the turn of the year. */
const MONTHS_OF_PAYMENT = 2;
/** A year's list of a small business has a few thousand rows. */
export const DEFTER_IMPORT_LIMITS = { maxBytes: 10 * 1_048_576 };

const DIALOG = {
  title: 'Defter-Beyan Sistemi gelir / gider kayıt listesini seçin',
  filters: LIST_FILTERS,
  akis: defterDosyaSec.name,
};

export function registerBookImportHandlers(router: Router, deps: ServiceDeps): void {
  const sessions = new PickedLists({
    ended: 'İçe aktarma oturumu sona erdi. Dosyayı yeniden seçin.',
    elsewhere: 'Dosya başka bir şirket veya dönem için seçilmiş. Dosyayı yeniden seçin.',
  });
  const worker = new ParseWorkerClient(deps.logger);
  router.handle(
    defterDosyaSec,
    (place, ctx, file: ReadList | null) =>
      file
        ? pickedFile(sessions.open({ ...file, ...place, userId: ctx.requireUser().id }), ctx)
        : { status: 'iptal' as const },
    {
      async prepare({ companyId, periodId }, ctx) {
        const { company, period } = requireBookContext(ctx, companyId, periodId);
        const path = await deps.pickFile(DIALOG);
        if (!path) return null;
        const file = await readListFile(path, worker, { ...DEFTER_IMPORT_LIMITS, csvSheetName: 'CSV' });
        const vats = toldVats(ctx, companyId, file.fileName);
        const completed = file.sheets.map((sheet) => withToldVat(sheet, vats));
        const list = { ...file, sheets: completed.map(({ sheet }) => sheet) };
        const { startDate, endDate } = period;
        const livesOfDues = WITHOUT_PARTNERS.includes(company.companyType);
        const said = list.sheets.map(
          (_, at) => answersOf(ctx, { companyId, sheets: list.sheets }, at, company.bookType).said,
        );
        const known = Object.fromEntries(
          list.sheets.map(({ name }, at) => [
            name,
            said[at]?.readings.flatMap(({ columns }) => columns) ?? [],
          ]),
        );
        const given = {
          sheets: list.sheets,
          fileName: list.fileName,
          startDate,
          endDate,
          today: todayOf(ctx),
          livesOfDues,
          known,
          isPickedAgain: said.some(({ choice }) => choice?.sha256 === file.sha256),
          sums: writtenSums(ctx.db, period).sums,
          ownedTitle: livesOfDues ? null : company.name,
        };
        const isLong = list.sheets.some(({ rows }) => rows.length > ROWS_AT_ONCE);
        const sheets = isLong
          ? await worker.run('defterSayfalari', given)
          : prepareBookSheets(given.sheets, given);
        return { ...list, sheets, given: list.sheets, told: completed.map(({ told }) => told) };
      },
    },
  );
  const reading = {
    prepare(input: InputOf<typeof defterOnizle>, ctx: HandlerContext) {
      const { sheet, mappingErrors, ...asked } = askedOf(sessions, input, ctx);
      if (mappingErrors.length) return Promise.resolve(NOTHING_IMPORTED);
      const lastYear = addMonthsClamped(asked.period.startDate, -12);
      const limit = directExpenseLimit(ctx.db, asked.period);
      const written = atOnce(writtenInSteps(ctx.db, asked.period));
      const cancelled = cancelledOf(ctx.db, asked.period);
      const replaced = findReplaced(cancelled, written, new Set(), cancelled);
      const isBeside = besideOpenColumn(sheet.rows, input.headerRow, input.mapping);
      const answers = answersOf(ctx, asked.session, input.sheetIndex, asked.rules.bookType);
      const listed = [...writtenBefore(ctx.db, asked.period, MONTHS_OF_PAYMENT), ...written].filter(
        (entry) => entry.source !== 'elle' && !isBeside(entry),
      );
      const rules = {
        ...asked.rules,
        ...(!sheet.parts && { given: asked.session.given?.[input.sheetIndex]?.rows }),
        booked: listBookedNames(ctx.db, input.companyId, lastYear),
        invoices: listTaxedEntries(ctx.db, input.companyId, lastYear),
        listed,
        ofSameList: entriesOfList(asked.session.fileName, answers.own, answers.otherLists, listed),
        charges: listUnnamedCosts(ctx.db, input.companyId, lastYear),
        moved: movedOf(answers),
        earnedElsewhere: monthsWithIncome(answers.otherLists),
        written: new Set(written.map(contentOf)),
        replaced: new Set(replaced.flatMap((document) => document.known).map(contentOf)),
        withdrawn: cancelled,
        typedNumbers: written.flatMap((entry) => (entry.source === 'elle' ? numberOf(entry) || [] : [])),
        directLimitMinor: limit && decimalToMinor(limit.value),
        leftOut: input.leftOut,
        refused: input.asksAgain ? [] : answers.said.refused,
        settledBefore: [answers.own, ...answers.otherLists].flatMap((list) => list?.paid ?? []),
      };
      return sheet.rows.length > ROWS_AT_ONCE
        ? worker.run('defterKayitlari', { rows: sheet.rows, rules })
        : Promise.resolve(parseBookImportRows(sheet.rows, rules));
    },
  };
  router.handle(
    defterOnizle,
    (input, ctx, rows) => preview(parsedOf(askedOf(sessions, input, ctx), rows, ctx)),
    reading,
  );
  router.handle(
    defterIceAktar,
    (input, ctx, rows) => {
      const parsed = parsedOf(askedOf(sessions, input, ctx), rows, ctx);
      const outcome = store(parsed, input, ctx);
      ctx.afterCommit(() => sessions.close(parsed.session));
      return outcome;
    },
    reading,
  );
}

function pickedFile(session: PickedList, ctx: HandlerContext): PickedBookFile {
  const { token, fileName, format, sheets, companyId, periodId = '' } = session;
  const { company, period } = requireBookContext(ctx, companyId, periodId);
  return {
    status: 'ok',
    token,
    fileName,
    format,
    sheets: sheets.map(({ name, rows }, index) => ({
      index,
      name,
      head: shownRows(rows, session.given?.[index]?.rows ?? [], BOOK_IMPORT_DETECTION.maxScanRows),
    })),
    suggestion: openedAs(
      sheets,
      session,
      (at) => answersOf(ctx, session, at, company.bookType).said,
      writtenSums(ctx.db, period),
    ),
  };
}

function sumsOf(entries: readonly RecordedDocument[]): ReadonlySet<string> {
  const sums = entries.flatMap((entry) => {
    const whole = entry.amountMinor + entry.vatMinor;
    return [entry.amountMinor, whole, whole - keptOf(entry)].map((minor) =>
      writtenSum(entry.entryDate, minor),
    );
  });
  return new Set(sums);
}

/** A list may have its people in the entries' texts alone: "Ece Su · Maaş". */
const peopleIn = (entries: readonly RecordedDocument[]): ReadonlySet<string> =>
  new Set(
    entries.flatMap(({ entryDate, counterparty, description }) =>
      [counterparty, description.split(' · ')[0]].map((name) => personOf(entryDate, name)),
    ),
  );

function writtenSums(db: Db, period: FiscalPeriodRow): WrittenSums {
  const { startDate, endDate } = period;
  const written = atOnce(writtenInSteps(db, period));
  const papers = [...writtenBefore(db, period), ...written];
  return { startDate, endDate, sums: sumsOf(written), people: peopleIn(written), papers };
}

const cancelledOf = (db: Db, { companyId, id }: FiscalPeriodRow) =>
  atOnce(entriesOfPeriodInSteps(db, companyId, id)).filter(({ status }) => status === 'iptal');

type Asked = ReturnType<typeof askedOf>;
type Parsed = ReturnType<typeof parsedOf>;

/** The sheet of the user's file and how he wants it read. */
function askedOf(sessions: PickedLists, input: InputOf<typeof defterOnizle>, ctx: HandlerContext) {
  const { companyId, periodId, token, sheetIndex, headerRow, mapping, defaultKind } = input;
  const { company, period } = requireBookContext(ctx, companyId, periodId);
  const session = sessions.requireSession(token, { companyId, periodId, userId: ctx.requireUser().id });
  const sheet = requireSheet(session, sheetIndex);
  const mappingErrors = validateBookImportMapping(mapping, defaultKind);
  const { startDate, endDate } = period;
  const { bookType, companyType } = company;
  const livesOfDues = WITHOUT_PARTNERS.includes(companyType);
  const rules = {
    headerRow,
    mapping,
    defaultKind,
    bookType,
    livesOfDues,
    ownsItsPlace: companyType === 'APARTMAN',
    naceCode: company.naceCode,
    ownedTitle: livesOfDues ? null : company.name,
    startDate,
    endDate,
    today: todayOf(ctx),
  };
  return { session, sheet, sheetIndex, company, period, mappingErrors, rules };
}

/** What was read of it, with what the book and the other sheets have to say. */
function parsedOf(
  { session, sheet, sheetIndex, company, period, mappingErrors, rules }: Asked,
  read: ImportedRows,
  ctx: HandlerContext,
) {
  const { headerRow, mapping, bookType } = rules;
  const sourceOf = sourceReader(session.fileName, sheet.rows, headerRow);
  const rows = {
    ...read,
    entries: read.entries.map((entry) => ({ ...entry, sourceRef: sourceOf(entry.rowNo) })),
  };
  const written = atOnce(writtenInSteps(ctx.db, period));
  const isBeside = besideOpenColumn(sheet.rows, headerRow, mapping);
  const inBook = written.filter((entry) => !isBeside(entry));
  const cancelled = cancelledOf(ctx.db, period);
  const paidFurther = bookType === 'serbest_meslek' ? findPaidFurther(rows.entries, inBook) : [];
  const further = new Set<RecordedDocument>(
    paidFurther.flatMap(({ known, stored }) => [...known, ...stored]),
  );
  const isNoPart = (entry: RecordedDocument) => !further.has(entry);
  const asInBook = [
    ...paidFurther,
    ...findRepeatedOfList(rows.entries.filter(isNoPart), inBook.filter(isNoPart)),
  ];
  const same = new Set(asInBook.flatMap((document) => document.known));
  const alike = [...asInBook, ...findReplaced(rows.entries, inBook, same, cancelled)];
  const isReplacing = grossReader(cancelled, rows.entries);
  const typed = findTyped(
    rows.entries,
    [...inBook.filter((entry) => !isReplacing(entry)), ...writtenBeside(ctx.db, period)],
    new Set(alike.flatMap((document) => document.known)),
  );
  const repeated = [...alike, ...typed.same.map(toldOtherwise)];
  const known = new Set(repeated.flatMap((document) => document.known));
  const paired = new Set<RecordedDocument>(
    [...typed.same, ...typed.perhaps].flatMap(({ row, stored }) => [row, stored]),
  );
  const isOpen = (entry: RecordedDocument) => !paired.has(entry);
  const keptBeside = new Set(rows.keptBeside);
  const isKept = (entry: RecordedDocument) => isLeftOut(entry, keptBeside);
  const corrections = [
    ...typed.perhaps,
    ...correctionsIn(
      rows.entries.filter((entry) => isOpen(entry) && !isKept(entry)),
      inBook.filter(isOpen),
      known,
    ),
  ];
  const toldAgain = new Set<RecordedDocument>(corrections.flatMap(({ row, stored }) => [row, stored]));
  const isNew = (entry: (typeof rows.entries)[number]) => !known.has(entry);
  const added = rows.entries.filter(isNew).map(toTaxedEntry);
  const earned = [...written.map(toTaxedEntry), ...added];
  const days = earned.map(({ date }) => date).sort();
  const ofRent =
    bookType === 'isletme' && !rules.livesOfDues
      ? rentsOf(company, earned, { startDate: days[0] ?? '', endDate: days.at(-1) ?? '' }, () =>
          writtenBefore(ctx.db, period).map(toTaxedEntry),
        )
      : null;
  const isTaxed = bookType !== 'basit_usul' && !rules.livesOfDues;
  const untoldTax = [
    ...(bookType === 'serbest_meslek' ? untoldOfFees(added, earned) : []),
    ...(ofRent ? notesOfLandlord(ofRent, added, inBook.map(toTaxedEntry)) : []),
    ...(isAssociationsBusiness(company.companyType, company.name)
      ? []
      : clubsBusinessNote(company.companyType, firstNamed(added, inBook.map(toTaxedEntry)))),
  ];
  // The rent of his own home lowers those of the homes that he lets.
  const isDeducted = ({ description }: ImportedEntry) =>
    ofRent !== null && letsHomes(ofRent.rents) && isOwnHomesRent(description);
  const turnOfYear = () => {
    if (bookType !== 'isletme' || rules.livesOfDues) return [];
    // Rents are earned in the year that brings them, whichever month they are for (GVK md. 72).
    return ofRent ? rentAheadDoubt(rows.entries, isNew, earned) : yearBeforeDoubt(rows.entries.filter(isNew));
  };
  const newRows = new Set(rows.entries.filter(isNew).map(({ rowNo }) => rowNo));
  const answers = answersOf(ctx, session, sheetIndex, bookType);
  const months = new Set(rows.entries.map(({ entryDate }) => monthOf(entryDate)));
  const told = [...written, ...rows.entries];
  const ofMonths = told.filter(({ entryDate }) => months.has(monthOf(entryDate)));
  const knownSums = sumsOf([...told, ...ofMonths.map((entry) => ({ ...entry, entryDate: '' }))]);
  const typedSums = (some: readonly BookEntryRow[]) =>
    new Set(
      some.flatMap(({ source, amountMinor, vatMinor }) =>
        source === 'elle' ? [amountMinor, amountMinor + vatMinor] : [],
      ),
    );
  const isOfMonths = ({ entryDate }: BookEntryRow) => months.has(monthOf(entryDate));
  const questions = [
    ...rows.questions,
    // Months that were joined have lost their own columns.
    ...(sheet.parts ?? []).flatMap((part) => untoldOfWages(session.given?.[part]?.rows ?? [])).slice(0, 1),
    ...unreadQuestion(
      session.sheets,
      sheetIndex,
      (day, minor) =>
        (day === null || (day >= period.startDate && day <= period.endDate)) &&
        !knownSums.has(writtenSum(day ?? '', minor)),
      {
        fileName: session.fileName,
        answers: answers.said.answers,
        people: peopleIn(told),
        typed: typedSums(written.filter(isOfMonths)),
        typedBefore: typedSums([
          ...writtenBefore(ctx.db, period, MONTHS_OF_PAYMENT),
          ...written.filter((entry) => !isOfMonths(entry)),
        ]),
      },
    ),
  ];
  const ofColumns = askedOnce({ ...rows, questions }, answers.said.answers, rules.defaultKind);
  // A row that pays what another list has is no correction of that; whoever loads a list anew corrects it.
  const corrected = new Set(
    corrections.flatMap(({ row, stored }) => (known.size || stored.source === 'elle' ? placeOf(row) : [])),
  );
  const payments = rows.payments.filter(
    (entry) => newRows.has(entry.rowNo) && !corrected.has(placeOf(entry)),
  );
  const paying = new Set(payments.map(placeOf));
  const isPayment = (entry: RecordedDocument) => paying.has(placeOf(entry));
  const isOfFees = bookType === 'serbest_meslek';
  const isListed = (entry: RecordedDocument) => entry.source !== 'elle' && !toldAgain.has(entry);
  const ofLists = inBook.filter(isListed);
  // A fee may be paid long after its receipt.
  const later = writtenAfter(ctx.db, period, isOfFees ? 12 : MONTHS_OF_PAYMENT).filter(isListed);
  const newOnes = rows.entries.filter((entry) => isNew(entry) && !toldAgain.has(entry));
  const dated = [...rows.entries, ...rows.ofOtherPeriods];
  const mistyped = untoldMistyped(ctx.db, period, dated, written);
  const ofOldYear = untoldOldYear(ctx.db, period, dated, written, rules.today);
  const isMistyped = new Set<RecordedDocument>([...mistyped.map(({ entry }) => entry), ...ofOldYear]);
  const inBookAlready: ReadonlySet<RecordedDocument> = known;
  const ofOtherYears = untoldInOtherYears(
    ctx.db,
    period,
    rows.ofOtherPeriods.filter(
      (entry) =>
        !isMistyped.has(entry) &&
        entry.entryDate <= rules.today &&
        !whyUncounted(entry, bookType, rules.livesOfDues) &&
        // Its user leaves it out of that year's book, too.
        (entry.vatMinor !== 0 || !mayBeUncounted(normalizeImportText(entry.description), entry.kind)),
    ),
  );
  const suspicions = [
    ...plainDoubts(rows.doubts),
    ...rows.ofRows,
    ...paymentsDoubt(payments, rows),
    ...plainDoubts(ofColumns.doubts),
    ...unsureDoubt(rows.unsure.filter((entry) => newRows.has(entry.rowNo) && !isDeducted(entry))),
    // A rent that is paid ahead is earned at once (GVK md. 72).
    ...(ofRent ? [] : advancesDoubt(rows.advances.filter(({ rowNo }) => newRows.has(rowNo)))),
    ...futureDoubt(rows.entries, rules.today),
    ...mistypedYearDoubts(
      mistyped.filter(({ entry }) => !inBookAlready.has(entry)),
      period,
      rules.today,
    ),
    ...(ofOldYear.length ? oldYearDoubts(ofOldYear, period) : []),
    ...turnOfYear(),
    ...correctedDoubts(corrections, rows.entries, inBook, known, isPayment),
    ...plainDoubts(
      twoListsDoubts(ofLists, newOnes, {
        livesOfDues: rules.livesOfDues,
        ofSameList: entriesOfList(session.fileName, answers.own, answers.otherLists, [...ofLists, ...later]),
        later,
        paid: paidBefore([...ofLists, ...later], newOnes, isOfFees),
        ofPayments: rows.ofPayments,
      }),
    ),
    ...(ofRent ? rentsPaidLaterDoubt(newOnes, later) : []),
    ...boughtBeforeDoubt(rows.entries.filter(isNew), inBook),
    ...whetherToTake(
      cancelledLately(rows.entries.filter(isNew), inBook, cancelled),
      (some) =>
        `Aynı adlı giderleri önceki ayda iptal etmiştiniz; bu dosyada yine ${some.length} tane var (toplam ${formatMoneyMinor(sumMinor(some.map(({ amountMinor }) => amountMinor)))}): ${namesOfAll(some)}. Faturası ya da ödemesi başka bir listeyle geliyorsa iki kez sayılır.`,
    ),
    ...plainDoubts(ownCashDoubt(inBook, rows.moved)),
    ...chartedTwiceDoubt(
      rows.entries.filter((entry) => isNew(entry) && !toldAgain.has(entry) && !isPayment(entry)),
      inBook.filter((entry) => !toldAgain.has(entry)),
    ),
    ...rows.unclear,
    ...plainDoubts(paidSinceDoubt(rows.paidSince, lateFees(ctx.db, period))),
    ...plainDoubts(ofOtherYears),
  ];
  const isNamed = namedReader(suspicions.map(({ text }) => text));
  // Whoever leaves out most of a list's money has answered for it.
  const leftOut = new Set<RecordedDocument>(rows.leftOut?.entries);
  const settled = new Set(rows.settled.map(({ document }) => document));
  const ofOthers = moneyBeside<RecordedDocument>({
    added: [...rows.entries.filter(isNew), ...leftOut],
    inBook,
    isAsked: (entry) =>
      leftOut.has(entry) ||
      (entry.vatMinor !== 0 && settled.has(nameOfDocument(entry))) ||
      toldAgain.has(entry) ||
      isPayment(entry) ||
      isNamed(entry) ||
      isKept(entry) ||
      (rows.mayPaySales && entry.vatMinor !== 0 && SALES_KINDS.includes(entry.kind)),
    own: answers.own,
    others: answers.otherLists,
  });
  const doubts = [
    ...plainDoubts(
      readingDoubts(
        {
          reading: rows.reading,
          whole: rows.leftOut?.reading,
          kind: rules.defaultKind,
          isTaxed,
          asked: rows.questions.flatMap(({ headings }) => headings),
        },
        answers.said.readings,
      ),
    ),
    ...otherListsDoubts(ofOthers),
    ...suspicions,
  ];
  const titles = sheet.rows.slice(0, headerRow).flatMap((row) => row.map(cellText).filter(Boolean));
  const otherCompany =
    otherCompanyWarning(ctx, period.companyId, titles) ??
    sameFileWarning(ctx, period.companyId, (others) => {
      const holders = companiesWithFile(ctx.db, others, session.sha256);
      // Where some rows don't count, the rest may be nothing but the fees that every client's bank takes on one day.
      return holders.size || rows.leftOut || rows.skipped.length
        ? holders
        : companiesWithEntries(ctx.db, others, rows.entries.slice(0, COMPARED_ENTRIES));
    });
  const { collected, collectedOn } = withAnswers(
    sheet.rows.slice(headerRow + 1),
    sheet.rows[headerRow] ?? [],
    mapping,
    bookType,
  );
  const tellsCollection = collected !== undefined || collectedOn !== undefined;
  const unheard =
    tellsCollection && bookType === 'serbest_meslek' ? changedCollections(inBook, repeated) : [];
  const ofYearBefore = rows.cancelled.some(({ entryDate }) => entryDate < period.startDate)
    ? writtenBefore(ctx.db, period)
    : [];
  const readRows = new Set(rows.entries.map(({ rowNo }) => rowNo));
  const isOfOtherList = otherListsReader(session.fileName, answers.own, answers.otherLists);
  const changed = [
    changedAmounts(repeated, new Set(cancelled.map(contentOf)), rows.entries),
    // Who has cancelled all of a list reads it anew.
    known.size
      ? cancelledBefore(
          rows.entries.filter((entry) => !known.has(entry)),
          cancelled,
        )
      : null,
    stillCounted(findRepeatedOfList(rows.cancelled, inBook), rows.entries, repeated),
    stillCounted(findRepeatedOfList(rows.cancelled, ofYearBefore), rows.entries, repeated, 'önceki yılın '),
    goneWarning(
      findGone(
        rows.entries,
        inBook.filter((entry) => !isOfOtherList(entry)),
        [...repeated, ...corrections].flatMap(({ stored }) => stored),
        (entry) => isOfList(answers.said.months, entry),
        rows.entries.every((entry) => known.has(entry)),
      ),
      sheet.rows.filter((_, index) => index > headerRow && !readRows.has(index + 1)),
    ),
  ];
  const asked = new Set<RecordedDocument>(corrections.map(({ stored }) => stored));
  const beside = typedBeside(
    [...untoldOf(inBook, known, false)].filter(
      (entry) => isOpen(entry) && !asked.has(entry) && !whyUncounted(entry, bookType, rules.livesOfDues),
    ),
    rows.entries.filter(isNew),
    cancelled,
  );
  const typedAs = new Map(inBook.flatMap((own) => (own.source === 'elle' ? [[contentOf(own), own]] : [])));
  const asTyped = rows.entries.flatMap((row) => {
    const stored = same.has(row) && typedAs.get(contentOf(row));
    return stored ? { row, stored } : [];
  });
  const ofHidden = hiddenRowsDoubt(session.sheets, sheetIndex);
  const warnings = [
    otherCompany,
    ofHidden,
    ...unheard,
    ...changed,
    ...besideNote(beside),
    ...rows.warnings,
    ...untoldTax,
  ].flatMap((warning) => warning || []);
  const joined = sheet.parts?.flatMap((part) => session.sheets[part]?.name ?? []) ?? [];
  const assumptions = [
    ...(joined.length ? [`Birlikte okunan sayfalar: ${joined.join(', ')}.`] : []),
    ...(session.told?.[sheetIndex] ? [session.told[sheetIndex]] : []),
    ...rows.assumptions,
    ...ofColumns.confirmed,
    ...(keepsBackTax(company.companyType, bookType) && !ofRent
      ? assumedOfPaid(
          [...added, ...keptUntaxed([...asTyped, ...typed.same], inBook).map(toTaxedEntry)],
          inBook.map(toTaxedEntry),
        )
      : []),
  ];
  return {
    ...rows,
    questions,
    doubts,
    assumptions,
    warnings,
    session,
    period,
    mappingErrors,
    repeated,
    answers,
    ofOthers,
    ofOtherYears,
    isCounted: !rows.entries.length && rows.leftOut !== null,
  };
}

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
    const untold = own.filter(
      (entry) =>
        !sums.has(writtenSum(entry.entryDate, entry.amountMinor)) &&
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

/** What any list of the company left out as moved; two accounts may have the same headings. */
const movedOf = ({ own, otherLists }: ReturnType<typeof answersOf>): string[] =>
  [own, ...otherLists].flatMap((list) => list?.moved ?? []);

/** Of a file's row and its side, in which its worker's copies agree. */
const placeOf = ({ rowNo, kind }: RecordedDocument) => `${rowNo} ${SALES_KINDS.includes(kind)}`;

/** Whether an entry has a gross amount in place of a payment that its user has cancelled: no other row of a list is it. */
function grossReader(cancelled: readonly BookEntryRow[], rows: readonly RecordedDocument[]) {
  const again = new Set(rows.map(contentOf));
  const placeOfSum = ({ entryDate, kind }: BookEntryRow, minor: number) =>
    [monthOf(entryDate), kind, minor].join(' ');
  const gone = new Set(
    cancelled
      .filter((entry) => entry.source !== 'elle' && !again.has(contentOf(entry)))
      .map((entry) => placeOfSum(entry, entry.amountMinor)),
  );
  return (entry: BookEntryRow): boolean =>
    entry.source === 'elle' &&
    entry.withholdingMinor > 0 &&
    gone.has(placeOfSum(entry, entry.amountMinor - entry.withholdingMinor));
}

/** Whether a question about two lists names an entry. */
function namedReader(questions: readonly string[]): (entry: RecordedDocument) => boolean {
  const text = questions.join(' ');
  // Its column may have been added to its name since.
  return (entry) => text.includes(namesOfAll([entry]).replace(/^.*” /s, '” '));
}

/** What the new entries of somebody who lives of rents leave open; what may be right is told once. */
function notesOfLandlord(
  { rents, spent }: NonNullable<ReturnType<typeof rentsOf>>,
  added: readonly TaxedEntry[],
  inBook: readonly TaxedEntry[],
): string[] {
  const [earned, costs] = [rents, spent].map((some) => some.filter((entry) => added.includes(entry)));
  return [
    ...untoldOfRents(earned ?? []),
    ...untoldOfShops(firstNamed(earned ?? [], inBook), rents),
    ...wronglySpent(rents, costs ?? []),
    ...(firstNamed(costs ?? [], inBook).some(({ description }) => isOwnHomesRent(description))
      ? ownHomeNote(rents, spent)
      : []),
  ];
}

/**
 * What was typed stays in place of its row, and lacks the withheld tax as well: of these rows those whose sum no earlier list
 * has met, since its user has read it then.
 */
function keptUntaxed(
  typed: readonly { row: ImportedEntry; stored: RecordedDocument }[],
  inBook: readonly BookEntryRow[],
): ImportedEntry[] {
  const listedTo = inBook
    .filter(({ source, kind }) => source !== 'elle' && kind === 'gider')
    .map(({ entryDate }) => monthOf(entryDate))
    .sort()
    .at(-1);
  const told = new Set(
    inBook
      .filter(({ source, entryDate }) => source === 'elle' && listedTo && monthOf(entryDate) <= listedTo)
      .map(({ amountMinor }) => amountMinor),
  );
  return typed.flatMap(({ row, stored }) =>
    stored.withholdingMinor || told.has(stored.amountMinor) ? [] : row,
  );
}

const toTaxedEntry = (entry: BookEntryRow | ImportedEntry): TaxedEntry => ({
  date: entry.entryDate,
  kind: entry.kind,
  description: entry.description,
  counterparty: entry.counterparty,
  expenseCategory: entry.expenseCategory,
  documentType: entry.documentType,
  amount: fromMinor(entry.amountMinor),
  vat: fromMinor(entry.vatMinor),
  withholding: fromMinor(entry.withholdingMinor),
  ...('source' in entry && { source: entry.source }),
});

const documentKey = ({ entryDate, kind, documentNo, description }: ImportedEntry | BookEntryRow) =>
  [entryDate, kind, normalizeImportText(documentNo ?? description)].join(' ');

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

/** Fees of whose payment a newer list tells otherwise than the book: an import changes no entry. */
function changedCollections(
  written: readonly BookEntryRow[],
  repeated: readonly RepeatedDocument<ImportedEntry>[],
): string[] {
  const known = repeated.flatMap((document) => document.known).filter(({ kind }) => kind === 'gelir');
  if (!known.length) return [];
  // Two patients may have the same treatment on one day.
  const feeOf = (row: ImportedEntry | BookEntryRow) =>
    `${documentKey(row)} ${row.documentNo ? '' : partyKey(row.counterparty)}`;
  const inBook = Map.groupBy(written, feeOf);
  const ofDocument = Map.groupBy(written, documentKey);
  const namedAlike = new Set(known.map(feeOf));
  /** The list may name one of them otherwise than the book: he is none of those whom it names alike. */
  const feeInBook = (row: ImportedEntry) => {
    const isHis = (other: BookEntryRow) => !namedAlike.has(feeOf(other)) && areOneParty(row, other) !== false;
    const his = inBook.has(feeOf(row)) ? undefined : ofDocument.get(documentKey(row))?.find(isHis);
    return feeOf(his ?? row);
  };
  const receivedOf = (rows: readonly (ImportedEntry | BookEntryRow)[]) =>
    sumMinor(rows.flatMap(({ collected, amountMinor }) => (collected ? amountMinor : [])));
  const [paid, partly, owed, moved]: [string[], string[], string[], string[]] = [[], [], [], []];
  // A fee that was paid in part has an entry for what was received and one for the rest.
  for (const [key, rows] of Map.groupBy(known, feeInBook)) {
    const entries = inBook.get(key) ?? [];
    const [first] = rows;
    // What the user has said since is newer than the list.
    if (!first || !entries.length) continue;
    const fee = first.documentNo ?? calledOf(first);
    const [told, booked] = [receivedOf(rows), receivedOf(entries)];
    const isUntouched = entries.every(({ version }) => version === 1);
    const daysOf = (of: readonly (ImportedEntry | BookEntryRow)[]) =>
      of.flatMap((row) => (row.collected ? (row.collectedOn ?? '') : [])).join();
    const isOpen = rows.some(({ collected }) => !collected);
    if (entries.some(({ collected }) => !collected) && told > booked)
      if (isOpen) partly.push(`${fee}: KDV’siz ${formatMoneyMinor(told - booked)}`);
      else paid.push(fee);
    else if (isUntouched && isOpen && told < booked) owed.push(fee);
    else if (isUntouched && told === booked && daysOf(rows) !== daysOf(entries)) moved.push(fee);
  }
  const enter = 'Kayıtlar sekmesinde girin; içe aktarma defterdeki kaydı değiştirmez.';
  return [
    paid.length &&
      `${paid.length} gelir defterde tahsil edilmemiş, dosyada tahsil edilmiş görünüyor (${named(paid)}). Tahsil günlerini ${enter}`,
    partly.length &&
      `${partly.length} gelirin bir kısmı daha tahsil edilmiş görünüyor (${named(partly)}). Tahsil edilmemiş kaydına gün girmeyin, kalanı da tahsil edilmiş olur: onu Kayıtlar sekmesinde iptal edip yerine gelen kısım ve kalan için iki kayıt ekleyin; içe aktarma defterdeki kaydı değiştirmez.`,
    owed.length &&
      `${owed.length} gelir defterde tahsil edilmiş, dosyada tahsil edilmemiş görünüyor (${named(owed)}). Tahsil edilmediyse tahsil günlerini Kayıtlar sekmesinde silin; içe aktarma defterdeki kaydı değiştirmez.`,
    moved.length &&
      `${moved.length} gelirin tahsil günü dosyada defterdekinden farklı (${named(moved)}). Doğrusunu ${enter}`,
  ].filter((warning) => typeof warning === 'string');
}

type Repeated = readonly RepeatedDocument<ImportedEntry>[];

const named = (texts: readonly string[]) =>
  `${texts.slice(0, NAMED_DOCUMENTS).join(', ')}${texts.length > NAMED_DOCUMENTS ? ', …' : ''}`;

const TAXES: readonly { name: string; of: (row: RecordedDocument) => number }[] = [
  { name: 'stopajı', of: ({ withholdingMinor = 0 }) => withholdingMinor },
  { name: 'KDV’si', of: ({ vatMinor }) => vatMinor },
];
const ROUNDING_MINOR = 100;

/**
 * Documents that were corrected since the book got them: an import changes no entry. Where the book has parted the VAT or the
 * withheld tax from what a list tells as one amount, or has cancelled what the list tells, the book is the newer.
 */
function changedAmounts(
  repeated: Repeated,
  cancelled: ReadonlySet<string>,
  entries: readonly ImportedEntry[],
): string | null {
  const sumOf = (rows: readonly { amountMinor: number }[]) => sumMinor(rows.map((row) => row.amountMinor));
  const changed = repeated.flatMap(({ documentNo, known, stored }) => {
    const [now, then] = [sumOf(known), sumOf(stored)];
    const paid = then + sumMinor(stored.map((row) => row.vatMinor - (row.withholdingMinor ?? 0)));
    const isParted = now === paid && known.every((row) => !row.vatMinor && !row.withholdingMinor);
    const isReplaced = known.every((row) => cancelled.has(contentOf(row)));
    if (!stored.length || isParted || isReplaced) return [];
    const told = (name: string, before: bigint, since: bigint) =>
      `${documentNo}: ${name}defterde ${formatMoneyMinor(before)}, dosyada ${formatMoneyMinor(since)}`;
    if (now !== then) return told('', then, now);
    const isOfList = stored.every(({ sourceRef }) => sourceRef);
    // Its VAT belongs into another return.
    const [day, since] = [stored, known].map(
      (rows) => rows.map(({ entryDate }) => entryDate).sort()[0] ?? '',
    );
    if (isOfList && day && since && monthOf(day) !== monthOf(since))
      return `${documentNo}: defterde ${formatDateTR(day)}, dosyada ${formatDateTR(since)}`;
    // Who types an invoice may part its VAT otherwise than its list.
    const taxes = isOfList ? TAXES : TAXES.slice(0, 1);
    return taxes.flatMap(({ name, of }) => {
      const [before, since] = [sumMinor(stored.map(of)), sumMinor(known.map(of))];
      // A list without a column for it tells nothing of it.
      return (since || entries.some(of)) && Math.abs(Number(since - before)) > ROUNDING_MINOR
        ? told(`${name} `, before, since)
        : [];
    });
  });
  return changed.length
    ? `${changed.length} belgenin tutarı ya da tarihi defterdekinden farklı (${named(changed)}). İçe aktarma defterdeki kaydı değiştirmez: onu Kayıtlar sekmesinde iptal edin, sonra dosyayı yeniden yükleyin.`
    : null;
}

/** What the user has cancelled in the book comes back with its list; an invoice that was corrected since is meant to. */
function cancelledBefore(added: readonly ImportedEntry[], cancelled: readonly BookEntryRow[]): string | null {
  const before = new Set(cancelled.map(contentOf));
  // Two sellers may use one number.
  const invoiceOf = (entry: ImportedEntry) =>
    numberOf(entry) && `${numberOf(entry)} ${partyKey(entry.counterparty) || entry.entryDate}`;
  const corrected = new Set(added.flatMap((entry) => (before.has(contentOf(entry)) ? [] : invoiceOf(entry))));
  const again = added.filter(
    (entry) => before.has(contentOf(entry)) && !(invoiceOf(entry) && corrected.has(invoiceOf(entry))),
  );
  return again.length
    ? `Dosyadaki ${again.length} kaydı defterde iptal etmiştiniz (toplam ${formatMoneyMinor(sumMinor(again.map(({ amountMinor }) => amountMinor)))}): ${named(again.map(({ description }) => description))}. Bu listeyle yeniden eklenir; istemiyorsanız satırlarını dosyadan çıkarın.`
    : null;
}

/** Documents that were cancelled, or whose goods came back, since the book got them. */
function stillCounted(
  cancelled: Repeated,
  entries: readonly ImportedEntry[],
  repeated: Repeated,
  whose = '',
): string | null {
  // Without a number another sale of the day may be the one that the book has.
  const live = new Set([...entries, ...repeated].map(({ documentNo }) => documentNo));
  const counted = cancelled.filter(({ documentNo, known }) => known.length && !live.has(documentNo));
  return counted.length
    ? `${counted.length} belge dosyada iptal ya da iade edilmiş, ${whose}${whose ? 'defterinde' : 'defterde'} duruyor (${named(counted.map(({ documentNo }) => documentNo))}). İptalse ${whose}Kayıtlar sekmesinde iptal edin; satıştan iadeyse belgesini geldiği ayda emtia alışı olarak ekleyin.`
    : null;
}

const preview = ({ entries, skipped, repeated, countedAs, refused, ...parsed }: Parsed) => ({
  ...parsed,
  leftOutAgain: refused.byItself,
  duplicates: duplicateNotes(repeated),
  entryCount: entries.length,
  totals: BOOK_ENTRY_KINDS.flatMap((kind) => {
    const own = entries.filter((entry) => entry.kind === kind);
    const sumOf = (field: 'amountMinor' | 'vatMinor') =>
      minorToDecimal(sumMinor(own.map((entry) => entry[field]))).toFixed(2);
    return own.length
      ? [
          {
            kind,
            count: own.length,
            amount: sumOf('amountMinor'),
            vat: sumOf('vatMinor'),
            names: countedAs.find((one) => one.kind === kind)?.names ?? '',
          },
        ]
      : [];
  }),
  uncounted: countedAs.find(({ kind }) => kind === null)?.names ?? null,
  entries: entries.slice(0, PREVIEWED_ROWS),
  skippedCount: skipped.length,
  skipped: skipped.slice(0, PREVIEWED_ROWS),
});

function store(parsed: Parsed, input: InputOf<typeof defterIceAktar>, ctx: HandlerContext) {
  const { acceptDuplicates, onlyNew, acceptDoubts, defaultKind } = input;
  const { skipped, doubts, session, period, mappingErrors, repeated, answers, ofOthers } = parsed;
  const known = new Set(onlyNew ? repeated.flatMap((document) => document.known) : []);
  const entries = parsed.entries.filter((entry) => !known.has(entry));
  const [mappingError] = mappingErrors;
  if (mappingError) throw new ZvError('DOGRULAMA', mappingError);
  if (known.size && !entries.length)
    throw new ZvError(
      'DOGRULAMA',
      parsed.ofOtherYears.length
        ? `Dosyada bu dönemin yeni kaydı yok. ${parsed.ofOtherYears.join(' ')}`
        : 'Dosyadaki kayıtların hepsi defterde var; eklenecek yeni kayıt yok.',
    );
  if (!entries.length && !parsed.isCounted)
    throw new ZvError('DOGRULAMA', 'İçe aktarılacak geçerli kayıt yok; eşlemeyi ve dönemi kontrol edin.');
  if (doubts.length && !acceptDoubts)
    throw new ZvError('DOGRULAMA', doubts.map(({ text }) => text).join(' '));
  if (repeated.length && !acceptDuplicates && !onlyNew) throw duplicateError(repeated);
  assertMonthsOpen(ctx, period.companyId, entries);
  const { fileName, sha256 } = session;
  const created = entries.map(({ rowNo, part, goods, sourceRef, ...entry }) =>
    storeEntry(ctx, period, entry, 'dbs_excel', sourceRef),
  );
  auditNewEntries(ctx, period, created, {
    acceptedDuplicates: onlyNew ? 0 : repeated.length,
    skipped: skipped.length + known.size,
    fileName,
    sha256,
  });
  const { said } = answers;
  const toldVat = toldVatOf(session.given?.[input.sheetIndex]?.rows ?? []);
  const choice = { ...choiceOf(session.sheets, input, session), ...(toldVat && { toldVat }) };
  const { name = '', parts = [] } = session.sheets[input.sheetIndex] ?? {};
  const loaded = [name, ...parts.map((part) => session.sheets[part]?.name ?? '')];
  forgetLeftOut(ctx, period.companyId, answers.list, loaded);
  rememberAnswers(ctx, period.companyId, answers, {
    answers: withoutLoaded(withAnswersOf(parsed, said.answers, defaultKind), loaded),
    // The next month begins with all of its rows.
    readings: withReading(
      { reading: parsed.leftOut?.reading ?? parsed.reading, kind: defaultKind },
      said.readings,
    ),
    months: withMonthsOf(said.months, entries),
    others: withOthers(said.others, ofOthers),
    moved: withMoved(said.moved, parsed.moved),
    refused: withLeftOut(said.refused, parsed.refused.names, entries),
    paid: withSettled(said.paid, parsed.settled),
    // Who loads a file again for another of its columns doesn't want the next month read so.
    choice: withKindOfSheet(
      said.choice?.sha256 === choice.sha256 ? said.choice : choice,
      said.choice,
      session.sheets,
      input,
    ),
  });
  return { created: created.length, skipped: skipped.length + known.size };
}
