// Which provisional tax an annual return has left unpaid.
import { otherTaxIn } from '#shared/beyanname/records/other-tax.ts';
import { sumMinor } from '#shared/money/minor.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import type { Db } from '../../../../connection.ts';
import { type LeftToAnnualTax, leftToAnnualTax, type TaxYear } from '../../../beyanname/annual-tax.ts';
import { companyYears } from '../../../sirket/fiscal-years.ts';
import { listFiscalPeriods } from '../../../sirket/periods.ts';
import type { Deadline, ReturnName } from '../../asked-deadlines.ts';
import { keyOf } from '../asked/filed-returns.ts';
import type { PaidTaxes } from './paid-taxes.ts';

/** The fiscal year in which a provisional period lies, which may begin in July. */
function taxYearOf(db: Db, companyId: string, quarter: string): TaxYear {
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

const annualReturnsOf = (periodLabel: string): ReturnName[] => [
  { kind: 'kurumlar', periodLabel },
  { kind: 'diger', periodLabel, otherTax: otherTaxIn(TAKVIM_VERGI_TURLERI.gelir) },
];

/** The last day of the annual return that asks for what was left unpaid of a provisional period. */
export function annualDayOf(
  { payments }: PaidTaxes,
  quarter: string,
  deadlines: readonly Deadline[],
): string | undefined {
  const { all, companyId } = payments.returns;
  const names = annualReturnsOf(taxYearOf(all.db, companyId, quarter).year).map(keyOf);
  return deadlines.find((deadline) =>
    all.namesOf(deadline).some((name) => names.includes(keyOf(name)) && all.filed(companyId, name)),
  )?.dueDate;
}

interface UnpaidQuarter {
  quarter: string;
  minor: number;
  /** Something is recorded of its payment: the annual return took off what has no record as paid. */
  isTold: boolean;
}

/** Those whose tax comes closest to what the annual return has left unpaid. */
function leftByAnnualReturn(
  unpaid: readonly UnpaidQuarter[],
  { minor: leftMinor, leastMinor }: LeftToAnnualTax,
): readonly UnpaidQuarter[] {
  const sets: UnpaidQuarter[][] = [[]];
  for (const one of unpaid) sets.push(...sets.map((set) => [...set, one]));
  const sumOfSet = (set: readonly UnpaidQuarter[]) => set.reduce((sum, { minor }) => sum + minor, 0);
  const target = Math.min(leftMinor, sumOfSet(unpaid));
  const gapOf = (set: readonly UnpaidQuarter[]) => Math.abs(sumOfSet(set) - target);
  const untoldIn = (set: readonly UnpaidQuarter[]) => set.filter(({ isTold }) => !isTold).length;
  const [left = []] = sets
    .filter((set) => leastMinor === leftMinor || sumOfSet(set) <= leftMinor)
    .sort((one, other) => gapOf(one) - gapOf(other) || untoldIn(one) - untoldIn(other));
  return left;
}

/**
 * Whether a provisional period is among those whose unpaid tax the annual return has left, which come closest to it; "belki"
 * where it may as well have taken that off as paid.
 */
export function inAnnualTax(
  paid: PaidTaxes,
  own: string,
  deadlineOf: (quarter: string) => Deadline | undefined,
): 'evet' | 'belki' | null {
  const { returns } = paid.payments;
  const { db } = returns.all;
  const taxYear = taxYearOf(db, returns.companyId, own);
  const [sentByOffice = null] = annualReturnsOf(taxYear.year).flatMap((name) => {
    const work = returns.all.workFor(returns.companyId, keyOf(name));
    // Of income tax the office may have written the first half alone.
    return work ? { askedMinor: name.kind === 'kurumlar' ? work.accrualMinor : null } : [];
  });
  const left = leftToAnnualTax(db, returns.companyId, taxYear, sentByOffice, (quarter) => {
    const one = deadlineOf(quarter);
    return one ? paid.asked.toPayOf(one) : null;
  });
  if (!left?.minor) return null;
  const unpaid = taxYear.quarters.flatMap((quarter) => {
    const one = deadlineOf(quarter);
    const minor = one && paid.unpaidOf(one);
    return minor ? { quarter, minor, isTold: paid.isPaymentTold(one) } : [];
  });
  if (!leftByAnnualReturn(unpaid, left).some(({ quarter }) => quarter === own)) return null;
  const isSure =
    left.leastMinor === left.minor || sumMinor(unpaid.map(({ minor }) => minor)) <= left.leastMinor;
  return isSure ? 'evet' : 'belki';
}
