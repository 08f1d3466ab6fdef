// Customers and suppliers whose accounts a ledger moves against exchange results or exports.
import { and, sql } from 'drizzle-orm';
import { CLOSING_CHECKLIST_ACCOUNTS } from '#engine/kapanis/accounts.ts';
import { isUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Steps } from '#shared/data/steps.ts';
import { foldChars } from '#shared/text/folding.ts';
import { REVALUATION } from '#shared/text/revaluation.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { within } from '../conditions.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';
import { guncelTlMuavin, noteLedgers } from './current-ledger.ts';
import { ledgerParts } from './ledger-parts.ts';

const { fxDifferences, exports } = CLOSING_CHECKLIST_ACCOUNTS.value;
const CUSTOMERS = ['120', '220', '340'];
const ADVANCES = ['159', '340'];
const PARTIES = [...CUSTOMERS, '159', '320', '420'];
/** Who buys for export here is charged with VAT that isn't collected. */
const VAT = ['391'];

interface Posted {
  voucher: string;
  accountCode: string;
  description: string | null;
}

/** An advance and the invoice that it paid are one party's. */
const isOneParty = (codes: readonly string[]): boolean =>
  codes.length === 1 || (codes.length === 2 && codes.filter((code) => isUnder(code, ADVANCES)).length === 1);

/**
 * Whoever is paid at another rate than that of his invoice is owed another currency, whatever his account is called, and so
 * mostly does a customer abroad. A voucher that moves several parties at once tells it only where it values them.
 */
export function* exchangedAccounts(
  db: Db,
  { id, companyId, startDate, endDate }: Pick<FiscalPeriodRow, 'id' | 'companyId' | 'startDate' | 'endDate'>,
): Steps<string[]> {
  const current = yield* guncelTlMuavin(db, companyId, id, []);
  if (current.durum === 'eksik') return [];
  noteLedgers(current);
  const { txDate, accountCode, documentNo, description } = ledgerEntries;
  const voucher = sql<string>`json_array(${txDate}, coalesce(nullif(${documentNo}, ''), ${description}))`;
  const days = within(txDate, startDate, endDate);
  const found: Posted[] = [];
  const ledger = current.ledger;
  function* vouchersOf(accounts: readonly string[]): Steps<Set<string>> {
    const posted = new Set<string>();
    for (const part of ledgerParts(db, ledger, accounts)) {
      const rows = db.selectDistinct({ voucher }).from(ledgerEntries).where(and(part, days)).all();
      for (const row of rows) posted.add(row.voucher);
      yield;
    }
    return posted;
  }
  const results = yield* vouchersOf(fxDifferences);
  const exported = yield* vouchersOf(exports);
  const either = [...new Set([...results, ...exported])];
  if (!either.length) return [];
  const known = sql`${voucher} IN (SELECT value FROM json_each(${JSON.stringify(either)}))`;
  for (const part of ledgerParts(db, ledger, exported.size ? [...PARTIES, ...VAT] : PARTIES)) {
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
        const moved = [...new Set(posted.map((one) => one.accountCode))];
        const codes = moved.filter((code) => !isUnder(code, VAT));
        if (!results.has(name))
          return moved.length === codes.length &&
            codes.every((code) => isUnder(code, CUSTOMERS)) &&
            isOneParty(codes)
            ? codes
            : [];
        const isValuation = posted.every((one) => REVALUATION.test(foldChars(one.description ?? '')));
        return isOneParty(codes) || isValuation ? codes : [];
      }),
    ),
  ];
}
