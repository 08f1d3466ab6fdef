import { sql } from 'drizzle-orm';
import type { Decimal } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import type { Db } from '../../connection.ts';
import type { TrialBalanceRow } from '../analiz/trial-balances.ts';
import { heldBooks } from './journal-opening.ts';

/**
 * What works over several years have earned that ended until a day, by a program's vouchers: they move progress payments to
 * sales and costs to the cost of sales, also where all works share an account. Null where no voucher does.
 */
export function finishedByVouchers(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'sourceInfoJson'> | undefined,
  until: string,
): Decimal | null {
  const journalId = mizan && heldBooks(mizan)?.journalId;
  if (!journalId) return null;
  const row = db.get<{ revenue: number; cost: number }>(sql`
    SELECT coalesce(sum(max(min(paid, sold), 0)), 0) AS revenue, coalesce(sum(max(min(built, charged), 0)), 0) AS cost
    FROM (
      SELECT
        sum(CASE WHEN main_code BETWEEN '350' AND '358' THEN debit_minor - credit_minor ELSE 0 END) AS paid,
        sum(CASE WHEN main_code BETWEEN '600' AND '602' THEN credit_minor - debit_minor ELSE 0 END) AS sold,
        sum(CASE WHEN main_code BETWEEN '170' AND '178' THEN credit_minor - debit_minor ELSE 0 END) AS built,
        sum(CASE WHEN main_code BETWEEN '620' AND '623' THEN debit_minor - credit_minor ELSE 0 END) AS charged
      FROM journal_lines
      WHERE import_id = ${journalId} AND substr(main_code, 1, 2) IN ('17', '35', '60', '62')
        AND line_class = 'normal' AND in_trial_balance AND substr(tx_date, 1, 10) <= ${until}
      GROUP BY tx_date, voucher_type, voucher_no
    )`);
  return row?.revenue ? minorToDecimal(row.revenue - row.cost) : null;
}
