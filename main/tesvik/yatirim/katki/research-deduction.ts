// The research deduction comes off the earnings first: the reduced rate applies to no more than it leaves.
import { D, type Decimal } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { periodYear } from '#shared/tesvik/yatirim/katki/periods.ts';
import { formatTRY } from '#shared/text/display.ts';
import { sifirAlti, topla } from '#shared/vergi/hesap/arithmetic.ts';
import type { Db } from '../../../db/connection.ts';
import { listArgeIndPeriods } from '../../../db/stores/tesvik/arge/records.ts';
import type { ContributionUseRow } from '../../../db/stores/tesvik/yatirim/contribution.ts';
import { storedAmounts } from '../../arge/calculation.ts';

interface YearOfCompany {
  companyId: string;
  year: number;
  /** What the ledger takes at the reduced rate. */
  claimed: Decimal;
}

/** The deductions of finalised periods, of each kind one. */
export const finalisedResearch = (db: Db, companyIds: readonly string[]) =>
  listArgeIndPeriods(db, { companyIds, statuses: ['aktif'] }).flatMap((period) => {
    const amounts = storedAmounts(period);
    const [earnings, used] = [amounts?.deduction.earnings?.value, amounts?.totalUsed.value];
    return used ? [{ ...period, earnings: earnings ? D(earnings) : null, used: D(used) }] : [];
  });

/** Warns of years whose finalised research deduction leaves a smaller base than the ledger takes. */
export function researchWarnings(db: Db, years: readonly YearOfCompany[]): string[] {
  const companyIds = [...new Set(years.map(({ companyId }) => companyId))];
  const finalised = finalisedResearch(db, companyIds).flatMap((period) =>
    period.periodKind === 'yillik' && period.earnings ? [{ ...period, earnings: period.earnings }] : [],
  );
  return years.flatMap(({ companyId, year, claimed }) => {
    const own = finalised.filter((period) => period.companyId === companyId && period.fiscalYear === year);
    if (!own.length) return [];
    const used = topla(own.map((period) => period.used));
    // The deductions of one period share its earnings; a year may have several periods.
    const earnings = new Map(own.map((period) => [period.periodFrom, period.earnings]));
    const left = sifirAlti(topla([...earnings.values()]).minus(used));
    return claimed.greaterThan(left)
      ? [
          `${year}: kesinleşmiş Ar-Ge / tasarım indirimi (${formatTRY(used)}) düşülünce kalan matrah ${formatTRY(left)}; deftere indirimli oranla yazılan matrah ${formatTRY(claimed)}. Kullanım kayıtlarını düzeltin.`,
        ]
      : [];
  });
}

/** The bases that active records add up to, by company and year. */
export const claimedYears = (uses: readonly ContributionUseRow[]): YearOfCompany[] =>
  [
    ...Map.groupBy(
      uses.filter(({ status }) => status === 'aktif'),
      ({ companyId, period }) => `${companyId} ${periodYear(period)}`,
    ).values(),
  ].flatMap((ofYear) => {
    const [first] = ofYear;
    return first
      ? [
          {
            companyId: first.companyId,
            year: periodYear(first.period),
            claimed: fromMinor(ofYear.reduce((sum, use) => sum + use.taxableBaseMinor, 0)),
          },
        ]
      : [];
  });
