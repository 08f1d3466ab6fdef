// Payments that name a tax and no month, and are just what its slip asked for after its last day.
import { NO_DATE } from '#shared/dates/compare-keys.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { returnKey } from '#shared/parametre/tax-deadline.ts';
import { isPaidLate, sharesWithWages } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import type { PaymentWithoutMonth } from '../../payments/by-hand.ts';
import { dayOf } from '../../payments/tax-payments.ts';
import type { OpenTaxes } from '../open-taxes.ts';
import { asksForAbout } from './months.ts';

/**
 * The surcharge tells the month, though the next one's last day may be nearer; so does that on withheld tax with the duty of the wages,
 * of which only the range is known, once no other month is proven better.
 */
export function payNamedLate(open: OpenTaxes): void {
  const { asked, payments } = open;
  const { surcharges } = asked.law;
  // Without a surcharge the next month's tax may be as much.
  const isJust = (deadline: TaxDeadlineRow, amountMinor: number, day: string) =>
    !asked.isAskedOn(deadline, day, amountMinor) &&
    isPaidLate(asked.askedLate(deadline, day), amountMinor, { dueDate: deadline.dueDate, day, surcharges });
  const isWithWages = (deadline: TaxDeadlineRow, amountMinor: number, day: string) => {
    const { dueDate } = deadline;
    const slip = { ...asked.askedLate(deadline, day), dueDate, wagesMinor: asked.wagesDutyOf(deadline) };
    return sharesWithWages([slip], amountMinor, { day, surcharges }) !== undefined;
  };
  const pay = (isPaid: (payment: PaymentWithoutMonth, deadline: TaxDeadlineRow, day: string) => boolean) => {
    for (const payment of open.withoutMonth) {
      const { item, filed, areHalves } = payment;
      if (areHalves || isOpenCashflowItem(item)) continue;
      const day = dayOf(item);
      const late = filed.find(
        (deadline) =>
          deadline.dueDate < day &&
          asked.toPayOf(deadline) &&
          !open.provenFor(deadline).length &&
          !payments.plannedFor(deadline).length &&
          isPaid(payment, deadline, day),
      );
      if (late) open.explain(item, [late]);
    }
  };
  // A ledger may have the surcharge elsewhere: what only one month's slip asks for is that one's.
  pay(({ item }, deadline, day) => {
    const isOther = (one: TaxDeadlineRow) =>
      one !== deadline &&
      returnKey(one) === returnKey(deadline) &&
      // Nobody knows yet what a return asks for that isn't recorded.
      (payments.returns.firstFilingOf(one)
        ? asked.isAskedOn(one, NO_DATE, item.amountMinor)
        : deadline.dueDate < one.dueDate && one.dueDate <= day);
    return asked.isAskedOn(deadline, day, item.amountMinor) && !payments.deadlines.some(isOther);
  });
  pay(({ item }, deadline, day) => isJust(deadline, item.amountMinor, day));
  pay(({ item, filed }, deadline, day) => {
    // The wages leave so much open that what is paid in time may be as much as an old tax with its surcharge.
    const isInTime = filed.some((one) => one.dueDate >= day && isWithWages(one, item.amountMinor, day));
    return !isInTime && isWithWages(deadline, item.amountMinor, day);
  });
  // A ledger has the surcharge elsewhere: before the next return was filed it is known all the same.
  pay(
    ({ item, nearest }, deadline, day) =>
      nearest.length > 0 &&
      nearest.every((next) => next.dueDate > day && !payments.returns.mayBeFiledBy(day, next)) &&
      asksForAbout(open, deadline, item),
  );
}
