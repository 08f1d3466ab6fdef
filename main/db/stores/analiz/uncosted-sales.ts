// Sales of the last months whose cost isn't booked yet.
import { and, eq, lt, sql } from 'drizzle-orm';
import { type UncostedSales, uncostedSales } from '#shared/analiz/tablolar/income/uncosted-sales.ts';
import { monthOf } from '#shared/dates/months.ts';
import { decimalToMinor, fromMinor } from '#shared/money/minor.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import type { Db } from '../../connection.ts';
import { fiscalPeriods, trialBalanceLines } from '../../schema/index.ts';
import { heldBooks } from '../belge/journal-opening.ts';
import { startsWithAny } from '../conditions.ts';
import { onlyRow, total } from '../totals.ts';
import { completedBooksOf } from './analysis-runs.ts';
import { heldPeriod, heldPeriodColumns } from './held-period.ts';
import { isActiveLine } from './trial-balance-lines.ts';
import type { TrialBalanceRow } from './trial-balances.ts';

/** A program's vouchers tell each month's; of a file, the year's earlier trial balances do. */
export function uncostedIn(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'id' | 'companyId' | 'sourceInfoJson'>,
  days: Days,
): UncostedSales | null {
  const held = heldBooks(mizan);
  const uncosted = held
    ? uncostedSales(held.months, monthOf(days.startDate), monthOf(days.endDate))
    : sinceCostWasBooked(db, mizan, days);
  return uncosted && livesFromGoods(db, mizan.id, uncosted) ? uncosted : null;
}

/** Debit less credit of the accounts under the prefixes. */
function netOf(db: Db, trialBalanceId: string, prefixes: readonly string[]): number {
  const { accountCode, debitBalanceMinor, creditBalanceMinor } = trialBalanceLines;
  return onlyRow(
    db
      .select({ net: total(sql`${debitBalanceMinor} - ${creditBalanceMinor}`) })
      .from(trialBalanceLines)
      .where(
        and(
          eq(trialBalanceLines.trialBalanceId, trialBalanceId),
          isActiveLine,
          startsWithAny(accountCode, prefixes),
        ),
      )
      .get(),
  ).net;
}

const salesOf = (db: Db, trialBalanceId: string) => -netOf(db, trialBalanceId, ['600', '601', '610', '611']);

/**
 * Who sells work may sell no goods for months. What a maker or a hotel spent stands on class 7 until it is reflected, and
 * the profit has it already.
 */
function livesFromGoods(db: Db, trialBalanceId: string, { sales }: UncostedSales): boolean {
  const waits = netOf(db, trialBalanceId, ['71', '72', '73', '74', '79']) > 0;
  const cost = netOf(db, trialBalanceId, waits ? ['621'] : ['620', '621']);
  return cost * 4 > salesOf(db, trialBalanceId) - decimalToMinor(sales);
}

function sinceCostWasBooked(
  db: Db,
  { id, companyId }: Pick<TrialBalanceRow, 'id' | 'companyId'>,
  days: Days,
): UncostedSales | null {
  const costOf = (trialBalanceId: string) => netOf(db, trialBalanceId, ['62']);
  const cost = costOf(id);
  if (cost <= 0) return null;
  /** Less than before is a correction, as a count at the year's end makes one; the earlier month may have its own since. */
  const isCosted = (earlierId: string) => {
    const before = costOf(earlierId);
    return before === cost || (before > cost && earlierId > id);
  };
  const [costed] = completedBooksOf(
    db,
    and(
      eq(fiscalPeriods.companyId, companyId),
      eq(heldPeriodColumns.startDate, heldPeriod(db, id).startDate),
      lt(fiscalPeriods.endDate, days.endDate),
    ),
  )
    .filter(({ trialBalanceId }) => trialBalanceId && isCosted(trialBalanceId))
    .toSorted((a, b) => a.endDate.localeCompare(b.endDate));
  if (!costed?.trialBalanceId) return null;
  const sales = salesOf(db, id) - salesOf(db, costed.trialBalanceId);
  return sales > 0 ? { costedUntil: monthOf(costed.endDate), sales: fromMinor(sales) } : null;
}
