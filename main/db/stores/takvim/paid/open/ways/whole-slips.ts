// Payments that name no tax and are as much as slips ask for.
import { selectionsBySum } from '#shared/nakit/daily/fewest-that-add-up.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { returnKey } from '#shared/parametre/tax-deadline.ts';
import type { CashflowItemRow } from '../../../../nakit/cashflow-items.ts';
import {
  areNearExpected,
  areRoundedDown,
  areRoundedUp,
  dutiesAmong,
  isPaidLate,
} from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import type { Instalment } from '../../asked/halves.ts';
import type { SlipPayment } from '../../payments/by-hand.ts';
import { dayOf } from '../../payments/tax-payments.ts';
import { isInstalment } from '../instalments.ts';
import { type MayPay, type OpenTaxes, WITHHELD } from '../open-taxes.ts';

/** Slips that nothing else pays, the nearest to a payment first. */
function openSlips(open: OpenTaxes, { item, slips }: SlipPayment) {
  const { asked, payments } = open;
  const { surcharges } = asked.law;
  // What is still planned a movement may have paid.
  const mayPay = (other: CashflowItemRow) => !payments.isMoved(item) || !isOpenCashflowItem(other);
  return slips.flatMap((deadline) => {
    const own = asked.slipOn(deadline, dayOf(item));
    // What was paid since a correction is what that has added.
    const isOfSlip = (other: CashflowItemRow) =>
      dayOf(other) <= dayOf(item) || asked.slipOn(deadline, dayOf(other))?.filedAt === own?.filedAt;
    const isPaid =
      open.provenFor(deadline).some(isOfSlip) ||
      payments.plannedFor(deadline).some((other) => mayPay(other) && isOfSlip(other)) ||
      payments
        .coveringOf(deadline)
        .some((other) => other.isNamed && mayPay(other.item) && isOfSlip(other.item));
    const slip = isPaid ? undefined : own;
    if (!slip?.minor) return [];
    const { minor, duties } = slip;
    const mostMinor = minor + duties + surcharges.most(deadline.dueDate, minor + duties, item.settledOn);
    return { deadline, minor, mostMinor, duties, amountMinor: BigInt(minor) };
  });
}

/**
 * How a sum proves the slips that it has paid: it holds stamp duties of theirs, is just as much as their taxes, is what they ask
 * for rounded up or with duties that aren't known yet, or is about as much.
 */
type Proof = 'withDuty' | 'just' | 'rounded' | 'about';

/** After its last day a tax is paid with a surcharge, which proves it: what is merely near may be a vehicle's tax. */
const mayBeAbout = (open: OpenTaxes, item: CashflowItemRow, deadline: TaxDeadlineRow): boolean =>
  !open.payments.isMoved(item) || item.dueDate <= deadline.dueDate;

/**
 * What a slip adds to a tax is known, but for the stamp duty of wages: another movement that is merely near may be a fine or an
 * older debt.
 */
const isUnknownOn = (open: OpenTaxes, item: CashflowItemRow, deadline: TaxDeadlineRow): boolean =>
  !open.payments.isMoved(item) || returnKey(deadline) === WITHHELD;

/** The slips that a payment's sum proves best. */
function slipsPaidBy(
  open: OpenTaxes,
  payment: SlipPayment,
  proof: Proof,
  mostSlips: number,
): readonly TaxDeadlineRow[] {
  const { item } = payment;
  const { amountMinor } = item;
  const isOfTaxes = item.source === 'vergi' || open.payments.isToOffice(item);
  const slips = openSlips(open, payment).map((slip) => ({
    ...slip,
    asked: open.asked.askedOn(slip.deadline, dayOf(item)),
  }));
  const [paid] = [...selectionsBySum(slips).values()]
    .filter(({ length }) => length > 0 && length <= mostSlips)
    .map((some) => {
      const taxes = some.map(({ asked }) => asked);
      const overMinor = amountMinor - taxes.reduce((sum, { minor }) => sum + minor, 0);
      return {
        slips: some,
        minor: some.reduce((sum, { minor }) => sum + minor, 0),
        mostMinor: some.reduce((sum, slip) => sum + slip.mostMinor, 0),
        hasDuties: overMinor > 0 && dutiesAmong(taxes, overMinor) !== undefined,
        mayBeNear:
          proof === 'about' &&
          (some.some(({ deadline }) => isUnknownOn(open, item, deadline)) ||
            areRoundedDown(taxes, amountMinor)),
        isRounded:
          proof === 'rounded' &&
          (areRoundedUp(taxes, amountMinor) ||
            (areNearExpected(taxes, amountMinor) && !open.areDutiesProven(dayOf(item)))),
      };
    })
    .filter(({ slips: some, minor, mostMinor, hasDuties, isRounded, mayBeNear }) => {
      // Stamp duties alone are as much as many another bill.
      const isJust = minor === amountMinor && (isOfTaxes || some.every(({ duties }) => minor > duties));
      if (proof === 'just') return isJust;
      if (hasDuties || isRounded) return true;
      if (proof === 'rounded') return false;
      if (proof === 'withDuty') return isJust;
      return mayBeNear && isOfTaxes && minor <= amountMinor && amountMinor <= mostMinor;
    })
    .sort(
      (a, b) =>
        // Its own stamp duty proves a tax, any other sum beyond it may be a surcharge.
        Number(b.hasDuties) - Number(a.hasDuties) || a.slips.length - b.slips.length || b.minor - a.minor,
    );
  return paid?.slips.map(({ deadline }) => deadline) ?? [];
}

/** What names no tax pays the slip, or else those, that ask for as much. The slip of a return without a tax still asks for its stamp duty. */
export function paySlips(open: OpenTaxes, proof: Proof, mostSlips: number, mayPay: MayPay): void {
  const paidBy = ({ item, slips }: SlipPayment) => {
    const its = slips.filter(
      (deadline) => mayPay(item, deadline) && (proof !== 'about' || mayBeAbout(open, item, deadline)),
    );
    return its.length ? slipsPaidBy(open, { item, slips: its }, proof, mostSlips) : [];
  };
  for (const payment of open.ofSlip) {
    const { item } = payment;
    if (item.source !== 'vergi' && !open.payments.isMoved(item) && mostSlips > 1) continue;
    const paid = paidBy(payment);
    if (!paid.length) continue;
    const isMerelyNear = proof === 'about' || proof === 'rounded';
    const isOther = isMerelyNear && isInstalment(open, item, (other) => paidBy(other).length > 0);
    if (!isOther) open.explain(item, paid);
  }
}

/** Who pays a year's income tax at once pays both halves with the stamp duties of the first. */
export function payWholeYears(open: OpenTaxes, instalmentOf: (deadline: TaxDeadlineRow) => Instalment): void {
  const { asked, payments } = open;
  for (const { item, slips } of open.ofSlip) {
    const firstHalves = slips.filter((deadline) => instalmentOf(deadline) === 1);
    if (!firstHalves.length) continue;
    const day = dayOf(item);
    const unpaid = openSlips(open, { item, slips: firstHalves }).map(({ deadline }) => deadline);
    const paid = firstHalves.find((deadline) => {
      const asks = asked.asksOf(deadline);
      const half = asked.askedOn(deadline, day);
      if (!asks || asks.atOnceMinor <= asks.minor) return false;
      const firstMinor = item.amountMinor - (asks.atOnceMinor - asks.minor);
      // Once more it was paid twice.
      if (dutiesAmong([half], firstMinor - half.minor))
        return unpaid.includes(deadline) || payments.isToOffice(item);
      const { dueDate } = deadline;
      const { surcharges } = asked.law;
      return unpaid.includes(deadline) && isPaidLate(half, firstMinor, { dueDate, day, surcharges });
    });
    if (paid) open.explain(item, [paid]);
  }
}
