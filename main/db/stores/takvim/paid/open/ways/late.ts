// Payments that name no tax and are, to the kuruş, what slips ask for after their last day.
import { addMonthsClamped } from '#shared/dates/months.ts';
import type { CashflowItemRow } from '../../../../nakit/cashflow-items.ts';
import { isPaidLate, isRoundedUpLate } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import { isInstalment } from '../instalments.ts';
import type { OpenTaxes } from '../open-taxes.ts';
import { partsBefore } from './late-parts.ts';
import { explainShares, MONTHS_LATE, sharesOfOpen } from './together.ts';

const isWithinReach = (day: string, { dueDate }: TaxDeadlineRow) =>
  addMonthsClamped(dueDate, MONTHS_LATE) >= day;

interface LatePayment {
  deadline: TaxDeadlineRow;
  /** The parts that were paid before, and the rest with the surcharge. */
  payments: readonly CashflowItemRow[];
}

/** The tax, or what parts of it have left, that is as much as a payment with the surcharge until its day. */
function paidLate(
  open: OpenTaxes,
  item: CashflowItemRow,
  isPaid: typeof isPaidLate,
): LatePayment | undefined {
  const { dueDate: day, amountMinor } = item;
  const { surcharges } = open.asked.law;
  const earlier = open.leftToOffice.filter((one) => one.item.dueDate < day);
  return open.payments.deadlines
    .filter((deadline) => deadline.dueDate < day && isWithinReach(day, deadline))
    .flatMap((deadline): LatePayment | [] => {
      const left = open.payments.returns.filingOf(deadline) ? open.leftOn(deadline) : null;
      if (!left) return [];
      const { dueDate } = deadline;
      const slip = { ...left, areExpected: left.areExpected && !open.areDutiesProven(day) };
      if (isPaid(slip, amountMinor, { dueDate, day, surcharges })) return { deadline, payments: [item] };
      const its = earlier.flatMap((one) => (one.slips.includes(deadline) ? one.item : []));
      const parts = partsBefore(open, deadline, slip, item, its, isPaid);
      return parts ? { deadline, payments: [...parts, item] } : [];
    })
    .at(0);
}

/** The surcharge proves for which tax something was paid late, also long after its day, when no slip is near any more. */
export function payWithSurcharge(open: OpenTaxes): void {
  const near = open.ofSlip.map(({ item }) => item);
  const others = open.payments.entered.filter((item) => !open.isExplained(item) && !near.includes(item));
  for (const item of [...near, ...others]) {
    if (!open.payments.namesNoTax(item)) continue;
    const paid = paidLate(open, item, isPaidLate);
    for (const one of paid?.payments ?? []) open.explain(one, paid ? [paid.deadline] : []);
    const shares = paid ? undefined : sharesOfOpen(open, item);
    if (shares) explainShares(open, item, shares);
  }
}

/** The same of what left the last part of a tax rounded up: its payer knew the sum of all. */
export function payRoundedParts(open: OpenTaxes): void {
  for (const { item } of open.leftToOffice) {
    const { deadline, payments = [] } =
      (!open.isExplained(item) && paidLate(open, item, isRoundedUpLate)) || {};
    if (deadline && !isInstalment(open, item)) for (const one of payments) open.explain(one, [deadline]);
  }
}
