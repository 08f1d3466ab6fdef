import { BOOK_ENTRY_KINDS } from '#shared/analiz/defter/entries.ts';
import { withMoved } from '#shared/analiz/defter/import/accounts/own-cash.ts';
import { leftOutNames, withLeftOut } from '#shared/analiz/defter/import/book/left-out-before.ts';
import { withProceeds } from '#shared/analiz/defter/import/book/left-out-proceeds.ts';
import { withMonthsOf, withOthers } from '#shared/analiz/defter/import/book/other-lists.ts';
import { withSettled } from '#shared/analiz/defter/import/book/paid-invoices.ts';
import { withCards } from '#shared/analiz/defter/import/book/sold-by-cards.ts';
import { toldVatOf, withToldVat } from '#shared/analiz/defter/import/book/vat-told-before.ts';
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
import { placesIn, withColumnsSaid } from '#shared/analiz/defter/import/headings/said-columns.ts';
import { NOTHING_IMPORTED } from '#shared/analiz/defter/import/imported-rows.ts';
import { withReading } from '#shared/analiz/defter/import/outcome/reading-question.ts';
import { parseBookImportRows } from '#shared/analiz/defter/import/parse-rows.ts';
import { prepareBookSheets } from '#shared/analiz/defter/import/prepare.ts';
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
import { WITHOUT_PARTNERS } from '#shared/sirket/companies/company-types.ts';
import { type PickedList, PickedLists } from '../../../files/lists/picked-lists.ts';
import { LIST_FILTERS, type ReadList, readListFile } from '../../../files/lists/read-list.ts';
import { type HandlerContext, todayOf } from '../../../router/context.ts';
import type { Router } from '../../../router/router.ts';
import { ParseWorkerClient } from '../../../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../../../service-deps.ts';
import { requireBookContext } from '../book-context.ts';
import { duplicateError, duplicateNotes } from '../duplicates.ts';
import { assertMonthsOpen, auditNewEntries, storeEntry } from '../entries.ts';
import { answersOf, forgetLeftOut, rememberAnswers, toldVats } from './answers.ts';
import { askedOf, ownSheetsOf } from './asked-list.ts';
import { MONTHS_OF_PAYMENT, writtenSums } from './book-sums.ts';
import { parsedOf } from './parsed-list.ts';
import { rulesWithBook } from './rules-with-book.ts';

const PREVIEWED_ROWS = 50;

/** Longer lists are read on a thread of their own, so that the window stays answered. */
const ROWS_AT_ONCE = 300;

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
        const book = requireBookContext(ctx, companyId, periodId);
        const path = await deps.pickFile(DIALOG);
        return path ? readWorkbook(path, book, ctx, worker) : null;
      },
    },
  );
  router.handle(
    defterSutunSec,
    (input, ctx, file: PickedList) => pickedFile(sessions.open(file), ctx, input.sheetIndex),
    {
      async prepare(input, ctx) {
        const { companyId, periodId, token } = input;
        const book = requireBookContext(ctx, companyId, periodId);
        const session = sessions.requireSession(token, { companyId, periodId, userId: ctx.requireUser().id });
        return { ...session, ...(await rereadFile(session, input, book, ctx, worker)) };
      },
    },
  );
  const reading = {
    prepare(input: InputOf<typeof defterOnizle>, ctx: HandlerContext) {
      const asked = askedOf(sessions, input, ctx);
      if (asked.mappingErrors.length) return Promise.resolve(NOTHING_IMPORTED);
      const { rows } = asked.sheet;
      const rules = rulesWithBook(asked, input, ctx);
      return rows.length > ROWS_AT_ONCE
        ? worker.run('defterKayitlari', { rows, rules })
        : Promise.resolve(parseBookImportRows(rows, rules));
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

type Book = ReturnType<typeof requireBookContext>;

/** A file with what its company has said of such lists before. */
async function readWorkbook(
  path: string,
  book: Book,
  ctx: HandlerContext,
  worker: ParseWorkerClient,
): Promise<ReadList> {
  const { companyId } = book.period;
  const file = await readListFile(path, worker, { ...DEFTER_IMPORT_LIMITS, csvSheetName: 'CSV' });
  const vats = toldVats(ctx, companyId, file.fileName);
  const completed = file.sheets.map((sheet) => withToldVat(sheet, vats));
  const sheets = completed.map(({ sheet }) => sheet);
  const said = Object.fromEntries(
    sheets.flatMap((_, at) => {
      const answers = answersOf(ctx, { companyId, sheets }, at, book.company.bookType);
      return answers.said.choice?.said ? [[answers.list, answers.said.choice.said]] : [];
    }),
  );
  return preparedList(
    { ...file, given: sheets, told: completed.map(({ told }) => told), said },
    book,
    ctx,
    worker,
  );
}

/** The file's own sheets with the columns that a book needs. */
async function preparedList(
  file: ReadList,
  { company, period }: Book,
  ctx: HandlerContext,
  worker: ParseWorkerClient,
): Promise<ReadList> {
  const { companyId } = period;
  const { given = [], said = {} } = file;
  const livesOfDues = WITHOUT_PARTNERS.includes(company.companyType);
  const answers = given.map((_, at) => answersOf(ctx, { companyId, sheets: given }, at, company.bookType));
  const sheets = given.map((sheet, at) => withColumnsSaid(sheet, said[answers[at]?.list ?? '']));
  const rules = {
    sheets,
    fileName: file.fileName,
    startDate: period.startDate,
    endDate: period.endDate,
    today: todayOf(ctx),
    livesOfDues,
    countsPaid: livesOfDues || company.bookType === 'serbest_meslek',
    known: Object.fromEntries(
      sheets.map(({ name }, at) => [
        name,
        answers[at]?.said.readings.flatMap(({ columns }) => columns) ?? [],
      ]),
    ),
    isPickedAgain: answers.some(({ said: { choice } }) => choice?.sha256 === file.sha256),
    sums: writtenSums(ctx.db, period).sums,
    ownedTitle: livesOfDues ? null : company.name,
  };
  const isLong = sheets.some(({ rows }) => rows.length > ROWS_AT_ONCE);
  return {
    ...file,
    sheets: isLong ? await worker.run('defterSayfalari', rules) : prepareBookSheets(sheets, rules),
  };
}

/** The open file as its user says that a sheet's columns are to be read; whatever else he sees stays where it is. */
async function rereadFile(
  session: PickedList,
  { sheetIndex, columns }: InputOf<typeof defterSutunSec>,
  book: Book,
  ctx: HandlerContext,
  worker: ParseWorkerClient,
): Promise<ReadList> {
  const { list } = answersOf(ctx, session, sheetIndex, book.company.bookType);
  const places = placesIn(ownSheetsOf(session, sheetIndex)[0]?.rows ?? []);
  const own = columns.flatMap(({ column, side }) => {
    const place = places.indexOf(column);
    return place < 0 ? [] : { place, side };
  });
  return preparedList({ ...session, said: { ...session.said, [list]: own } }, book, ctx, worker);
}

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

function sheetOpened(sheets: readonly SheetData[], sheetIndex: number): PickedBookFile['suggestion'] {
  const layout = detectBookImportLayout(sheets[sheetIndex]?.rows ?? []);
  return layout && { sheetIndex, headerRow: layout.headerRow, mapping: layout.mapping };
}

type Parsed = ReturnType<typeof parsedOf>;

const preview = ({ entries, skipped, repeated, countedAs, refused, moneyColumns, ...parsed }: Parsed) => ({
  ...parsed,
  columns: moneyColumns,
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
  const { said } = answers;
  const paid = withSettled(said.paid, parsed.settled);
  const proceeds = withProceeds(said.proceeds, parsed.proceeds);
  // The rest of a month may hold nothing but money of sales and invoices that count already: it has to stay known.
  const isKnownWhole = JSON.stringify([paid, proceeds]) === JSON.stringify([said.paid, said.proceeds]);
  if (known.size && !entries.length && isKnownWhole)
    throw new ZvError(
      'DOGRULAMA',
      parsed.ofOtherYears.length
        ? `Dosyada bu dönemin yeni kaydı yok. ${parsed.ofOtherYears.join(' ')}`
        : 'Dosyadaki kayıtların hepsi defterde var; eklenecek yeni kayıt yok.',
    );
  if (!entries.length && !known.size && !parsed.isCounted)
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
  const toldVat = toldVatOf(session.given?.[input.sheetIndex]?.rows ?? []);
  const cards = withCards(
    said.choice?.cards ?? [],
    parsed.cards,
    addMonthsClamped(period.startDate, -MONTHS_OF_PAYMENT),
  );
  const choice = {
    ...choiceOf(session.sheets, input, session),
    ...(toldVat && { toldVat }),
    ...(cards.length && { cards }),
  };
  const { name = '', parts = [], rows = [] } = session.sheets[input.sheetIndex] ?? {};
  const loaded = [name, ...parts.map((part) => session.sheets[part]?.name ?? '')];
  forgetLeftOut(ctx, period.companyId, answers.list, loaded);
  rememberAnswers(ctx, period.companyId, answers, {
    answers: withoutLoaded(withAnswersOf(parsed, said.answers, defaultKind), loaded),
    // The next month begins with all of its rows.
    readings: withReading(
      { reading: parsed.leftOut?.reading ?? parsed.reading, kind: defaultKind },
      said.readings,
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
      leftOutNames(parsed.leftOut?.entries ?? [], parsed.refused.names, said.refused),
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
      session.said?.[answers.list],
    ),
  });
  return { created: created.length, skipped: skipped.length + known.size };
}
