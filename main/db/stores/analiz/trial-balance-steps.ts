// A trial balance's lines, read bit by bit: tens of thousands at once would hold up the window.
import { and, eq, sql } from 'drizzle-orm';
import type { PackedLines } from '#shared/analiz/tablolar/lines/packed-lines.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { type ListOrder, orderedInSteps } from '#shared/data/list-order.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { trialBalanceLines } from '../../schema/index.ts';
import { inList, startsWithAny } from '../conditions.ts';
import { inRowOrder, isActiveLine, type TrialBalanceLineRow } from './trial-balance-lines.ts';
import { activeLineTotals } from './trial-balance-sums.ts';

export type AmountColumn =
  'debitTotalMinor' | 'creditTotalMinor' | 'debitBalanceMinor' | 'creditBalanceMinor';
export type LineFigures = Pick<
  TrialBalanceLineRow,
  'id' | 'rowNo' | 'accountCode' | 'accountName' | AmountColumn
>;

/** A line as the analysis engine computes with it. */
export type MizanLine = Required<ParsedMizanLine>;

export const linesWithMovements = (rows: readonly LineFigures[]): MizanLine[] =>
  rows.map((line) => ({
    id: line.id,
    rowNo: line.rowNo,
    accountCode: line.accountCode,
    accountName: line.accountName,
    debitTotal: minorToDecimal(line.debitTotalMinor),
    creditTotal: minorToDecimal(line.creditTotalMinor),
    debitBalance: minorToDecimal(line.debitBalanceMinor),
    creditBalance: minorToDecimal(line.creditBalanceMinor),
  }));

const READ_AT_ONCE = 4000;

/** Hands on the active lines, or those of the accounts under the prefixes, bit by bit: reading tens of thousands at once would hold up the window. */
export function* forLinesInSteps(
  db: Db,
  trialBalanceId: string,
  work: (rows: readonly LineFigures[]) => void,
  prefixes?: readonly string[],
): Steps<void> {
  const { id, rowNo, accountCode, accountName } = trialBalanceLines;
  const { debitTotalMinor, creditTotalMinor, debitBalanceMinor, creditBalanceMinor } = trialBalanceLines;
  const amounts = { debitTotalMinor, creditTotalMinor, debitBalanceMinor, creditBalanceMinor };
  for (let last: LineFigures | undefined; ; ) {
    const rows: LineFigures[] = db
      .select({ id, rowNo, accountCode, accountName, ...amounts })
      .from(trialBalanceLines)
      .where(
        and(
          eq(trialBalanceLines.trialBalanceId, trialBalanceId),
          isActiveLine,
          prefixes && startsWithAny(accountCode, prefixes),
          last && sql`(${rowNo}, ${id}) > (${last.rowNo}, ${last.id})`,
        ),
      )
      .orderBy(...inRowOrder)
      .limit(READ_AT_ONCE)
      .all();
    work(rows);
    if (rows.length < READ_AT_ONCE) return;
    last = rows.at(-1);
    yield;
  }
}

/** The active lines as they are stored. */
export function* lineFiguresInSteps(db: Db, trialBalanceId: string): Steps<LineFigures[]> {
  const lines: LineFigures[] = [];
  yield* forLinesInSteps(db, trialBalanceId, (rows) => {
    for (const row of rows) lines.push(row);
  });
  return lines;
}

/** The active lines. */
export function* mizanLinesInSteps(db: Db, trialBalanceId: string): Steps<MizanLine[]> {
  const lines: MizanLine[] = [];
  yield* forLinesInSteps(db, trialBalanceId, (rows) => {
    for (const line of linesWithMovements(rows)) lines.push(line);
  });
  return lines;
}

/** The lines of those accounts of which one line is wanted: an account may stand on several. */
export function* linesOfAccountsInSteps(
  db: Db,
  trialBalanceId: string,
  isWanted: (line: Pick<LineFigures, 'accountCode' | 'accountName'>) => boolean,
): Steps<MizanLine[]> {
  const all: LineFigures[] = [];
  const wanted = new Set<string>();
  yield* forLinesInSteps(db, trialBalanceId, (rows) => {
    for (const row of rows) {
      all.push(row);
      if (isWanted(row)) wanted.add(row.accountCode.trim());
    }
  });
  return linesWithMovements(all.filter(({ accountCode }) => wanted.has(accountCode.trim())));
}

export interface LinePage {
  rows: TrialBalanceLineRow[];
  /** Of the whole list. */
  total: number;
}

const LINE_VALUES = {
  kod: ({ accountCode }: LineFigures) => accountCode,
  ad: ({ accountName }: LineFigures) => accountName,
  borc: ({ debitBalanceMinor }: LineFigures) => debitBalanceMinor,
  alacak: ({ creditBalanceMinor }: LineFigures) => creditBalanceMinor,
};

interface PageWish {
  search: string;
  offset: number;
  limit: number;
  order?: ListOrder<keyof typeof LINE_VALUES> | null;
}

/** A page of the active lines; those whose code begins with the searched text or whose name holds it. */
export function* trialBalanceLinePage(
  db: Db,
  trialBalanceId: string,
  { search, offset, limit, order = null }: PageWish,
): Steps<LinePage> {
  const wanted = normalizeForSearch(search.trim());
  const lines = db
    .select()
    .from(trialBalanceLines)
    .orderBy(...inRowOrder);
  if (!wanted && !order)
    return {
      rows: lines
        .where(and(eq(trialBalanceLines.trialBalanceId, trialBalanceId), isActiveLine))
        .limit(limit)
        .offset(offset)
        .all(),
      total: activeLineTotals(db, trialBalanceId).rowCount,
    };
  const found: LineFigures[] = [];
  yield* forLinesInSteps(db, trialBalanceId, (rows) => {
    for (const line of rows)
      if (
        normalizeForSearch(line.accountCode).startsWith(wanted) ||
        normalizeForSearch(line.accountName).includes(wanted)
      )
        found.push(line);
  });
  const ids = (yield* orderedInSteps(found, order, LINE_VALUES))
    .slice(offset, offset + limit)
    .map(({ id }) => id);
  const byId = new Map(
    lines
      .where(inList(trialBalanceLines.id, ids))
      .all()
      .map((line) => [line.id, line]),
  );
  return { rows: ids.flatMap((id) => byId.get(id) ?? []), total: found.length };
}

/** None when the trial balance has no lines. */
export function trialBalanceLinesOf(db: Db, trialBalanceId: string): MizanLine[] | undefined {
  const lines = atOnce(mizanLinesInSteps(db, trialBalanceId));
  return lines.length ? lines : undefined;
}

/** The same lines as they go to a thread: the texts of JSON lists, each in memory of its own that can be given away. */
export function* packedLinesInSteps(db: Db, trialBalanceId: string): Steps<PackedLines> {
  const { id, rowNo, accountCode, accountName } = trialBalanceLines;
  const { debitTotalMinor, creditTotalMinor, debitBalanceMinor, creditBalanceMinor } = trialBalanceLines;
  const line = sql<string>`json_array(${id}, ${rowNo}, ${accountCode}, ${accountName}, ${debitTotalMinor}, ${creditTotalMinor}, ${debitBalanceMinor}, ${creditBalanceMinor})`;
  const pages: PackedLines = [];
  const encoder = new TextEncoder();
  for (let last: { id: string; rowNo: number } | undefined; ; ) {
    const rows = db
      .select({ line, id, rowNo })
      .from(trialBalanceLines)
      .where(
        and(
          eq(trialBalanceLines.trialBalanceId, trialBalanceId),
          isActiveLine,
          last && sql`(${rowNo}, ${id}) > (${last.rowNo}, ${last.id})`,
        ),
      )
      .orderBy(...inRowOrder)
      .limit(READ_AT_ONCE)
      .all();
    last = rows.at(-1);
    if (last) pages.push(encoder.encode(`[${rows.map((row) => row.line).join()}]`));
    if (rows.length < READ_AT_ONCE) return pages;
    yield;
  }
}
