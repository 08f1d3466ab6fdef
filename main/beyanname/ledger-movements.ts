import { or } from 'drizzle-orm';
import { isForeignCurrencyAccount } from '#shared/analiz/accounts/account-currencies.ts';
import { MAY_BE_ABROAD, type Movement } from '#shared/beyanname/mutabakat/matching/documents.ts';
import type { Steps } from '#shared/data/steps.ts';
import { isPartyAbroad } from '#shared/sirket/companies/abroad.ts';
import { foldChars } from '#shared/text/folding.ts';
import type { Db } from '../db/connection.ts';
import { carriedVouchersInSteps } from '../db/stores/belge/carried-vouchers.ts';
import { type InvoicedRows, invoicedRows } from '../db/stores/belge/invoice-vouchers.ts';
import {
  type LedgerEntryRow,
  type LedgerSlice,
  ledgerEntryPages,
  wholeLedgerPages,
} from '../db/stores/belge/ledger-entries.ts';
import { uploadsOf } from '../db/stores/belge/ledger-parts.ts';

const INVOICED_ACCOUNTS = /^[13]20/;
const INSURANCE = /\b(sigorta|police)/;
const BROKER = /\bgumruk/;

/**
 * Tells which entries are purchases for which nobody issues what the lists hold: those from suppliers abroad, untaxed and
 * owed in a foreign currency or to a company of another country, those from whoever gives a receipt and has tax withheld, an insurer's untaxed policies, and
 * what a broker has paid at customs. Of other untaxed ones nobody can tell.
 */
export function* unlistedPurchases(
  db: Db,
  ledger: LedgerSlice['ledger'],
): Steps<(entry: LedgerEntryRow) => Movement['unlisted']> {
  const rows = new Map<string, Omit<InvoicedRows, 'withoutInvoice'>>();
  for (const { batchId } of uploadsOf(ledger)) rows.set(batchId, yield* invoicedRows(db, batchId));
  return ({ batchId, rowNo, accountCode, accountName, counterpartyName, description }) => {
    const { untaxed, withheld, customs, customsOfBroker } = rows.get(batchId) ?? {};
    if (customs?.has(rowNo)) return 'gumruk';
    if (customsOfBroker?.has(rowNo) && BROKER.test(foldChars([accountName, counterpartyName].join(' '))))
      return 'gumruk';
    if (!untaxed?.has(rowNo)) return null;
    const isForeign = [accountName, counterpartyName].some(
      (name) => name && (isForeignCurrencyAccount({ accountCode, accountName: name }) || isPartyAbroad(name)),
    );
    if (isForeign) return 'ithalat';
    if (withheld?.has(rowNo)) return 'makbuz';
    return INSURANCE.test(foldChars([accountName, counterpartyName, description].join(' ')))
      ? 'police'
      : MAY_BE_ABROAD;
  };
}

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
      left.set(batchId, (yield* invoicedRows(db, batchId)).withoutInvoice);
  const counted = { ...slice, without: or(opening, closing) };
  for (const page of slice.accountPrefix ? ledgerEntryPages(db, counted) : wholeLedgerPages(db, counted)) {
    for (const entry of page)
      if (!left.get(entry.batchId)?.has(entry.rowNo) && isWanted(entry)) entries.push(entry);
    yield;
  }
  return entries;
}
