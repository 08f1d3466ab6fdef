// The stamp duty of a return without a tax, where nobody has written its slip: its payment is missed only among others that are known.
import { monthOf } from '#shared/dates/months.ts';
import { unexplainedMovements } from '../../../nakit/bank-statement-lines.ts';
import type { Deadline } from '../../asked-deadlines.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import type { OpenTaxes } from '../open/open-taxes.ts';
import { sumOf } from '../sums.ts';

/** A tax that movements have paid with just its stamp duty: the account shows what duties the company pays. */
function isPaidWithDuty(open: OpenTaxes, deadline: TaxDeadlineRow): boolean {
  const made = open.madeFor(deadline);
  const minor = open.asked.toPayOf(deadline);
  return (
    made.length > 0 &&
    made.every((item) => open.payments.isMoved(item)) &&
    open.asked.dutiesFor(deadline).includes(sumOf(made) - (minor ?? 0))
  );
}

/**
 * It is surely unpaid where taxes that were due until then and later were paid with their duties to the kuruş, and nothing else
 * went to the tax office since that may have held it. Of a year whose duties aren't known yet nothing is told.
 */
export function unpaidNilDuty(open: OpenTaxes, deadline: Deadline): number {
  const { asked, payments } = open;
  const { returns } = payments;
  const [slip, ...corrections] = asked.asksOf(deadline)?.slips ?? [];
  if (!slip?.filedAt || corrections.length || !returns.billOf(deadline) || returns.workOf(deadline)) return 0;
  const [dutyMinor = 0] = asked.fixedDutiesOn(deadline, slip.filedAt);
  if (!dutyMinor || asked.law.areExpectedOn(slip.filedAt)) return 0;
  const known = payments.deadlines.filter((one) => asked.toPayOf(one) && isPaidWithDuty(open, one));
  const month = monthOf(deadline.dueDate);
  const isAround = [
    known.some(({ dueDate }) => monthOf(dueDate) <= month),
    known.some(({ dueDate }) => monthOf(dueDate) > month),
  ];
  if (isAround.includes(false)) return 0;
  const mayHold = payments.entered.some(
    (item) =>
      slip.filedAt <= item.dueDate &&
      !known.some((one) => open.madeFor(one).some(({ id }) => id === item.id)) &&
      (item.source === 'vergi' || payments.isToOffice(item)),
  );
  // Whatever a bank calls it.
  const isJust = () =>
    unexplainedMovements(returns.all.db, [returns.companyId], slip.filedAt).some(
      ({ amountMinor }) => amountMinor === -dutyMinor,
    );
  return mayHold || isJust() ? 0 : dutyMinor;
}
