import { setImmediate } from 'node:timers/promises';
import type { Db } from '../db/connection.ts';
import {
  type LedgerEntryRow,
  type LedgerSlice,
  ledgerEntryPages,
} from '../db/stores/belge/ledger-entries.ts';

/** The entries of a slice that may be long; other calls are served between its pages. */
export async function readLedgerSlice(db: Db, slice: LedgerSlice): Promise<LedgerEntryRow[]> {
  const entries: LedgerEntryRow[] = [];
  for (const page of ledgerEntryPages(db, slice)) {
    entries.push(...page);
    await setImmediate();
  }
  return entries;
}
