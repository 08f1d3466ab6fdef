import { and, asc, eq, lte, or, type SQL, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { insertRows } from '../../record-table.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { startsWith, startsWithAny } from '../conditions.ts';

export type LedgerEntryRow = typeof ledgerEntries.$inferSelect;

export const insertLedgerEntries = (
  db: Db,
  batchId: string,
  entries: readonly Omit<typeof ledgerEntries.$inferInsert, 'id' | 'batchId'>[],
): void =>
  insertRows(
    db,
    ledgerEntries,
    entries.map((entry) => ({ ...entry, batchId })),
  );

export interface LedgerEntryFilter {
  accountPrefix?: string;
  toDate?: string;
  /** Texts of which one stands somewhere in the account or counterparty code; an empty one asks for everything. */
  keyCandidates?: readonly string[];
}

const codes = sql`coalesce(${ledgerEntries.counterpartyCode}, '') || char(10) || ${ledgerEntries.accountCode}`;

function ledgerEntryConditions(
  batchId: string,
  { accountPrefix, toDate, keyCandidates = [] }: LedgerEntryFilter,
): SQL | undefined {
  const prefix = accountPrefix?.trim();
  const keys = new Set(keyCandidates.map((key) => key.trim()));
  return and(
    eq(ledgerEntries.batchId, batchId),
    prefix ? startsWith(ledgerEntries.accountCode, prefix) : undefined,
    toDate ? lte(ledgerEntries.txDate, toDate) : undefined,
    keys.has('') ? undefined : or(...Array.from(keys, (key) => sql`instr(${codes}, ${key})`)),
  );
}

/** In the order of their rows. */
export const listLedgerEntries = (
  db: Db,
  batchId: string,
  filter: LedgerEntryFilter = {},
): LedgerEntryRow[] =>
  db
    .select()
    .from(ledgerEntries)
    .where(ledgerEntryConditions(batchId, filter))
    .orderBy(asc(ledgerEntries.rowNo), asc(ledgerEntries.id))
    .all();

/** The movements of all accounts whose codes begin so. */
export const muavinHareketleri = (db: Db, batchId: string, anaKodlar: readonly string[]): LedgerEntryRow[] =>
  db
    .select()
    .from(ledgerEntries)
    .where(and(eq(ledgerEntries.batchId, batchId), startsWithAny(ledgerEntries.accountCode, anaKodlar)))
    .orderBy(asc(ledgerEntries.txDate), asc(ledgerEntries.rowNo))
    .all();
