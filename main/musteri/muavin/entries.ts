import { type EngineEntry, ledgerKeyOf, toEngineEntry } from '#shared/belge/muavin/entry.ts';
import { DATE_RANGE } from '#shared/dates/iso-date.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import type { Db } from '../../db/connection.ts';
import { carriedVouchers } from '../../db/stores/belge/carried-vouchers.ts';
import type { LedgerBatchDetail } from '../../db/stores/belge/ledger-batches.ts';
import { ledgerEntryPages, listLedgerEntries } from '../../db/stores/belge/ledger-entries.ts';

/**
 * A batch's entries under a prefix, read page by page as they are asked for; with keys, only those counterparties'.
 * The closing voucher with which a file ends is left out: after it nobody would owe anything.
 */
export function* engineEntries(
  db: Db,
  batchId: string,
  accountPrefix: string,
  keys?: readonly string[] | null,
): Generator<EngineEntry> {
  const { from, to } = DATE_RANGE.value;
  const { closing: without } = carriedVouchers(db, batchId);
  const pages = keys
    ? [listLedgerEntries(db, batchId, { accountPrefix, keyCandidates: keys, without })]
    : ledgerEntryPages(db, { batchId, accountPrefix, from, to, without });
  for (const page of pages)
    yield* page.map(toEngineEntry).filter((entry) => !keys || keys.includes(ledgerKeyOf(entry)));
}

export const batchSource = (label: string, { batch, fileName }: LedgerBatchDetail): SourceRef =>
  src('kayit', batch.id, `${label}: ${fileName}`, { table: 'ledger_batches' });
