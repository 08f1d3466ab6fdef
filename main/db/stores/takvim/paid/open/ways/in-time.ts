// Payments that name taxes and no month, and are what the slips ask for whose last day is near.
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { areNearExpected, areRoundedUp, dutiesAmong, sharesWithWages } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import type { PaymentToCome } from '../../payments/by-hand.ts';
import { dayOf } from '../../payments/tax-payments.ts';
import type { OpenTaxes } from '../open-taxes.ts';

/** Whether so much is what the nearest slips of its taxes ask for together, whenever their returns were typed in. */
function isOfNext({ asked, payments }: OpenTaxes, { item, next }: PaymentToCome): boolean {
  const day = dayOf(item);
  const slips = next.map((deadline) => ({
    ...asked.askedOn(deadline, day),
    wagesMinor: asked.wagesDutyOf(deadline),
  }));
  const taxMinor = slips.reduce((sum, { minor }) => sum + minor, 0);
  if (!taxMinor || !next.every((deadline) => payments.returns.slipFilingOf(deadline))) return false;
  return (
    dutiesAmong(slips, item.amountMinor - taxMinor) !== undefined ||
    areRoundedUp(slips, item.amountMinor) ||
    areNearExpected(slips, item.amountMinor) ||
    (next.every((deadline) => payments.returns.mayBeFiledBy(day, deadline)) &&
      sharesWithWages(slips, item.amountMinor, { day, surcharges: asked.law.surcharges }) !== undefined)
  );
}

/** Of equal taxes a payment in time is the next month's: an earlier one that was forgotten stays open. */
export function payInTime(open: OpenTaxes): void {
  const { toCome } = open.payments.byHand;
  const undecided = new Set(toCome.map(({ item }) => item.id));
  const isUnpaid = (deadline: TaxDeadlineRow) => {
    // What names no tax covers all that are due near it.
    const near = open.payments.coveringOf(deadline).flatMap(({ item, isNamed }) => (isNamed ? [] : item.id));
    return (
      !open.provenFor(deadline).length &&
      open.madeFor(deadline).every(({ id }) => undecided.has(id) || near.includes(id))
    );
  };
  for (const payment of toCome) {
    const { item, next } = payment;
    if (isOpenCashflowItem(item) || open.isExplained(item)) continue;
    if (next.every(isUnpaid) && isOfNext(open, payment)) open.explain(item, next);
  }
}
