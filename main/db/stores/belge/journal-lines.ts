import { and, asc, count, desc, eq, getTableColumns, gt, gte, lte, or, type SQL, sql } from 'drizzle-orm';
import { anaHesapKodu } from '#shared/analiz/accounts/account-code.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { compareKeys } from '#shared/dates/compare-keys.ts';
import type { Db } from '../../connection.ts';
import { fiscalPeriods, journalImports, journalLines, journalMarks } from '../../schema/index.ts';
import { contains, inList, startsWith } from '../conditions.ts';
import { onlyRow, total } from '../totals.ts';

export type JournalLineRow = typeof journalLines.$inferSelect;

const PAGE_LIMIT = 500;

export type NewJournalLine = Omit<typeof journalLines.$inferInsert, 'id' | 'importId'>;

const INSERT_LINE = `INSERT INTO journal_lines (import_id, row_no, tx_date, voucher_no, voucher_type, line_class, account_code,
  main_code, debit_minor, credit_minor, description, document_no, in_trial_balance) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`;

const INSERT_MARK = `INSERT INTO journal_marks (import_id, lines_before, row_no, debit_minor, credit_minor)
  VALUES (?, ?, ?, ?, ?)`;

/** Takes all lines of an import, in the order of their rows. There may be millions. */
export function journalLineWriter(db: Db, importId: string): (line: NewJournalLine) => void {
  let [linesBefore, debitMinor, creditMinor] = [0, 0, 0];
  return (line) => {
    if (linesBefore % PAGE_LIMIT === 0)
      db.statements.prepare(INSERT_MARK).run(importId, linesBefore, line.rowNo, debitMinor, creditMinor);
    db.statements
      .prepare(INSERT_LINE)
      .run(
        importId,
        line.rowNo,
        line.txDate,
        line.voucherNo ?? null,
        line.voucherType ?? null,
        line.lineClass,
        line.accountCode,
        line.mainCode,
        line.debitMinor,
        line.creditMinor,
        line.description ?? null,
        line.documentNo ?? null,
        line.inTrialBalance ? 1 : 0,
      );
    linesBefore++;
    debitMinor += line.debitMinor;
    creditMinor += line.creditMinor;
  };
}

/** Gives their number. */
export function insertJournalLines(db: Db, importId: string, lines: Iterable<NewJournalLine>): number {
  const write = journalLineWriter(db, importId);
  let written = 0;
  for (const line of lines) {
    write(line);
    written++;
  }
  return written;
}

/** Notes the sums before every so many lines; for lines that were written in another way. */
export function markJournalLines(db: Db, importId: string): void {
  const before = (sum: SQL) =>
    sql`coalesce(${sum} OVER (ORDER BY ${journalLines.rowNo} ROWS BETWEEN UNBOUNDED PRECEDING AND 1 PRECEDING), 0)`;
  db.delete(journalMarks).where(eq(journalMarks.importId, importId)).run();
  db.run(sql`
    INSERT INTO ${journalMarks}
    SELECT * FROM (
      SELECT
        ${journalLines.importId},
        ${before(sql`count(*)`)} AS lines_before,
        ${journalLines.rowNo},
        ${before(sql`sum(${journalLines.debitMinor})`)},
        ${before(sql`sum(${journalLines.creditMinor})`)}
      FROM ${journalLines}
      WHERE ${journalLines.importId} = ${importId}
    )
    WHERE lines_before % ${PAGE_LIMIT} = 0`);
}

/** The import's first line stands. */
export const hasJournalLines = (db: Db, importId: string): boolean =>
  db
    .select({ rowNo: journalMarks.rowNo })
    .from(journalMarks)
    .where(and(eq(journalMarks.importId, importId), eq(journalMarks.linesBefore, 0)))
    .get() !== undefined;

/** A reading has the same order as the one before, with new lines in between. */
const WITH_NEW_LINES = 50;

/** Of an import's first lines, how many different ones there are, and how many of them another import has by day and amounts. */
export function sharedLines(db: Db, importId: string, otherId: string, most: number) {
  const { txDate, debitMinor, creditMinor, rowNo } = journalLines;
  const first = (id: string, limit: number) => sql`
    SELECT DISTINCT day, debit, credit FROM (
      SELECT ${txDate} AS day, ${debitMinor} AS debit, ${creditMinor} AS credit
      FROM ${journalLines} WHERE ${journalLines.importId} = ${id} ORDER BY ${rowNo} LIMIT ${limit})`;
  return db.get<{ known: number; shared: number }>(sql`
    WITH known AS MATERIALIZED (${first(importId, most)}),
      shared AS (SELECT * FROM known INTERSECT ${first(otherId, most * WITH_NEW_LINES)})
    SELECT (SELECT count(*) FROM known) AS known, (SELECT count(*) FROM shared) AS shared`);
}

export interface EntriesElsewhere {
  code: string;
  /** An account of the other journal. */
  other: string;
  /** Of the first account's entries, how many different ones there are, and how many of them the other has. */
  known: number;
  shared: number;
}

/** In which accounts of another journal the entries of these accounts stand, by day and amounts. */
export const entriesElsewhere = (
  db: Db,
  importId: string,
  otherId: string,
  accountCodes: readonly string[],
): EntriesElsewhere[] =>
  [...Map.groupBy(accountCodes, anaHesapKodu)].flatMap(([mainCode, codes]) =>
    db.all<EntriesElsewhere>(sql`
      WITH known AS MATERIALIZED (
        SELECT DISTINCT account_code AS code, tx_date AS day, debit_minor AS debit, credit_minor AS credit
        FROM journal_lines
        WHERE import_id = ${importId} AND main_code = ${mainCode}
          AND account_code IN (SELECT value FROM json_each(${JSON.stringify(codes)}))
      ), found AS (
        SELECT DISTINCT known.code, lines.account_code AS other, known.day, known.debit, known.credit
        FROM journal_lines AS lines CROSS JOIN known
          ON known.day = lines.tx_date AND known.debit = lines.debit_minor AND known.credit = lines.credit_minor
        WHERE lines.import_id = ${otherId} AND lines.main_code = ${mainCode}
      )
      SELECT code, other, count(*) AS shared,
        (SELECT count(*) FROM known WHERE known.code = found.code) AS known
      FROM found GROUP BY code, other`),
  );

/** About as many as are read within two frames. */
const PAGE_ROWS = 4000;

/** The lines in the order of their rows. */
export function* journalLinePages(db: Db, importId: string): Generator<JournalLineRow[]> {
  const pageAfter = (last = 0) =>
    db
      .select()
      .from(journalLines)
      .where(and(eq(journalLines.importId, importId), gt(journalLines.rowNo, last)))
      .orderBy(asc(journalLines.rowNo))
      .limit(PAGE_ROWS)
      .all();
  for (let page = pageAfter(); page.length; page = pageAfter(page.at(-1)?.rowNo)) yield page;
}

export interface JournalLineFilter {
  /** An account with its sub-accounts, or a whole main account; not any code that begins so. */
  accountPrefix?: string;
  dateFrom?: string;
  dateTo?: string;
  voucherNo?: string;
  /** Stands in the description or in the document's number. */
  search?: string;
  onlyTrialBalance?: boolean;
}

/** The line's account belongs to the one that is asked for. */
function underAccount(code: string): SQL | undefined {
  const { accountCode, mainCode } = journalLines;
  const main = anaHesapKodu(code);
  return and(
    or(eq(accountCode, code), startsWith(accountCode, `${code}.`), eq(mainCode, code)),
    // Says nothing new, but lets the index find the lines.
    main.length < 3 ? undefined : eq(mainCode, main),
  );
}

function filterConditions(filter: JournalLineFilter): SQL | undefined {
  const { txDate, voucherNo, description, documentNo, inTrialBalance } = journalLines;
  const { dateFrom, dateTo, onlyTrialBalance } = filter;
  const [account, voucher, search] = [filter.accountPrefix, filter.voucherNo, filter.search].map((text) =>
    text?.trim(),
  );
  return and(
    account ? underAccount(account) : undefined,
    dateFrom ? gte(txDate, dateFrom) : undefined,
    dateTo ? lte(txDate, dateTo) : undefined,
    voucher ? eq(voucherNo, voucher) : undefined,
    search ? or(contains(description, search), contains(documentNo, search)) : undefined,
    onlyTrialBalance ? eq(inTrialBalance, true) : undefined,
  );
}

/** Of the lines before a place. */
type Sums = Pick<JournalLinePage, 'total' | 'debitMinor' | 'creditMinor'>;

const START = { total: 0, rowNo: 0, debitMinor: 0, creditMinor: 0 };

const plus = (a: Sums, b: Sums): Sums => ({
  total: a.total + b.total,
  debitMinor: a.debitMinor + b.debitMinor,
  creditMinor: a.creditMinor + b.creditMinor,
});

/** The last mark before which stand at most so many lines. */
const lastMark = (db: Db, importId: string, lines: number): typeof START =>
  db
    .select({
      total: journalMarks.linesBefore,
      rowNo: journalMarks.rowNo,
      debitMinor: journalMarks.debitMinor,
      creditMinor: journalMarks.creditMinor,
    })
    .from(journalMarks)
    .where(and(eq(journalMarks.importId, importId), lte(journalMarks.linesBefore, lines)))
    .orderBy(desc(journalMarks.linesBefore))
    .limit(1)
    .get() ?? START;

const since = (importId: string, { rowNo }: typeof START) =>
  and(eq(journalLines.importId, importId), gte(journalLines.rowNo, rowNo));

export interface JournalLinePage {
  /** Of all lines that match, not only of the page. */
  total: number;
  debitMinor: number;
  creditMinor: number;
  /** Each with the debit less credit of all matching lines up to it. */
  rows: (JournalLineRow & { runningMinor: number })[];
}

/** Of a filtered list every line is looked at, so many between two pauses. */
const LINES_AT_ONCE = 25_000;

/** The import's lines in parts, those of one account only where the filter names it. */
function* partsOf(db: Db, importId: string, { accountPrefix = '' }: JournalLineFilter) {
  const { rowNo, mainCode } = journalLines;
  const main = anaHesapKodu(accountPrefix.trim());
  const all = and(eq(journalLines.importId, importId), main.length < 3 ? undefined : eq(mainCode, main));
  for (let last: { rowNo: number } | undefined = { rowNo: 0 }; last; ) {
    const rest: SQL | undefined = and(all, gt(rowNo, last.rowNo));
    last = db
      .select({ rowNo })
      .from(journalLines)
      .where(rest)
      .orderBy(asc(rowNo))
      .limit(1)
      .offset(LINES_AT_ONCE)
      .get();
    yield last ? and(rest, lte(rowNo, last.rowNo)) : rest;
  }
}

const FORMER_DAYS = '0';

/**
 * The day under which a line stands in its account's ledger: what an earlier year's lines left over comes after them and
 * before the period's own, whatever day it bears.
 */
function dayOfLedger(db: Db, importId: string): SQL<string> {
  const { txDate, lineClass, inTrialBalance } = journalLines;
  const period = db
    .select({ startDate: fiscalPeriods.startDate })
    .from(journalImports)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, journalImports.periodId))
    .where(eq(journalImports.id, importId))
    .get();
  return sql`CASE
    WHEN NOT ${inTrialBalance} AND ${txDate} < ${period?.startDate ?? ''} THEN ${FORMER_DAYS} || ${txDate}
    WHEN ${lineClass} = 'acilis' THEN '1'
    ELSE '2' || ${txDate} END`;
}

/**
 * An account's lines by their days, whenever they were entered. Each day is summed first, so that only the lines of the
 * page's own days are put in order.
 */
function* ledgerPage(
  db: Db,
  importId: string,
  filter: JournalLineFilter,
  start: number,
  end: number,
): Steps<JournalLinePage> {
  const { rowNo, txDate, debitMinor, creditMinor } = journalLines;
  const matches = filterConditions(filter);
  const ledgerDay = dayOfLedger(db, importId);
  const days = new Map<string, Sums>();
  const parts: { lines: SQL | undefined; found: string[] }[] = [];
  for (const part of partsOf(db, importId, filter)) {
    const lines = and(part, matches);
    const found = db
      .select({
        day: ledgerDay,
        total: count(),
        debitMinor: total(debitMinor),
        creditMinor: total(creditMinor),
      })
      .from(journalLines)
      .where(lines)
      .groupBy(ledgerDay)
      .all();
    for (const { day, ...sums } of found) days.set(day, plus(days.get(day) ?? START, sums));
    parts.push({ lines, found: found.map(({ day }) => day) });
    yield;
  }

  const isFormer = (day: string) => day.startsWith(FORMER_DAYS);
  let before: Sums = START;
  let sums: Sums = START;
  let formerMinor = 0;
  const shown: string[] = [];
  for (const [day, own] of [...days].sort(([a], [b]) => compareKeys(a, b))) {
    const next = plus(sums, own);
    if (next.total > start && sums.total < end) {
      if (!shown.length) before = sums;
      shown.push(day);
    }
    sums = next;
    if (isFormer(day)) formerMinor = next.debitMinor - next.creditMinor;
  }
  const ofDays = [];
  for (const { lines, found } of parts) {
    if (!found.some((day) => shown.includes(day))) continue;
    ofDays.push(
      db
        .select({ day: ledgerDay, txDate, rowNo, net: sql<number>`${debitMinor} - ${creditMinor}` })
        .from(journalLines)
        .where(and(lines, sql`${ledgerDay} BETWEEN ${shown[0]} AND ${shown.at(-1)}`))
        .all(),
    );
    yield;
  }
  // Earlier years' lines have a balance of their own, which the period's opening holds already.
  let runningMinor = before.debitMinor - before.creditMinor;
  const places = ofDays
    .flat()
    .sort((a, b) => compareKeys(a.day, b.day) || compareKeys(a.txDate, b.txDate) || a.rowNo - b.rowNo)
    .slice(0, end - before.total)
    .map(({ day, rowNo, net }) => {
      runningMinor += net;
      return { rowNo, runningMinor: runningMinor - (isFormer(day) ? 0 : formerMinor) };
    })
    .slice(start - before.total);
  const lines = db
    .select()
    .from(journalLines)
    .where(
      and(
        eq(journalLines.importId, importId),
        inList(
          rowNo,
          places.map((place) => place.rowNo),
        ),
      ),
    )
    .all();
  const rows = new Map(lines.map((line) => [line.rowNo, line]));
  return {
    ...sums,
    rows: places.flatMap((place) => {
      const line = rows.get(place.rowNo);
      return line ? { ...line, runningMinor: place.runningMinor } : [];
    }),
  };
}

export function* journalLinesInSteps(
  db: Db,
  importId: string,
  filter: JournalLineFilter,
  offset: number,
  limit: number,
): Steps<JournalLinePage> {
  const { rowNo, debitMinor, creditMinor } = journalLines;
  const start = Math.max(0, Math.trunc(offset));
  const end = start + Math.min(PAGE_LIMIT, Math.max(1, Math.trunc(limit)));
  if (filter.accountPrefix?.trim()) return yield* ledgerPage(db, importId, filter, start, end);
  const sumsOf = (lines: SQL | undefined) =>
    onlyRow(
      db
        .select({ total: count(), debitMinor: total(debitMinor), creditMinor: total(creditMinor) })
        .from(journalLines)
        .where(lines)
        .get(),
    );
  /** Those of the page among the lines, before which stand others that match. */
  const rowsOf = (lines: SQL | undefined, before: Sums) => {
    const runningMinor = sql<number>`${before.debitMinor - before.creditMinor} + sum(${debitMinor} - ${creditMinor}) OVER (ORDER BY ${rowNo})`;
    const skipped = Math.max(0, start - before.total);
    return db
      .select({ ...getTableColumns(journalLines), runningMinor })
      .from(journalLines)
      .where(lines)
      .orderBy(asc(rowNo))
      .limit(end - before.total - skipped)
      .offset(skipped)
      .all();
  };

  const matches = filterConditions(filter);
  if (!matches) {
    const near = lastMark(db, importId, start);
    const last = lastMark(db, importId, Number.MAX_SAFE_INTEGER);
    return { ...plus(last, sumsOf(since(importId, last))), rows: rowsOf(since(importId, near), near) };
  }
  // The marks count every line, so a filtered list is summed from its first one.
  let sums: Sums = START;
  const rows: JournalLinePage['rows'] = [];
  for (const part of partsOf(db, importId, filter)) {
    const lines = and(part, matches);
    const next = plus(sums, sumsOf(lines));
    if (next.total > start && sums.total < end) rows.push(...rowsOf(lines, sums));
    sums = next;
    yield;
  }
  return { ...sums, rows };
}

export const listJournalLines = (...of: Parameters<typeof journalLinesInSteps>): JournalLinePage =>
  atOnce(journalLinesInSteps(...of));
