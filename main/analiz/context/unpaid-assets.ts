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
import { currentLedger, noteLedgers } from '../../db/stores/belge/current-ledger.ts';
import {
  hasLedgerEntries,
  type LedgerEntryRow,
  ledgerEntriesInSteps,
} from '../../db/stores/belge/ledger-entries.ts';
import { inList } from '../../db/stores/conditions.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { ledgerTrace } from '../../db/stores/vergi/year-ledger.ts';

/** What is depreciated of them stands apart, and an advance was money. */
const ASSETS = ['250', '251', '252', '253', '254', '255', '256', '258', '260', '261', '263', '264', '267'];
const CASH = '10';
const EQUITY = '5';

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

const credited = ({ creditMinor, debitMinor }: LedgerEntryRow) => creditMinor - debitMinor;
/** Without a number the text tells what belongs together. */
const voucherOf = ({ documentNo, description }: LedgerEntryRow) =>
  documentNo?.trim() || description?.trim() || '';
const placeOf = (entry: LedgerEntryRow) => `${entry.txDate} ${voucherOf(entry)}`;

type Read = (prefix: string, ...wanted: SQL[]) => Steps<LedgerEntryRow[]>;

/** Of each voucher that traded assets on this side: their amount, and what it says of a debt's price. */
function* tradesOf({ sign, vat }: Side, assets: readonly LedgerEntryRow[], read: Read) {
  const sumOf = (entries: readonly LedgerEntryRow[] = []) =>
    entries.reduce((sum, entry) => sum - sign * credited(entry), 0);
  const moved = [...Map.groupBy(assets, placeOf)].filter(([, own]) => sumOf(own) > 0);
  const days = inList(ledgerEntries.txDate, [...new Set(moved.flatMap(([, [one]]) => one?.txDate ?? []))]);
  // What came as capital or with a merged company was bought of nobody, and its debts are older.
  const capital = new Set(moved.length ? (yield* read(EQUITY, days)).map(placeOf) : []);
  const vouchers = moved.filter(([place]) => !capital.has(place));
  const taxes = vouchers.length ? Map.groupBy(yield* read(vat, days), placeOf) : new Map();
  // A sold asset's price is what came for it.
  const cash = vouchers.length && sign < 0 ? Map.groupBy(yield* read(CASH, days), placeOf) : new Map();
  const trades = vouchers.map(([place, own]) => ({
    place,
    day: own[0]?.txDate,
    isNamed: own.every(voucherOf),
    minor: sumOf(own),
    tax: Math.max(sumOf(taxes.get(place)), 0),
    cash: Math.max(-sumOf(cash.get(place)), 0),
  }));
  return (entry: LedgerEntryRow): OwedEntry['traded'] => {
    const raised = sign * credited(entry);
    if (raised <= 0) return undefined;
    const own = trades.find(({ place, isNamed }) => isNamed && place === placeOf(entry));
    if (own && sign > 0) {
      const whole = own.minor + own.tax;
      const minor = Math.min(raised, whole);
      return { minor, withoutVat: (minor * own.minor) / whole };
    }
    if (own) {
      const whole = raised + own.cash;
      return { minor: raised, withoutVat: (raised * Math.max(whole - own.tax, 0)) / whole };
    }
    const alike = trades.find(
      ({ day, minor }) =>
        sign > 0 && day === entry.txDate && (raised === minor || isVatOf(raised - minor, minor)),
    );
    return alike && { minor: raised, withoutVat: alike.minor };
  };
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
  const current = yield* currentLedger(db, {
    companyId,
    accounts: [],
    from,
    until: endDate,
    currency: 'TRY',
  });
  if (!current || !hasLedgerEntries(db, current.ledger, ASSETS)) return [];
  noteLedgers(current);
  const { ledger } = current;
  const { opening, closing } = yield* carriedVouchersInSteps(db, ledger);
  const read: Read = function* (accountPrefix, ...wanted) {
    const moved = and(not(opening), not(closing), ...wanted);
    return yield* ledgerEntriesInSteps(db, ledger, { accountPrefix, ...(moved && { without: not(moved) }) });
  };
  const assets: LedgerEntryRow[] = [];
  for (const code of ASSETS) assets.push(...(yield* read(code)));
  const found: UnpaidAssets[] = [];
  for (const side of SIDES) {
    const tradeOf = yield* tradesOf(side, assets, read);
    const days = inList(ledgerEntries.txDate, [...new Set(assets.map(({ txDate }) => txDate))]);
    const traded = new Set<string>();
    for (const code of side.owed)
      for (const entry of yield* read(code, days)) if (tradeOf(entry)) traded.add(entry.accountCode);
    if (!traded.size) continue;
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
          const own = tradeOf(entry);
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
    .map((asked) => ledgerTrace(db, asked, ASSETS))
    .join(' ')
    .trim();
}
