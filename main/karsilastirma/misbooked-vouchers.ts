// The vouchers of a period's ledger that are wrong by themselves though their tax fits: assets, and what stands there twice.
import { gt } from 'drizzle-orm';
import type { FindingItem } from '#engine/bulgu/item.ts';
import {
  assetsAmongCosts,
  besideStocks,
  carsWithVat,
  expensedAssets,
  maybeAssets,
  maybeCars,
  OTHER_INCOMES,
  raisedStocks,
  stocksAboveCost,
} from '#engine/karsilastirma/booked-assets.ts';
import { bookedTwice, repeatedVouchers, withheldTwice } from '#engine/karsilastirma/repeated-vouchers.ts';
import { namesCar, OPERATES_CARS } from '#shared/analiz/defter/larger-vehicles.ts';
import type { Steps } from '#shared/data/steps.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { DRIVES_LARGER } from '../analiz/defter/car-notes.ts';
import { directExpenseLimit } from '../analiz/defter/direct-limit.ts';
import { ledgerEntries } from '../db/schema/index.ts';
import { inList } from '../db/stores/conditions.ts';
import { requireCompany } from '../sirket/companies/company.ts';
import type { Books } from './books.ts';
import type { VoucherReader } from './voucher-reader.ts';

const { txDate, debitMinor } = ledgerEntries;

/** By their scopes. */
export function* misbookedVouchers(
  { db, period }: Books,
  { read, debitsOf, creditsOf, vouchersOf, backOf }: VoucherReader,
): Steps<Record<string, FindingItem[]>> {
  const { naceCode } = requireCompany(db, period.companyId);
  // Leaves the digits alone, so 49.41.01 becomes 494101; the patterns for trades below are tested
  // against this form.
  const trade = naceCode?.replace(/\D/g, '') ?? '';

  const limit = directExpenseLimit(db, period)?.value;
  // Strictly above: a cost of exactly the limit isn't read. Without a limit `above` stays empty,
  // nothing is read from 7 and 63, and no cost is doubted.
  const above = limit && gt(debitMinor, decimalToMinor(limit));
  const dear = above ? [...(yield* read('7', above)), ...(yield* read('63', above))] : [];
  const perhaps = limit && maybeAssets(dear, limit, naceCode);
  const doubted = perhaps ? [...perhaps.named, ...perhaps.dear] : [];
  const moved = [];
  // The set reads each account once, however many doubted costs it has; otherwise the same credits
  // would be gathered repeatedly.
  for (const account of new Set(doubted.map(({ accountCode }) => accountCode)))
    moved.push(...(yield* creditsOf(account)));
  // The vouchers of the credits are needed beside those of the costs, for a cost may have been
  // moved to the assets by a later voucher.
  const daysOfDoubted = yield* vouchersOf([...doubted, ...moved]);
  const assets = perhaps ? assetsAmongCosts(perhaps, daysOfDoubted) : [];

  // Needs `assets` from above: a car booked as a cost never reaches 254, but its VAT is looked at
  // all the same.
  const bought = [...(yield* debitsOf('254')), ...assets.filter((cost) => namesCar(cost.description ?? ''))];
  const cars = OPERATES_CARS.test(trade) ? [] : maybeCars(bought, DRIVES_LARGER.test(trade));
  // Without a car left to doubt, the credits of 191 aren't read at all.
  const movedVat = cars.length ? [...(yield* creditsOf('191')), ...(yield* backOf('254', cars))] : [];

  const withheld = withheldTwice(yield* creditsOf('36'));
  const incomes = [];
  for (const account of OTHER_INCOMES) incomes.push(...(yield* creditsOf(account)));
  // Only stock debits on the days of these incomes matter, and without incomes there is no day to
  // ask for.
  const stocks = incomes.length
    ? yield* debitsOf('15', inList(txDate, [...new Set(incomes.map((line) => line.txDate))]))
    : [];
  const raising = besideStocks(incomes, stocks);

  // Each key becomes part of a scope key in refresh.ts. All four are returned even when empty,
  // since an empty list is what clears a scope's earlier findings.
  return {
    sabitKiymet: limit ? expensedAssets(assets, limit) : [],
    binek: carsWithVat(cars, yield* vouchersOf([...cars, ...movedVat])),
    ikiKez: repeatedVouchers(
      bookedTwice(withheld, yield* vouchersOf([...withheld, ...(yield* backOf('36', withheld))])),
    ),
    stok: stocksAboveCost(raisedStocks(raising, yield* vouchersOf(raising))),
  };
}
