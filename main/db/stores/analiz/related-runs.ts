// The runs of other periods by which a period is measured.
import { and, desc, eq, lt, type SQL, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { fiscalPeriods } from '../../schema/index.ts';
import { unlessArchived } from '../conditions.ts';
import { companyYears } from '../sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';
import { latestCompletedRun, latestCompletedRunRef, type RunOfPeriod } from './analysis-runs.ts';
import { heldEnd, heldMonths } from './held-period.ts';

/** Of periods that ended before this one began. */
const ofEarlierPeriods = ({ companyId, startDate }: FiscalPeriodRow): SQL | undefined =>
  and(
    eq(fiscalPeriods.companyId, companyId),
    lt(fiscalPeriods.endDate, startDate),
    unlessArchived(fiscalPeriods.status),
  );

/** What was loaded while its period ran and has been replaced since only suits the same months of a later year. */
const sameLengthFirst = ({ interimMonths, endDate }: FiscalPeriodRow): SQL =>
  desc(sql`${heldMonths} = ${interimMonths}
    AND (${heldEnd} = ${fiscalPeriods.endDate} OR substr(${heldEnd}, 6, 2) = ${endDate.slice(5, 7)})`);

/** Of the period with which the year before closed; none for a company's first year. */
function ofOpening(db: Db, period: FiscalPeriodRow): SQL | undefined {
  const { companyId } = period;
  const opening = companyYears(db, companyId).openingOf(period);
  return opening
    ? and(
        eq(fiscalPeriods.companyId, companyId),
        eq(fiscalPeriods.startDate, opening.startDate),
        eq(fiscalPeriods.endDate, opening.endDate),
        unlessArchived(fiscalPeriods.status),
      )
    : sql`false`;
}

/** The latest run of an earlier period, of one of the same length if there is any. */
export const findComparativeRun = (db: Db, period: FiscalPeriodRow): RunOfPeriod | undefined =>
  latestCompletedRun(db, ofEarlierPeriods(period), sameLengthFirst(period));

/** The run of the year before, however few months that had: its closing balance sheet opens this period. */
export const findOpeningRun = (db: Db, period: FiscalPeriodRow): RunOfPeriod | undefined =>
  latestCompletedRun(db, ofOpening(db, period));

/** Which runs these two are. */
export const relatedRunRefs = (db: Db, period: FiscalPeriodRow) => ({
  comparative: latestCompletedRunRef(db, ofEarlierPeriods(period), sameLengthFirst(period)),
  opening: latestCompletedRunRef(db, ofOpening(db, period)),
});
