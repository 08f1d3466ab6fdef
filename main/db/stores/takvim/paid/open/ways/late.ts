// Payments that name no tax and are, to the kuruş, what slips ask for after their last day.
import { addMonthsClamped } from '#shared/dates/months.ts';
import type { CashflowItemRow } from '../../../../nakit/cashflow-items.ts';
import { isPaidLate } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import type { OpenTaxes } from '../open-taxes.ts';
import { explainShares, MONTHS_LATE, sharesOfOpen } from './together.ts';
import { perhapsInTime } from './with-wages.ts';

const isWithinReach = (day: string, { dueDate }: TaxDeadlineRow) =>
  addMonthsClamped(dueDate, MONTHS_LATE) >= day;

/** The taxes whose last day had passed when a payment was made, each as it stands open. */
export function openBefore(open: OpenTaxes, { dueDate: day }: CashflowItemRow) {
  return open.payments.deadlines
    .filter((deadline) => deadline.dueDate < day && isWithinReach(day, deadline))
    .flatMap((deadline) => {
      const left = open.payments.returns.filingOf(deadline) ? open.leftOn(deadline) : null;
      if (!left) return [];
      const wagesMinor = open.asked.wagesDutyOf(deadline);
      const areExpected = left.areExpected && !open.areDutiesProven(day);
      return { deadline, slip: { ...left, areExpected, wagesMinor } };
    });
}

/**
 * The surcharge proves for which tax something was paid late, also long after its day, when no slip is near any more. Equal wages
 * bear about the same tax each month: what may have been paid in time is looked at once that is known.
 */
export function payWithSurcharge(open: OpenTaxes): void {
  const { surcharges } = open.asked.law;
  const inTime = perhapsInTime(open);
  const near = open.ofSlip.map(({ item }) => item);
  const others = open.payments.entered.filter((item) => !open.isExplained(item) && !near.includes(item));
  for (const item of [...near, ...others]) {
    if (!open.payments.namesNoTax(item)) continue;
    const { dueDate: day, amountMinor } = item;
    const late = openBefore(open, item).find(
      ({ slip, deadline }) =>
        !inTime.has(deadline) &&
        isPaidLate(slip, amountMinor, { dueDate: deadline.dueDate, day, surcharges }),
    );
    if (late) open.explain(item, [late.deadline]);
    const shares = late ? undefined : sharesOfOpen(open, item);
    if (shares && ![...shares.keys()].some((deadline) => inTime.has(deadline) && deadline.dueDate < day))
      explainShares(open, item, shares);
  }
}
