// Which fixed assets were traded on credit and how much of their price is open, as the ledger's vouchers tell it.
import { and, not, type SQL } from 'drizzle-orm';
import { type OwedEntry, unpaidGrowth } from '#engine/analiz/cash-flow/traded-assets.ts';
import { canonicalCode, postedCode } from '#shared/analiz/accounts/account-code.ts';
import type { UnpaidAssets } from '#shared/analiz/unpaid-assets.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { isVatOf } from '#shared/sheets/vat-rates.ts';
import type { Db } from '../../db/connection.ts';
import { ledgerEntries } from '../../db/schema/index.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import { carriedVouchersInSteps } from '../../db/stores/belge/carried-vouchers.ts';
import { liraLedger } from '../../db/stores/belge/current-ledger.ts';
import { type LedgerEntryRow, ledgerEntriesInSteps } from '../../db/stores/belge/ledger-entries.ts';
import { inList } from '../../db/stores/conditions.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { ledgerTrace } from '../../db/stores/vergi/year-ledger.ts';

/** What is depreciated of them stands apart, and an advance was money. */
export const FIXED_ASSETS = [
  '250',
  '251',
  '252',
  '253',
  '254',
  '255',
  '256',
  '258',
  '260',
  '261',
  '263',
  '264',
  '267',
];
const CASH = '10';
const EQUITY = '5';
const SALES = '60';

interface Side {
  /** Who may be owed the price, or owe it. */
  owed: readonly string[];
  /** On them notes take a debt's place. */
  notes: readonly string[];
  vat: string;
  /** Of what raises the debt: credits are above zero. */
  sign: 1 | -1;
}
const SIDES: readonly Side[] = [
  {
    owed: ['320', '321', '329', '336', '420', '421', '429', '436'],
    notes: ['321', '421'],
    vat: '191',
    sign: 1,
  },
  {
    owed: ['120', '121', '127', '136', '220', '221', '227', '236'],
    notes: ['121', '221'],
    vat: '391',
    sign: -1,
  },
];

export const credited = ({ creditMinor, debitMinor }: LedgerEntryRow) => creditMinor - debitMinor;
/** Without a number the text tells what belongs together. */
export const voucherOf = ({ documentNo, description }: LedgerEntryRow) =>
  documentNo?.trim() || description?.trim() || '';
export const placeOf = (entry: LedgerEntryRow) => `${entry.txDate} ${voucherOf(entry)}`;

type Read = (prefix: string, ...wanted: SQL[]) => Steps<LedgerEntryRow[]>;
type Price = NonNullable<OwedEntry['traded']> & Pick<LedgerEntryRow, 'accountCode'>;

/** Which of the debts that arose on the days of such trades are their prices. */
function* pricesOf(
  { sign, vat, owed }: Side,
  assets: readonly LedgerEntryRow[],
  read: Read,
): Steps<Map<number, Price>> {
  const sumOf = (entries: readonly LedgerEntryRow[] = []) =>
    entries.reduce((sum, entry) => sum - sign * credited(entry), 0);
  const prices = new Map<number, Price>();
  const moved = [...Map.groupBy(assets, placeOf)].filter(([, own]) => sumOf(own) > 0);
  if (!moved.length) return prices;
  const days = inList(ledgerEntries.txDate, [...new Set(moved.flatMap(([, [one]]) => one?.txDate ?? []))]);
  const byPlace = function* (accounts: readonly string[]): Steps<Map<string, LedgerEntryRow[]>> {
    const found: LedgerEntryRow[] = [];
    for (const account of accounts) found.push(...(yield* read(account, days)));
    return Map.groupBy(found, placeOf);
  };
  // What came as capital or with a merged company was bought of nobody, and its debts are older.
  const capital = yield* byPlace([EQUITY]);
  const vouchers = moved.filter(([place]) => !capital.has(place));
  const [taxes, debts] = [yield* byPlace([vat]), yield* byPlace(owed)];
  // A sold asset's price is what came for it, unless goods were sold with it.
  const [cash, goods] = [yield* byPlace(sign < 0 ? [CASH] : []), yield* byPlace(sign < 0 ? [SALES] : [])];
  const raisedBy = (entry: LedgerEntryRow) => sign * credited(entry);
  const openIn = (some: readonly LedgerEntryRow[] = []) =>
    some.filter((entry) => raisedBy(entry) > 0 && !prices.has(entry.id));
  /** The debt that an asset with its VAT makes. */
  const takeAlike = (some: readonly LedgerEntryRow[], withoutVat: number): boolean => {
    const own = openIn(some).find((entry) => {
      const more = raisedBy(entry) - withoutVat;
      return more === 0 || isVatOf(more, withoutVat);
    });
    if (own) prices.set(own.id, { accountCode: own.accountCode, minor: raisedBy(own), withoutVat });
    return own !== undefined;
  };
  const untold = vouchers.filter(([place, own]) => {
    const open = own.every(voucherOf) ? openIn(debts.get(place)) : [];
    const [minor, tax] = [sumOf(own), Math.max(sumOf(taxes.get(place)), 0)];
    const raised = open.reduce((sum, entry) => sum + raisedBy(entry), 0);
    // A voucher may hold a whole month: of several debts only those that the assets come to are for them.
    const isAlone = sign > 0 ? open.length === 1 || raised <= minor + tax : !goods.has(place);
    const whole = sign > 0 ? minor + tax : raised + Math.max(-sumOf(cash.get(place)), 0);
    const withoutVat = sign > 0 ? minor : Math.max(whole - tax, 0);
    if (isAlone)
      for (const entry of open) {
        const part = Math.min(raisedBy(entry), whole);
        const { id, accountCode } = entry;
        prices.set(id, { accountCode, minor: part, withoutVat: (part * withoutVat) / whole });
      }
    else if (!takeAlike(open, minor)) for (const asset of own) takeAlike(open, sumOf([asset]));
    return !open.length && own.some(({ documentNo }) => !documentNo?.trim());
  });
  // Where nothing numbers the vouchers, each line may say something else.
  const ofDays = Map.groupBy([...debts.values()].flat(), ({ txDate }) => txDate);
  if (sign > 0) for (const [, own] of untold) takeAlike(ofDays.get(own[0]?.txDate ?? '') ?? [], sumOf(own));
  return prices;
}

/** None without a ledger of the period that holds such a trade. */
export function* unpaidAssets(
  db: Db,
  trialBalanceId: string,
  { companyId, startDate, endDate }: Pick<FiscalPeriodRow, 'companyId' | 'startDate' | 'endDate'>,
): Steps<UnpaidAssets[]> {
  const years = companyYears(db, companyId);
  // What is paid this year may have been bought last year.
  const { startDate: from } = years.fiscalYearAt(addDays(startDate, -1));
  const ledger = yield* liraLedger(db, { companyId, from, until: endDate }, FIXED_ASSETS);
  if (!ledger) return [];
  const { opening, closing } = yield* carriedVouchersInSteps(db, ledger);
  const read: Read = function* (accountPrefix, ...wanted) {
    const moved = and(not(opening), not(closing), ...wanted);
    return yield* ledgerEntriesInSteps(db, ledger, { accountPrefix, ...(moved && { without: not(moved) }) });
  };
  const assets: LedgerEntryRow[] = [];
  for (const code of FIXED_ASSETS) assets.push(...(yield* read(code)));
  const found: UnpaidAssets[] = [];
  for (const side of SIDES) {
    const prices = yield* pricesOf(side, assets, read);
    if (!prices.size) continue;
    const traded = new Set(Array.from(prices.values(), ({ accountCode }) => accountCode));
    const entries: LedgerEntryRow[] = [];
    for (const code of new Set([...traded, ...side.notes]))
      for (const entry of yield* read(code))
        if (traded.has(entry.accountCode) ? entry.accountCode === code : side.notes.includes(code))
          entries.push(entry);
    const balances = new Map(
      linesOfAccounts(db, trialBalanceId, side.owed).map((line) => [
        canonicalCode(postedCode(line)),
        side.sign * (line.creditBalanceMinor - line.debitBalanceMinor),
      ]),
    );
    const growth = unpaidGrowth(
      entries
        .toSorted((a, b) => a.txDate.localeCompare(b.txDate))
        .map((entry) => {
          const own = prices.get(entry.id);
          return {
            txDate: entry.txDate,
            accountCode: canonicalCode(entry.accountCode),
            voucher: voucherOf(entry),
            minor: side.sign * credited(entry),
            ...(own && { traded: own }),
          };
        }),
      balances,
      startDate,
    );
    for (const [accountCode, minor] of growth) found.push({ accountCode, minor: side.sign * minor });
  }
  return found;
}

/** Changes with the trades; what was paid of them changes the balances, too. */
export function unpaidAssetsTrace(db: Db, period: FiscalPeriodRow): string {
  const { companyId } = period;
  const before = companyYears(db, companyId).fiscalYearAt(addDays(period.startDate, -1));
  return [period, { ...before, id: '', companyId }]
    .map((asked) => ledgerTrace(db, asked, FIXED_ASSETS))
    .join(' ')
    .trim();
}
