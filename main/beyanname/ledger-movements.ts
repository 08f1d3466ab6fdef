import { or } from 'drizzle-orm';
import type { Steps } from '#shared/data/steps.ts';
import type { Db } from '../db/connection.ts';
import { carriedVouchersInSteps } from '../db/stores/belge/carried-vouchers.ts';
import { rowsWithoutInvoice } from '../db/stores/belge/invoice-vouchers.ts';
import {
  type LedgerEntryRow,
  type LedgerSlice,
  ledgerEntryPages,
  wholeLedgerPages,
} from '../db/stores/belge/ledger-entries.ts';
import { uploadsOf } from '../db/stores/belge/ledger-parts.ts';

const INVOICED_ACCOUNTS = /^[13]20/;

/**
 * The movements of a slice that may be long, a page in each step: nothing was bought or sold by the other entries, nor by
 * what moved customers' and suppliers' accounts without an invoice.
 */
export function* readLedgerSlice(
  db: Db,
  slice: LedgerSlice,
  isWanted: (entry: LedgerEntryRow) => boolean = () => true,
): Steps<LedgerEntryRow[]> {
  const entries: LedgerEntryRow[] = [];
  const { opening, closing } = yield* carriedVouchersInSteps(db, slice.ledger);
  const left = new Map<string, ReadonlySet<number>>();
  if (INVOICED_ACCOUNTS.test(slice.accountPrefix))
    for (const { batchId } of uploadsOf(slice.ledger))
      left.set(batchId, yield* rowsWithoutInvoice(db, batchId));
  const counted = { ...slice, without: or(opening, closing) };
  for (const page of slice.accountPrefix ? ledgerEntryPages(db, counted) : wholeLedgerPages(db, counted)) {
    for (const entry of page)
      if (!left.get(entry.batchId)?.has(entry.rowNo) && isWanted(entry)) entries.push(entry);
    yield;
  }
  return entries;
}
