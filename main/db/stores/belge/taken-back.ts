// What a program's books took back or moved on their tax accounts: no tax arose of it.
import { sql } from 'drizzle-orm';
import type { Decimal } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import type { Db } from '../../connection.ts';

interface TakenBack {
  accountCode: string;
  debitTotal: Decimal;
  creditTotal: Decimal;
}

/**
 * Of vouchers that move a tax from one sub-account to another, and of those that cancel an invoice: they post VAT on the
 * other side than its invoices do, but unlike a month's netting on none of the accounts that take it (136 what is asked back).
 */
export function takenBack(db: Db, journalId: string | null | undefined): TakenBack[] {
  if (!journalId) return [];
  const rows = db.all<{ accountCode: string; debit: number; credit: number }>(sql`
    WITH posted AS (
      SELECT tx_date, voucher_type, voucher_no, main_code, account_code,
        sum(max(debit_minor, 0) - max(credit_minor, 0)) AS net
      FROM journal_lines
      WHERE import_id = ${journalId} AND main_code IN ('136', '190', '191', '192', '360', '391', '392')
        AND line_class = 'normal' AND in_trial_balance AND voucher_no IS NOT NULL
      GROUP BY tx_date, voucher_type, voucher_no, main_code, account_code
    ), compared AS (
      SELECT *, sum(net) OVER (PARTITION BY tx_date, voucher_type, voucher_no, main_code) AS main_net,
        min(main_code) OVER voucher = max(main_code) OVER voucher AS is_alone
      FROM posted WINDOW voucher AS (PARTITION BY tx_date, voucher_type, voucher_no)
    )
    SELECT account_code AS accountCode,
      sum(CASE WHEN main_net = 0 THEN max(net, 0) ELSE abs(net) END) AS debit,
      sum(CASE WHEN main_net = 0 THEN max(-net, 0) ELSE abs(net) END) AS credit
    FROM compared
    WHERE net <> 0 AND (main_net = 0
      OR is_alone AND (main_code = '391' AND net > 0 OR main_code = '191' AND net < 0))
    GROUP BY account_code`);
  return rows.map(({ accountCode, debit, credit }) => ({
    accountCode,
    debitTotal: minorToDecimal(debit),
    creditTotal: minorToDecimal(credit),
  }));
}

/** Returned sales and discounts in vouchers that took back VAT on 391; where 191 was debited, it is deducted instead. */
export function returnedSales(db: Db, journalId: string): Decimal {
  const row = db.get<{ minor: number }>(sql`
    WITH posted AS (
      SELECT tx_date, voucher_type, voucher_no, main_code, sum(debit_minor - credit_minor) AS net
      FROM journal_lines
      WHERE import_id = ${journalId} AND main_code IN ('136', '190', '191', '192', '360', '391', '392', '610', '611', '612')
        AND line_class = 'normal' AND in_trial_balance AND voucher_no IS NOT NULL
      GROUP BY tx_date, voucher_type, voucher_no, main_code
    )
    SELECT coalesce(sum(returned), 0) AS minor FROM (
      SELECT sum(CASE WHEN main_code >= '610' THEN net ELSE 0 END) AS returned
      FROM posted GROUP BY tx_date, voucher_type, voucher_no
      HAVING sum(main_code = '391' AND net > 0) = 1 AND sum(main_code < '610' AND main_code <> '391' AND net <> 0) = 0
    )`);
  return minorToDecimal(row?.minor ?? 0);
}
