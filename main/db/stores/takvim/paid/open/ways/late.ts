// Payments that name no tax and are, to the kuruş, what slips ask for after their last day.
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonthsClamped, monthOf } from '#shared/dates/months.ts';
import { selectionsBySum } from '#shared/nakit/daily/fewest-that-add-up.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { returnKey } from '#shared/parametre/tax-deadline.ts';
import type { CashflowItemRow } from '../../../../nakit/cashflow-items.ts';
import { isPaidLate } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import { isRound, type OpenTaxes } from '../open-taxes.ts';

/** A tax that is paid later than this was deferred or is collected. */
const MONTHS_LATE = 12;
/** Of more taxes any sum is sooner or later some of them. */
const MOST_LATE = 5;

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
      const isPaidAfter = (partMinor: number) =>
        isPaidLate({ ...left, minor: left.minor - partMinor }, amountMinor, { dueDate, day, surcharges });
      if (isPaidAfter(0)) return { deadline, payments: [item] };
      const part = parts.find((one) => one.slips.includes(deadline) && isPaidAfter(one.item.amountMinor));
      return part ? { deadline, payments: [part.item, item] } : [];
    })
    .at(0);
}

/** Taxes that were paid in one sum, each with its surcharge: those of a month or of one kind, or the last ones that were open. */
function paidLateTogether(open: OpenTaxes, { dueDate: day, amountMinor }: CashflowItemRow): TaxDeadlineRow[] {
  const { surcharges } = open.asked.law;
  const { returns } = open.payments;
  const unpaid = open.payments.deadlines
    .filter(
      (deadline) =>
        isWithinReach(day, deadline) && deadline.dueDate <= addDays(day, UNPAID_TAX_TOLD_DAYS.value),
    )
    .flatMap((deadline) => {
      const isFiled =
        returns.filingOf(deadline) && (deadline.dueDate < day || returns.isFiledBy(day, deadline));
      const rests = isFiled ? open.restsOf(deadline) : [];
      return rests.length ? { deadline, rests } : [];
    })
    .sort((a, b) => b.deadline.dueDate.localeCompare(a.deadline.dueDate));
  const groups = [
    ...Map.groupBy(unpaid, ({ deadline }) => monthOf(deadline.dueDate)).values(),
    ...Map.groupBy(unpaid, ({ deadline }) => returnKey(deadline)).values(),
    unpaid,
  ].map((group) => group.slice(0, MOST_LATE));
  // All of a slip bear the surcharge, or the taxes alone.
  const sumsOf: ((rests: readonly number[]) => number | undefined)[] = [
    (rests) => rests[1] ?? rests[0],
    (rests) => rests.at(-1),
    (rests) => rests[0],
  ];
  for (const sumOfSlip of sumsOf)
    for (const surchargeOf of [surcharges.owed, surcharges.most])
      for (const group of groups) {
        const slips = group.map(({ deadline, rests }) => {
          const minor = sumOfSlip(rests) ?? 0;
          const lateMinor = deadline.dueDate < day ? surchargeOf(deadline.dueDate, minor, day) : 0;
          return { deadline, amountMinor: BigInt(minor + lateMinor) };
        });
        const paid = [...selectionsBySum(slips)].find(
          ([sum, some]) =>
            some.length > 1 &&
            some.some(({ deadline }) => deadline.dueDate < day) &&
            // Each is rounded.
            Math.abs(Number(sum) - amountMinor) <= some.length,
        );
        if (paid) return paid[1].map(({ deadline }) => deadline);
      }
  return [];
}

/** The surcharge proves for which tax something was paid late, also long after its day, when no slip is near any more. */
export function payWithSurcharge(open: OpenTaxes): void {
  const near = open.ofSlip.map(({ item }) => item);
  const others = open.payments.entered.filter((item) => !open.isExplained(item) && !near.includes(item));
  for (const item of [...near, ...others]) {
    if (!open.payments.namesNoTax(item)) continue;
    const paid = paidLate(open, item);
    const deadlines = paid ? [paid.deadline] : paidLateTogether(open, item);
    if (deadlines.length) for (const one of paid?.payments ?? [item]) open.explain(one, deadlines);
  }
}
