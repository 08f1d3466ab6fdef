// What exchange rates added to a company's own currency, as a program's vouchers show it.
import { sql } from 'drizzle-orm';
import { postedCode } from '#shared/analiz/accounts/account-code.ts';
import { isForeignCurrencyAccount } from '#shared/analiz/accounts/account-currencies.ts';
import type { RevaluedCash } from '#shared/analiz/revalued-loans.ts';
import type { Db } from '../../connection.ts';
import { journalLines } from '../../schema/index.ts';
import { linesOfAccounts } from '../analiz/trial-balance-lines.ts';
import type { TrialBalanceRow } from '../analiz/trial-balances.ts';
import { inList } from '../conditions.ts';
import { heldBooks } from './journal-opening.ts';

const CASH = ['100', '101', '102', '108'];
const RESULTS = ['646', '656'];

interface Posted {
  voucher: string;
  mainCode: string;
  accountCode: string;
  /** Income above zero. */
  minor: number;
}

const sumOf = (posted: readonly Posted[]) => posted.reduce((sum, { minor }) => sum + minor, 0);

/**
 * Where cash and exchange results alone make up a voucher's difference, nobody paid it: currency was valued or sold. In a
 * voucher that values customers and debts, too, each account has a result of its own.
 */
export function revaluedCash(db: Db, mizan: Pick<TrialBalanceRow, 'id' | 'sourceInfoJson'>): RevaluedCash[] {
  const journalId = heldBooks(mizan)?.journalId;
  const foreign = new Set(
    linesOfAccounts(db, mizan.id, CASH).filter(isForeignCurrencyAccount).map(postedCode),
  );
  if (!journalId || !foreign.size) return [];
  const voucher = sql`json_array(tx_date, voucher_type, voucher_no)`;
  const counted = sql`import_id = ${journalId} AND line_class = 'normal' AND in_trial_balance
    AND voucher_no IS NOT NULL`;
  const rows = db.all<Posted>(sql`
    SELECT ${voucher} AS voucher, main_code AS mainCode, account_code AS accountCode,
      credit_minor - debit_minor AS minor
    FROM ${journalLines}
    WHERE ${counted} AND ${inList(journalLines.mainCode, [...CASH, ...RESULTS])}
      AND ${voucher} IN (
        SELECT ${voucher} FROM ${journalLines} WHERE ${counted} AND ${inList(journalLines.mainCode, RESULTS)}
      )
    ORDER BY row_no`);
  return [...Map.groupBy(rows, (row) => row.voucher).values()].flatMap((posted) => {
    const cash = posted.filter(({ mainCode }) => CASH.includes(mainCode));
    const results = posted.filter(({ mainCode }) => RESULTS.includes(mainCode));
    if (!cash.some(({ accountCode }) => foreign.has(accountCode))) return [];
    if (sumOf(cash) === -sumOf(results)) return results;
    if (!cash.every(({ accountCode }) => foreign.has(accountCode))) return [];
    return cash.flatMap(({ minor }) => {
      const own = results.findIndex((result) => result.minor === -minor);
      return own < 0 ? [] : results.splice(own, 1);
    });
  });
}
