import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import type { Db } from '../../db/connection.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { type ArgePeriodRow, listArgeIndPeriods } from '../../db/stores/tesvik/arge/records.ts';
import type { CompanyFilter } from '../../db/stores/tesvik/destek/projects.ts';
import { storedAmounts } from './stored-result.ts';

export interface DeductedYear {
  companyId: string;
  year: number;
  yearEnd: string;
  usedMinor: number;
  periodId: string;
}

/** What was carried over rises by the whole year's rate, and the added deduction hangs on the year's indicators. */
export const ONLY_PROVISIONAL =
  'Yıllık dönem hesabı kesinleştirilmedi; tutar yılın son geçici vergi dönemininkidir ve yıllık indirimden farklı olabilir. Yıllık hesabı kesinleştirin.';

/** A provisional period that reaches the year's last day holds all of the year. */
export const holdsWholeYear = (db: Db, { companyId, periodKind, periodTo }: ArgePeriodRow): boolean =>
  periodKind === 'yillik' || companyYears(db, companyId).fiscalYearAt(periodTo).endDate === periodTo;

/**
 * What yearly returns have deducted for research and design together; where only the quarters were worked out, what the
 * last of them did. It stays what was declared, however the records have changed since.
 */
export function deductedYears(db: Db, filter: CompanyFilter): DeductedYear[] {
  const periods = listArgeIndPeriods(db, filter).flatMap((period) => {
    const used = storedAmounts(period, new Map())?.totalUsed.value;
    return used && holdsWholeYear(db, period) ? [{ period, usedMinor: decimalToMinor(D(used)) }] : [];
  });
  const years = Map.groupBy(periods, ({ period }) => `${period.companyId} ${period.fiscalYear}`);
  return [...years.values()].flatMap((all) => {
    const annual = all.filter(({ period }) => period.periodKind === 'yillik');
    const ofYear = annual.length ? annual : all;
    const last = ofYear.reduce((a, b) => (b.period.periodTo > a.period.periodTo ? b : a)).period;
    return {
      companyId: last.companyId,
      year: last.fiscalYear,
      yearEnd: last.periodTo,
      usedMinor: ofYear.reduce((sum, { usedMinor }) => sum + usedMinor, 0),
      periodId: last.id,
    };
  });
}
