/*
 * Puts together what is told of one sheet once its rows have been read: the entries, the questions
 * still open, the assumptions, the doubts and the warnings. parsedOf leads. It first sets the
 * reading beside the company's books and fetches the answers given before, and nearly every later
 * step draws on these two. The other functions each look into one matter, such as sheets left
 * unread, another company's list, a payroll's sums, cells without a readable amount or the sides
 * of the money columns. They store nothing and hand back texts or questions, which parsedOf joins
 * into a single object.
 */
import { SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { otherMonthsTitle } from '#shared/analiz/defter/import/days/month-of-sheet.ts';
import { agreedTold } from '#shared/analiz/defter/import/headings/agreed-totals.ts';
import { unreadAmounts } from '#shared/analiz/defter/import/headings/amounts-in-words.ts';
import { writtenSum } from '#shared/analiz/defter/import/headings/chosen-columns.ts';
import {
  askedInWindow,
  askedOnce,
  type ColumnQuestion,
} from '#shared/analiz/defter/import/headings/column-questions.ts';
import { detectBookImportLayout } from '#shared/analiz/defter/import/headings/layout.ts';
import { ownNameOf, sidesSaid } from '#shared/analiz/defter/import/headings/said-columns.ts';
import type { ImportedEntry, ImportedRows } from '#shared/analiz/defter/import/imported-rows.ts';
import {
  partReader,
  sideConfirmed,
  sidesConfirmed,
} from '#shared/analiz/defter/import/outcome/confirmed-columns.ts';
import { moneyColumns, saidAssumption } from '#shared/analiz/defter/import/outcome/money-columns.ts';
import { isFirstReading } from '#shared/analiz/defter/import/outcome/reading-question.ts';
import { withCostLowered } from '#shared/analiz/defter/import/payroll/cost-lowered.ts';
import { latePremiumsWarning } from '#shared/analiz/defter/import/payroll/late-premiums.ts';
import { untoldOfWages } from '#shared/analiz/defter/import/payroll/untold-parts.ts';
import { wagesRead } from '#shared/analiz/defter/import/payroll/wages-read.ts';
import { ONLY_WAGES, wagesDoubt } from '#shared/analiz/defter/import/payroll/wages-told.ts';
import { unreadQuestion } from '#shared/analiz/defter/import/sheets/unread-sheets.ts';
import { monthOf } from '#shared/dates/months.ts';
import { minorToDecimal, sumMinor } from '#shared/money/minor.ts';
import { hiddenRowsDoubt } from '#shared/sheets/best-sheet.ts';
import { cellText } from '#shared/sheets/sheet.ts';
import { formatInteger } from '#shared/text/display.ts';
import {
  type BookEntryRow,
  companiesWithEntries,
  companiesWithFile,
} from '../../../db/stores/analiz/books.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { otherCompanyWarning, sameFileWarning } from '../../../sirket/companies/other-company.ts';
import { dutiesAround } from '../duties.ts';
import { premiumsDue, sharesUntoldNote } from '../premiums.ts';
import { writtenAfter, writtenBefore } from '../year.ts';
import { answersOf, premiumsLeftOut } from './answers.ts';
import { type Asked, ownSheetsOf } from './asked-list.ts';
import { type BesideBook, besideBook } from './beside-book.ts';
import { MONTHS_OF_PAYMENT, peopleIn, sumsOf } from './book-sums.ts';
import { changedSince } from './changed-since.ts';
import { leftToYearBefore } from './other-years.ts';
import { paidBeforePayroll } from './paid-before.ts';
import { listDoubts } from './suspicions.ts';
import { assumedTaxes, taxedBookOf, untoldTaxes } from './untold-taxes.ts';

/** So many entries tell whether another company's book holds the same list. */
const COMPARED_ENTRIES = 20;

/**
 * Amounts of the entries whose source is "elle", each without and with its VAT, since a sheet may
 * show either: 10000 with VAT of 2000 gives 10000 and 12000. Without VAT both are the same number
 * and the set holds it once. Days are not kept, so callers narrow the entries to the right months
 * first.
 */
const typedSums = (entries: readonly BookEntryRow[]): ReadonlySet<number> =>
  new Set(
    entries.flatMap(({ source, amountMinor, vatMinor }) =>
      source === 'elle' ? [amountMinor, amountMinor + vatMinor] : [],
    ),
  );

/** What the workbook's other sheets hold that neither this one nor the book has. */
function ofOtherSheets(
  { asked, db, rows, written }: BesideBook,
  { said }: ReturnType<typeof answersOf>,
): ColumnQuestion[] {
  const { session, sheetIndex, period } = asked;
  // Months come from the list's own entries. A list without entries has none, so nothing counts as
  // being of its months and everything written falls on the "before" side below.
  const months = new Set(rows.entries.map(({ entryDate }) => monthOf(entryDate)));
  const isOfMonths = ({ entryDate }: { entryDate: string }) => months.has(monthOf(entryDate));
  const told = [...written, ...rows.entries];
  const ofMonths = told.filter(isOfMonths);
  // Sums are known by day and amount. Those of the list's months are added once more without a
  // day, so that a sheet that gives no days can be compared as well. For a list of March, a March
  // entry can be found both ways, but a June entry of the book only by its own day; otherwise an
  // equal sum of June would hide one that is missing in March.
  const knownSums = sumsOf([...told, ...ofMonths.map((entry) => ({ ...entry, entryDate: '' }))]);
  // The callback says whether a sum is news: its day must lie within the period, both ends
  // included, or be absent, and the sum must not be known. What was typed by hand goes along in
  // two sets, that of the list's months and that of the rest. The rest takes in the end of the
  // earlier book and also this book's other months, later ones included.
  return unreadQuestion(
    session.sheets,
    sheetIndex,
    (day, minor) =>
      (day === null || (day >= period.startDate && day <= period.endDate)) &&
      !knownSums.has(writtenSum(day ?? '', minor)),
    {
      fileName: session.fileName,
      answers: said.answers,
      people: peopleIn(told),
      typed: typedSums(written.filter(isOfMonths)),
      typedBefore: typedSums([
        ...writtenBefore(db, period, MONTHS_OF_PAYMENT),
        ...written.filter((entry) => !isOfMonths(entry)),
      ]),
    },
  );
}

/** Whether the list is another company's, by its title or because that has it already. */
function ofOtherCompany({ asked, rows }: BesideBook, ctx: HandlerContext): string | null {
  const { session, sheet, period, rules } = asked;
  // Only the rows above the headings are searched for a company's name. With the headings in the
  // first row there are none, and the title tells nothing.
  const titles = sheet.rows.slice(0, rules.headerRow).flatMap((row) => row.map(cellText).filter(Boolean));
  // The title decides first. The books of other companies are searched only when it gives no
  // warning.
  return (
    otherCompanyWarning(ctx, period.companyId, titles) ??
    sameFileWarning(ctx, period.companyId, (others) => {
      // The same file, known by its hash, is the surest sign and is looked up first. Entries are
      // compared only if no company has the file and no row was left out or skipped.
      const holders = companiesWithFile(ctx.db, others, session.sha256);
      // Where some rows don't count, the rest may be nothing but the fees that every client's bank takes on one day.
      return holders.size || rows.leftOut || rows.skipped.length
        ? holders
        : companiesWithEntries(ctx.db, others, rows.entries.slice(0, COMPARED_ENTRIES));
    })
  );
}

/**
 * Gives an entry of the list and one of the book the same shape, with the day as "date" and the
 * amount as a decimal, as sharesUntoldNote takes them. The other fields stay as they are.
 */
const costOf = (entry: ImportedEntry | BookEntryRow) => ({
  ...entry,
  date: entry.entryDate,
  amount: minorToDecimal(entry.amountMinor),
});

/** Whether what came of a payroll can't be its cost; its user may have chosen but a part of it, or left some of it out. */
function ofWagesRead(
  { session, sheet, sheetIndex, rules }: Asked,
  read: ImportedRows,
): { doubts: string[]; wages: string | null } {
  // The amount column that would be detected without any choice of the user. If another one is
  // mapped, the costs are of a part of the payroll and can't be held against its totals. Where no
  // layout is detected, this alone doesn't make it a part.
  const own = detectBookImportLayout(sheet.rows)?.mapping.amount;
  const isPart =
    (own !== undefined && own !== rules.mapping.amount) || read.leftOut || read.ofOtherPeriods.length > 0;
  const costs = read.entries.filter(({ kind }) => !SALES_KINDS.includes(kind));
  // A sheet joined of several has its payrolls in the parts, so each part's given rows are taken;
  // a single sheet stands for itself. A sheet without given rows counts as empty.
  const given = (sheet.parts ?? [sheetIndex]).map(
    (at) => withCostLowered({ rows: session.given?.[at]?.rows ?? [] }).rows,
  );
  // Without a cost there is nothing to compare, and a part would be doubted for a difference that
  // its user chose.
  if (isPart || !costs.length) return { doubts: [], wages: null };
  const sumOf = (field: 'amountMinor' | 'withholdingMinor') =>
    Number(sumMinor(costs.map((entry) => entry[field])));
  const costMinor = sumOf('amountMinor');
  const doubts = wagesDoubt(given, costMinor);
  const wages = wagesRead(given, { costMinor, taxMinor: sumOf('withholdingMinor') });
  // Doubts and wages never come together: a reading that isn't sure becomes a doubt itself, unless
  // there is one already. parsedOf relies on this, as it tells the wages as an assumption wherever
  // they aren't null.
  return wages && !wages.isSure && !doubts.length
    ? { doubts: [`Bordrodan okunanlar birbirini tutmuyor: ${wages.text}. ${ONLY_WAGES}`], wages: null }
    : { doubts, wages: wages && !doubts.length ? wages.text : null };
}

/**
 * Of seven unreadable cells the message counts seven, quotes the first five and ends with "…"; of
 * five it quotes all.
 */
const MOST_NAMED = 5;
/** The cells that name a cost and not how much it was. */
function unreadCells({ session, sheetIndex }: Asked): string[] {
  const cells = ownSheetsOf(session, sheetIndex).flatMap(({ rows }) => unreadAmounts(rows));
  const named = cells
    .slice(0, MOST_NAMED)
    .map(({ rowNo, heading, text }) => `${formatInteger(rowNo)}. satırda “${heading}”: “${text}”`);
  return cells.length
    ? [
        `Tutarı okunamayan ${formatInteger(cells.length)} hücre sayılmadı: ${named.join('; ')}${cells.length > MOST_NAMED ? '; …' : ''}. Dosyada yalnız tutarını yazıp (“50”) yeniden seçin.`,
      ]
    : [];
}

/** What its user may say of the file's columns, what he has said, and what he has confirmed before. */
function chosenColumns(
  { session, sheetIndex, rules }: Asked,
  { list, said: before }: ReturnType<typeof answersOf>,
  rows: Parameters<typeof moneyColumns>[3],
) {
  const own = ownSheetsOf(session, sheetIndex).map((sheet) => sheet.rows);
  const said = session.said?.[list] ?? [];
  // Sides are worked out on the first of the sheets alone, while the columns below are gathered
  // from all of them.
  const sides = sidesSaid(own[0] ?? [], said);
  const columns = moneyColumns(own, sides, rules.mapping, rows);
  // When rows were left out, their reading tells which columns weren't counted; otherwise that of
  // the rows themselves does.
  const { uncounted, contained } = rows.leftOut?.reading ?? rows.reading;
  const left = new Set([...uncounted.map(({ heading }) => heading), ...contained]);
  // Empty until something has been confirmed. Then no column is taken for a part, and "unknown"
  // below stays empty, so a first list doesn't have all its columns reported as new.
  const known = sidesConfirmed(before.readings, rules.defaultKind);
  const isPart = known.length ? partReader(columns) : () => false;
  return {
    said,
    columns,
    // Of a column whose money stands in other years' rows alone he has seen nothing.
    confirmed: columns.filter(
      ({ column, heading, side }) => side !== 'sayilmaz' || sides.has(column) || left.has(heading),
    ),
    areSaidNow: !session.isAsConfirmed && JSON.stringify(said) !== JSON.stringify(before.choice?.said ?? []),
    answered: columns.flatMap((one) =>
      sideConfirmed(one, known) === one.side || isPart(one) ? one.heading : [],
    ),
    unknown: columns.flatMap((one) => (known.length && !sideConfirmed(one, known) ? one.heading : [])),
  };
}

/**
 * The order matters: besideBook needs the raw reading, and the taxes need what besideBook made of
 * it. From then on "rows" are those that besideBook hands back, while "read" is the reading as it
 * came in; the payroll check and the months of the title use the latter.
 */
export function parsedOf(asked: Asked, read: ImportedRows, ctx: HandlerContext) {
  const { session, sheet, sheetIndex, period, mappingErrors, rules } = asked;
  const answers = answersOf(ctx, session, sheetIndex, rules.bookType);
  const beside = besideBook(asked, read, ctx);
  const { rows, repeated } = beside;
  const taxed = taxedBookOf(beside);
  // Months that were joined have lost their own columns.
  const duties = dutiesAround(ctx.db, period);
  const ofWages = (sheet.parts ?? []).flatMap((part) =>
    untoldOfWages(session.given?.[part]?.rows ?? [], duties),
  );
  const chosen = chosenColumns(asked, answers, rows);
  const names = chosen.columns.map(({ heading }) => heading);
  // If the list is taken as confirmed before, the columns said are those stored with that choice,
  // not those of this session.
  const columnsSaid = session.isAsConfirmed ? (answers.said.choice?.said ?? []) : chosen.said;
  const areSaid = columnsSaid.length > 0;
  // Once the user has said what the columns are, the payroll's sums no longer judge them.
  const ofPayroll = chosen.said.length ? { doubts: [], wages: null } : ofWagesRead(asked, read);
  // The sums of a payroll tell more than what each of its columns counts as.
  const isPayrollTold =
    ofPayroll.wages !== null &&
    isFirstReading({ reading: rows.reading, kind: rules.defaultKind }, answers.said.readings);
  // Of the joined months only the first question about wages is put, so that twelve sheets don't
  // ask the same twelve times. Questions that the said columns already settle drop out below.
  const questions = [...rows.questions, ...ofWages.slice(0, 1), ...ofOtherSheets(beside, answers)].flatMap(
    (question) => {
      // He has told already on which side they are.
      const isAnswered =
        areSaid &&
        question.choice !== undefined &&
        question.headings.every((heading) => names.includes(ownNameOf(heading)));
      return isAnswered ? [] : askedInWindow(question, names);
    },
  );
  // What was left out with this list and with the others is taken together, as premiums may have
  // come with a bank's list. Both the note on shares and the warning about late premiums use it.
  const leftOut = premiumsLeftOut([answers.said, ...answers.otherLists]);
  // The costs around the list are read only when asked for, and reach one month into the next
  // book.
  const ofShares = sharesUntoldNote(
    ctx.db,
    rows.entries.map(costOf),
    () => [...rows.entries, ...beside.written, ...writtenAfter(ctx.db, period, 1)].map(costOf),
    () => leftOut.premiums,
  );
  // Blank sheets don't count: a workbook with one filled sheet and two empty ones still has its
  // title compared with its months, but one with two filled sheets doesn't.
  const [only, another] = (session.given ?? []).filter(({ rows }) => rows.some((row) => row.some(cellText)));
  // A sheet with several months has a title for each.
  const months = new Set(
    [...read.entries, ...read.ofOtherPeriods].map(({ entryDate }) => monthOf(entryDate)),
  );
  const ofTitle =
    only && !another && months.size < 2
      ? otherMonthsTitle(only, { ...period, fileName: session.fileName })
      : [];
  // Takes the questions as filtered above, not those of the rows. Its doubts go to listDoubts and
  // what is confirmed goes among the assumptions.
  const ofColumns = askedOnce({ ...rows, questions }, answers.said.answers, rules.defaultKind, (heading) =>
    chosen.answered.includes(ownNameOf(heading)),
  );
  const joined = sheet.parts?.flatMap((part) => session.sheets[part]?.name ?? []) ?? [];
  // Later fields replace earlier ones of the same name. Questions, assumptions and warnings are
  // therefore built anew with those of the rows put in among them; leaving out that spread would
  // lose them silently.
  return {
    ...rows,
    ...listDoubts(
      beside,
      taxed,
      answers,
      [...ofTitle, ...unreadCells(asked), ...ofColumns.doubts, ...ofPayroll.doubts, ...ofShares],
      { ...chosen, isPayrollTold },
    ),
    moneyColumns: chosen.columns,
    confirmedColumns: chosen.confirmed,
    areColumnsSaid: areSaid,
    columnsSaid,
    layout: { headerRow: rules.headerRow, mapping: rules.mapping },
    questions,
    assumptions: [
      ...(joined.length ? [`Birlikte okunan sayfalar: ${joined.join(', ')}.`] : []),
      ...(session.told?.[sheetIndex] ? [session.told[sheetIndex]] : []),
      ...(chosen.said.length ? [saidAssumption(chosen.columns, areSaid)] : []),
      ...(isPayrollTold
        ? [
            `Bordro ilk kez geliyor; şöyle okundu: ${ofPayroll.wages}. Bordronun kendi toplamlarıyla karşılaştırın.`,
          ]
        : []),
      ...ownSheetsOf(session, sheetIndex).flatMap((own) => agreedTold(own.rows)),
      ...rows.assumptions,
      ...ofColumns.confirmed,
      ...assumedTaxes(beside, taxed),
    ],
    warnings: [
      ofOtherCompany(beside, ctx),
      hiddenRowsDoubt(session.sheets, sheetIndex),
      ...changedSince(beside, answers),
      ...latePremiumsWarning(
        [...rows.entries, ...(rows.leftOut?.entries ?? [])],
        () => leftOut.premiums,
        { before: () => writtenBefore(ctx.db, period), own: beside.written },
        premiumsDue(ctx.db),
        leftOut.isShown,
      ),
      ...paidBeforePayroll(
        beside,
        answers.otherLists.flatMap(({ choice }) => choice?.paidForStaff ?? []),
      ),
      ...rows.warnings,
      ...untoldTaxes(beside, taxed),
    ].flatMap((warning) => warning || []),
    session,
    period,
    mappingErrors,
    repeated,
    answers,
    isCounted: !rows.entries.length && rows.leftOut !== null,
    leftToYearBefore: leftToYearBefore(beside),
  };
}
