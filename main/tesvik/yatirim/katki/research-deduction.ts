// The research deduction comes off the earnings first: the reduced rate applies to no more than it leaves.

import { atOnce, type Steps } from '#shared/data/steps.ts';
import { D, type Decimal } from '#shared/money/decimal.ts';
import { lawDayOf } from '#shared/parametre/tax-year.ts';
import { periodYear } from '#shared/tesvik/yatirim/katki/periods.ts';
import { formatTRY } from '#shared/text/display.ts';
import { sifirAlti, topla } from '#shared/vergi/hesap/arithmetic.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../../db/connection.ts';
import { type ArgePeriodRow, listArgeIndPeriods } from '../../../db/stores/tesvik/arge/records.ts';
import type { ContributionUseRow } from '../../../db/stores/tesvik/yatirim/contribution.ts';
import { legalParameterSet } from '../../../parametre/parameter-set.ts';
import { settledResearch } from '../../arge/settled.ts';
import { reducedBaseOf } from './past-years.ts';

interface YearOfCompany {
  companyId: string;
  year: number;
  /** What the ledger takes at the reduced rate. */
  claimed: Decimal;
}

interface FinalisedResearch {
  period: ArgePeriodRow;
  earnings: Decimal | null;
  used: Decimal;
  /** How sure the amount was when it was finalised. */
  surety: Pick<FigureDto, 'status' | 'missing' | 'note'>;
  /** Why it no longer fits. */
  outdated: string | null;
}

/** The deductions of a company's finalised periods of a year, of each kind one. */
export function* finalisedResearch(db: Db, companyId: string, year: number): Steps<FinalisedResearch[]> {
  const periods = listArgeIndPeriods(db, { companyIds: [companyId], statuses: ['aktif'], year });
  const moment = { today: lawDayOf(year), set: legalParameterSet(db).set };
  return (yield* settledResearch(db, periods, moment)).flatMap(({ period, result, outdated }) => {
    const earnings = result.deduction.earnings?.value;
    const { value: used, status, missing, note } = result.totalUsed;
    const surety = { status, missing, note };
    return used ? [{ period, earnings: earnings ? D(earnings) : null, used: D(used), surety, outdated }] : [];
  });
}

/** Warns of years whose finalised research deduction leaves a smaller base than the ledger takes. */
export function researchWarnings(db: Db, years: readonly YearOfCompany[]): string[] {
  return years.flatMap(({ companyId, year, claimed }) => {
    const own = atOnce(finalisedResearch(db, companyId, year)).flatMap(({ earnings, ...one }) =>
      one.period.periodKind === 'yillik' && earnings ? { ...one, earnings } : [],
    );
    if (!own.length) return [];
    const used = topla(own.map((one) => one.used));
    // The deductions of one period share its earnings; a year may have several periods.
    const earnings = new Map(own.map((one) => [one.period.periodFrom, one.earnings]));
    const left = sifirAlti(topla([...earnings.values()]).minus(used));
    const outdated = own.flatMap((one) => one.outdated ?? []);
    return claimed.greaterThan(left)
      ? [
          ...outdated,
          `${year}: kesinleşmiş Ar-Ge / tasarım indirimi (${formatTRY(used)}) düşülünce kalan matrah ${formatTRY(left)}; deftere indirimli oranla yazılan matrah ${formatTRY(claimed)}. Kullanım kayıtlarını düzeltin.`,
        ]
      : outdated;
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
            claimed: topla(ofYear.map(reducedBaseOf)),
          },
        ]
      : [];
  });
