// The runs of other periods by which a period is measured.
import { and, desc, eq, lt, type SQL } from 'drizzle-orm';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import type { Db } from '../../connection.ts';
import { fiscalPeriods } from '../../schema/index.ts';
import { unlessArchived } from '../conditions.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';
import { latestCompletedRun, type RunOfPeriod } from './analysis-runs.ts';

/** Of periods that ended before this one began. */
const earlierRun = (
  db: Db,
  { companyId, startDate }: FiscalPeriodRow,
  condition: SQL | undefined,
  ...order: SQL[]
): RunOfPeriod | undefined =>
  latestCompletedRun(
    db,
    and(
      eq(fiscalPeriods.companyId, companyId),
      lt(fiscalPeriods.endDate, startDate),
      unlessArchived(fiscalPeriods.status),
      condition,
    ),
    ...order,
  );

/** The latest run of an earlier period, of one of the same length if there is any. */
export const findComparativeRun = (db: Db, period: FiscalPeriodRow): RunOfPeriod | undefined =>
  earlierRun(db, period, undefined, desc(eq(fiscalPeriods.interimMonths, period.interimMonths)));

/** The run of the whole year before: its closing balance sheet opens this period. */
export const findOpeningRun = (db: Db, period: FiscalPeriodRow): RunOfPeriod | undefined =>
  earlierRun(
    db,
    period,
    and(eq(fiscalPeriods.year, period.year - 1), eq(fiscalPeriods.interimMonths, FULL_YEAR_MONTHS)),
  );
