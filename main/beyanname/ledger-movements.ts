import type { Steps } from '#shared/data/steps.ts';
import type { Db } from '../db/connection.ts';
import {
  type LedgerEntryRow,
  type LedgerSlice,
  ledgerEntryPages,
} from '../db/stores/belge/ledger-entries.ts';

/** The entries of a slice that may be long, a page in each step. */
export function* readLedgerSlice(db: Db, slice: LedgerSlice): Steps<LedgerEntryRow[]> {
  const entries: LedgerEntryRow[] = [];
  for (const page of ledgerEntryPages(db, slice)) {
    entries.push(...page);
    yield;
  }
  return entries;
}
