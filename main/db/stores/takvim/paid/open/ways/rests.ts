// Payments that name no tax and are together, or in part, what slips have left to pay.
import { fewestThatAddUp } from '#shared/nakit/daily/fewest-that-add-up.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import type { CashflowItemRow } from '../../../../nakit/cashflow-items.ts';
import { isPaidLate, isPaidLateWithWages, isRoundedUpLate } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import type { SlipPayment } from '../../payments/by-hand.ts';
import { sumOf } from '../../sums.ts';
import { isInstalment } from '../instalments.ts';
import type { MayPay, OpenTaxes } from '../open-taxes.ts';

/** Those that are made, with the slips that they may pay. */
const madeOfSlip = (open: OpenTaxes, mayPay: MayPay): SlipPayment[] =>
  open.ofSlip.flatMap(({ item, slips }) => {
    const its = slips.filter((deadline) => mayPay(item, deadline));
    return its.length && !isOpenCashflowItem(item) ? { item, slips: its } : [];
  });

const slipsOf = (payments: readonly SlipPayment[]): TaxDeadlineRow[] =>
  [...new Set(payments.flatMap(({ slips }) => slips))].sort((a, b) => a.dueDate.localeCompare(b.dueDate));

/** What may still pay a slip, and isn't counted for it by its words. */
function openTo(open: OpenTaxes, payments: readonly SlipPayment[], deadline: TaxDeadlineRow): SlipPayment[] {
  const covering = new Set(open.payments.coveringOf(deadline).map(({ item }) => item.id));
  return payments.filter(
    ({ item, slips }) => slips.includes(deadline) && !open.isExplained(item) && !covering.has(item.id),
  );
}

const withAmount = (payment: SlipPayment) => ({
  ...payment,
  amountMinor: BigInt(payment.item.amountMinor),
});

/**
 * What is left of a return's slip is paid by those that together are as much, or the stamp duty that the return declares as
 * well: the tax office takes what it withheld and its duty as two debts.
 */
function payRestOf(open: OpenTaxes, payments: readonly SlipPayment[], deadline: TaxDeadlineRow): boolean {
  const parts = openTo(open, payments, deadline).map(withAmount);
  const [paid = []] = (parts.length ? open.restsOf(deadline) : [])
    .map((minor) => fewestThatAddUp(parts, BigInt(minor)))
    .filter(({ length }) => length > 0);
  for (const { item } of paid) open.explain(item, [deadline]);
  return paid.length > 0;
}

/** What is as much as a rest and the surcharge of a late payment, or a few liras more. */
function payLateRestOf(open: OpenTaxes, payments: readonly SlipPayment[], deadline: TaxDeadlineRow): void {
  const { surcharges } = open.asked.law;
  const own = openTo(open, payments, deadline).filter(({ item }) => open.payments.isToOffice(item));
  if (!own.length) return;
  const isRestOf = ({ amountMinor, dueDate: day }: CashflowItemRow, one: TaxDeadlineRow) => {
    const left = open.leftOn(one);
    if (!left) return false;
    const on = { dueDate: one.dueDate, day, surcharges };
    // The duty of the wages may come with the last part.
    const wagesMinor = left.minor < (open.asked.toPayOf(one) ?? 0) ? open.asked.wagesDutyOf(one) : 0;
    return (
      [isPaidLate, isRoundedUpLate].some((isPaid) => isPaid(left, amountMinor, on)) ||
      (day > one.dueDate && isPaidLateWithWages({ ...left, wagesMinor }, amountMinor, on))
    );
  };
  const isRest = ({ item, slips }: SlipPayment) => slips.some((one) => isRestOf(item, one));
  const late = own.find(({ item }) => isRestOf(item, deadline) && !isInstalment(open, item, isRest));
  if (late) open.explain(late.item, [deadline]);
}

/** Those of one day may also be what several returns ask for, in other parts. */
function payRestsOfDay(
  open: OpenTaxes,
  ofDay: readonly SlipPayment[],
  slips: readonly TaxDeadlineRow[],
): void {
  const parts = ofDay.filter(({ item }) => open.payments.isMoved(item) && !open.isExplained(item));
  if (parts.length < 2) return;
  const ofAll = slips.filter((deadline) => openTo(open, parts, deadline).length === parts.length);
  const sumsBy = (minorOf: (deadline: TaxDeadlineRow) => number | undefined) =>
    ofAll.flatMap((deadline) => {
      const minor = minorOf(deadline);
      return minor ? { deadline, amountMinor: BigInt(minor) } : [];
    });
  const rests = sumsBy((deadline) => open.restsOf(deadline)[0]);
  const duties = sumsBy((deadline) => open.dutiesLeftOn(deadline)[0]);
  const sumMinor = BigInt(sumOf(parts.map(({ item }) => item)));
  const [paid] = [rests, [...rests, ...duties]]
    .map((asked) => fewestThatAddUp(asked, sumMinor))
    // Duties alone pay no tax.
    .filter((some) => some.some((one) => rests.includes(one)));
  if (!paid) return;
  const deadlines = [...new Set(paid.map(({ deadline }) => deadline))];
  for (const { item } of parts) open.explain(item, deadlines);
}

const byDay = (payments: readonly SlipPayment[]) =>
  Map.groupBy(payments, ({ item }) => item.dueDate).values();

export function payRests(open: OpenTaxes, mayPay: MayPay): void {
  const payments = madeOfSlip(open, mayPay);
  const slips = slipsOf(payments);
  for (const deadline of slips) payRestOf(open, payments, deadline);
  for (const ofDay of byDay(payments)) payRestsOfDay(open, ofDay, slips);
}

/** What corrections have lowered of a company's taxes: who pays the next one may take it off. */
const loweredTaxes = ({ asked, payments }: OpenTaxes): number[] =>
  payments.deadlines.flatMap((deadline) => {
    const before = asked.askedBefore(deadline);
    const creditMinor = before.length ? Math.max(...before) - (asked.toPayOf(deadline) ?? 0) : 0;
    return creditMinor > 0 ? creditMinor : [];
  });

/** Once nothing proves it better: with the surcharge, or less what a correction has lowered of another tax. */
export function payLastRests(open: OpenTaxes): void {
  const payments = madeOfSlip(open, () => true);
  const slips = slipsOf(payments);
  for (const deadline of slips)
    if (!payRestOf(open, payments, deadline)) payLateRestOf(open, payments, deadline);
  for (const ofDay of byDay(payments)) payRestsOfDay(open, ofDay, slips);
  const toOffice = payments.filter(({ item }) => open.payments.isToOffice(item));
  for (const creditMinor of toOffice.length ? loweredTaxes(open) : [])
    for (const deadline of slips) {
      const sums = open.restsOf(deadline).map((minor) => minor - creditMinor);
      const less = openTo(open, toOffice, deadline).find(({ item }) => sums.includes(item.amountMinor));
      if (less) open.explain(less.item, [deadline]);
    }
}
