export interface MadePayment {
  minor: number;
  /** None when its day isn't known. */
  on: string | null;
}

export interface AskedTax {
  minor: number;
  /** With stamp duties. */
  slipMinor: number;
  /** With what may be paid before its day. */
  atOnceMinor: number;
  /** What the return asked for before each correction: who had paid that in parts has paid both of them. */
  beforeMinor: readonly number[];
}

export const sumOfPayments = (payments: readonly MadePayment[]): number =>
  payments.reduce((sum, { minor }) => sum + minor, 0);

/**
 * What was paid before a return was corrected, without the stamp duties on its earlier slip: more than it asked for then was
 * no tax. The payments are of one record, or of two that tell of the same money. What was paid on the day of the correction
 * was for the earlier slip unless it makes the new one.
 */
export function withoutEarlierDuties(
  payments: readonly MadePayment[],
  correctedOn: string,
  { minor: askedMinor, slipMinor, atOnceMinor, beforeMinor }: AskedTax,
): MadePayment[] {
  const untilThen = sumOfPayments(payments.filter(({ on }) => on !== null && on <= correctedOn));
  const paysCorrection = [askedMinor, atOnceMinor].some(
    (minor) => untilThen >= minor && untilThen <= minor + slipMinor - askedMinor,
  );
  const isEarlier = ({ on }: MadePayment) =>
    on !== null && (on < correctedOn || (on === correctedOn && !paysCorrection));
  const paid = sumOfPayments(payments.filter(isEarlier));
  // A return that was lowered and then raised had asked for more before: what exceeds the lower amount was its tax.
  const asked = Math.max(...beforeMinor.filter((minor) => minor <= paid));
  let dutiesMinor = paid <= asked + slipMinor - askedMinor ? paid - asked : 0;
  return payments.map((payment) => {
    const duties = isEarlier(payment) ? Math.min(dutiesMinor, payment.minor) : 0;
    dutiesMinor -= duties;
    return { ...payment, minor: payment.minor - duties };
  });
}

interface Paid {
  minor: number;
  /** Two equal payments of one day would make the tax; they count as one that was entered twice. */
  isOneOfTwo: boolean;
}

/**
 * What was paid of a tax of which the cash plan and the office each have payments. Two that make exactly what is asked, or was before a correction, are
 * its parts, equal ones if they were made on different days. Else both may tell of the same money: the office's holds each
 * payment of the plan that is neither larger nor, with another amount, later.
 */
export function paidOfTax(
  inPlan: readonly MadePayment[],
  inOffice: MadePayment,
  { minor: askedMinor, slipMinor, atOnceMinor, beforeMinor }: AskedTax,
): Paid {
  const planned = sumOfPayments(inPlan);
  const all = planned + inOffice.minor;
  const dutiesMinor = slipMinor - askedMinor;
  const makes = (minor: number) => all >= minor && all <= minor + dutiesMinor;
  const makesTax = [askedMinor, ...beforeMinor].some(makes);
  const alike = inPlan.filter(({ minor }) => minor === inOffice.minor);
  const areTwo = alike.every(({ on }) => on !== null && inOffice.on !== null && on !== inOffice.on);
  // Two equal payments may also be one instalment of two, entered twice.
  if ((makesTax && areTwo) || (makes(atOnceMinor) && !alike.length)) return { minor: all, isOneOfTwo: false };
  const isOneOfTwo = inOffice.minor > 0 && makesTax;
  if (all > atOnceMinor + dutiesMinor) return { minor: Math.max(planned, inOffice.minor), isOneOfTwo };
  const isLater = ({ on }: MadePayment) => on !== null && inOffice.on !== null && on > inOffice.on;
  const others = inPlan.filter(
    (payment) =>
      Math.abs(payment.minor - inOffice.minor) > dutiesMinor &&
      (payment.minor > inOffice.minor || isLater(payment)),
  );
  return { minor: Math.max(planned, inOffice.minor + sumOfPayments(others)), isOneOfTwo };
}
