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

/** A return as it was filed or corrected. */
export interface TaxSlip {
  filedAt: string;
  /** What may have been paid with it: the tax, or its first instalment alone. */
  taxesMinor: readonly number[];
  /** The most that stamp duties have added until then. */
  dutiesMinor: number;
}

/**
 * What was paid before a return was corrected, without the stamp duties on its earlier slips, the oldest first: more than the
 * slip of the day asked for was no tax. The payments are of one record, or of two that tell of the same money. What was paid on
 * the day of a correction was for the earlier slip unless it makes the new one.
 */
export function withoutEarlierDuties(
  payments: readonly MadePayment[],
  slips: readonly TaxSlip[],
): MadePayment[] {
  let taxes = [...payments];
  let isCounted = (_: MadePayment): boolean => false;
  for (const [index, next] of slips.entries()) {
    const slip = slips[index - 1];
    if (!slip) continue;
    const untilThen = sumOfPayments(taxes.filter(({ on }) => on !== null && on <= next.filedAt));
    const paysCorrection = next.taxesMinor.some(
      (minor) => untilThen >= minor && untilThen <= minor + next.dutiesMinor,
    );
    const isEarlier = ({ on }: MadePayment) =>
      on !== null && (on < next.filedAt || (on === next.filedAt && !paysCorrection));
    const wasCounted = isCounted;
    const paid = sumOfPayments(taxes.filter(isEarlier));
    const asked = slip.taxesMinor.filter((minor) => minor <= paid);
    // A return that was lowered had asked for more before: what was paid until then was its tax.
    const taxMinor = asked.length ? Math.max(sumOfPayments(taxes.filter(wasCounted)), ...asked) : paid;
    let dutiesMinor = paid <= taxMinor + slip.dutiesMinor ? paid - taxMinor : 0;
    taxes = taxes.map((payment) => {
      const duties = isEarlier(payment) && !wasCounted(payment) ? Math.min(dutiesMinor, payment.minor) : 0;
      dutiesMinor -= duties;
      return { ...payment, minor: payment.minor - duties };
    });
    isCounted = isEarlier;
  }
  return taxes;
}

interface Paid {
  minor: number;
  /** Two equal payments of one day would make the tax; they count as one that was entered twice. */
  isOneOfTwo: boolean;
  /** What of the plan's payments counts as a part of the office's later one, though it may be another. */
  heldMinor: number;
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
  if ((makesTax && areTwo) || (makes(atOnceMinor) && !alike.length))
    return { minor: all, isOneOfTwo: false, heldMinor: 0 };
  const isOneOfTwo = inOffice.minor > 0 && makesTax;
  if (all > atOnceMinor + dutiesMinor)
    return { minor: Math.max(planned, inOffice.minor), isOneOfTwo, heldMinor: 0 };
  const isLater = ({ on }: MadePayment) => on !== null && inOffice.on !== null && on > inOffice.on;
  // On different days only the very duties make one payment of two amounts.
  const isSame = ({ minor, on }: MadePayment) => {
    const gap = Math.abs(minor - inOffice.minor);
    const isOtherDay = on !== null && inOffice.on !== null && on !== inOffice.on;
    return isOtherDay ? gap === 0 || gap === dutiesMinor : gap <= dutiesMinor;
  };
  const others = inPlan.filter(
    (payment) => !isSame(payment) && (payment.minor > inOffice.minor || isLater(payment)),
  );
  const minor = Math.max(planned, inOffice.minor + sumOfPayments(others));
  return { minor, isOneOfTwo, heldMinor: inPlan.some(isSame) ? 0 : all - minor };
}
