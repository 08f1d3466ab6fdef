import { and, asc, eq, gte, lt, lte, max, ne, not, or, type SQL, sql } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { daysBetween } from '#shared/dates/iso-date.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { inList, LAST_CHARACTER, startsWithAny, within } from '../conditions.ts';
import { countedLines, type Ledger, ledgerParts, uploadsOf } from './ledger-parts.ts';

export type LedgerEntryRow = typeof ledgerEntries.$inferSelect;

type NewLedgerEntry = Omit<typeof ledgerEntries.$inferInsert, 'id' | 'batchId'>;

const INSERT_ENTRY = `INSERT INTO ledger_entries (batch_id, row_no, tx_date, account_code, account_name, counterparty_code,
  counterparty_name, description, document_no, debit_minor, credit_minor) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`;

/** Takes the entries of a batch one by one. There may be millions. */
export const ledgerEntryWriter =
  (db: Db, batchId: string) =>
  (entry: NewLedgerEntry): void =>
    void db.statements
      .prepare(INSERT_ENTRY)
      .run(
        batchId,
        entry.rowNo,
        entry.txDate,
        entry.accountCode,
        entry.accountName ?? null,
        entry.counterpartyCode ?? null,
        entry.counterpartyName ?? null,
        entry.description ?? null,
        entry.documentNo ?? null,
        entry.debitMinor,
        entry.creditMinor,
      );

export const insertLedgerEntries = (db: Db, batchId: string, entries: readonly NewLedgerEntry[]): void =>
  entries.forEach(ledgerEntryWriter(db, batchId));

export const hasLedgerRow = (db: Db, batchId: string, rowNo: number): boolean =>
  db
    .select({ id: ledgerEntries.id })
    .from(ledgerEntries)
    .where(and(eq(ledgerEntries.batchId, batchId), eq(ledgerEntries.rowNo, rowNo)))
    .limit(1)
    .get() !== undefined;

export interface LedgerEntryFilter {
  accountPrefix?: string;
  toDate?: string;
  /** Texts of which one stands somewhere in the account or counterparty code; an empty one asks for everything. */
  keyCandidates?: readonly string[];
  /** Entries under this condition are left out. */
  without?: SQL;
}

const codes = sql`coalesce(${ledgerEntries.counterpartyCode}, '') || char(10) || ${ledgerEntries.accountCode}`;

/** About as many as are looked through within two frames. */
const ROWS_AT_ONCE = 10_000;

/** In the order of their rows. */
export function* ledgerEntriesInSteps(
  db: Db,
  ledger: Ledger,
  { accountPrefix = '', toDate, keyCandidates = [], without }: LedgerEntryFilter = {},
): Steps<LedgerEntryRow[]> {
  const keys = new Set(keyCandidates.map((key) => key.trim()));
  const wanted = and(
    toDate ? lte(ledgerEntries.txDate, toDate) : undefined,
    keys.has('') ? undefined : or(...Array.from(keys, (key) => sql`instr(${codes}, ${key})`)),
    without && not(without),
  );
  const entries: LedgerEntryRow[] = [];
  for (const part of ledgerParts(db, ledger, [accountPrefix.trim()], ROWS_AT_ONCE)) {
    for (const entry of db.select().from(ledgerEntries).where(and(part, wanted)).all()) entries.push(entry);
    yield;
  }
  return entries.sort((a, b) => a.rowNo - b.rowNo || a.id - b.id);
}

export const listLedgerEntries = (...of: Parameters<typeof ledgerEntriesInSteps>): LedgerEntryRow[] =>
  atOnce(ledgerEntriesInSteps(...of));

/** The movements of all accounts whose codes begin so. */
export const muavinHareketleri = (db: Db, batchId: string, anaKodlar: readonly string[]): LedgerEntryRow[] =>
  db
    .select()
    .from(ledgerEntries)
    .where(and(eq(ledgerEntries.batchId, batchId), startsWithAny(ledgerEntries.accountCode, anaKodlar)))
    .orderBy(asc(ledgerEntries.txDate), asc(ledgerEntries.rowNo))
    .all();

/** Each main account is a range of the index; several at once would read all entries of a ledger that has none. */
export const hasLedgerEntries = (db: Db, ledger: Ledger, anaKodlar: readonly string[]): boolean =>
  uploadsOf(ledger).some((upload) =>
    anaKodlar.some(
      (anaKod) =>
        db
          .select({ id: ledgerEntries.id })
          .from(ledgerEntries)
          .where(and(countedLines(upload), startsWithAny(ledgerEntries.accountCode, [anaKod])))
          .limit(1)
          .get() !== undefined,
    ),
  );

const trimmed = (column: SQLiteColumn) => sql`nullif(trim(coalesce(${column}, '')), '')`;
const counterpartyKey = sql`coalesce(${trimmed(ledgerEntries.counterpartyCode)}, ${ledgerEntries.accountCode})`;
const counterpartyName = sql<
  string | null
>`coalesce(${trimmed(ledgerEntries.counterpartyName)}, ${trimmed(ledgerEntries.accountName)})`;

const oneOf = (db: Db, batchId: string, condition: SQL) =>
  db
    .select({ name: counterpartyName, accountCode: ledgerEntries.accountCode })
    .from(ledgerEntries)
    .where(and(eq(ledgerEntries.batchId, batchId), condition))
    .limit(1)
    .get();

/** Whether an entry bears the counterparty's code, or is of the account that is named in its place. */
export const hasCounterparty = (db: Db, batchId: string, code: string): boolean =>
  oneOf(db, batchId, sql`${counterpartyKey} = ${code}`) !== undefined;

/** Whose the code is in an upload. */
export const nameOfCode = (db: Db, batchId: string, code: string): string | null =>
  oneOf(db, batchId, sql`${counterpartyKey} = ${code}`)?.name ?? null;

/** Whose a code was on its first entry until a day; most codes are accounts, which the index finds. */
export function firstNameOfCode(
  db: Db,
  batchId: string,
  spellings: readonly string[],
  until: string,
): string | null {
  const key = spellings.every((code) => /^\d{3}/.test(code)) ? ledgerEntries.accountCode : counterpartyKey;
  const codes = sql`(SELECT value FROM json_each(${JSON.stringify(spellings)}))`;
  return oneOf(db, batchId, sql`${key} IN ${codes} AND ${ledgerEntries.txDate} <= ${until}`)?.name ?? null;
}

/** On which account an upload books the code. */
export const accountOfCode = (db: Db, batchId: string, code: string): string | null =>
  oneOf(db, batchId, sql`${counterpartyKey} = ${code}`)?.accountCode ?? null;

export const hasOtherCode = (db: Db, batchId: string, name: string, code: string): boolean =>
  oneOf(db, batchId, sql`${counterpartyName} = ${name} AND ${counterpartyKey} <> ${code}`) !== undefined;

/** Those of the main accounts that the ledger holds. */
export const muavinAnaHesaplari = (db: Db, ledger: Ledger, anaKodlar: readonly string[]): string[] =>
  anaKodlar.filter((anaKod) => hasLedgerEntries(db, ledger, [anaKod]));

/** The entries of the accounts under a prefix, both dates included. */
export interface LedgerSlice {
  ledger: Ledger;
  accountPrefix: string;
  from: string;
  to: string;
  /** Entries under this condition are left out. */
  without?: SQL;
}

/** About as many as are read within two frames. */
const PAGE_ROWS = 4000;

/**
 * Of each upload by account and date. Each page is a statement of its own, which begins where the last one ended and looks
 * through so many entries at most: where few of them are of these days, many pages are empty.
 */
export function* ledgerEntryPages(
  db: Db,
  { ledger, accountPrefix, from, to, without }: LedgerSlice,
): Generator<LedgerEntryRow[]> {
  const { accountCode, txDate, id } = ledgerEntries;
  for (const part of ledgerParts(db, ledger, [accountPrefix], ROWS_AT_ONCE)) {
    let page: LedgerEntryRow[] = [];
    do {
      const last = page.at(-1);
      const after =
        last && sql`(${accountCode}, ${txDate}, ${id}) > (${last.accountCode}, ${last.txDate}, ${last.id})`;
      page = db
        .select()
        .from(ledgerEntries)
        .where(and(part, after, within(txDate, from, to), without && not(without)))
        .orderBy(asc(accountCode), asc(txDate), asc(id))
        .limit(PAGE_ROWS)
        .all();
      yield page;
    } while (page.length === PAGE_ROWS);
  }
}

/** The entries of all accounts between two days in the order of their rows, in which they also lie in the file. */
export function* wholeLedgerPages(
  db: Db,
  { ledger, from, to, without }: Omit<LedgerSlice, 'accountPrefix'>,
): Generator<LedgerEntryRow[]> {
  const { batchId, rowNo, txDate } = ledgerEntries;
  for (const upload of uploadsOf(ledger)) {
    const ofUpload = eq(batchId, upload.batchId);
    const last =
      db
        .select({ rowNo: max(rowNo) })
        .from(ledgerEntries)
        .where(ofUpload)
        .get()?.rowNo ?? -1;
    for (let start = 0; start <= last; start += PAGE_ROWS)
      yield db
        .select()
        .from(ledgerEntries)
        .where(
          and(
            countedLines(upload),
            gte(rowNo, start),
            lt(rowNo, start + PAGE_ROWS),
            within(txDate, from, to),
            without && not(without),
          ),
        )
        .orderBy(asc(rowNo))
        .all();
  }
}

/** The codes of the accounts that begin so. Stepping from account to account, the index finds them without their entries. */
const accountsSql = (batchId: string, prefix = '') => sql`WITH RECURSIVE codes(code) AS (
    SELECT min(account_code) FROM ledger_entries WHERE batch_id = ${batchId} AND account_code >= ${prefix}
    UNION ALL
    SELECT (SELECT min(account_code) FROM ledger_entries WHERE batch_id = ${batchId} AND account_code > code)
    FROM codes WHERE code < ${prefix + LAST_CHARACTER}
  ) SELECT code FROM codes WHERE code < ${prefix + LAST_CHARACTER}`;

/** An account and its sub-accounts as the ledger writes them: one year's file parts its codes by blanks, the next by points. */
export function spellingsOfAccount(db: Db, ledger: Ledger, code: string): string[] {
  const wanted = `${canonicalCode(code)}.`;
  return accountsOf(db, ledger, anaHesapKodu(code)).filter((own) =>
    `${canonicalCode(own)}.`.startsWith(wanted),
  );
}

/** The accounts whose codes begin so, as the uploads write them. */
export const accountsOf = (db: Db, ledger: Ledger, prefix = ''): string[] => [
  ...new Set(
    uploadsOf(ledger).flatMap(({ batchId }) =>
      db.all<{ code: string }>(accountsSql(batchId, prefix)).map(({ code }) => code),
    ),
  ),
];

interface EndDays {
  first: string;
  last: string;
}
/** Entries are written once with their batch. */
const endDays = new WeakMap<Db, Map<string, EndDays>>();

/** The first and the last day of a ledger's entries, empty without any. */
export function endDaysOf(db: Db, batchId: string): EndDays {
  const ofDb = endDays.get(db) ?? new Map<string, EndDays>();
  endDays.set(db, ofDb);
  const before = ofDb.get(batchId);
  if (before?.first) return before;
  const ends = db.get<{ first: string | null; last: string | null }>(sql`SELECT
    min((SELECT min(tx_date) FROM ledger_entries WHERE batch_id = ${batchId} AND account_code = own.code)) AS first,
    max((SELECT max(tx_date) FROM ledger_entries WHERE batch_id = ${batchId} AND account_code = own.code)) AS last
    FROM (${accountsSql(batchId)}) AS own`);
  const found = { first: ends?.first ?? '', last: ends?.last ?? '' };
  ofDb.set(batchId, found);
  return found;
}

/** The most days that passed between two days with entries; of a single day nothing can be told. */
export function longestSilence(db: Db, batchId: string): number {
  const days = db
    .selectDistinct({ txDate: ledgerEntries.txDate })
    .from(ledgerEntries)
    .where(eq(ledgerEntries.batchId, batchId))
    .orderBy(asc(ledgerEntries.txDate))
    .all()
    .map((entry) => entry.txDate);
  const gaps = days.slice(1).map((day, index) => daysBetween(days[index] ?? day, day) ?? 0);
  return gaps.length ? Math.max(...gaps) : Infinity;
}

/** Account by account the index finds the days, so that the others are never read. */
export const onDays = (batchId: string, days: SQL | undefined): SQL | undefined =>
  and(sql`${ledgerEntries.accountCode} IN (${accountsSql(batchId)})`, days);

/** The entries of some days that carry one of the amounts, in the order of their rows. */
export function ledgerEntriesOfAmounts(
  db: Db,
  ledger: Ledger,
  { from, to, amounts }: { from: string; to: string; amounts: readonly number[] },
) {
  const { rowNo, txDate, accountCode, accountName, description, documentNo, debitMinor, creditMinor } =
    ledgerEntries;
  return uploadsOf(ledger)
    .flatMap((upload) =>
      db
        .select({
          rowNo,
          txDate,
          accountCode,
          accountName,
          description,
          documentNo,
          debitMinor,
          creditMinor,
        })
        .from(ledgerEntries)
        .where(
          and(
            countedLines(upload),
            onDays(upload.batchId, within(txDate, from, to)),
            // Most entries are empty on one side: those needn't be looked up among thousands of amounts.
            or(
              and(ne(debitMinor, 0), inList(debitMinor, amounts)),
              and(ne(creditMinor, 0), inList(creditMinor, amounts)),
            ),
          ),
        )
        .all(),
    )
    .sort((a, b) => a.rowNo - b.rowNo);
}
