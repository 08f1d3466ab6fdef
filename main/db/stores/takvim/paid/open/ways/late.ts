// Payments that name no tax and are, to the kuruş, what slips ask for after their last day.
import { addMonthsClamped } from '#shared/dates/months.ts';
import type { CashflowItemRow } from '../../../../nakit/cashflow-items.ts';
import { isPaidLate } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import { isRound, type OpenTaxes } from '../open-taxes.ts';
import { explainShares, MONTHS_LATE, sharesOfOpen } from './together.ts';

const isWithinReach = (day: string, { dueDate }: TaxDeadlineRow) =>
  addMonthsClamped(dueDate, MONTHS_LATE) >= day;

interface LatePayment {
  deadline: TaxDeadlineRow;
  /** A round part of the tax that was paid before, and the rest with the surcharge. */
  payments: readonly CashflowItemRow[];
}

/** The tax, or what a round part of it has left, that is as much as a payment with the surcharge until its day. */
function paidLate(open: OpenTaxes, item: CashflowItemRow): LatePayment | undefined {
  const { dueDate: day, amountMinor } = item;
  const { surcharges } = open.asked.law;
  const parts = open.leftToOffice.filter((one) => one.item.dueDate < day && isRound(one.item));
  return open.payments.deadlines
    .filter((deadline) => deadline.dueDate < day && isWithinReach(day, deadline))
    .flatMap((deadline): LatePayment | [] => {
      const left = open.payments.returns.filingOf(deadline) ? open.leftOn(deadline) : null;
      if (!left) return [];
      const { dueDate } = deadline;
      const areExpected = left.areExpected && !open.areDutiesProven(day);
      const isPaidAfter = (partMinor: number) =>
        isPaidLate({ ...left, areExpected, minor: left.minor - partMinor }, amountMinor, {
          dueDate,
          day,
          surcharges,
        });
      if (isPaidAfter(0)) return { deadline, payments: [item] };
      const part = parts.find((one) => one.slips.includes(deadline) && isPaidAfter(one.item.amountMinor));
      return part ? { deadline, payments: [part.item, item] } : [];
    })
    .at(0);
}

/** The surcharge proves for which tax something was paid late, also long after its day, when no slip is near any more. */
export function payWithSurcharge(open: OpenTaxes): void {
  const near = open.ofSlip.map(({ item }) => item);
  const others = open.payments.entered.filter((item) => !open.isExplained(item) && !near.includes(item));
  for (const item of [...near, ...others]) {
    if (!open.payments.namesNoTax(item)) continue;
    const paid = paidLate(open, item);
    for (const one of paid?.payments ?? []) open.explain(one, paid ? [paid.deadline] : []);
    const shares = paid ? undefined : sharesOfOpen(open, item);
    if (shares) explainShares(open, item, shares);
  }
}
