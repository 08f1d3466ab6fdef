// Which provisional tax an annual return has left unpaid.
import { otherTaxIn } from '#shared/beyanname/records/other-tax.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import type { Db } from '../../../connection.ts';
import type { LeftToAnnualTax, TaxYear } from '../../beyanname/annual-tax.ts';
import { companyYears } from '../../sirket/fiscal-years.ts';
import { listFiscalPeriods } from '../../sirket/periods.ts';
import type { ReturnName } from '../asked-deadlines.ts';

/** The fiscal year in which a provisional period lies, which may begin in July. */
export function taxYearOf(db: Db, companyId: string, quarter: string): TaxYear {
  const years = companyYears(db, companyId);
  const found = years.taxQuarterNamed(quarter);
  const year = quarter.slice(0, 'yyyy'.length);
  if (!found) return { year, periodId: null, quarters: [quarter] };
  const fiscalYear = years.fiscalYearAt(found.startDate);
  const closing = listFiscalPeriods(db, companyId).find(
    (period) => period.endDate === fiscalYear.endDate && years.closesYear(period),
  );
  return {
    year: String(closing?.year ?? years.numberedFrom(Number(year)).numberOf(found.startDate)),
    periodId: closing?.id ?? null,
    quarters: years.taxQuartersOf(fiscalYear).map(({ label }) => label),
  };
}

export const annualReturnsOf = (periodLabel: string): ReturnName[] => [
  { kind: 'kurumlar', periodLabel },
  { kind: 'diger', periodLabel, otherTax: otherTaxIn(TAKVIM_VERGI_TURLERI.gelir) },
];

interface UnpaidQuarter {
  quarter: string;
  minor: number;
  /** Something is recorded of its payment: the annual return took off what has no record as paid. */
  isTold: boolean;
}

/** Those whose tax comes closest to what the annual return has left unpaid. */
export function leftByAnnualReturn(
  unpaid: readonly UnpaidQuarter[],
  { minor: leftMinor, isMost }: LeftToAnnualTax,
): readonly UnpaidQuarter[] {
  const sets: UnpaidQuarter[][] = [[]];
  for (const one of unpaid) sets.push(...sets.map((set) => [...set, one]));
  const sumOfSet = (set: readonly UnpaidQuarter[]) => set.reduce((sum, { minor }) => sum + minor, 0);
  const target = Math.min(leftMinor, sumOfSet(unpaid));
  const gapOf = (set: readonly UnpaidQuarter[]) => Math.abs(sumOfSet(set) - target);
  const untoldIn = (set: readonly UnpaidQuarter[]) => set.filter(({ isTold }) => !isTold).length;
  const [left = []] = sets
    .filter((set) => !isMost || sumOfSet(set) <= leftMinor)
    .sort((one, other) => gapOf(one) - gapOf(other) || untoldIn(one) - untoldIn(other));
  return left;
}
