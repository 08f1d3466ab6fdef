import { type EngineEntry, ledgerKeyOf, toEngineEntry } from '#shared/belge/muavin/entry.ts';
import type { Steps } from '#shared/data/steps.ts';
import { DATE_RANGE } from '#shared/dates/iso-date.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import type { Db } from '../../db/connection.ts';
import { carriedVouchersInSteps } from '../../db/stores/belge/carried-vouchers.ts';
import type { LedgerBatchDetail } from '../../db/stores/belge/ledger-batches.ts';
import {
  type LedgerSlice,
  ledgerEntriesInSteps,
  ledgerEntryPages,
} from '../../db/stores/belge/ledger-entries.ts';

/**
 * A batch's entries under a prefix, read page by page as they are asked for; with keys, only those counterparties', in
 * the order of their rows. The closing voucher with which a file ends is left out: after it nobody would owe anything.
 */
export function* engineEntries(
  db: Db,
  batchId: string,
  accountPrefix: string,
  keys?: readonly string[] | null,
): Steps<Iterable<EngineEntry>> {
  const { closing: without } = yield* carriedVouchersInSteps(db, batchId);
  if (!keys) return readPages(db, { batchId, accountPrefix, ...DATE_RANGE.value, without });
  const found = yield* ledgerEntriesInSteps(db, batchId, { accountPrefix, keyCandidates: keys, without });
  return found.map(toEngineEntry).filter((entry) => keys.includes(ledgerKeyOf(entry)));
}

function* readPages(db: Db, slice: LedgerSlice): Generator<EngineEntry> {
  for (const page of ledgerEntryPages(db, slice)) yield* page.map(toEngineEntry);
}

export const batchSource = (label: string, { batch, fileName }: LedgerBatchDetail): SourceRef =>
  src('kayit', batch.id, `${label}: ${fileName}`, { table: 'ledger_batches' });
