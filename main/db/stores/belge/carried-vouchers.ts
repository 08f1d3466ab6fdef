// Which entries of a ledger open and close its accounts. A journal marks its own; a file only words them.
import { and, asc, eq, max, min, type SQL, sql } from 'drizzle-orm';
import { ruleOf } from '#shared/belge/yevmiye/import-rule.ts';
import type { JournalLineClass } from '#shared/belge/yevmiye/line-class.ts';
import { foldChars } from '#shared/text/folding.ts';
import type { Db } from '../../connection.ts';
import { findById } from '../../history/save.ts';
import { journalImports, journalLines, ledgerBatches, ledgerEntries } from '../../schema/index.ts';
import { inList } from '../conditions.ts';

const OPENING = /\b(acilis\w*|devir|devri|devreden\w*|nakli ?yekun)\b/;
/** Enough by itself: a ledger without its opening balances doesn't end at zero. */
const CLOSING_VOUCHER = /^\W*kapanis\W*$|\bkapanis fis/;
/** Also an invoice or a loan may be said to be closed. */
const CLOSING = /\b(kapanis|kapat)/;

/** The conditions under which an entry belongs to the ledger's opening or to its closing voucher. */
export interface CarriedVouchers {
  opening: SQL;
  closing: SQL;
}

export function carriedVouchers(db: Db, batchId: string): CarriedVouchers {
  const batch = findById({ db }, ledgerBatches, batchId);
  const journal = batch?.journalImportId && findById({ db }, journalImports, batch.journalImportId);
  const { openingValues = [], closingValues = [] } = journal ? ruleOf(journal) : {};
  const marked = (lineClass: JournalLineClass) =>
    journal
      ? sql`EXISTS (SELECT 1 FROM ${journalLines} WHERE ${journalLines.importId} = ${journal.id}
          AND ${journalLines.rowNo} = ${ledgerEntries.rowNo} AND ${journalLines.lineClass} = ${lineClass})`
      : sql`0`;
  // Of a journal whose voucher types aren't mapped no line is marked.
  if (openingValues.length && closingValues.length)
    return { opening: marked('acilis'), closing: marked('kapanis') };
  const { opening, closing } = wordedVouchers(db, batchId, batch);
  return {
    opening: openingValues.length ? marked('acilis') : sql`(${marked('acilis')} OR ${opening})`,
    closing: closingValues.length ? marked('kapanis') : sql`(${marked('kapanis')} OR ${closing})`,
  };
}

type Days = Partial<Pick<typeof ledgerBatches.$inferSelect, 'periodStart' | 'periodEnd'>>;

function wordedVouchers(db: Db, batchId: string, { periodStart, periodEnd }: Days = {}): CarriedVouchers {
  const { id, rowNo, accountCode, txDate, description } = ledgerEntries;
  const ofBatch = eq(ledgerEntries.batchId, batchId);
  const ends = () =>
    db
      .select({ first: min(txDate), last: max(txDate) })
      .from(ledgerEntries)
      .where(ofBatch)
      .get();
  const { first, last } = (periodStart && periodEnd ? { first: periodStart, last: periodEnd } : ends()) ?? {};
  const entries = db
    .select({ id, accountCode, txDate, description })
    .from(ledgerEntries)
    .where(and(ofBatch, inList(txDate, [first ?? '', last ?? ''])))
    .orderBy(asc(rowNo), asc(id))
    .all()
    .map((entry) => ({ ...entry, text: foldChars(entry.description ?? '') }));
  const among = (some: readonly { id: number }[]) =>
    inList(
      id,
      some.map((entry) => entry.id),
    );
  const lastDay = entries.filter((entry) => entry.txDate === last);
  return {
    opening: among(entries.filter((entry) => entry.txDate === first && OPENING.test(entry.text))),
    closing: among(closingOf(lastDay, () => endsAtZero(db, batchId))),
  };
}

/** Of the last day's entries in the order of their rows. */
function closingOf<Entry extends { accountCode: string; text: string }>(
  lastDay: readonly Entry[],
  isAtZero: () => boolean,
): Entry[] {
  const vouchers = lastDay.filter(({ text }) => CLOSING_VOUCHER.test(text));
  const worded = lastDay.filter(({ text }) => CLOSING.test(text));
  if (vouchers.length || !worded.length || !isAtZero()) return vouchers;
  // VAT accounts and advances may be closed on the same day; nothing follows the closing voucher.
  const lastTexts = new Map(lastDay.map(({ accountCode, text }) => [accountCode, text]));
  const followed = new Set(
    worded.filter(({ accountCode, text }) => lastTexts.get(accountCode) !== text).map(({ text }) => text),
  );
  const last = worded.filter(({ text }) => !followed.has(text));
  return last.length ? last : worded;
}

const endsAtZero = (db: Db, batchId: string): boolean =>
  db
    .select({ code: ledgerEntries.accountCode })
    .from(ledgerEntries)
    .where(eq(ledgerEntries.batchId, batchId))
    .groupBy(ledgerEntries.accountCode)
    .having(sql`sum(${ledgerEntries.debitMinor}) <> sum(${ledgerEntries.creditMinor})`)
    .limit(1)
    .get() === undefined;
