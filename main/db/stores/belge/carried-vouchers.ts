// Which entries of a ledger open and close its accounts. A journal marks its own; a file only words them.
import { and, asc, eq, gt, max, min, type SQL, sql } from 'drizzle-orm';
import { ruleOf } from '#shared/belge/yevmiye/import-rule.ts';
import type { JournalLineClass } from '#shared/belge/yevmiye/line-class.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { foldChars } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { findById } from '../../history/save.ts';
import {
  carriesBalances,
  journalImports,
  journalLines,
  ledgerBatches,
  ledgerEntries,
  maybeCarried,
} from '../../schema/index.ts';
import { inList } from '../conditions.ts';
import { ledgerParts } from './ledger-parts.ts';

const OPENING = /\b(acilis\w*|devir|devri|devreden\w*|nakli ?yekun)\b/;
/** Enough by itself: a ledger without its opening balances doesn't end at zero. */
const CLOSING_VOUCHER = /^\W*kapanis\W*$|\bkapanis fis/;
/** Also an invoice or a loan may be said to be closed. */
const CLOSING = /\b(kapanis|kapat|kapama)/;

/** The conditions under which an entry belongs to the ledger's opening or to its closing voucher. */
export interface CarriedVouchers {
  opening: SQL;
  closing: SQL;
}

const { accountCode, txDate, description } = ledgerEntries;

export const carriedVouchers = (db: Db, batchId: string): CarriedVouchers =>
  atOnce(carriedVouchersInSteps(db, batchId));

/** Entries are written once with their batch, so what was found out about it holds. */
const known = new WeakMap<Db, Map<string, CarriedVouchers>>();

export function* carriedVouchersInSteps(db: Db, batchId: string): Steps<CarriedVouchers> {
  const ofDb = known.get(db) ?? new Map<string, CarriedVouchers>();
  known.set(db, ofDb);
  const vouchers = ofDb.get(batchId) ?? (yield* findVouchers(db, batchId));
  ofDb.set(batchId, vouchers);
  return vouchers;
}

function* findVouchers(db: Db, batchId: string): Steps<CarriedVouchers> {
  const batch = findById({ db }, ledgerBatches, batchId);
  const journal = batch?.journalImportId && findById({ db }, journalImports, batch.journalImportId);
  const { openingValues = [], closingValues = [] } = journal ? ruleOf(journal) : {};
  const marked = (lineClass: JournalLineClass) =>
    journal ? markedEntries(db, journal.id, lineClass) : sql`0`;
  // Of a journal whose voucher types aren't mapped no line is marked.
  if (openingValues.length && closingValues.length)
    return { opening: marked('acilis'), closing: marked('kapanis') };
  const { opening, closing } = yield* wordedVouchers(db, batchId, batch);
  return {
    opening: openingValues.length ? marked('acilis') : sql`(${marked('acilis')} OR ${opening})`,
    closing: closingValues.length ? marked('kapanis') : sql`(${marked('kapanis')} OR ${closing})`,
  };
}

/** An entry has the day and the row of its journal line. Only those of the few marked days are looked up. */
function markedEntries(db: Db, importId: string, lineClass: JournalLineClass): SQL {
  const lines = and(
    eq(journalLines.importId, importId),
    eq(journalLines.lineClass, lineClass),
    carriesBalances(journalLines.lineClass),
  );
  const days = db.selectDistinct({ day: journalLines.txDate }).from(journalLines).where(lines).all();
  const onMarkedDay = inList(
    txDate,
    days.map(({ day }) => day),
  );
  return sql`(${onMarkedDay} AND EXISTS (SELECT 1 FROM ${journalLines}
    WHERE ${lines} AND ${journalLines.txDate} = ${txDate} AND ${journalLines.rowNo} = ${ledgerEntries.rowNo}))`;
}

type Days = Partial<Pick<typeof ledgerBatches.$inferSelect, 'periodStart' | 'periodEnd'>>;

interface Wording {
  description: string;
  folded: string;
}

function* wordedVouchers(
  db: Db,
  batchId: string,
  { periodStart, periodEnd }: Days = {},
): Steps<CarriedVouchers> {
  const worded = and(eq(ledgerEntries.batchId, batchId), maybeCarried(description));
  if (!db.select({ txDate }).from(ledgerEntries).where(worded).limit(1).get())
    return { opening: sql`0`, closing: sql`0` };
  const { first, last } =
    periodStart && periodEnd ? { first: periodStart, last: periodEnd } : yield* endsOf(db, batchId);
  const wordingsOf = (day: string): Wording[] =>
    db
      .selectDistinct({ description })
      .from(ledgerEntries)
      .where(and(worded, eq(txDate, day)))
      .all()
      .map((entry) => entry.description ?? '')
      .map((text) => ({ description: text, folded: foldChars(text) }));
  const opening = wordingsOf(first).filter(({ folded }) => OPENING.test(folded));
  yield;
  const atEnd = wordingsOf(last);
  yield;
  return {
    opening: entriesOf(first, opening),
    closing: entriesOf(last, yield* closingOf(db, batchId, last, atEnd)),
  };
}

const entriesOf = (day: string, wordings: readonly Wording[]): SQL =>
  wordings.length
    ? sql`(${txDate} = ${day} AND ${description} IS NOT NULL AND ${inList(
        description,
        wordings.map((wording) => wording.description),
      )})`
    : sql`0`;

function* endsOf(db: Db, batchId: string): Steps<{ first: string; last: string }> {
  let [first, last] = ['9999', ''];
  for (const part of ledgerParts(db, batchId)) {
    const days = db
      .select({ first: min(txDate), last: max(txDate) })
      .from(ledgerEntries)
      .where(part)
      .get();
    if (days?.first && days.first < first) first = days.first;
    if (days?.last && days.last > last) last = days.last;
    yield;
  }
  return { first, last };
}

function* closingOf(
  db: Db,
  batchId: string,
  lastDay: string,
  wordings: readonly Wording[],
): Steps<readonly Wording[]> {
  const vouchers = wordings.filter(({ folded }) => CLOSING_VOUCHER.test(folded));
  const worded = wordings.filter(({ folded }) => CLOSING.test(folded));
  if (vouchers.length || !worded.length || !(yield* endsAtZero(db, batchId))) return vouchers;
  // VAT accounts and advances may be closed on the same day; nothing follows the closing voucher.
  const followed = worded.length > 1 ? yield* followedWordings(db, batchId, lastDay, worded) : new Set();
  const last = worded.filter(({ folded }) => !followed.has(folded));
  return last.length ? last : worded;
}

const ACCOUNTS_AT_ONCE = 1000;

/** Those after which an account has another entry on the last day. */
function* followedWordings(
  db: Db,
  batchId: string,
  lastDay: string,
  worded: readonly Wording[],
): Steps<Set<string>> {
  const ofDay = and(eq(ledgerEntries.batchId, batchId), eq(txDate, lastDay));
  const accountsAfter = (last: string) =>
    db
      .selectDistinct({ accountCode })
      .from(ledgerEntries)
      .where(and(ofDay, maybeCarried(description), gt(accountCode, last)))
      .orderBy(asc(accountCode))
      .limit(ACCOUNTS_AT_ONCE)
      .all()
      .map((entry) => entry.accountCode);
  const foldedOf = new Map(worded.map((wording) => [wording.description, wording.folded]));
  const followed = new Set<string>();
  for (let accounts = accountsAfter(''); accounts.length; accounts = accountsAfter(accounts.at(-1) ?? '')) {
    const entries = db
      .select({ accountCode, description, rowNo: ledgerEntries.rowNo })
      .from(ledgerEntries)
      .where(and(ofDay, inList(accountCode, accounts)))
      .all()
      .map((entry) => ({ ...entry, folded: foldedOf.get(entry.description ?? '') }));
    const last = new Map<string, (typeof entries)[number]>();
    for (const entry of entries)
      if (entry.rowNo >= (last.get(entry.accountCode)?.rowNo ?? 0)) last.set(entry.accountCode, entry);
    for (const entry of entries) {
      if (entry.folded !== undefined && last.get(entry.accountCode)?.folded !== entry.folded)
        followed.add(entry.folded);
    }
    yield;
  }
  return followed;
}

function* endsAtZero(db: Db, batchId: string): Steps<boolean> {
  const net = sql<number>`sum(${ledgerEntries.debitMinor} - ${ledgerEntries.creditMinor})`;
  const open = new Map<string, number>();
  for (const part of ledgerParts(db, batchId)) {
    // Only a part's first and last account may go on in another.
    const nets = db
      .select({ accountCode, net })
      .from(ledgerEntries)
      .where(part)
      .groupBy(accountCode)
      .having(sql`${net} <> 0`)
      .limit(3)
      .all();
    for (const account of nets) {
      const rest = (open.get(account.accountCode) ?? 0) + account.net;
      if (rest) open.set(account.accountCode, rest);
      else open.delete(account.accountCode);
    }
    if (nets.length > 2 || open.size > 1) return false;
    yield;
  }
  return open.size === 0;
}
