// A file's own sheets as the readers of a book's lists take them, with what its company has said of such lists.

import { withToldVat } from '#shared/analiz/defter/import/book/vat-told-before.ts';
import { withoutClient } from '#shared/analiz/defter/import/days/month-of-sheet.ts';
import { withLinesTurned } from '#shared/analiz/defter/import/days/month-page.ts';
import {
  detectBookImportLayout,
  validateBookImportMapping,
} from '#shared/analiz/defter/import/headings/layout.ts';
import {
  placedIn,
  type SaidColumn,
  sidesSaid,
  withColumnsSaid,
} from '#shared/analiz/defter/import/headings/said-columns.ts';
import { withHeadingsGiven } from '#shared/analiz/defter/import/headings/without-headings.ts';
import { sidesConfirmed, sidesToSay } from '#shared/analiz/defter/import/outcome/confirmed-columns.ts';
import { columnSums } from '#shared/analiz/defter/import/outcome/money-columns.ts';
import { prepareBookSheets } from '#shared/analiz/defter/import/prepare.ts';
import type { defterSutunSec } from '#shared/contracts/analiz/defter-ice-aktar.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { bestSheetLayout } from '#shared/sheets/best-sheet.ts';
import type { Row, SheetData } from '#shared/sheets/sheet.ts';
import { WITHOUT_PARTNERS } from '#shared/sirket/companies/company-types.ts';
import type { PickedList } from '../../../files/lists/picked-lists.ts';
import { type ReadList, readListFile } from '../../../files/lists/read-list.ts';
import { type HandlerContext, todayOf } from '../../../router/context.ts';
import type { ParseWorkerClient } from '../../../runtime/threads/parse-worker-client.ts';
import type { requireBookContext } from '../book-context.ts';
import { leastWageOf } from '../duties.ts';
import { answersOf, toldVats } from './answers.ts';
import { ownSheetsOf } from './asked-list.ts';
import { writtenSums } from './book-sums.ts';

/** Longer lists are read on a thread of their own, so that the window stays answered. */
export const ROWS_AT_ONCE = 300;

/** A year's list of a small business has a few thousand rows. */
export const DEFTER_IMPORT_LIMITS = { maxBytes: 10 * 1_048_576 };

type Book = ReturnType<typeof requireBookContext>;

/** Whether a list still has what counted of it: else what didn't may have taken its place, as parts do that of their total. */
function hasAllSaid(rows: readonly Row[], said: readonly SaidColumn[]): boolean {
  const sides = sidesSaid(rows, said);
  const sums = columnSums([rows]);
  const isFilled = (column: number) => sums.some((one) => one.column === column && one.amountMinor);
  const [counted = [], others = []] = [true, false].map((isCounted) =>
    [...sides].filter(([, side]) => (side !== 'sayilmaz') === isCounted),
  );
  return counted.every(([column]) => isFilled(column)) || !others.some(([column]) => isFilled(column));
}

/** A file with what its company has said of such lists before. */
export async function readWorkbook(
  path: string,
  book: Book,
  ctx: HandlerContext,
  worker: ParseWorkerClient,
): Promise<ReadList> {
  const { companyId } = book.period;
  const file = await readListFile(path, worker, { ...DEFTER_IMPORT_LIMITS, csvSheetName: 'CSV' });
  const vats = toldVats(ctx, companyId, file.fileName);
  const ownName = withoutClient(file.fileName, book.company.name);
  const completed = file.sheets.map((written) => {
    const headed = withHeadingsGiven(withLinesTurned(written, ownName, book.period));
    const { sheet, told } = withToldVat(headed.sheet, vats);
    return { sheet, told: [headed.told, told].flatMap((one) => one ?? []).join(' ') || null };
  });
  const sheets = completed.map(({ sheet }) => sheet);
  const lists = sheets.map((_, at) => answersOf(ctx, { companyId, sheets }, at, book.company.bookType));
  const before = lists.flatMap((one, at) =>
    one.said.choice?.said ? [{ ...one, rows: sheets[at]?.rows ?? [], own: one.said.choice.said }] : [],
  );
  const whole = before.filter(({ rows, own }) => hasAllSaid(rows, own));
  const said = Object.fromEntries(whole.map(({ list, own }) => [list, own]));
  const read = {
    ...file,
    given: sheets,
    told: completed.map(({ told }) => told),
    said,
    isAsConfirmed: whole.length < before.length,
  };
  return preparedList(read, book, ctx, worker);
}

function withColumnsConfirmed(
  sheet: SheetData,
  said: ReturnType<typeof answersOf>['said'] | undefined,
): SheetData {
  const sides = sidesConfirmed(said?.readings ?? [], said?.choice?.kind ?? null);
  const toSay = sidesToSay(columnSums([sheet.rows]), [], sides);
  return toSay ? withColumnsSaid(sheet, placedIn(sheet.rows, toSay)) : sheet;
}

/** The file's own sheets with the columns that a book needs. */
export async function preparedList(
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
    fileName: withoutClient(file.fileName, company.name),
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
    naceCode: company.naceCode,
    leastWageMinor: leastWageOf(ctx.db, period.startDate),
  };
  const isLong = sheets.some(({ rows }) => rows.length > ROWS_AT_ONCE);
  const prepared = (some: readonly SheetData[]) => {
    const own = { ...rules, sheets: some };
    return isLong ? worker.run('defterSayfalari', own) : Promise.resolve(prepareBookSheets(some, own));
  };
  const read = await prepared(sheets);
  const layout = bestSheetLayout(read, detectBookImportLayout);
  const [place = layout?.sheetIndex ?? 0] = read[layout?.sheetIndex ?? 0]?.parts ?? [];
  const kind = answers[place]?.said.choice?.kind ?? null;
  // The figures of a single day, or of a month without costs, may tell nothing of its columns: they are what their user has confirmed.
  const asConfirmed =
    layout && !validateBookImportMapping(layout.mapping, kind).length
      ? sheets
      : sheets.map((sheet, at) => withColumnsConfirmed(sheet, answers[at]?.said));
  return {
    ...file,
    sheets: asConfirmed.every((sheet, at) => sheet === sheets[at]) ? read : await prepared(asConfirmed),
  };
}

/** The open file as its user says that a sheet's columns are to be read; whatever else he sees stays where it is. */
export async function rereadFile(
  session: PickedList,
  { sheetIndex, columns }: InputOf<typeof defterSutunSec>,
  book: Book,
  ctx: HandlerContext,
  worker: ParseWorkerClient,
): Promise<ReadList> {
  const { list } = answersOf(ctx, session, sheetIndex, book.company.bookType);
  const own = placedIn(ownSheetsOf(session, sheetIndex)[0]?.rows ?? [], columns);
  const said = { ...session.said, [list]: own };
  return preparedList({ ...session, said, isAsConfirmed: false }, book, ctx, worker);
}
