// Sales of the last months whose cost isn't booked yet.
import { and, eq, lt, sql } from 'drizzle-orm';
import {
  type MonthOfCost,
  type UncostedSales,
  uncostedSales,
} from '#shared/analiz/tablolar/income/uncosted-sales.ts';
import { atOnce } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { addMonths, monthOf } from '#shared/dates/months.ts';
import { decimalToMinor, fromMinor } from '#shared/money/minor.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import type { Db } from '../../connection.ts';
import { findById } from '../../history/save.ts';
import { fiscalPeriods, trialBalanceLines, trialBalances } from '../../schema/index.ts';
import { currentLedger, noteLedgers } from '../belge/current-ledger.ts';
import { heldBooks } from '../belge/journal-opening.ts';
import { hasLedgerEntries } from '../belge/ledger-entries.ts';
import { muavinAylikToplamlariInSteps } from '../belge/ledger-totals.ts';
import { startsWithAny } from '../conditions.ts';
import { onlyRow, total } from '../totals.ts';
import { completedBooksOf } from './analysis-runs.ts';
import { heldPeriod, heldPeriodColumns } from './held-period.ts';
import { isActiveLine } from './trial-balance-lines.ts';
import type { TrialBalanceRow } from './trial-balances.ts';

/** A program's vouchers tell each month's; of a file, the ledger beside it or the year's earlier trial balances do. */
export function uncostedIn(
  db: Db,
  mizan: Pick<TrialBalanceRow, 'id' | 'companyId' | 'sourceInfoJson'>,
  days: Days,
): UncostedSales | null {
  const held = heldBooks(mizan);
  const [first, last] = [monthOf(days.startDate), monthOf(days.endDate)];
  const months = held
    ? (held.months ?? []).filter(({ month }) => month >= first && month <= last)
    : monthsInLedger(db, mizan, days);
  const uncosted = months ? uncostedSales(months) : sinceCostWasBooked(db, mizan, days);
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

const SALES = ['600', '601', '610', '611'];
const COST = '62';
/** A ledger of chosen accounts may hold sales alone. */
const STOCK = ['15'];
const salesOf = (db: Db, trialBalanceId: string) => -netOf(db, trialBalanceId, SALES);

/**
 * Who sells work may sell no goods for months. What a maker or a hotel spent stands on class 7 until it is reflected, and
 * the profit has it already: it lacks a cost only where much less waits there than what was sold before had cost.
 */
function livesFromGoods(db: Db, trialBalanceId: string, { sales }: UncostedSales): boolean {
  const uncosted = decimalToMinor(sales);
  const costed = salesOf(db, trialBalanceId) - uncosted;
  if (netOf(db, trialBalanceId, ['621']) * 4 > costed) return true;
  const cost = netOf(db, trialBalanceId, ['620', '621']);
  const waits = netOf(db, trialBalanceId, ['71', '72', '73', '74', '79']);
  return cost * 4 > costed && waits * 2 < (uncosted / costed) * cost;
}

/**
 * None where it has another cost of sales than the trial balance: one of both is older, or lacks months. One of the last months
 * alone still tells that these have no cost, unless the trial balance came later.
 */
function monthsInLedger(
  db: Db,
  { id, companyId }: Pick<TrialBalanceRow, 'id' | 'companyId'>,
  { endDate }: Days,
): MonthOfCost[] | null {
  const cost = netOf(db, id, [COST]);
  if (cost <= 0) return null;
  const from = heldPeriod(db, id).startDate;
  const question = { companyId, accounts: [...SALES, COST], from, until: endDate, currency: 'TRY' };
  const current = atOnce(currentLedger(db, question));
  if (!current) return null;
  const { ledger, held, parti } = current;
  const sums = atOnce(muavinAylikToplamlariInSteps(db, ledger, question.accounts));
  const months = sums.map(({ ay: month, anaKod, borcMinor, alacakMinor }) =>
    anaKod.startsWith(COST)
      ? { month, costOfSales: borcMinor - alacakMinor }
      : { month, sales: alacakMinor - borcMinor },
  );
  const booked = months.reduce((sum, { costOfSales = 0 }) => sum + costOfSales, 0);
  const sales = months.reduce((rest, month) => rest - (month.sales ?? 0), salesOf(db, id));
  noteLedgers(current);
  // A ledger may end before the trial balance does.
  if (booked === cost) return [...months, { month: monthOf(endDate), sales }];
  const isOfLastMonths =
    held && monthOf(held.from) > monthOf(from) && monthOf(held.to) === monthOf(endDate) && sales > 0;
  if (booked !== 0 || !isOfLastMonths || !hasLedgerEntries(db, ledger, STOCK)) return null;
  const dayOf = (row: { createdAt: string } | undefined) => row && localDateIso(new Date(row.createdAt));
  const isOlder = (dayOf(parti.batch) ?? '') < (dayOf(findById({ db }, trialBalances, id)) ?? '');
  return isOlder ? null : [{ month: addMonths(monthOf(held.from), -1), costOfSales: cost, sales }, ...months];
}

function sinceCostWasBooked(
  db: Db,
  { id, companyId }: Pick<TrialBalanceRow, 'id' | 'companyId'>,
  days: Days,
): UncostedSales | null {
  const costOf = (trialBalanceId: string) => netOf(db, trialBalanceId, [COST]);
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
