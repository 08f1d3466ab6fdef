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
}

export const sumOfPayments = (payments: readonly MadePayment[]): number =>
  payments.reduce((sum, { minor }) => sum + minor, 0);

/**
 * What was paid of a tax of which the cash plan and the office each have payments. Two that make exactly what is asked are
 * its parts. Else both may tell of the same money: the office's holds each payment of the plan that is neither larger nor,
 * with another amount, later.
 */
export function paidOfTax(
  inPlan: readonly MadePayment[],
  inOffice: MadePayment,
  { minor: askedMinor, slipMinor, atOnceMinor }: AskedTax,
): number {
  const planned = sumOfPayments(inPlan);
  const all = planned + inOffice.minor;
  const dutiesMinor = slipMinor - askedMinor;
  const isWhole = [askedMinor, atOnceMinor].some((minor) => all >= minor && all <= minor + dutiesMinor);
  if (isWhole && !inPlan.some(({ minor }) => minor === inOffice.minor)) return all;
  if (all > atOnceMinor + dutiesMinor) return Math.max(planned, inOffice.minor);
  const isLater = ({ on }: MadePayment) => on !== null && inOffice.on !== null && on > inOffice.on;
  const others = inPlan.filter(
    (payment) =>
      Math.abs(payment.minor - inOffice.minor) > dutiesMinor &&
      (payment.minor > inOffice.minor || isLater(payment)),
  );
  return Math.max(planned, inOffice.minor + sumOfPayments(others));
}
