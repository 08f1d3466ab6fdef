import { or } from 'drizzle-orm';
import type { Steps } from '#shared/data/steps.ts';
import type { Db } from '../db/connection.ts';
import { carriedVouchersInSteps } from '../db/stores/belge/carried-vouchers.ts';
import {
  type LedgerEntryRow,
  type LedgerSlice,
  ledgerEntryPages,
} from '../db/stores/belge/ledger-entries.ts';

/** The movements of a slice that may be long, a page in each step: nothing was bought or sold by the other entries. */
export function* readLedgerSlice(
  db: Db,
  slice: LedgerSlice,
  isWanted: (entry: LedgerEntryRow) => boolean = () => true,
): Steps<LedgerEntryRow[]> {
  const entries: LedgerEntryRow[] = [];
  const { opening, closing } = yield* carriedVouchersInSteps(db, slice.ledger);
  for (const page of ledgerEntryPages(db, { ...slice, without: or(opening, closing) })) {
    for (const entry of page) if (isWanted(entry)) entries.push(entry);
    yield;
  }
  return entries;
}
