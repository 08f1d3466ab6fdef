export interface MadePayment {
  minor: number;
  /** None when its day isn't known. */
  on: string | null;
}

export const sumOfPayments = (payments: readonly MadePayment[]): number =>
  payments.reduce((sum, { minor }) => sum + minor, 0);

/**
 * What was paid of a tax of which the cash plan and the office each have payments. Both may tell of the same money: the
 * office's holds each payment of the plan that is neither larger nor, with another amount, later. Two that make exactly
 * what is asked are its parts.
 */
export function paidOfTax(
  inPlan: readonly MadePayment[],
  inOffice: MadePayment,
  { minor: askedMinor, slipMinor }: { minor: number; slipMinor: number },
): number {
  const planned = sumOfPayments(inPlan);
  const all = planned + inOffice.minor;
  const isSame = ({ minor }: MadePayment) => Math.abs(minor - inOffice.minor) <= slipMinor - askedMinor;
  if (all > slipMinor) return Math.max(planned, inOffice.minor);
  if (all >= askedMinor && !inPlan.some(isSame)) return all;
  const isLater = ({ on }: MadePayment) => on !== null && inOffice.on !== null && on > inOffice.on;
  const others = inPlan.filter(
    (payment) => !isSame(payment) && (payment.minor > inOffice.minor || isLater(payment)),
  );
  return Math.max(planned, inOffice.minor + sumOfPayments(others));
}
