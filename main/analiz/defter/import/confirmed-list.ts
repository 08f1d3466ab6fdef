// A list that came before is read as its user has confirmed its columns there, even if this month's figures tell otherwise.
import { SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { payrollIn } from '#shared/analiz/defter/import/book/paid-payrolls.ts';
import { BOOK_IMPORT_COLUMNS } from '#shared/analiz/defter/import/headings/columns.ts';
import {
  detectBookImportLayout,
  validateBookImportMapping,
} from '#shared/analiz/defter/import/headings/layout.ts';
import { placedIn, sidesSaid } from '#shared/analiz/defter/import/headings/said-columns.ts';
import { type ImportedRows, NOTHING_IMPORTED } from '#shared/analiz/defter/import/imported-rows.ts';
import {
  isProvenAnew,
  sidesConfirmed,
  sidesToSay,
} from '#shared/analiz/defter/import/outcome/confirmed-columns.ts';
import {
  type ColumnSum,
  columnSums,
  columnsRead,
} from '#shared/analiz/defter/import/outcome/money-columns.ts';
import { parseBookImportRows } from '#shared/analiz/defter/import/parse-rows.ts';
import type { defterOnizle } from '#shared/contracts/analiz/defter-ice-aktar.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { sumMinor } from '#shared/money/minor.ts';
import type { HandlerContext } from '../../../router/context.ts';
import type { ParseWorkerClient } from '../../../runtime/threads/parse-worker-client.ts';
import { requireBookContext } from '../book-context.ts';
import { answersOf } from './answers.ts';
import { type Asked, ownSheetsOf } from './asked-list.ts';
import { preparedList, ROWS_AT_ONCE } from './prepared-list.ts';
import { rulesWithBook } from './rules-with-book.ts';

/** Even a short list is compared with all entries of its book. */
const ENTRIES_AT_ONCE = 2000;

type Input = InputOf<typeof defterOnizle>;

function entriesOf(asked: Asked, input: Input, ctx: HandlerContext, worker: ParseWorkerClient) {
  if (asked.mappingErrors.length) return Promise.resolve(NOTHING_IMPORTED);
  const { rows } = asked.sheet;
  const rules = rulesWithBook(asked, input, ctx);
  const isLong = rows.length > ROWS_AT_ONCE || (rules.listed?.length ?? 0) > ENTRIES_AT_ONCE;
  return isLong
    ? worker.run('defterKayitlari', { rows, rules })
    : Promise.resolve(parseBookImportRows(rows, rules));
}

/** Unless its user has chosen columns for it, or says something else of them now. */
function isReadByItself(
  { session, sheet, rules }: Asked,
  { list, said }: ReturnType<typeof answersOf>,
): boolean {
  const found = detectBookImportLayout(sheet.rows);
  return (
    found?.headerRow === rules.headerRow &&
    BOOK_IMPORT_COLUMNS.every((field) => found.mapping[field] === rules.mapping[field]) &&
    (session.isAsConfirmed ||
      JSON.stringify(session.said?.[list] ?? []) === JSON.stringify(said.choice?.said ?? []))
  );
}

/** Whether a payroll was read with the cost that its user has confirmed: only as such its payments are known. */
function isPayrollOf(
  { entries }: ImportedRows,
  sums: readonly ColumnSum[],
  confirmed: NonNullable<ReturnType<typeof sidesToSay>>,
): boolean {
  const costs = new Set(confirmed.flatMap(({ column, side }) => (side === 'gider' ? column : [])));
  const costMinor = sums.reduce((sum, one) => sum + (costs.has(one.column) ? one.amountMinor : 0), 0);
  return (
    payrollIn(entries).size > 0 &&
    costMinor === entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0)
  );
}

/** Whether a list comes to what its user has confirmed of it, though its readers took several columns for one. */
function isSumOf(
  { entries }: ImportedRows,
  sums: readonly ColumnSum[],
  confirmed: NonNullable<ReturnType<typeof sidesToSay>>,
): boolean {
  return (['gelir', 'gider'] as const).every((side) => {
    const columns = new Set(confirmed.flatMap((one) => (one.side === side ? one.column : [])));
    const confirmedMinor = sumMinor(sums.flatMap((one) => (columns.has(one.column) ? one.amountMinor : [])));
    const own = entries.filter(({ kind }) => SALES_KINDS.includes(kind) === (side === 'gelir'));
    const netMinor = sumMinor(own.map(({ amountMinor }) => amountMinor));
    const vatMinor = sumMinor(own.map(({ vatMinor }) => vatMinor));
    return !confirmedMinor || [netMinor, netMinor + vatMinor].includes(confirmedMinor);
  });
}

/** The list with what its user has confirmed of its columns; null where it is read so by itself. */
async function askedAsConfirmed(
  asked: Asked,
  rows: ImportedRows,
  ctx: HandlerContext,
  worker: ParseWorkerClient,
): Promise<Asked | null> {
  const { session, sheetIndex, period, rules } = asked;
  const answers = answersOf(ctx, session, sheetIndex, rules.bookType);
  const { list, said } = answers;
  const sides = sidesConfirmed(said.readings, rules.defaultKind);
  if (!sides.length || !isReadByItself(asked, answers)) return null;
  const given = ownSheetsOf(session, sheetIndex).map((sheet) => sheet.rows);
  const [first = []] = given;
  // A list that couldn't be read by itself tells nothing of its new columns.
  const read = asked.mappingErrors.length
    ? []
    : columnsRead(given, sidesSaid(first, session.said?.[list]), rules.mapping, rows);
  const sums = columnSums(given);
  const toSay = sidesToSay(sums, read, sides);
  if (!toSay || isPayrollOf(rows, sums, toSay)) return null;
  const isAsConfirmed = isSumOf(rows, sums, toSay);
  if (isAsConfirmed ? !read.length : isProvenAnew(given, sums, sides)) return null;
  const book = requireBookContext(ctx, period.companyId, period.id);
  const known = { ...session.said, [list]: placedIn(first, toSay) };
  const reread = await preparedList({ ...session, said: known, isAsConfirmed: true }, book, ctx, worker);
  const confirmed = { ...session, ...reread };
  const sheet = confirmed.sheets[sheetIndex];
  const layout = detectBookImportLayout(sheet?.rows ?? []);
  if (!sheet || !layout || validateBookImportMapping(layout.mapping, rules.defaultKind).length) return null;
  const { headerRow, mapping } = layout;
  return {
    ...asked,
    session: confirmed,
    sheet,
    mappingErrors: [],
    rules: { ...rules, headerRow, mapping },
  };
}

/** A list as it is read, and what came of it. */
export interface ReadAsked {
  asked: Asked;
  rows: ImportedRows;
}

export async function readAsked(
  asked: Asked,
  input: Input,
  ctx: HandlerContext,
  worker: ParseWorkerClient,
): Promise<ReadAsked> {
  const rows = await entriesOf(asked, input, ctx, worker);
  const confirmed = await askedAsConfirmed(asked, rows, ctx, worker);
  return confirmed
    ? { asked: confirmed, rows: await entriesOf(confirmed, input, ctx, worker) }
    : { asked, rows };
}
