// What was paid of a tax in parts, the last of them late: nobody's slip tells such sums, but together they make one.
import type { CashflowItemRow } from '../../../../nakit/cashflow-items.ts';
import type { AskedSlip, isPaidLate } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import { sumOf } from '../../sums.ts';
import { isInstalment } from '../instalments.ts';
import type { OpenTaxes } from '../open-taxes.ts';
import { openBefore } from './late.ts';

/** Of more payments any sum is sooner or later the rest. */
const MOST_BEFORE = 3;

/** All selections of some payments, the fewest first. */
function selectionsOf(payments: readonly CashflowItemRow[]): CashflowItemRow[][] {
  let found: CashflowItemRow[][] = [[]];
  for (const payment of payments)
    found = found.concat(found.flatMap((some) => (some.length < MOST_BEFORE ? [[...some, payment]] : [])));
  return found.filter(({ length }) => length).sort((a, b) => a.length - b.length);
}

/** The earlier payments after which the last one is what a tax had left, with its stamp duty and the surcharges. */
function partsBefore(
  { asked }: OpenTaxes,
  { dueDate }: TaxDeadlineRow,
  left: AskedSlip,
  { dueDate: day, amountMinor }: CashflowItemRow,
  earlier: readonly CashflowItemRow[],
  isPaid: typeof isPaidLate,
): readonly CashflowItemRow[] | undefined {
  const { surcharges } = asked.law;
  const on = { dueDate, day, surcharges };
  const surchargeOn = (minor: number, paidOn: string) =>
    paidOn > dueDate ? surcharges.owed(dueDate, minor, paidOn) : 0;
  const isLast = (paidMinor: number, besideMinor = 0) =>
    paidMinor < left.minor &&
    isPaid({ ...left, minor: left.minor - paidMinor }, amountMinor - besideMinor, on);
  return selectionsOf(earlier).find((parts) => {
    const paidMinor = sumOf(parts);
    const lateMinor = parts.reduce((sum, part) => sum + surchargeOn(part.amountMinor, part.dueDate), 0);
    if (isLast(paidMinor) || (lateMinor && isLast(paidMinor, lateMinor))) return true;
    // Each may have been paid with its own surcharge.
    const withoutMinor = parts.reduce((sum, part) => {
      const share = surchargeOn(part.amountMinor, part.dueDate) / part.amountMinor;
      return sum + Math.round(part.amountMinor / (1 + share));
    }, 0);
    return lateMinor > 0 && isLast(withoutMinor);
  });
}

/** Once no payment alone proves better for which tax it was, to the kuruş or rounded up. */
export function payLateParts(open: OpenTaxes, isPaid: typeof isPaidLate): void {
  for (const { item } of open.leftToOffice) {
    if (open.isExplained(item) || isInstalment(open, item)) continue;
    const earlier = open.leftToOffice.filter((one) => one.item.dueDate < item.dueDate);
    // Where several months ask for as much, it is the last one's: nobody pays in parts what he has forgotten.
    for (const { deadline, slip } of earlier.length ? openBefore(open, item).toReversed() : []) {
      const its = earlier.flatMap((one) => (one.slips.includes(deadline) ? one.item : []));
      const parts = partsBefore(open, deadline, slip, item, its, isPaid);
      if (!parts) continue;
      for (const one of [...parts, item]) open.explain(one, [deadline]);
      break;
    }
  }
}
