// Which month's premium for the staff a payment is: what a premium comes to no return of the calendar tells.
import { daysBetween } from '#shared/dates/iso-date.ts';
import { monthsPaidBy } from '#shared/parametre/payment-months.ts';
import type { TaxPayment } from './filed-taxes.ts';
import type { TaxDeadlineRow } from './tax-calendar.ts';

/** Who pays in time does so on the last day now and then, or the bank books it then. */
const DAYS_BEFORE_LAST = 3;

interface PremiumMonth {
  deadline: TaxDeadlineRow;
  /** What was paid near its last day. */
  made: readonly TaxPayment[];
}

interface ToldBeside<Month> {
  /** The day on which the month's return was filed: nobody pays a premium before it is declared. */
  filedOn(month: Month): string | null;
  /** Its return is filed, and a payment on its days would be known as that of the other month is. */
  isKnownUnpaid(month: Month, other: Month): boolean;
  /** Both returns tell of the same staff. */
  hasSameStaff(month: Month, other: Month): boolean;
}

const dayOf = ({ item }: TaxPayment): string => item.settledOn ?? item.dueDate;

/**
 * The payments of each month, also where they were late. That one was is told by its day, before the return of the month whose
 * turn it is. Who has been late by weeks since the first payment seems to pay the next month's some days early each time: the
 * month before the first one had the same staff and no payment, and is the first of which anything is known. Who is late stays
 * so as long as a month is open.
 */
export function paidWhenLate<Month extends PremiumMonth>(
  months: readonly Month[],
  { filedOn, isKnownUnpaid, hasSameStaff }: ToldBeside<Month>,
): ReadonlyMap<Month, readonly TaxPayment[]> {
  const paid = new Map<Month, readonly TaxPayment[]>(months.map((month) => [month, month.made]));
  const isEarly = (payment: TaxPayment, { deadline }: Month) =>
    (daysBetween(dayOf(payment), deadline.dueDate) ?? 0) >= DAYS_BEFORE_LAST;
  const first = months.findIndex(({ made }) => made.length);
  let isLate = false;
  for (const [index, month] of months.entries()) {
    const [before, earlier] = [months[index - 1], months[index - 2]];
    if (!month.made.length || !before) continue;
    const isOpen = (one: Month) => !paid.get(one)?.length && isKnownUnpaid(one, month);
    const isOpenAlike = (one: Month | undefined) => one && isOpen(one) && hasSameStaff(one, month);
    if (index === first && isOpenAlike(before) && !isOpenAlike(earlier))
      isLate = months.every((one) => one.made.every((payment) => isEarly(payment, one)));
    const [earliest] = month.made.map(dayOf).sort();
    const declaredOn = filedOn(month);
    const late = month.made.filter((payment) => {
      const day = dayOf(payment);
      const isBeforeReturn = declaredOn !== null && day < declaredOn;
      return (
        (isBeforeReturn || (isLate && day === earliest)) &&
        isEarly(payment, month) &&
        day > before.deadline.dueDate &&
        !monthsPaidBy(payment.item).length
      );
    });
    isLate = isOpen(before) && late.length > 0;
    if (!isLate) continue;
    paid.set(before, late);
    paid.set(
      month,
      month.made.filter((payment) => !late.includes(payment)),
    );
  }
  return paid;
}
