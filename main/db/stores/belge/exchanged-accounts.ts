// Accounts that a ledger shows to be in another currency, whatever they are called: it moves them against exchange results or
// exports, or pays them in dollars.
import { and, type SQL, sql } from 'drizzle-orm';
import { CLOSING_CHECKLIST_ACCOUNTS } from '#engine/kapanis/accounts.ts';
import { isForeignCurrencyAccount } from '#shared/analiz/accounts/account-currencies.ts';
import { isUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addMonthsClamped, monthEnd, monthOf } from '#shared/dates/months.ts';
import { foldChars } from '#shared/text/folding.ts';
import { REVALUATION, TRADED } from '#shared/text/revaluation.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { within } from '../conditions.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';
import { liraLedger } from './current-ledger.ts';
import { ledgerParts } from './ledger-parts.ts';

const { fxDifferences, exports, loans, financeCosts } = CLOSING_CHECKLIST_ACCOUNTS.value;
const CUSTOMERS = ['120', '220', '340'];
const ADVANCES = ['159', '340'];
const PARTIES = [...CUSTOMERS, '159', '320', '420'];
const MONEY = ['100', '102'];
/** Only where the whole voucher values accounts: lira come in beside exchange results, too. */
const VALUED = [...MONEY, ...loans];
/** Loans in lira are valued with their interest. */
const EXCHANGED = /\b(kur|kambiyo|doviz)/;
/** Nobody repays lira from his dollars. */
const PAID_IN_CURRENCY = [...loans, ...ADVANCES];
/** Who buys for export here is charged with VAT that isn't collected. */
const VAT = ['391'];
/** What was bought in a year's first months is seldom paid yet: how its seller is paid, the year before tells. */
const MONTHS_BEFORE = 12;

interface Posted {
  voucher: string;
  accountCode: string;
  description: string | null;
}

/** An advance and the invoice that it paid are one party's. */
const isOneParty = (codes: readonly string[]): boolean =>
  codes.length === 1 || (codes.length === 2 && codes.filter((code) => isUnder(code, ADVANCES)).length === 1);

/** The name begins with the voucher's day. */
function isMonthEnd(voucher: string): boolean {
  const day = voucher.slice(2, 'yyyy-mm-dd'.length + 2);
  return day === monthEnd(monthOf(day));
}

/**
 * Whoever is paid at another rate than that of his invoice is owed another currency, whatever his account is called, and so
 * mostly does a customer abroad. A voucher that moves several parties at once tells it only where it values them.
 */
export function* exchangedAccounts(
  db: Db,
  { companyId, startDate, endDate }: Pick<FiscalPeriodRow, 'companyId' | 'startDate' | 'endDate'>,
): Steps<string[]> {
  const from = addMonthsClamped(startDate, -MONTHS_BEFORE);
  const held = yield* liraLedger(db, { companyId, from, until: endDate });
  if (!held) return [];
  const ledger = held;
  const { txDate, accountCode, accountName, documentNo, description } = ledgerEntries;
  const voucher = sql<string>`json_array(${txDate}, coalesce(nullif(${documentNo}, ''), ${description}))`;
  const days = within(txDate, from, endDate);
  const found: Posted[] = [];
  function* vouchersOf(accounts: readonly string[], onlyOn?: SQL): Steps<Set<string>> {
    const posted = new Set<string>();
    for (const part of ledgerParts(db, ledger, accounts)) {
      const rows = db
        .selectDistinct({ voucher })
        .from(ledgerEntries)
        .where(and(part, days, onlyOn))
        .all();
      for (const row of rows) posted.add(row.voucher);
      yield;
    }
    return posted;
  }
  const results = yield* vouchersOf(fxDifferences);
  const exported = yield* vouchersOf(exports);
  const atMonthEnd = sql`${txDate} = date(${txDate}, 'start of month', '+1 month', '-1 day')`;
  const financed = yield* vouchersOf(financeCosts, atMonthEnd);
  const dollars: string[] = [];
  for (const part of ledgerParts(db, ledger, MONEY)) {
    const named = { accountCode, accountName: sql<string>`coalesce(${accountName}, '')` };
    const accounts = db.selectDistinct(named).from(ledgerEntries).where(and(part, days)).all();
    dollars.push(...accounts.flatMap((one) => (isForeignCurrencyAccount(one) ? one.accountCode : [])));
    yield;
  }
  const paid = dollars.length ? yield* vouchersOf(dollars) : new Set<string>();
  const either = [...new Set([...results, ...exported, ...financed, ...paid])];
  if (!either.length) return [];
  const known = sql`${voucher} IN (SELECT value FROM json_each(${JSON.stringify(either)}))`;
  for (const part of ledgerParts(db, ledger, [...PARTIES, ...VALUED, ...(exported.size ? VAT : [])])) {
    const posted = { voucher, accountCode, description };
    found.push(
      ...db
        .selectDistinct(posted)
        .from(ledgerEntries)
        .where(and(part, days, known))
        .all(),
    );
    yield;
  }
  const vouchers = [...Map.groupBy(found, (posted) => posted.voucher)];
  return [
    ...new Set(
      vouchers.flatMap(([name, posted]) => {
        const all = [...new Set(posted.map((one) => one.accountCode))];
        const isValuation = posted.every((one) => REVALUATION.test(foldChars(one.description ?? '')));
        const isTrade = posted.some((one) => TRADED.test(foldChars(one.description ?? '')));
        const isExchanged =
          results.has(name) ||
          (financed.has(name) && posted.some((one) => EXCHANGED.test(foldChars(one.description ?? ''))));
        if (isValuation && !isTrade && isExchanged && isMonthEnd(name))
          return all.filter((code) => !isUnder(code, VAT));
        const money = all.filter((code) => isUnder(code, MONEY));
        const owed = all.filter((code) => isUnder(code, PAID_IN_CURRENCY));
        if (owed.length === 1 && money.length && money.every((code) => dollars.includes(code))) return owed;
        const moved = all.filter((code) => !isUnder(code, VALUED));
        const codes = moved.filter((code) => !isUnder(code, VAT));
        if (results.has(name)) return isOneParty(codes) || isValuation ? codes : [];
        return exported.has(name) &&
          moved.length === codes.length &&
          codes.every((code) => isUnder(code, CUSTOMERS)) &&
          isOneParty(codes)
          ? codes
          : [];
      }),
    ),
  ];
}
