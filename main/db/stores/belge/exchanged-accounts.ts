// Customers and suppliers whose accounts a ledger moves against exchange results.
import { and, sql } from 'drizzle-orm';
import { CLOSING_CHECKLIST_ACCOUNTS } from '#engine/kapanis/accounts.ts';
import type { Steps } from '#shared/data/steps.ts';
import { foldChars } from '#shared/text/folding.ts';
import { REVALUATION } from '#shared/text/revaluation.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { within } from '../conditions.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';
import { guncelTlMuavin, noteLedgers } from './current-ledger.ts';
import { ledgerParts } from './ledger-parts.ts';

const { fxDifferences } = CLOSING_CHECKLIST_ACCOUNTS.value;
const PARTIES = ['120', '159', '220', '320', '340', '420'];

interface Posted {
  voucher: string;
  accountCode: string;
  description: string | null;
}

/**
 * Whoever is paid at another rate than that of his invoice is owed another currency, whatever his account is called. A
 * voucher that moves several accounts at once tells it only where it values them.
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
  const results = new Set<string>();
  for (const part of ledgerParts(db, current.ledger, fxDifferences)) {
    const rows = db.selectDistinct({ voucher }).from(ledgerEntries).where(and(part, days)).all();
    for (const row of rows) results.add(row.voucher);
    yield;
  }
  if (!results.size) return [];
  const known = sql`${voucher} IN (SELECT value FROM json_each(${JSON.stringify([...results])}))`;
  for (const part of ledgerParts(db, current.ledger, PARTIES)) {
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
  const vouchers = [...Map.groupBy(found, (posted) => posted.voucher).values()];
  return [
    ...new Set(
      vouchers.flatMap((posted) => {
        const codes = [...new Set(posted.map((one) => one.accountCode))];
        const isValuation = posted.every((one) => REVALUATION.test(foldChars(one.description ?? '')));
        return codes.length === 1 || isValuation ? codes : [];
      }),
    ),
  ];
}
