import { sql } from 'drizzle-orm';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import type { Db } from '../../connection.ts';
import { journalLines } from '../../schema/index.ts';
import type { TrialBalanceRow } from '../analiz/trial-balances.ts';
import { heldBooks } from './journal-opening.ts';

/**
 * With how much each account of class 7 was emptied until a day, by a program's vouchers: they also debit the account that
 * reflects it, or the income statement. What else was credited took a cost back, or moved it. None without vouchers.
 */
export function reflectedCosts(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'sourceInfoJson'> | undefined,
  until = '9999-12-31',
): ((accountCode: string) => number) | null {
  const journalId = mizan && heldBooks(mizan)?.journalId;
  if (!journalId) return null;
  const rows = db.all<{ code: string; minor: number }>(sql`
    WITH posted AS (
      SELECT account_code, main_code, credit_minor,
        sum(CASE WHEN main_code GLOB '7[1-8]1' OR main_code = '798' OR main_code GLOB '6[236]*'
          THEN debit_minor ELSE 0 END) OVER voucher AS reflected
      FROM ${journalLines}
      WHERE import_id = ${journalId} AND (main_code GLOB '7*' OR main_code GLOB '6*')
        AND line_class = 'normal' AND in_trial_balance AND substr(tx_date, 1, 10) <= ${until}
      WINDOW voucher AS (PARTITION BY tx_date, voucher_type, voucher_no)
    )
    SELECT account_code AS code, sum(credit_minor) AS minor FROM posted
    WHERE main_code GLOB '7*' AND reflected > 0 GROUP BY account_code`);
  const minorOf = new Map(rows.map(({ code, minor }) => [canonicalCode(code), minor]));
  return (accountCode) => minorOf.get(canonicalCode(accountCode)) ?? 0;
}
