// The runs of other periods by which a period is measured.
import { and, desc, eq, lt, type SQL } from 'drizzle-orm';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import type { Db } from '../../connection.ts';
import { fiscalPeriods } from '../../schema/index.ts';
import { unlessArchived } from '../conditions.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';
import { latestCompletedRun, latestCompletedRunRef, type RunOfPeriod } from './analysis-runs.ts';

/** Of periods that ended before this one began. */
const ofEarlierPeriods = ({ companyId, startDate }: FiscalPeriodRow): SQL | undefined =>
  and(
    eq(fiscalPeriods.companyId, companyId),
    lt(fiscalPeriods.endDate, startDate),
    unlessArchived(fiscalPeriods.status),
  );

const sameLengthFirst = ({ interimMonths }: FiscalPeriodRow): SQL =>
  desc(eq(fiscalPeriods.interimMonths, interimMonths));

const ofYearBefore = (period: FiscalPeriodRow): SQL | undefined =>
  and(
    ofEarlierPeriods(period),
    eq(fiscalPeriods.year, period.year - 1),
    eq(fiscalPeriods.interimMonths, FULL_YEAR_MONTHS),
  );

/** The latest run of an earlier period, of one of the same length if there is any. */
export const findComparativeRun = (db: Db, period: FiscalPeriodRow): RunOfPeriod | undefined =>
  latestCompletedRun(db, ofEarlierPeriods(period), sameLengthFirst(period));

/** The run of the whole year before: its closing balance sheet opens this period. */
export const findOpeningRun = (db: Db, period: FiscalPeriodRow): RunOfPeriod | undefined =>
  latestCompletedRun(db, ofYearBefore(period));

/** Which runs these two are. */
export const relatedRunRefs = (db: Db, period: FiscalPeriodRow) => ({
  comparative: latestCompletedRunRef(db, ofEarlierPeriods(period), sameLengthFirst(period)),
  opening: latestCompletedRunRef(db, ofYearBefore(period)),
});
