/*
 * Sums what was debited to the prepaid tax accounts in the journal behind a trial balance, as far
 * as it counts as withheld by others. Names come from the trial balance's lines and amounts from
 * the journal's; the two meet by account code. The name then decides whether an account counts in
 * full, in part or not at all.
 */
import { and, eq, max, sql } from 'drizzle-orm';
import type { Decimal } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { isWithheldTax, mayBeWithheldTax, PREPAID_TAX_ACCOUNT } from '#shared/vergi/withheld-tax.ts';
import type { Db } from '../../connection.ts';
import { trialBalanceLines } from '../../schema/index.ts';
import type { TrialBalanceRow } from '../analiz/trial-balances.ts';
import { heldBooks } from './journal-opening.ts';
import { withheldTakenOver } from './taken-back.ts';

/**
 * What others withheld until a day, by a program's vouchers: their accounts are named for it, or it came with interest.
 * None of a trial balance from a file, which may hold last year's.
 */
export function withheldByVouchers(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'id' | 'sourceInfoJson'> | undefined,
  until: string,
): Decimal | null {
  const journalId = mizan && heldBooks(mizan)?.journalId;
  if (!journalId) return null;
  const { accountCode, accountName, trialBalanceId } = trialBalanceLines;
  // Lines of one code may bear different names; grouping with max settles on a single name per
  // code.
  const names = db
    .select({ code: accountCode, name: max(accountName) })
    .from(trialBalanceLines)
    .where(and(eq(trialBalanceId, mizan.id), sql`${accountCode} LIKE ${`${PREPAID_TAX_ACCOUNT}%`}`))
    .groupBy(accountCode)
    .all();
  const nameOf = new Map(names.map(({ code, name }) => [code, name ?? '']));
  // No one withholds more than a quarter of what he pays.
  const moved = db.all<{ code: string; minor: number; ofIncome: number }>(sql`
    WITH posted AS (
      SELECT tx_date, main_code, account_code, debit_minor, voucher_no IS NOT NULL
        AND 4 * sum(CASE WHEN main_code = ${PREPAID_TAX_ACCOUNT} THEN debit_minor ELSE 0 END) OVER voucher
          <= sum(CASE WHEN main_code = ${PREPAID_TAX_ACCOUNT} THEN 0 ELSE credit_minor - debit_minor END) OVER voucher
        AS came_with_income
      FROM journal_lines
      WHERE import_id = ${journalId} AND (main_code = ${PREPAID_TAX_ACCOUNT} OR main_code BETWEEN '640' AND '649')
        AND line_class = 'normal' AND in_trial_balance
      WINDOW voucher AS (PARTITION BY tx_date, voucher_type, voucher_no)
    )
    SELECT account_code AS code, sum(debit_minor) AS minor,
      sum(CASE WHEN came_with_income THEN debit_minor ELSE 0 END) AS ofIncome
    FROM posted WHERE main_code = ${PREPAID_TAX_ACCOUNT} AND substr(tx_date, 1, 10) <= ${until}
    GROUP BY account_code`);
  const takenOver = withheldTakenOver(
    db,
    journalId,
    sql`in_trial_balance AND substr(tx_date, 1, 10) <= ${until}`,
  );
  // An account whose name is certain counts whole, less what was taken over: 1000 debited and 200
  // taken over give 800. One whose name only allows it counts just the debits of vouchers with
  // enough income: a debit of 100 needs at least 400 net credit on 640 to 649 in the same voucher.
  // Other names add nothing.
  const minor = moved.reduce((sum, { code, minor, ofIncome }) => {
    const name = nameOf.get(code) ?? '';
    const own = minor - (takenOver.get(code) ?? 0);
    return sum + (isWithheldTax(name) ? own : mayBeWithheldTax(name) ? ofIncome : 0);
  }, 0);
  // Zero, or more taken over than debited, gives null, just as when there is no journal.
  return minor > 0 ? minorToDecimal(minor) : null;
}
