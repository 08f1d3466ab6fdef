import { and, asc, count, eq, max, ne, or, type SQL, sql } from 'drizzle-orm';
import { tekduzenAccount } from '#shared/analiz/tablolar/chart/accounts.ts';
import type { PackedLines } from '#shared/analiz/tablolar/lines/packed-lines.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { fiscalPeriods, trialBalanceLines, trialBalances } from '../../schema/index.ts';
import { inList, onlyActive, startsWith, startsWithAny } from '../conditions.ts';
import { periodLabel as labelOfPeriod } from '../sirket/period-columns.ts';
import { onlyRow, total } from '../totals.ts';
import { isUsableMizan } from './trial-balances.ts';

export type TrialBalanceLineRow = typeof trialBalanceLines.$inferSelect;

const isActive = onlyActive(trialBalanceLines.status);
const inRowOrder = [asc(trialBalanceLines.rowNo), asc(trialBalanceLines.id)];

export const listTrialBalanceLines = (
  db: Db,
  trialBalanceId: string,
  { includeRemoved, prefixes }: { includeRemoved?: boolean; prefixes?: readonly string[] } = {},
): TrialBalanceLineRow[] =>
  db
    .select()
    .from(trialBalanceLines)
    .where(
      and(
        eq(trialBalanceLines.trialBalanceId, trialBalanceId),
        onlyActive(trialBalanceLines.status, includeRemoved),
        prefixes && startsWithAny(trialBalanceLines.accountCode, prefixes),
      ),
    )
    .orderBy(...inRowOrder)
    .all();

/** The active lines of the accounts under the prefixes. */
export const linesOfAccounts = (
  db: Db,
  trialBalanceId: string,
  prefixes: readonly string[],
): TrialBalanceLineRow[] =>
  db
    .select()
    .from(trialBalanceLines)
    .where(
      and(
        eq(trialBalanceLines.trialBalanceId, trialBalanceId),
        isActive,
        startsWithAny(trialBalanceLines.accountCode, prefixes),
      ),
    )
    .orderBy(...inRowOrder)
    .all();

/** false for a source that has balances only: its turnovers are zero or repeat the balance. */
export const hasMovementTotals = (db: Db, trialBalanceId: string): boolean =>
  db
    .select({ id: trialBalanceLines.id })
    .from(trialBalanceLines)
    .where(
      and(
        eq(trialBalanceLines.trialBalanceId, trialBalanceId),
        isActive,
        or(ne(trialBalanceLines.debitTotalMinor, 0), ne(trialBalanceLines.creditTotalMinor, 0)),
        or(
          ne(trialBalanceLines.debitTotalMinor, trialBalanceLines.debitBalanceMinor),
          ne(trialBalanceLines.creditTotalMinor, trialBalanceLines.creditBalanceMinor),
        ),
      ),
    )
    .limit(1)
    .get() !== undefined;

/** The names that the accounts have in the trial balance. */
export function accountNames(
  db: Db,
  trialBalanceId: string | null,
  accountCodes: readonly string[],
): Map<string, string> {
  if (!trialBalanceId) return new Map();
  const { accountCode, accountName } = trialBalanceLines;
  const named = db
    .select({ accountCode, accountName })
    .from(trialBalanceLines)
    .where(
      and(eq(trialBalanceLines.trialBalanceId, trialBalanceId), inList(accountCode, accountCodes), isActive),
    )
    .all();
  return new Map(named.map((line) => [line.accountCode, line.accountName]));
}

/** 0 without lines. */
export const maxTrialBalanceRowNo = (db: Db, trialBalanceId: string): number =>
  db
    .select({ rowNo: max(trialBalanceLines.rowNo) })
    .from(trialBalanceLines)
    .where(eq(trialBalanceLines.trialBalanceId, trialBalanceId))
    .get()?.rowNo ?? 0;

/** Changes whenever an active line is added, removed or edited. */
export function mizanIcerikIzi(db: Db, trialBalanceId: string): string {
  const lines = db
    .select({ count: count(), changedAt: max(trialBalanceLines.updatedAt) })
    .from(trialBalanceLines)
    .where(and(eq(trialBalanceLines.trialBalanceId, trialBalanceId), isActive))
    .get();
  return `${lines?.count ?? 0}:${lines?.changedAt ?? '-'}`;
}

/** The count and the balances of the active lines. */
export const activeLineTotals = (
  db: Db,
  trialBalanceId: string,
): { rowCount: number; totalDebitMinor: number; totalCreditMinor: number } =>
  onlyRow(
    db
      .select({
        rowCount: count(),
        totalDebitMinor: total(trialBalanceLines.debitBalanceMinor),
        totalCreditMinor: total(trialBalanceLines.creditBalanceMinor),
      })
      .from(trialBalanceLines)
      .where(and(eq(trialBalanceLines.trialBalanceId, trialBalanceId), isActive))
      .get(),
  );

/** The automatic line that closes the income accounts; none once a user has changed it. */
export const findBalancingLine = (db: Db, trialBalanceId: string): TrialBalanceLineRow | undefined =>
  db
    .select()
    .from(trialBalanceLines)
    .where(
      and(
        eq(trialBalanceLines.trialBalanceId, trialBalanceId),
        eq(trialBalanceLines.origin, 'dengeleme'),
        isActive,
      ),
    )
    .get();

/** What the income accounts carry without the line that closes them: a profit is positive. */
export const incomeNetMinor = (db: Db, trialBalanceId: string): number =>
  onlyRow(
    db
      .select({
        net: total(sql`${trialBalanceLines.creditBalanceMinor} - ${trialBalanceLines.debitBalanceMinor}`),
      })
      .from(trialBalanceLines)
      .where(
        and(
          eq(trialBalanceLines.trialBalanceId, trialBalanceId),
          ne(trialBalanceLines.origin, 'dengeleme'),
          startsWith(trialBalanceLines.accountCode, '6'),
          isActive,
        ),
      )
      .get(),
  ).net;

/** Whether one of these accounts has an active line. */
export const hasAccountLine = (db: Db, trialBalanceId: string, accounts: readonly string[]): boolean =>
  db
    .select({ id: trialBalanceLines.id })
    .from(trialBalanceLines)
    .where(
      and(
        eq(trialBalanceLines.trialBalanceId, trialBalanceId),
        startsWithAny(trialBalanceLines.accountCode, accounts),
        isActive,
      ),
    )
    .limit(1)
    .get() !== undefined;

type AmountColumn = 'debitTotalMinor' | 'creditTotalMinor' | 'debitBalanceMinor' | 'creditBalanceMinor';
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
          isActive,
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

/** A page of the active lines; those whose code begins with the searched text or whose name holds it. */
export function* trialBalanceLinePage(
  db: Db,
  trialBalanceId: string,
  { search, offset, limit }: { search: string; offset: number; limit: number },
): Steps<LinePage> {
  const wanted = normalizeForSearch(search.trim());
  const found: string[] = [];
  if (wanted)
    yield* forLinesInSteps(db, trialBalanceId, (rows) => {
      for (const { id, accountCode, accountName } of rows)
        if (
          normalizeForSearch(accountCode).startsWith(wanted) ||
          normalizeForSearch(accountName).includes(wanted)
        )
          found.push(id);
    });
  const page = db
    .select()
    .from(trialBalanceLines)
    .where(
      wanted
        ? inList(trialBalanceLines.id, found.slice(offset, offset + limit))
        : and(eq(trialBalanceLines.trialBalanceId, trialBalanceId), isActive),
    )
    .orderBy(...inRowOrder);
  return {
    rows: wanted ? page.all() : page.limit(limit).offset(offset).all(),
    total: wanted ? found.length : activeLineTotals(db, trialBalanceId).rowCount,
  };
}

/** None when the trial balance has no lines. */
export function trialBalanceLinesOf(db: Db, trialBalanceId: string): MizanLine[] | undefined {
  const lines = atOnce(mizanLinesInSteps(db, trialBalanceId));
  return lines.length ? lines : undefined;
}

export interface MainAccountSum extends Pick<TrialBalanceLineRow, AmountColumn> {
  rowNo: number;
  accountCode: string;
  accountName: string;
  lineCount: number;
  /** Those without a balance. */
  zeroLines: number;
}

/** Statements name these lines one by one: money accounts below zero, and codes without a place in them. */
const isNamedAlone = (code: SQL) =>
  sql`(substr(${code}, 1, 3) IN ('100', '101', '102', '108') OR ${code} NOT GLOB '[1-5][0-9]*' AND ${code} NOT GLOB '[679]*')`;

/** The active lines by main accounts, by default those of debtors and of creditors apart. */
function sumsByKey(db: Db, trialBalanceId: string, sidesApart: boolean, range?: SQL) {
  const { id, debitTotalMinor, creditTotalMinor, debitBalanceMinor, creditBalanceMinor } = trialBalanceLines;
  const code = sql`trim(${trialBalanceLines.accountCode})`;
  const mainCode = sql<string>`substr(${code}, 1, 3)`;
  const side = sql`sign(${debitBalanceMinor} - ${creditBalanceMinor})`;
  const key = sidesApart
    ? sql<string>`iif(${isNamedAlone(code)}, ${id}, ${mainCode} || ' ' || ${side})`
    : mainCode;
  return db
    .select({
      key,
      mainCode,
      lineCount: count(),
      rowNo: sql<number>`min(${trialBalanceLines.rowNo})`,
      zeroLines: total(sql`${debitBalanceMinor} = 0 AND ${creditBalanceMinor} = 0`),
      accountCode: sql<string>`min(${trialBalanceLines.accountCode})`,
      accountName: sql<string>`min(${trialBalanceLines.accountName})`,
      debitTotalMinor: total(debitTotalMinor),
      creditTotalMinor: total(creditTotalMinor),
      debitBalanceMinor: total(debitBalanceMinor),
      creditBalanceMinor: total(creditBalanceMinor),
    })
    .from(trialBalanceLines)
    .where(and(eq(trialBalanceLines.trialBalanceId, trialBalanceId), isActive, range))
    .groupBy(key)
    .all();
}
type KeyedSum = ReturnType<typeof sumsByKey>[number];

const inOrder = (sums: readonly KeyedSum[]): MainAccountSum[] =>
  sums
    .toSorted((a, b) => a.rowNo - b.rowNo)
    .map(({ key: _, mainCode, ...sum }) =>
      sum.lineCount === 1
        ? sum
        : {
            ...sum,
            accountCode: mainCode,
            accountName: tekduzenAccount(mainCode)?.name ?? sum.accountName,
          },
    );

const mainAccountSums = (db: Db, trialBalanceId: string, { sidesApart = true } = {}): MainAccountSum[] =>
  inOrder(sumsByKey(db, trialBalanceId, sidesApart));

const SUMMED_AT_ONCE = 10_000;

/** The same, added up part by part. */
export function* mainAccountSumsInSteps(db: Db, trialBalanceId: string): Steps<MainAccountSum[]> {
  const { id, rowNo } = trialBalanceLines;
  const sums = new Map<string, KeyedSum>();
  for (let after: SQL | undefined; ; ) {
    const last = db
      .select({ id, rowNo })
      .from(trialBalanceLines)
      .where(and(eq(trialBalanceLines.trialBalanceId, trialBalanceId), after))
      .orderBy(...inRowOrder)
      .limit(1)
      .offset(SUMMED_AT_ONCE - 1)
      .get();
    const upTo = last && sql`(${rowNo}, ${id}) <= (${last.rowNo}, ${last.id})`;
    for (const sum of sumsByKey(db, trialBalanceId, true, and(after, upTo)))
      sums.set(sum.key, added(sums.get(sum.key), sum));
    if (!last) return inOrder([...sums.values()]);
    after = sql`(${rowNo}, ${id}) > (${last.rowNo}, ${last.id})`;
    yield;
  }
}

const added = (sum: KeyedSum | undefined, more: KeyedSum): KeyedSum =>
  sum
    ? {
        ...sum,
        lineCount: sum.lineCount + more.lineCount,
        zeroLines: sum.zeroLines + more.zeroLines,
        debitTotalMinor: sum.debitTotalMinor + more.debitTotalMinor,
        creditTotalMinor: sum.creditTotalMinor + more.creditTotalMinor,
        debitBalanceMinor: sum.debitBalanceMinor + more.debitBalanceMinor,
        creditBalanceMinor: sum.creditBalanceMinor + more.creditBalanceMinor,
      }
    : more;

export const linesOfSums = (sums: readonly MainAccountSum[]): ParsedMizanLine[] =>
  sums.map((sum) => ({
    rowNo: sum.rowNo,
    accountCode: sum.accountCode,
    accountName: sum.accountName,
    debitTotal: minorToDecimal(sum.debitTotalMinor),
    creditTotal: minorToDecimal(sum.creditTotalMinor),
    debitBalance: minorToDecimal(sum.debitBalanceMinor),
    creditBalance: minorToDecimal(sum.creditBalanceMinor),
  }));

/** Statements made of them have the same amounts and warnings as those made of every line. */
export const mainAccountLines = (...of: Parameters<typeof mainAccountSums>): ParsedMizanLine[] =>
  linesOfSums(mainAccountSums(...of));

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
          isActive,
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

export interface LatestMizan {
  companyId: string;
  periodLabel: string;
  periodEnd: string;
  trialBalanceId: string;
  lines: Pick<
    TrialBalanceLineRow,
    'accountCode' | 'accountName' | 'debitBalanceMinor' | 'creditBalanceMinor'
  >[];
}

/** Each company's trial balance of its latest period, with the lines of the accounts under the prefixes. */
export function sonMizanSatirlari(
  db: Db,
  companyIds: readonly string[],
  onekler: readonly string[],
): LatestMizan[] {
  if (!companyIds.length || !onekler.length) return [];
  const latest = latestMizanOfEach(db, companyIds).map((mizan): LatestMizan => ({ ...mizan, lines: [] }));
  const byId = new Map(latest.map((mizan) => [mizan.trialBalanceId, mizan]));
  const { trialBalanceId, accountCode, accountName, debitBalanceMinor, creditBalanceMinor } =
    trialBalanceLines;
  const rows = db
    .select({ trialBalanceId, accountCode, accountName, debitBalanceMinor, creditBalanceMinor })
    .from(trialBalanceLines)
    .where(and(inList(trialBalanceId, [...byId.keys()]), isActive, startsWithAny(accountCode, onekler)))
    .orderBy(...inRowOrder)
    .all();
  for (const { trialBalanceId: id, ...line } of rows) byId.get(id)?.lines.push(line);
  return latest;
}

function latestMizanOfEach(db: Db, companyIds: readonly string[]): Omit<LatestMizan, 'lines'>[] {
  const latestFirst = sql`${fiscalPeriods.endDate} DESC, ${trialBalances.createdAt} DESC, ${trialBalances.id}`;
  const ranked = db
    .select({
      companyId: trialBalances.companyId,
      periodLabel: labelOfPeriod.as('period_label'),
      periodEnd: fiscalPeriods.endDate,
      trialBalanceId: trialBalances.id,
      place:
        sql<number>`row_number() OVER (PARTITION BY ${trialBalances.companyId} ORDER BY ${latestFirst})`.as(
          'place',
        ),
    })
    .from(trialBalances)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, trialBalances.periodId))
    .where(and(inList(trialBalances.companyId, companyIds), isUsableMizan))
    .as('ranked');
  const { companyId, periodLabel, periodEnd, trialBalanceId } = ranked;
  return db
    .select({ companyId, periodLabel, periodEnd, trialBalanceId })
    .from(ranked)
    .where(eq(ranked.place, 1))
    .all();
}
