// How a company stands with one of its taxes.
import { ROUND_MINOR } from '#shared/nakit/ekstre/limits.ts';
import type { UnseenPayment } from '#shared/takvim/vergi/missing-statement.ts';
import { taxesOn } from '#shared/takvim/vergi/paid-tax.ts';
import type { Deadline } from '../../asked-deadlines.ts';
import type { Asks } from '../asked/asked-taxes.ts';
import type { Filing } from '../asked/returns.ts';
import { isMade, type KnownPayment, type Paid, type PaidTaxes, type TaxPayment } from './paid-taxes.ts';
import { paidBeyond, paidTwice } from './too-much.ts';

export interface TaxState {
  /** None while it isn't filed, and for a deadline that is only a payment. */
  filing: Filing | null;
  toPayMinor: number | null;
  /** At most so much is on the accrual slip, which adds stamp duties to the tax. */
  slipMinor: number | null;
  /** With what may be paid before its day: the second instalment together with the first. */
  atOnceMinor: number | null;
  /** Those of the cash plan: planned for the deadline, or entered for none and covering it. */
  payments: readonly TaxPayment[];
  /** It is filed, where it asks for a return, and paid. */
  isSettled: boolean;
  /** What is left to pay, planned or not; none while the tax isn't known. */
  unpaidMinor: number | null;
  /** Provisional tax whose year has been declared: what was unpaid is now asked for by the annual return. */
  isInAnnualTax: boolean;
  /** The annual return doesn't tell whether it left what was unpaid or took it off as paid: that stays open. */
  mayBeInAnnualTax: boolean;
  /** For what nobody has planned a payment yet; null when the tax isn't known. */
  unplannedMinor: number | null;
  /** What the cash plan and the office have paid of the tax, and movements that nobody has recorded. */
  paidMinor: number;
  /** The account whose statements alone show what was paid of it. */
  movedFrom: string | null;
  /** The last day on which such a movement, which nobody has recorded, paid some of it. */
  movedOn: string | null;
  /** Their two equal payments would make the tax, but count as one. */
  isOneOfTwo: boolean;
  /** What of the cash plan's payments counts as a part of the office's later one, though it may be another. */
  heldMinor: number;
  /** What was left to pay when its payment was noted as offset. */
  offsetMinor: number;
  /** What was paid beyond the tax since a correction has lowered it. */
  overpaidMinor: number;
  /** What the cash plan, or the bank alone, has paid once more: another payment is the whole tax by itself. */
  paidTwiceMinor: number;
  /** What the cash plan has paid beyond all that the tax's slips may hold. */
  paidBeyondMinor: number;
  /**
   * What returns asked for that a lower one has corrected, without stamp duties and with them, where something was paid too
   * much or is still planned.
   */
  loweredFromMinor: readonly number[];
  /**
   * What the office has paid of it beside the cash plan's payments: an older balance doesn't know it. What was offset, with
   * a VAT refund for instance, left no account on any day.
   */
  paidInOffice: { on: string; minor: number } | null;
  /** The day on which the bank sent back a payment that was made for it. */
  sentBackOn: string | null;
  /** What the ledger takes from a bank account for it, though that one's statements show no such payment. */
  unseenInBank: UnseenPayment | null;
  /** Something is recorded of its payment, in the cash plan or by the office: what it isn't paid with is open. */
  isPaymentTold: boolean;
}

/** What beside the payments tells how a company stands. */
export interface Beside {
  paid: PaidTaxes;
  /** Provisional tax that stands in the annual tax. */
  inAnnualTax(deadline: Deadline): 'evet' | 'belki' | null;
  sentBackOn(deadline: Deadline): string | null;
}

/**
 * The stamp duty on a slip that was paid in part and that nobody has written: it was in the payment where it leaves a round
 * sum, or just as much again, and the tax alone doesn't.
 */
function dutyPaidWith({ asked }: PaidTaxes, deadline: Deadline, minor: number, paidMinor: number): number {
  const tax = asked.taxOf(deadline);
  const restMinor = minor - paidMinor;
  const isMeant = (rest: number) => rest % ROUND_MINOR.value === 0 || rest === paidMinor;
  if (!tax || isMeant(restMinor)) return 0;
  const duties = asked.law.fixedDuties(tax, tax.filedAt ?? deadline.dueDate);
  return duties.find((dutyMinor) => isMeant(restMinor + dutyMinor)) ?? 0;
}

/**
 * What a deadline asks for as the office has written its slip, with the stamp duties: they are open until the tax is paid,
 * also where the return has none. What was paid of a return that was corrected since is told without them.
 */
function writtenOnSlip(
  paid: PaidTaxes,
  deadline: Deadline,
  { minor, slipMinor, slips }: Asks,
  { inPlan, inOffice, paidMinor }: Paid,
): number {
  // Of the slip of a return without a tax only its stamp duties were paid.
  const isPaid = paidMinor > 0 || inPlan > 0 || inOffice.minor > 0;
  if (isPaid && (slips.length > 1 || (minor && paidMinor >= minor))) return minor;
  const written = paid.payments.returns.workOf(deadline)?.accrualMinor ?? 0;
  if (!written && paidMinor > 0) return minor + dutyPaidWith(paid, deadline, minor, paidMinor);
  // It may be the slip of a return that was corrected since.
  const beyond = slips
    .flatMap(taxesOn)
    .flatMap((taxMinor) => (written >= taxMinor ? written - taxMinor : []));
  const besideMinor = Math.min(...beyond);
  // The slip of a return that was filed late holds its surcharge, too (VUK md. 371).
  const [{ filedAt } = { filedAt: null }, ...corrections] = slips;
  const lateMinor = corrections.length ? 0 : paid.asked.law.surcharges.most(deadline.dueDate, minor, filedAt);
  return besideMinor <= slipMinor - minor + lateMinor ? minor + besideMinor : minor;
}

/** What a correction has added since somebody planned just what the return before it asked for. */
function raisedSincePlanned(
  { minor, slipMinor, slips }: Asks,
  paidMinor: number,
  payments: readonly TaxPayment[],
): number {
  const beforeMinor = slips.slice(0, -1).flatMap(taxesOn);
  const open = payments.filter((payment) => !isMade(payment));
  const covered = paidMinor + open.reduce((sum, payment) => sum + payment.minor, 0);
  const planned = beforeMinor.filter((before) => before <= covered && covered <= before + slipMinor - minor);
  return planned.length && covered < minor ? minor - Math.max(...planned) : 0;
}

/** What was asked for before a correction has lowered it, also with the stamp duties that may have been on its slip. */
function loweredFrom(
  { asked }: PaidTaxes,
  deadline: Deadline,
  minor: number,
  beforeMinor: readonly number[],
): number[] {
  const more = beforeMinor.filter((before) => before > minor);
  const tax = more.length ? asked.taxOf(deadline) : undefined;
  if (!tax) return more;
  const day = tax.filedAt ?? deadline.dueDate;
  const duties = [0, ...asked.law.fixedDuties(tax, day), asked.law.mostDuties(tax, day)];
  return more.flatMap((before) => duties.map((dutyMinor) => before + dutyMinor));
}

/** The movements that nobody has recorded, also those that have paid it with the first half of a tax. */
function movedFor(
  paid: PaidTaxes,
  deadline: Deadline,
  payments: readonly TaxPayment[],
): Pick<TaxState, 'movedFrom' | 'movedOn'> {
  const made = payments.filter(isMade);
  const first = paid.payments.returns.all.firstOf(deadline);
  if (!made.length && first && paid.paidAheadOf(deadline))
    return movedFor(paid, first, paid.paymentsFor(first));
  const moved = made.flatMap(({ item }) => paid.payments.movementOf(item) ?? []);
  const isAlone = moved.length === made.length && !paid.asked.inOfficeOf(deadline).minor;
  const days = moved.map(({ item }) => item.dueDate).sort();
  return { movedFrom: (isAlone && moved.at(-1)?.from) || null, movedOn: days.at(-1) ?? null };
}

/** What was paid beyond what a return asks for, and what it asked for before. */
function tooMuchOf(
  paid: PaidTaxes,
  deadline: Deadline,
  asks: Asks,
  payments: readonly KnownPayment[],
  sums: Paid,
): Pick<TaxState, 'overpaidMinor' | 'paidTwiceMinor' | 'paidBeyondMinor' | 'loweredFromMinor'> {
  const { paidMinor, surchargeMinor } = sums;
  const { minor, slipMinor, atOnceMinor } = asks;
  const isCompared = paidMinor > atOnceMinor || !payments.every(isMade);
  const beforeMinor = isCompared ? paid.asked.askedBefore(deadline) : [];
  // Beyond the tax the slip of the correction may hold stamp duties, unless what was paid is just the earlier tax.
  const isOverpaid =
    paidMinor > atOnceMinor &&
    paidMinor <= Math.max(0, ...beforeMinor) &&
    (beforeMinor.includes(paidMinor) || paidMinor > atOnceMinor + slipMinor - minor + surchargeMinor);
  const paidTwiceMinor = paidTwice(asks, payments);
  const isTold = isOverpaid || paidTwiceMinor > 0;
  return {
    overpaidMinor: isOverpaid ? paidMinor - atOnceMinor : 0,
    paidTwiceMinor,
    paidBeyondMinor: isTold ? 0 : paidBeyond(paid, deadline, asks, payments, sums, beforeMinor),
    loweredFromMinor: loweredFrom(paid, deadline, minor, beforeMinor),
  };
}

export const NOT_TOO_MUCH = { overpaidMinor: 0, paidTwiceMinor: 0, paidBeyondMinor: 0, loweredFromMinor: [] };

/** Planned with nothing to pay and then settled: the rest was offset, with a VAT refund for instance. */
const isOffset = (payments: readonly TaxPayment[], filing: Filing | null): boolean =>
  payments.some(
    (payment) =>
      payment.isLinked &&
      isMade(payment) &&
      payment.item.amountMinor === 0 &&
      (payment.item.settledOn ?? '') >= (filing?.filedAt ?? ''),
  );

/** Who has nothing to pay plans 0, and settles nothing. */
const leavesNothing = (payment: TaxPayment) => isMade(payment) || payment.item.amountMinor === 0;

/** What the payments make of a deadline, whatever came back of them since. */
export function stateAsPaid({ paid, inAnnualTax, sentBackOn }: Beside, deadline: Deadline): TaxState {
  const { returns } = paid.payments;
  const filing = returns.filingOf(deadline);
  const asks = paid.asked.asksOf(deadline);
  const payments = paid.paymentsFor(deadline);
  const sums = paid.paidFor(deadline, payments);
  const { inPlan, inOffice, paidMinor, isOneOfTwo, heldMinor } = sums;
  const askedMinor = asks && writtenOnSlip(paid, deadline, asks, sums);
  const wasOffset = isOffset(payments, filing);
  const restMinor = askedMinor === null ? null : wasOffset ? 0 : Math.max(0, askedMinor - paidMinor);
  const sure = payments.filter(({ isSure }) => isSure);
  const isPaid =
    restMinor === null ? inOffice.minor > 0 || (sure.length > 0 && sure.every(leavesNothing)) : !restMinor;
  const awaitsReturn = returns.all.namesOf(deadline).some(({ otherTax }) => !otherTax);
  const annual = inAnnualTax(deadline);
  const isOver = annual === 'evet';
  const isSettled = (isPaid && (filing !== null || !awaitsReturn)) || isOver;
  const isPlanned = restMinor === null ? payments.length > 0 : !payments.every(isMade);
  const raisedMinor = isPlanned && asks ? raisedSincePlanned(asks, paidMinor, payments) : 0;
  return {
    filing,
    toPayMinor: asks?.minor ?? null,
    slipMinor: asks?.slipMinor ?? null,
    atOnceMinor: asks?.atOnceMinor ?? null,
    payments,
    isSettled,
    unpaidMinor: restMinor,
    isInAnnualTax: isOver,
    mayBeInAnnualTax: annual === 'belki',
    unplannedMinor: isSettled ? 0 : isPlanned ? raisedMinor : restMinor,
    paidMinor,
    ...movedFor(paid, deadline, payments),
    isOneOfTwo,
    heldMinor,
    offsetMinor: wasOffset ? Math.max(0, (askedMinor ?? 0) - paidMinor) : 0,
    ...(asks ? tooMuchOf(paid, deadline, asks, payments, sums) : NOT_TOO_MUCH),
    paidInOffice:
      inOffice.on && paidMinor > inPlan ? { on: inOffice.leftOn, minor: paidMinor - inPlan } : null,
    sentBackOn: sentBackOn(deadline),
    unseenInBank: null,
    isPaymentTold: paid.isPaymentTold(deadline),
  };
}
