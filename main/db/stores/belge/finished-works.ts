import { sql } from 'drizzle-orm';
import { PROGRESS_PAYMENTS, WORK_COSTS } from '#shared/analiz/long-term-work.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import type { Db } from '../../connection.ts';
import { journalLines } from '../../schema/index.ts';
import type { TrialBalanceRow } from '../analiz/trial-balances.ts';
import { inList } from '../conditions.ts';
import { heldBooks } from './journal-opening.ts';

const { mainCode } = journalLines;
const SALES = ['600', '601', '602'];
const COST_OF_SALES = ['620', '621', '622', '623'];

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
        sum(CASE WHEN ${inList(mainCode, PROGRESS_PAYMENTS)} THEN debit_minor - credit_minor ELSE 0 END) AS paid,
        sum(CASE WHEN ${inList(mainCode, SALES)} THEN credit_minor - debit_minor ELSE 0 END) AS sold,
        sum(CASE WHEN ${inList(mainCode, WORK_COSTS)} THEN credit_minor - debit_minor ELSE 0 END) AS built,
        sum(CASE WHEN ${inList(mainCode, COST_OF_SALES)} THEN debit_minor - credit_minor ELSE 0 END) AS charged
      FROM ${journalLines}
      WHERE import_id = ${journalId}
        AND ${inList(mainCode, [...PROGRESS_PAYMENTS, ...WORK_COSTS, ...SALES, ...COST_OF_SALES])}
        AND line_class = 'normal' AND in_trial_balance AND substr(tx_date, 1, 10) <= ${until}
      GROUP BY tx_date, voucher_type, voucher_no
    )`);
  return row?.revenue ? minorToDecimal(row.revenue - row.cost) : null;
}
