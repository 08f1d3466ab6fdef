import { isNear } from '../../data/repeated.ts';

export interface MadePayment {
  minor: number;
  /** None when its day isn't known. */
  on: string | null;
  /** It names itself the second instalment of a tax that has none. */
  isSecondPart?: boolean;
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
  /** What may have been paid with it: the tax, or its first instalment alone; none where only stamp duties were. */
  taxesMinor: readonly number[];
  /** The most that stamp duties have added until then. */
  dutiesMinor: number;
}

/** Where a slip has nothing but stamp duties, its tax is 0. */
export const taxesOn = ({ taxesMinor }: TaxSlip): readonly number[] => (taxesMinor.length ? taxesMinor : [0]);

/** What is paid at a counter or by transfer is rounded up by so much. */
const ROUNDED_UP_MINOR = 10_00;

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
    const asked = taxesOn(slip).filter((minor) => minor <= paid);
    // A return that was lowered had asked for more before: what was paid until then was its tax.
    const taxMinor = asked.length ? Math.max(sumOfPayments(taxes.filter(wasCounted)), ...asked) : paid;
    // Who paid just what a correction asks for did so before that was filed.
    const isCorrected = slips.slice(index).some(({ taxesMinor }) => taxesMinor.includes(paid));
    const mostMinor = taxMinor + slip.dutiesMinor + ROUNDED_UP_MINOR;
    let dutiesMinor = !isCorrected && paid <= mostMinor ? paid - taxMinor : 0;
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

/** Two equal payments of one day may be one that was entered twice, also where one of them was entered in parts. */
const areApart = (inPlan: readonly MadePayment[], inOffice: MadePayment): boolean => {
  const whole = inPlan.map(({ on }) => ({ minor: sumOfPayments(inPlan), on }));
  return [...inPlan, ...whole].every(
    ({ minor, on }) =>
      minor !== inOffice.minor || (on !== null && inOffice.on !== null && on !== inOffice.on),
  );
};

/**
 * The plan's payments without those that the office has added to its record, which tells all that was paid of the tax. What
 * makes exactly a tax together with the office's was paid beside it.
 */
export function withoutNoted(
  inPlan: readonly MadePayment[],
  inOffice: MadePayment,
  { minor, atOnceMinor, beforeMinor }: AskedTax,
  wasInOffice: readonly MadePayment[],
): readonly MadePayment[] {
  if ([minor, atOnceMinor, ...beforeMinor].includes(sumOfPayments(inPlan) + inOffice.minor)) return inPlan;
  let left = inPlan.toSorted((a, b) => (a.on ?? '').localeCompare(b.on ?? ''));
  for (const [index, now] of [...wasInOffice, inOffice].entries()) {
    const was = wasInOffice[index - 1];
    const wasMinor = was?.minor ?? 0;
    if (now.minor <= wasMinor) continue;
    // What the office wrote first may be a part of its own, unless the plan has it on the very day.
    const isThen = ({ on }: MadePayment) =>
      was ? on === null || now.on === was.on || isNear(on, now.on ?? on) : on !== null && on === now.on;
    const runs = left.flatMap((last, end) =>
      isThen(last) ? left.slice(0, end + 1).map((_, start) => left.slice(start, end + 1)) : [],
    );
    const added = runs.find((run) => sumOfPayments(run) === now.minor - wasMinor) ?? [];
    left = left.filter((payment) => !added.includes(payment));
  }
  return left;
}

interface Parts {
  inPlan: readonly MadePayment[];
  inOffice: MadePayment;
  minor: number;
}

/**
 * The payments of plan and office that made exactly the tax before a correction, the last one first; none where what the plan
 * has paid since may be the office's part once more.
 */
function partsBefore(
  inPlan: readonly MadePayment[],
  inOffice: readonly MadePayment[],
  beforeMinor: readonly number[],
): Parts | undefined {
  const byDay = inPlan.toSorted((a, b) => (a.on ?? '').localeCompare(b.on ?? ''));
  const partsOf = (own: MadePayment) =>
    byDay.flatMap((_, index): Parts | [] => {
      const [until, since] = [byDay.slice(0, index + 1), byDay.slice(index + 1)];
      const minor = sumOfPayments(until) + own.minor;
      const isOther = (payment: MadePayment) =>
        payment.minor !== own.minor && (payment.on ?? '') > (own.on ?? '');
      return beforeMinor.includes(minor) && areApart(until, own) && since.every(isOther)
        ? { inPlan: until, inOffice: own, minor }
        : [];
    });
  return inOffice
    .flatMap(partsOf)
    .sort((a, b) => b.minor - a.minor)
    .at(0);
}

/**
 * What was paid of a tax of which the cash plan and the office each have payments. Two that make exactly what is asked, or was
 * before a correction, are its parts, equal ones if they were made on different days; what was paid since is looked at alone.
 * Else both may tell of the same money: the office's holds each payment of the plan that is neither larger nor, with another
 * amount, later.
 */
export function paidOfTax(
  inPlan: readonly MadePayment[],
  inOffice: MadePayment,
  asked: AskedTax,
  /** What the office had paid before it added to its record. */
  wasInOffice: readonly MadePayment[] = [],
): Paid {
  const { minor: askedMinor, slipMinor, atOnceMinor, beforeMinor } = asked;
  const planned = sumOfPayments(inPlan);
  const all = planned + inOffice.minor;
  const dutiesMinor = slipMinor - askedMinor;
  const areEqual = planned === inOffice.minor;
  // Of equal amounts only the very duties are some.
  const makes = (minor: number) =>
    all === minor || all === minor + dutiesMinor || (!areEqual && all > minor && all < minor + dutiesMinor);
  const makesTax = [askedMinor, ...beforeMinor].some(makes);
  const isAlike = areEqual || inPlan.some(({ minor }) => minor === inOffice.minor);
  // Two equal payments may also be one instalment of two, entered twice.
  if ((makesTax && areApart(inPlan, inOffice)) || (makes(atOnceMinor) && !isAlike))
    return { minor: all, isOneOfTwo: false, heldMinor: 0 };
  if (areEqual && inPlan.length > 1) return { minor: planned, isOneOfTwo: false, heldMinor: 0 };
  const ownBefore = [...wasInOffice, inOffice].filter(({ minor }) => minor > 0 && minor <= inOffice.minor);
  const parts = partsBefore(inPlan, ownBefore, beforeMinor);
  if (parts) {
    const restOf = (minor: number) => minor - parts.minor;
    const sinceThen = (own: MadePayment) => ({ ...own, minor: own.minor - parts.inOffice.minor });
    const rest = paidOfTax(
      inPlan.filter((payment) => !parts.inPlan.includes(payment)),
      sinceThen(inOffice),
      {
        minor: restOf(askedMinor),
        slipMinor: restOf(slipMinor),
        atOnceMinor: restOf(atOnceMinor),
        beforeMinor: beforeMinor.map(restOf).filter((minor) => minor > 0),
      },
      ownBefore.map(sinceThen),
    );
    return { ...rest, minor: parts.minor + rest.minor };
  }
  const isOneOfTwo = inOffice.minor > 0 && makesTax;
  if (all > Math.max(atOnceMinor, ...beforeMinor) + dutiesMinor)
    return { minor: Math.max(planned, inOffice.minor), isOneOfTwo, heldMinor: 0 };
  const isLater = ({ on }: MadePayment) => on !== null && inOffice.on !== null && on > inOffice.on;
  // On different days only the very duties make one payment of two amounts, and a second part isn't the one before it.
  const isSame = (payment: MadePayment) => {
    const { minor, on, isSecondPart } = payment;
    if (isSecondPart && isLater(payment)) return false;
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
