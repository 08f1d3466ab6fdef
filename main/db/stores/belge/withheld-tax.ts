import { and, eq, lte, max, sql } from 'drizzle-orm';
import type { Decimal } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { isWithheldTax, PREPAID_TAX_ACCOUNT } from '#shared/vergi/withheld-tax.ts';
import type { Db } from '../../connection.ts';
import { journalLines, trialBalanceLines } from '../../schema/index.ts';
import type { TrialBalanceRow } from '../analiz/trial-balances.ts';
import { total } from '../totals.ts';
import { heldBooks } from './journal-opening.ts';

/** What others withheld until a day, by a program's vouchers. None of a trial balance from a file, which may hold last year's. */
export function withheldByVouchers(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'id' | 'sourceInfoJson'> | undefined,
  until: string,
): Decimal | null {
  const journalId = mizan && heldBooks(mizan)?.journalId;
  if (!journalId) return null;
  const { accountCode, accountName, trialBalanceId } = trialBalanceLines;
  const names = db
    .select({ code: accountCode, name: max(accountName) })
    .from(trialBalanceLines)
    .where(and(eq(trialBalanceId, mizan.id), sql`${accountCode} LIKE ${`${PREPAID_TAX_ACCOUNT}%`}`))
    .groupBy(accountCode)
    .all();
  const withheld = new Set(names.flatMap(({ code, name }) => (isWithheldTax(name ?? '') ? [code] : [])));
  if (!withheld.size) return null;
  const moved = db
    .select({ code: journalLines.accountCode, minor: total(journalLines.debitMinor) })
    .from(journalLines)
    .where(
      and(
        eq(journalLines.importId, journalId),
        eq(journalLines.mainCode, PREPAID_TAX_ACCOUNT),
        eq(journalLines.lineClass, 'normal'),
        eq(journalLines.inTrialBalance, true),
        lte(sql`substr(${journalLines.txDate}, 1, 10)`, until),
      ),
    )
    .groupBy(journalLines.accountCode)
    .all()
    .filter(({ code }) => withheld.has(code));
  const minor = moved.reduce((sum, line) => sum + line.minor, 0);
  return minor > 0 ? minorToDecimal(minor) : null;
}
