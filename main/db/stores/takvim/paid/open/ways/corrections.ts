// Late payments of what corrections have added: each slip has its own stamp duty, and all bear the surcharge since the tax's day.
import { type AskedSlip, isPaidLate } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import type { OpenTaxes } from '../open-taxes.ts';
import { selectionsOf } from './together.ts';

interface Added extends AskedSlip {
  filedAt: string;
}

/** What a return and each of its corrections have added, without those that are paid; nothing where one has lowered it. */
function addedTo(open: OpenTaxes, deadline: TaxDeadlineRow): Added[] {
  const { asked } = open;
  const slips = (asked.asksOf(deadline)?.slips ?? []).map(({ filedAt, taxesMinor: [minor = 0] }) => ({
    filedAt,
    minor,
  }));
  const added = slips.map(({ filedAt, minor }, at) => ({
    filedAt,
    minor: minor - (slips[at - 1]?.minor ?? 0),
    duties: asked.fixedDutiesOn(deadline, filedAt || deadline.dueDate),
  }));
  if (added.length < 2 || added.some(({ minor }) => minor <= 0)) return [];
  const paidMinor = open.paidBy(deadline, open.madeFor(deadline));
  const paidUntil = slips.findLastIndex(({ minor }) => minor <= paidMinor);
  return added.slice(paidUntil + 1);
}

/** All duties that some slips may have, each its own. */
const dutiesOf = (slips: readonly Added[]): number[] =>
  slips.reduce((sums, { duties }) => sums.flatMap((sum) => duties.map((minor) => sum + minor)), [0]);

/** Each payment is, to the kuruş, what one or several of the slips ask for that were filed until its day. */
export function payCorrections(open: OpenTaxes): void {
  const { surcharges } = open.asked.law;
  for (const deadline of open.payments.deadlines) {
    const { dueDate } = deadline;
    if (!open.asked.askedBefore(deadline).length) continue;
    let left = addedTo(open, deadline);
    for (const { item, slips } of left.length ? open.leftToOffice : []) {
      const day = item.dueDate;
      if (!slips.includes(deadline) || day <= dueDate) continue;
      const paid = selectionsOf(left.filter(({ filedAt }) => filedAt <= day)).find((some) => {
        const minor = some.reduce((sum, slip) => sum + slip.minor, 0);
        return isPaidLate({ minor, duties: dutiesOf(some) }, item.amountMinor, { dueDate, day, surcharges });
      });
      if (!paid) continue;
      open.explain(item, [deadline]);
      left = left.filter((slip) => !paid.includes(slip));
    }
  }
}
