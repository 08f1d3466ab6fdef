// Payments that hold the stamp duty of the wages, which is on the slip of withheld tax and in no return.
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { returnKey } from '#shared/parametre/tax-deadline.ts';
import type { CashflowItemRow } from '../../../../nakit/cashflow-items.ts';
import { areWithWages } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import { dayOf } from '../../payments/tax-payments.ts';
import { type OpenTaxes, WITHHELD } from '../open-taxes.ts';
import { explainShares, openOn, selectionsOf } from './together.ts';

const isWithheld = (deadline: TaxDeadlineRow) => returnKey(deadline) === WITHHELD;

/** What of a payment in time is each slip's: the withheld tax has what the others, with their own duties, leave. */
function sharesWithWages(
  open: OpenTaxes,
  item: CashflowItemRow,
  named: readonly TaxDeadlineRow[],
): ReadonlyMap<TaxDeadlineRow, number> | undefined {
  const { asked } = open;
  const slips = openOn(open, item, named)
    .filter(({ deadline }) => dayOf(item) <= deadline.dueDate)
    .filter(({ deadline, minor }) => minor === asked.toPayOf(deadline) || !asked.toPayOf(deadline))
    .map((slip) => ({ ...slip, wagesMinor: asked.wagesDutyOf(slip.deadline) }));
  const some = selectionsOf(slips).find((one) => areWithWages(one, item.amountMinor));
  const tax = some?.find(({ deadline }) => isWithheld(deadline));
  if (!some || !tax) return undefined;
  const others = some.flatMap(({ deadline, minor, duties: [dutyMinor = 0] }) =>
    deadline === tax.deadline ? [] : [[deadline, minor + dutyMinor] as const],
  );
  const othersMinor = others.reduce((sum, [, minor]) => sum + minor, 0);
  return new Map([[tax.deadline, item.amountMinor - othersMinor], ...others]);
}

/** A movement that names no tax, or any payment of the withheld one that holds the duties of returns without a tax as well. */
export function payWithWages(open: OpenTaxes): void {
  const { payments } = open;
  for (const item of payments.entered) {
    if (isOpenCashflowItem(item) || open.isExplained(item)) continue;
    const named = payments.deadlines.filter((deadline) =>
      payments.coveringOf(deadline).some((payment) => payment.isNamed && payment.item.id === item.id),
    );
    if (named.length ? !named.every(isWithheld) : !payments.namesNoTax(item)) continue;
    const shares = sharesWithWages(open, item, named);
    if (shares && (shares.size > 1 || !named.length)) explainShares(open, item, shares);
  }
}
