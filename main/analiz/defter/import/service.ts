import { BOOK_ENTRY_KINDS } from '#shared/analiz/defter/entries.ts';
import { withMoved } from '#shared/analiz/defter/import/accounts/own-cash.ts';
import { leftOutNames, withLeftOut } from '#shared/analiz/defter/import/book/left-out-before.ts';
import { withProceeds } from '#shared/analiz/defter/import/book/left-out-proceeds.ts';
import { withMonthsOf, withOthers } from '#shared/analiz/defter/import/book/other-lists.ts';
import { withSettled } from '#shared/analiz/defter/import/book/paid-invoices.ts';
import { withCards } from '#shared/analiz/defter/import/book/sold-by-cards.ts';
import { toldVatOf, withToldVat } from '#shared/analiz/defter/import/book/vat-told-before.ts';
import { choiceOf, openedAs, withKindOfSheet } from '#shared/analiz/defter/import/headings/chosen-columns.ts';
import { withAnswersOf } from '#shared/analiz/defter/import/headings/column-questions.ts';
import { BOOK_IMPORT_DETECTION } from '#shared/analiz/defter/import/headings/layout.ts';
import { shownRows } from '#shared/analiz/defter/import/headings/own-headings.ts';
import { NOTHING_IMPORTED } from '#shared/analiz/defter/import/imported-rows.ts';
import { withReading } from '#shared/analiz/defter/import/outcome/reading-question.ts';
import { parseBookImportRows } from '#shared/analiz/defter/import/parse-rows.ts';
import { prepareBookSheets } from '#shared/analiz/defter/import/prepare.ts';
import { datedMoneyOn, withoutLoaded } from '#shared/analiz/defter/import/sheets/unread-sheets.ts';
import {
  defterDosyaSec,
  defterIceAktar,
  defterOnizle,
  type PickedBookFile,
} from '#shared/contracts/analiz/defter-ice-aktar.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { minorToDecimal, sumMinor } from '#shared/money/minor.ts';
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
import { askedOf } from './asked-list.ts';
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

/** A file's sheets with the columns that a book needs, and with what its company has said of such a list before. */
async function readWorkbook(
  path: string,
  { company, period }: ReturnType<typeof requireBookContext>,
  ctx: HandlerContext,
  worker: ParseWorkerClient,
): Promise<ReadList> {
  const { companyId } = period;
  const file = await readListFile(path, worker, { ...DEFTER_IMPORT_LIMITS, csvSheetName: 'CSV' });
  const vats = toldVats(ctx, companyId, file.fileName);
  const completed = file.sheets.map((sheet) => withToldVat(sheet, vats));
  const sheets = completed.map(({ sheet }) => sheet);
  const livesOfDues = WITHOUT_PARTNERS.includes(company.companyType);
  const said = sheets.map((_, at) => answersOf(ctx, { companyId, sheets }, at, company.bookType).said);
  const given = {
    sheets,
    fileName: file.fileName,
    startDate: period.startDate,
    endDate: period.endDate,
    today: todayOf(ctx),
    livesOfDues,
    countsPaid: livesOfDues || company.bookType === 'serbest_meslek',
    known: Object.fromEntries(
      sheets.map(({ name }, at) => [name, said[at]?.readings.flatMap(({ columns }) => columns) ?? []]),
    ),
    isPickedAgain: said.some(({ choice }) => choice?.sha256 === file.sha256),
    sums: writtenSums(ctx.db, period).sums,
    ownedTitle: livesOfDues ? null : company.name,
  };
  const isLong = sheets.some(({ rows }) => rows.length > ROWS_AT_ONCE);
  return {
    ...file,
    sheets: isLong ? await worker.run('defterSayfalari', given) : prepareBookSheets(sheets, given),
    given: sheets,
    told: completed.map(({ told }) => told),
  };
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

type Parsed = ReturnType<typeof parsedOf>;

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
      leftOutNames(parsed.leftOut?.entries ?? [], parsed.refused.names),
      entries,
    ),
    paid,
    proceeds,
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
