import { type SQL, sql } from 'drizzle-orm';
import { anaHesapKodu } from '#shared/analiz/accounts/account-code.ts';
import { CARI_ANA_HESAPLAR } from '#shared/belge/muavin/cari-accounts.ts';
import { type EngineEntry, entryNet, ledgerKeyOf, toEngineEntry } from '#shared/belge/muavin/entry.ts';
import type { Steps } from '#shared/data/steps.ts';
import { DATE_RANGE } from '#shared/dates/iso-date.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { type AgingOptions, agedGroup, openEntriesOf } from '#shared/musteri/muavin/aging.ts';
import { muavinSec } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { carriedVouchersInSteps } from '../../db/stores/belge/carried-vouchers.ts';
import type { LedgerBatchDetail, LedgerBatchRow } from '../../db/stores/belge/ledger-batches.ts';
import {
  hasLedgerEntries,
  type LedgerSlice,
  ledgerEntriesInSteps,
  ledgerEntryPages,
} from '../../db/stores/belge/ledger-entries.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { getFiscalPeriod, tarihinDonemKimligi } from '../../db/stores/sirket/periods.ts';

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

/** Whether a ledger begins with what its accounts were left with before. */
export function* beginsWithBalances(db: Db, batchId: string): Steps<boolean> {
  const { opening } = yield* carriedVouchersInSteps(db, batchId);
  const without = sql`NOT ${opening}`;
  return !readPages(db, { batchId, accountPrefix: '', ...DATE_RANGE.value, without }).next().done;
}

function* ledgerEntriesOf(
  db: Db,
  slice: LedgerSlice,
  keys?: readonly string[] | null,
): Generator<EngineEntry> {
  for (const entry of readPages(db, slice)) if (!keys || keys.includes(ledgerKeyOf(entry))) yield entry;
}

function* readPages(db: Db, slice: LedgerSlice): Generator<EngineEntry> {
  for (const page of ledgerEntryPages(db, slice)) yield* page.map(toEngineEntry);
}

/** The accounts on the other side of an invoice: purchases' and sales' VAT, sales. */
const BEYOND_COUNTERPARTIES = ['191', '391', '60'];

/** A journal or a whole ledger has both sides of every voucher. */
export const holdsBothSides = (db: Db, { id, source }: Pick<LedgerBatchRow, 'id' | 'source'>): boolean =>
  source === 'yevmiye' ||
  [CARI_ANA_HESAPLAR, BEYOND_COUNTERPARTIES].every((accounts) => hasLedgerEntries(db, id, accounts));

/** Receivables, payables and advances: some programs print the counterparty's code on all lines of its voucher. */
const OWED = /^(1[23]|159|19[56]|2[23]|3[234]|4[234])/;

/** Leaves an empty entry in the place of one that is no counterparty's, unless its account itself is named. */
export function* ofCounterparties(
  entries: Iterable<EngineEntry>,
  named?: readonly string[] | null,
): Generator<EngineEntry | null> {
  for (const entry of entries) {
    const { accountCode, counterpartyCode } = entry;
    const isOwed = counterpartyCode?.trim()
      ? OWED.test(accountCode)
      : CARI_ANA_HESAPLAR.includes(anaHesapKodu(accountCode)) || named?.includes(accountCode);
    yield isOwed ? entry : null;
  }
}

type AgedBatch = Pick<
  LedgerBatchRow,
  'id' | 'companyId' | 'currency' | 'periodId' | 'periodStart' | 'source'
>;
type Aged = Pick<AgingOptions, 'asOf' | 'direction' | 'accountPrefix' | 'keys'>;

/** The entries for an aging. Without a group of accounts those of a whole ledger are its counterparties'. */
export function* agedEntries(db: Db, batch: AgedBatch, options: Aged): Steps<Iterable<EngineEntry | null>> {
  const entries = yield* datedEntries(db, batch, options);
  return !options.accountPrefix && holdsBothSides(db, batch)
    ? ofCounterparties(entries, options.keys)
    : entries;
}

/**
 * An opening balance takes its age from the open items of the ledger before, wherever these add up to it; what is older
 * than a year is old in any bucket, so no further ledger is read.
 */
function* datedEntries(db: Db, batch: AgedBatch, options: Aged): Steps<Iterable<EngineEntry>> {
  const { asOf, accountPrefix, keys, direction } = options;
  const before = ledgerBefore(db, batch, agedGroup(options));
  // On a day before the ledger what was still open at its beginning isn't all that was owed.
  if (!before || asOf <= before.lastDay) return yield* engineEntries(db, batch.id, accountPrefix, keys);
  const { opening, closing } = yield* carriedVouchersInSteps(db, batch.id);
  const read = (without: SQL) =>
    ledgerEntriesOf(db, { batchId: batch.id, accountPrefix, ...DATE_RANGE.value, without }, keys);
  const carried = Map.groupBy(read(sql`NOT ${opening}`), ledgerKeyOf);
  if (!carried.size) return yield* engineEntries(db, batch.id, accountPrefix, keys);
  const earlier = yield* engineEntries(db, before.batch.id, accountPrefix, keys);
  const open = yield* openEntriesOf(earlier, before.batch.id, { ...options, asOf: before.lastDay });
  const openings = [...carried].flatMap(([key, entries]) => {
    const net = entries.reduce((sum, entry) => sum + entryNet(entry), 0n);
    const found = open.get(key);
    return found?.balance === (direction === 'alacak' ? net : -net) ? found.entries : entries;
  });
  return joined(openings, read(sql`(${opening} OR ${closing})`));
}

function* joined(first: Iterable<EngineEntry>, second: Iterable<EngineEntry>): Generator<EngineEntry> {
  yield* first;
  yield* second;
}

/** The ledger in the same currency of the period that ended the day before this one's fiscal year. */
export function ledgerBefore(
  db: Db,
  { companyId, currency, periodId, periodStart }: AgedBatch,
  accountPrefix: string,
) {
  const id = periodId ?? (periodStart && tarihinDonemKimligi(db, companyId, periodStart));
  const period = id ? getFiscalPeriod(db, id) : undefined;
  const opening = period && companyYears(db, companyId).openingOf(period);
  if (!opening) return null;
  const found = muavinSec(db, { companyId, periodId: opening.id, accountPrefix });
  return found.durum === 'var' && found.muavin.detail.batch.currency === currency
    ? { batch: found.muavin.detail.batch, lastDay: opening.endDate }
    : null;
}

export const batchSource = (label: string, { batch, fileName }: LedgerBatchDetail): SourceRef =>
  src('kayit', batch.id, `${label}: ${fileName}`, { table: 'ledger_batches' });
