// Taxes that were paid once more.
import { NO_DATE } from '#shared/dates/compare-keys.ts';
import { monthOf } from '#shared/dates/months.ts';
import { selectionsBySum } from '#shared/nakit/daily/fewest-that-add-up.ts';
import { ROUND_MINOR } from '#shared/nakit/ekstre/limits.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { monthsOfLabel, returnKey } from '#shared/parametre/tax-deadline.ts';
import { dutiesAmong } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import type { SlipPayment } from '../../payments/by-hand.ts';
import type { OpenTaxes } from '../open-taxes.ts';

/** Equal rents bear the same tax each month: what was paid once more may be that of the next one, whose return isn't recorded. */
const mayBeOfNext = ({ payments }: OpenTaxes, day: string, deadline: TaxDeadlineRow): boolean =>
  payments.deadlines.some(
    (next) =>
      next.dueDate > deadline.dueDate &&
      returnKey(next) === returnKey(deadline) &&
      (monthsOfLabel(next.periodLabel)?.last ?? NO_DATE) < monthOf(day) &&
      !payments.returns.filingOf(payments.returns.all.firstOf(next) ?? next),
  );

/** The fewest returns that ask for just as much as some payments of a day, paid or not. */
function askedAgain(open: OpenTaxes, parts: readonly SlipPayment[], sumMinor: bigint) {
  const [part, ...others] = parts;
  if (!part || sumMinor % BigInt(ROUND_MINOR.value) === 0n) return undefined;
  const day = part.item.dueDate;
  const asked = part.slips
    .filter((deadline) => !mayBeOfNext(open, day, deadline))
    .map((deadline) => ({ deadline, ...open.asked.askedOn(deadline, day) }))
    .flatMap((slip) => (slip.minor ? { ...slip, amountMinor: BigInt(slip.minor) } : []));
  return [...selectionsBySum(asked)]
    .flatMap(([minor, slips]) => {
      const duties = dutiesAmong(slips, Number(sumMinor - minor));
      return slips.length && duties ? { slips, duties } : [];
    })
    .filter(({ slips }) => !others.length || slips.length === 1)
    .sort((a, b) => a.slips.length - b.slips.length)
    .at(0);
}

/** What is just as much as returns ask for, though they are paid, is those taxes once more: in one sum, or as the debts of a day. */
export function payOnceMore(open: OpenTaxes): void {
  const left = open.ofSlip.filter(({ item }) => open.payments.isMoved(item) && !isOpenCashflowItem(item));
  for (const ofDay of Map.groupBy(left, ({ item }) => item.dueDate).values()) {
    const sums = selectionsBySum(ofDay.map((one) => ({ ...one, amountMinor: BigInt(one.item.amountMinor) })));
    for (const [sum, parts] of [...sums].sort(([a], [b]) => Number(b - a))) {
      if (parts.some(({ item }) => open.isExplained(item))) continue;
      const again = askedAgain(open, parts, sum);
      if (!again) continue;
      const { slips, duties } = again;
      const shares = new Map(
        slips.map(({ deadline, minor }, at) => [deadline.id, minor + (duties[at] ?? 0)]),
      );
      for (const { item } of parts)
        open.explain(
          item,
          slips.map(({ deadline }) => deadline),
          slips.length > 1 ? shares : undefined,
        );
    }
  }
}
