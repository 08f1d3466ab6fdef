// What fixed assets were sold for beyond what they were worth, as the ledger's vouchers tell it, whatever its account is called.
import { and, not } from 'drizzle-orm';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import type { SoldAssets } from '#shared/analiz/unpaid-assets.ts';
import type { Steps } from '#shared/data/steps.ts';
import type { Db } from '../../db/connection.ts';
import { ledgerEntries } from '../../db/schema/index.ts';
import { carriedVouchersInSteps } from '../../db/stores/belge/carried-vouchers.ts';
import { liraLedger } from '../../db/stores/belge/current-ledger.ts';
import { type LedgerEntryRow, ledgerEntriesInSteps } from '../../db/stores/belge/ledger-entries.ts';
import { inList } from '../../db/stores/conditions.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { credited, FIXED_ASSETS, placeOf, voucherOf } from './unpaid-assets.ts';

/** They hold other income and expenses, too. */
const RESULTS = ['649', '659', '679', '689'];
/** What comes for what is sold, now or later. */
const PAID_WITH = ['10', '12', '13', '22', '23', '32', '33'];
const DEPRECIATED = ['257', '268'];
const VAT = ['391'];

/** By the accounts of the results. None without a ledger of the period that holds such a sale. */
export function* soldAssets(
  db: Db,
  { companyId, startDate, endDate }: Pick<FiscalPeriodRow, 'companyId' | 'startDate' | 'endDate'>,
): Steps<SoldAssets[]> {
  const ledger = yield* liraLedger(db, { companyId, from: startDate, until: endDate }, FIXED_ASSETS);
  if (!ledger) return [];
  const { opening, closing } = yield* carriedVouchersInSteps(db, ledger);
  const left = function* (codes: readonly string[], days?: readonly string[]): Steps<LedgerEntryRow[]> {
    const found: LedgerEntryRow[] = [];
    const ofDays = days && inList(ledgerEntries.txDate, [...days]);
    const own = and(not(opening), not(closing), ofDays);
    for (const accountPrefix of codes)
      found.push(
        ...(yield* ledgerEntriesInSteps(db, ledger, { accountPrefix, ...(own && { without: not(own) }) })),
      );
    return found;
  };
  const sold = Map.groupBy(yield* left(FIXED_ASSETS), placeOf);
  const places = [...sold].flatMap(([place, own]) =>
    own.every(voucherOf) && own.reduce((sum, entry) => sum + credited(entry), 0) > 0 ? place : [],
  );
  if (!places.length) return [];
  const days = [...new Set(places.flatMap((place) => sold.get(place)?.[0]?.txDate ?? []))];
  const byPlace = function* (codes: readonly string[]): Steps<(place: string) => number> {
    const entries = Map.groupBy(yield* left(codes, days), placeOf);
    return (place) => (entries.get(place) ?? []).reduce((sum, entry) => sum - credited(entry), 0);
  };
  const booked = Map.groupBy(yield* left(RESULTS, days), placeOf);
  const [paid, besides] = [yield* byPlace(PAID_WITH), yield* byPlace([...DEPRECIATED, ...VAT])];
  // A voucher of a whole month holds other results, too: this one's is what came beyond what the assets were worth.
  const results = places.flatMap((place) => {
    const own = booked.get(place) ?? [];
    const sum = (some: readonly LedgerEntryRow[] = []) =>
      some.reduce((all, entry) => all + credited(entry), 0);
    return paid(place) + besides(place) - sum(sold.get(place)) === sum(own) ? own : [];
  });
  return [...Map.groupBy(results, ({ accountCode }) => canonicalCode(accountCode))].map(
    ([accountCode, own]) => ({ accountCode, minor: own.reduce((sum, entry) => sum + credited(entry), 0) }),
  );
}
