// What payments have paid of a tax, and not of its stamp duties and surcharge.
import {
  type MadePayment,
  paidOfTax,
  sumOfPayments,
  withoutEarlierDuties,
  withoutNoted,
} from '#shared/takvim/vergi/paid-tax.ts';
import type { Deadline } from '../../asked-deadlines.ts';
import type { AskedTaxes } from '../asked/asked-taxes.ts';

/** What of these payments and of the office's paid a deadline's tax: the stamp duties of a return that was corrected did not. */
export function paidOf(
  asked: AskedTaxes,
  deadline: Deadline,
  made: readonly MadePayment[],
): ReturnType<typeof paidOfTax> {
  const inOffice = asked.inOfficeOf(deadline);
  const asks = asked.asksOf(deadline);
  if (!asks)
    return {
      minor: Math.max(sumOfPayments(made), inOffice.minor),
      isOneOfTwo: false,
      heldMinor: 0,
    };
  const lateMinor = asked.surchargeIn(deadline, [...made, inOffice]);
  const slips = asks.slips.map((slip) => ({ ...slip, dutiesMinor: slip.dutiesMinor + lateMinor }));
  const areBoth = made.length > 0 && inOffice.minor > 0;
  const isCorrected = slips.length > 1 && (made.length > 0 || inOffice.minor > 0);
  const taxAsked = {
    ...asks,
    slipMinor: asks.slipMinor + lateMinor,
    beforeMinor: isCorrected ? asked.askedBefore(deadline) : [],
  };
  const was = areBoth ? asked.wasInOfficeOf(deadline) : [];
  const inPlan = withoutNoted(made, inOffice, taxAsked, was);
  // The plan holds all that the office has noted, and payments of other days beside it.
  const plannedMinor = sumOfPayments(made);
  if (
    areBoth &&
    !isCorrected &&
    plannedMinor - sumOfPayments(inPlan) === inOffice.minor &&
    plannedMinor <= taxAsked.atOnceMinor &&
    inPlan.every(({ on }) => on !== inOffice.on)
  )
    return { minor: plannedMinor, isOneOfTwo: false, heldMinor: 0 };
  const correctedOn = slips.at(-1)?.filedAt ?? '';
  const untilThen = [inOffice, ...inPlan].filter(({ on }) => on !== null && on <= correctedOn);
  // What makes just the earlier tax holds no stamp duties, though a part of it alone may look as if it did.
  const makesEarlier = taxAsked.beforeMinor.includes(sumOfPayments(untilThen));
  if (!isCorrected || makesEarlier) return paidOfTax(inPlan, inOffice, taxAsked, was);
  const ofTax = (payments: readonly MadePayment[]) => withoutEarlierDuties(payments, slips);
  const [first = inOffice, ...others] = ofTax([inOffice, ...inPlan]);
  // Both may tell of the same money.
  const [alone = first] = ofTax([first]);
  return paidOfTax(ofTax(others), alone, taxAsked, was);
}
