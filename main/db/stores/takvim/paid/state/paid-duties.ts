// The fixed stamp duties of returns, which ledgers have among the costs or on an account of their own.
import { daysBetween } from '#shared/dates/iso-date.ts';
import { selectionsBySum } from '#shared/nakit/daily/fewest-that-add-up.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import type { LedgerSum } from '../../../belge/taxes-paid.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import type { AskedTaxes } from '../asked/asked-taxes.ts';

/** All sums that the duties of the returns around a day make. */
export function dutySums(
  asked: AskedTaxes,
  deadlines: readonly TaxDeadlineRow[],
  day: string,
): ReadonlySet<number> {
  const duties = deadlines.flatMap((one) => {
    const isNear = Math.abs(daysBetween(one.dueDate, day) ?? Infinity) <= UNPAID_TAX_TOLD_DAYS.value;
    const [duty] = isNear && asked.toPayOf(one) !== null ? asked.fixedDutiesOn(one, one.dueDate) : [];
    return duty ? { amountMinor: BigInt(duty) } : [];
  });
  return new Set([...selectionsBySum(duties).keys()].map(Number));
}

/** Whether some of these sums hold the duty of a return, alone or with those of others. */
export function isDutyAmong(
  sums: readonly Pick<LedgerSum, 'on' | 'minor'>[],
  asked: AskedTaxes,
  deadlines: readonly TaxDeadlineRow[],
  deadline: TaxDeadlineRow,
): boolean {
  const filedAt = asked.returns.firstFilingOf(deadline)?.filedAt ?? deadline.dueDate;
  const [duty = 0] = asked.fixedDutiesOn(deadline, deadline.dueDate);
  const others = deadlines.filter((one) => one.id !== deadline.id);
  return sums.some(
    ({ on, minor }) =>
      filedAt <= on &&
      Math.abs(daysBetween(deadline.dueDate, on) ?? Infinity) <= UNPAID_TAX_TOLD_DAYS.value &&
      minor >= duty &&
      dutySums(asked, others, on).has(minor - duty),
  );
}
