// Payments that hold the stamp duty of the wages, which is on the slip of withheld tax and in no return.
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { returnKey } from '#shared/parametre/tax-deadline.ts';
import type { CashflowItemRow } from '../../../../nakit/cashflow-items.ts';
import { sharesWithWages } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import { dayOf } from '../../payments/tax-payments.ts';
import { isInstalment } from '../instalments.ts';
import { isRound, type OpenTaxes, WITHHELD } from '../open-taxes.ts';
import { explainShares, groupsOf, openOn, selectionsOf } from './together.ts';

const isWithheld = (deadline: TaxDeadlineRow) => returnKey(deadline) === WITHHELD;

/** On the last day of its slips or before it, once their returns were filed or where they were typed in since; or late. */
type When = 'filed' | 'inTime' | 'late';

/** What of a payment is each slip's: of those whose last day has passed only where it went to the tax office. */
function sharesOf(
  open: OpenTaxes,
  item: CashflowItemRow,
  named: readonly TaxDeadlineRow[],
  when: When,
): ReadonlyMap<TaxDeadlineRow, number> | undefined {
  const { asked } = open;
  const { returns } = open.payments;
  const day = dayOf(item);
  const slips = openOn(open, item, named)
    .filter(({ deadline }) => when === 'late' || day <= deadline.dueDate)
    .filter(
      ({ deadline }) =>
        day > deadline.dueDate || returns[when === 'filed' ? 'isFiledBy' : 'mayBeFiledBy'](day, deadline),
    )
    .filter(({ deadline, minor }) => minor === asked.toPayOf(deadline) || !asked.toPayOf(deadline))
    .map((slip) => ({ ...slip, wagesMinor: asked.wagesDutyOf(slip.deadline) }));
  for (const some of when === 'late' ? groupsOf(slips).flatMap(selectionsOf) : selectionsOf(slips)) {
    const shares = sharesWithWages(some, item.amountMinor, { day, surcharges: asked.law.surcharges });
    if (shares) return new Map(some.map(({ deadline }, at) => [deadline, shares[at] ?? 0]));
  }
  return undefined;
}

/** A round sum may be a part of any tax that is larger. */
const mayBePart = (open: OpenTaxes, item: CashflowItemRow): boolean =>
  isRound(item) && openOn(open, item, []).some(({ minor }) => minor > item.amountMinor);

/** The deadlines that a payment names. */
const namedBy = ({ payments }: OpenTaxes, { id }: CashflowItemRow): TaxDeadlineRow[] =>
  payments.deadlines.filter((deadline) =>
    payments.coveringOf(deadline).some((payment) => payment.isNamed && payment.item.id === id),
  );

/** A movement that names no tax, or any payment of the withheld one that holds the duties of returns without a tax as well. */
function sharesWith(open: OpenTaxes, item: CashflowItemRow, when: When) {
  const named = namedBy(open, item);
  if (named.length ? !named.every(isWithheld) : !open.payments.namesNoTax(item)) return undefined;
  const shares = sharesOf(open, item, named, when);
  return shares && (shares.size > 1 || !named.length) ? shares : undefined;
}

/** What is late is known once nothing proves better for which tax it was. */
export function payWithWages(open: OpenTaxes, when: When): void {
  const { payments } = open;
  const isLate = when === 'late';
  for (const item of payments.entered) {
    if (isOpenCashflowItem(item) || open.isExplained(item)) continue;
    if (isLate && (!payments.isToOffice(item) || mayBePart(open, item))) continue;
    const shares = sharesWith(open, item, when);
    if (shares && (!isLate || !isInstalment(open, item))) explainShares(open, item, shares);
  }
}

/** The slips that payments in time may have paid with the duty of the wages, though no sum proves it yet. */
export const perhapsInTime = (open: OpenTaxes): ReadonlySet<TaxDeadlineRow> =>
  new Set(
    open.payments.entered.flatMap((item) =>
      isOpenCashflowItem(item) || open.isExplained(item)
        ? []
        : [...(sharesWith(open, item, 'filed')?.keys() ?? [])],
    ),
  );
