/*
 * Takes a picked spreadsheet into a company's book in steps: pick a file, correct its columns if
 * needed, preview, load. Picking opens a session whose token the later steps send back, and
 * correcting columns opens the reread file in its place. Slow reading happens in each handler's
 * prepare step, and the handler then works on what that returned. Preview and load share the same
 * reading and parsing, so both judge the list by the same rules. Loading makes its checks before
 * it stores entries, then remembers the answers for the next list and closes the session after the
 * commit.
 */
import { BOOK_ENTRY_KINDS } from '#shared/analiz/defter/entries.ts';
import { withMoved } from '#shared/analiz/defter/import/accounts/own-cash.ts';
import { leftOutNames, withLeftOut } from '#shared/analiz/defter/import/book/left-out-before.ts';
import { withProceeds } from '#shared/analiz/defter/import/book/left-out-proceeds.ts';
import { withMonthsOf, withOthers } from '#shared/analiz/defter/import/book/other-lists.ts';
import { withSettled } from '#shared/analiz/defter/import/book/paid-invoices.ts';
import { withCards } from '#shared/analiz/defter/import/book/sold-by-cards.ts';
import { toldVatOf } from '#shared/analiz/defter/import/book/vat-told-before.ts';
import {
  choiceOf,
  openedAs,
  withKindOfSheet,
  withSaid,
} from '#shared/analiz/defter/import/headings/chosen-columns.ts';
import { withAnswersOf } from '#shared/analiz/defter/import/headings/column-questions.ts';
import {
  BOOK_IMPORT_DETECTION,
  detectBookImportLayout,
} from '#shared/analiz/defter/import/headings/layout.ts';
import { shownRows } from '#shared/analiz/defter/import/headings/own-headings.ts';
import { withReading } from '#shared/analiz/defter/import/outcome/reading-question.ts';
import { withWages } from '#shared/analiz/defter/import/payroll/wages-columns.ts';
import { datedMoneyOn, withoutLoaded } from '#shared/analiz/defter/import/sheets/unread-sheets.ts';
import {
  defterDosyaSec,
  defterIceAktar,
  defterOnizle,
  defterSutunSec,
  type PickedBookFile,
} from '#shared/contracts/analiz/defter-ice-aktar.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { minorToDecimal, sumMinor } from '#shared/money/minor.ts';
import type { SheetData } from '#shared/sheets/sheet.ts';
import { type PickedList, PickedLists } from '../../../files/lists/picked-lists.ts';
import { LIST_FILTERS, type ReadList } from '../../../files/lists/read-list.ts';
import type { HandlerContext } from '../../../router/context.ts';
import type { Router } from '../../../router/router.ts';
import { ParseWorkerClient } from '../../../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../../../service-deps.ts';
import { requireBookContext } from '../book-context.ts';
import { duplicateError, duplicateNotes } from '../duplicates.ts';
import { assertMonthsOpen, auditNewEntries, storeEntry } from '../entries.ts';
import { answersOf, forgetLeftOut, rememberAnswers } from './answers.ts';
import { askedOf } from './asked-list.ts';
import { MONTHS_OF_PAYMENT, MONTHS_OF_RETURN, writtenSums } from './book-sums.ts';
import { type ReadAsked, readAsked } from './confirmed-list.ts';
import { withPaidForStaff } from './paid-before.ts';
import { parsedOf } from './parsed-list.ts';
import { readWorkbook, rereadFile } from './prepared-list.ts';
import { wagesTold } from './returns-told.ts';

/**
 * Caps the entries and the skipped rows separately; counts and totals still cover the whole list.
 * With 120 entries the preview shows 50, but entryCount says 120.
 */
const PREVIEWED_ROWS = 50;

const DIALOG = {
  title: 'Defter-Beyan Sistemi gelir / gider kayıt listesini seçin',
  filters: LIST_FILTERS,
  akis: defterDosyaSec.name,
};

export function registerBookImportHandlers(router: Router, deps: ServiceDeps): void {
  // One store for all four handlers: a token given out by picking has to be found by the others.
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
        // Comes before the dialog, so that a book that can't be used is refused before anyone
        // picks a file.
        const book = requireBookContext(ctx, companyId, periodId);
        const path = await deps.pickFile(DIALOG);
        // No path means that the dialog was cancelled; the null becomes the status 'iptal' in the
        // handler above, and no session is opened.
        return path ? readWorkbook(path, book, ctx, worker) : null;
      },
    },
  );
  // Passes the sheet's index on, so that the suggestion is detected on that sheet instead of being
  // chosen among all of them.
  router.handle(
    defterSutunSec,
    (input, ctx, file: PickedList) => pickedFile(sessions.open(file), ctx, input.sheetIndex),
    {
      async prepare(input, ctx) {
        const { companyId, periodId, token } = input;
        const book = requireBookContext(ctx, companyId, periodId);
        const session = sessions.requireSession(token, { companyId, periodId, userId: ctx.requireUser().id });
        // Builds a new object instead of changing the open session, so a reading that fails leaves
        // the former columns in use.
        return { ...session, ...(await rereadFile(session, input, book, ctx, worker)) };
      },
    },
  );
  const reading = {
    prepare: (input: InputOf<typeof defterOnizle>, ctx: HandlerContext) =>
      readAsked(askedOf(sessions, input, ctx), input, ctx, worker),
  };
  // The second askedOf is called only for its refusal, and its result is dropped. The list is
  // parsed from read.asked, which belongs to the rows that were read with it.
  const parsedList = (input: InputOf<typeof defterOnizle>, ctx: HandlerContext, read: ReadAsked) => {
    // Its file may have been loaded or closed since.
    askedOf(sessions, input, ctx);
    return parsedOf(read.asked, read.rows, ctx);
  };
  router.handle(defterOnizle, (input, ctx, read) => preview(parsedList(input, ctx, read)), reading);
  router.handle(
    defterIceAktar,
    (input, ctx, read) => {
      const parsed = parsedList(input, ctx, read);
      const outcome = store(parsed, input, ctx);
      // Waits for the commit because a refused load must keep its session: after an error about
      // duplicates or doubts, the same token can be sent again with acceptDuplicates, onlyNew or
      // acceptDoubts.
      ctx.afterCommit(() => sessions.close(parsed.session));
      return outcome;
    },
    reading,
  );
}

/**
 * Without a sheetIndex, openedAs chooses the sheet with the help of earlier answers. The test is
 * for undefined, since 0 is the first sheet and a valid choice.
 */
function pickedFile(session: PickedList, ctx: HandlerContext, sheetIndex?: number): PickedBookFile {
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
    suggestion:
      sheetIndex === undefined
        ? openedAs(
            sheets,
            session,
            (at) => answersOf(ctx, session, at, company.bookType).said,
            writtenSums(ctx.db, period),
          )
        : sheetOpened(sheets, sheetIndex),
  };
}

/**
 * An index without a sheet is read as no rows, and a missing layout is handed on as the
 * suggestion.
 */
function sheetOpened(sheets: readonly SheetData[], sheetIndex: number): PickedBookFile['suggestion'] {
  const layout = detectBookImportLayout(sheets[sheetIndex]?.rows ?? []);
  return layout && { sheetIndex, headerRow: layout.headerRow, mapping: layout.mapping };
}

type Parsed = ReturnType<typeof parsedOf>;

/**
 * The names taken out here are those that must not go out as they are; entries and skipped return
 * shortened. Whatever else parsedOf returns passes through the spread, so a field added there
 * becomes part of the preview too.
 */
const preview = ({ entries, skipped, repeated, countedAs, refused, moneyColumns, ...parsed }: Parsed) => ({
  ...parsed,
  columns: moneyColumns,
  leftOutAgain: refused.byItself,
  duplicates: duplicateNotes(repeated),
  entryCount: entries.length,
  totals: BOOK_ENTRY_KINDS.flatMap((kind) => {
    const own = entries.filter((entry) => entry.kind === kind);
    // Adds up in minor units and turns only the sum into a decimal, so no rounding builds up over
    // the rows.
    const sumOf = (field: 'amountMinor' | 'vatMinor') =>
      minorToDecimal(sumMinor(own.map((entry) => entry[field]))).toFixed(2);
    // A kind without entries is left out of the totals, not shown as zero.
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

/**
 * The checks run from the mapping to the closed months, and each throws before the first
 * storeEntry.
 */
function store(parsed: Parsed, input: InputOf<typeof defterIceAktar>, ctx: HandlerContext) {
  const { acceptDuplicates, onlyNew, acceptDoubts, defaultKind } = input;
  const { skipped, doubts, session, period, mappingErrors, repeated, answers, ofOthers } = parsed;
  // Entries are matched by identity, so document.known has to hold the very objects of
  // parsed.entries. With onlyNew, 10 entries of which 4 are known leave 6 to store; without it the
  // set is empty and nothing is filtered.
  const known = new Set(onlyNew ? repeated.flatMap((document) => document.known) : []);
  const entries = parsed.entries.filter((entry) => !known.has(entry));
  const [mappingError] = mappingErrors;
  if (mappingError) throw new ZvError('DOGRULAMA', mappingError);
  const { said } = answers;
  const paid = withSettled(said.paid, parsed.settled);
  const proceeds = withProceeds(said.proceeds, parsed.proceeds);
  // The rest of a month may hold nothing but money of sales and invoices that count already: it has to stay known.
  const isKnownWhole = JSON.stringify([paid, proceeds]) === JSON.stringify([said.paid, said.proceeds]);
  // Everything being known is an error only if the payments and proceeds bring nothing new either.
  // Otherwise the load goes on with no entries, just to remember them.
  if (known.size && !entries.length && isKnownWhole)
    throw new ZvError(
      'DOGRULAMA',
      parsed.ofOtherYears.length
        ? `Dosyada bu dönemin yeni kaydı yok. ${parsed.ofOtherYears.join(' ')}`
        : 'Dosyadaki kayıtların hepsi defterde var; eklenecek yeni kayıt yok.',
    );
  // Lets through an empty result whose rows were all known, judged just above, and a list that
  // parsedOf marks as counted.
  if (!entries.length && !known.size && !parsed.isCounted)
    throw new ZvError('DOGRULAMA', 'İçe aktarılacak geçerli kayıt yok; eşlemeyi ve dönemi kontrol edin.');
  if (doubts.length && !acceptDoubts)
    throw new ZvError('DOGRULAMA', doubts.map(({ text }) => text).join(' '));
  // Repeated entries need a decision: acceptDuplicates stores them, onlyNew leaves them out. If
  // both are set, onlyNew wins, as the known ones are already filtered.
  if (repeated.length && !acceptDuplicates && !onlyNew) throw duplicateError(repeated);
  // Gets the filtered entries, so a known row that is being left out can't block the load by its
  // month.
  assertMonthsOpen(ctx, period.companyId, entries);
  const { fileName, sha256 } = session;
  // The fields taken out here serve the reading of the list and are not stored with the entry;
  // sourceRef goes along as an argument of its own.
  const created = entries.map(({ rowNo, part, goods, premiumMonth, sourceRef, ...entry }) =>
    storeEntry(ctx, period, entry, 'dbs_excel', sourceRef),
  );
  // With onlyNew the repeated entries count as skipped, not as accepted: 3 skipped rows and 4
  // known ones make 7, the number the user is told as well.
  auditNewEntries(ctx, period, created, {
    acceptedDuplicates: onlyNew ? 0 : repeated.length,
    skipped: skipped.length + known.size,
    fileName,
    sha256,
  });
  const toldVat = toldVatOf(session.given?.[input.sheetIndex]?.rows ?? []);
  const cards = withCards(
    said.choice?.cards ?? [],
    parsed.cards,
    addMonthsClamped(period.startDate, -MONTHS_OF_PAYMENT),
  );
  // Counted from the period's start, not from today, with the same span by which rulesWithBook
  // looks back for taxed entries.
  const since = addMonthsClamped(period.startDate, -MONTHS_OF_RETURN);
  // wagesTold gives the sums the latest month among the payroll entries being stored; if none of
  // these is a payroll, it adds nothing.
  const wages = withWages(said.choice?.wages ?? [], wagesTold(session, input.sheetIndex, entries), since);
  const paidForStaff = withPaidForStaff(
    said.choice?.paidForStaff ?? [],
    parsed.leftOut?.entries ?? [],
    since,
  );
  const choice = {
    ...choiceOf(session.sheets, { ...input, ...parsed.layout }, session),
    ...(toldVat && { toldVat }),
    ...(cards.length && { cards }),
    ...(wages.length && { wages }),
    ...(paidForStaff.length && { paidForStaff }),
    ...(parsed.isDutyTold && { isDutyTold: true }),
  };
  // A sheet may be joined from others, whose indexes are in parts. All of their names count as
  // loaded, not just that of the chosen sheet.
  const { name = '', parts = [], rows = [] } = session.sheets[input.sheetIndex] ?? {};
  const loaded = [name, ...parts.map((part) => session.sheets[part]?.name ?? '')];
  forgetLeftOut(ctx, period.companyId, answers.list, loaded);
  // Most fields join what was said before with what this load tells, so earlier months aren't
  // lost. Days with money count for months only within the period, its first and last day
  // included.
  rememberAnswers(ctx, period.companyId, answers, {
    answers: withoutLoaded(withAnswersOf(parsed, said.answers, defaultKind), loaded),
    // The next month begins with all of its rows.
    readings: withReading(
      { reading: parsed.leftOut?.reading ?? parsed.reading, kind: defaultKind },
      said.readings,
      parsed.confirmedColumns,
    ),
    months: withMonthsOf(
      said.months,
      entries,
      datedMoneyOn({ name, rows }).flatMap(({ day }) =>
        day >= period.startDate && day <= period.endDate ? day : [],
      ),
    ),
    others: withOthers(said.others, ofOthers),
    moved: withMoved(said.moved, parsed.moved),
    refused: withLeftOut(
      said.refused,
      leftOutNames(
        parsed.leftOut?.entries ?? [],
        parsed.refused.names,
        said.refused,
        parsed.leftToYearBefore,
      ),
      entries,
    ),
    paid,
    proceeds,
    choice: withSaid(
      // Who loads a file again for another of its columns doesn't want the next month read so.
      withKindOfSheet(
        said.choice?.sha256 === choice.sha256 ? said.choice : choice,
        said.choice,
        session.sheets,
        input,
      ),
      parsed.columnsSaid,
    ),
  });
  return { created: created.length, skipped: skipped.length + known.size };
}
