// One payment for several slips, of which others have paid a part or a correction has raised one.
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonthsClamped, monthOf } from '#shared/dates/months.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { returnKey, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import type { CashflowItemRow } from '../../../../nakit/cashflow-items.ts';
import { type DueSlip, sharesTogether } from '../../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import { dayOf } from '../../payments/tax-payments.ts';
import { type OpenTaxes, VAT } from '../open-taxes.ts';

/** A tax that is paid later than this was deferred or is collected. */
export const MONTHS_LATE = 12;
/** Of more taxes any sum is sooner or later some of them. */
const MOST_TOGETHER = 5;

interface OpenSlip extends DueSlip {
  deadline: TaxDeadlineRow;
}

/** Of a return without a tax its slip still asks for the stamp duty. */
function dutyOfNil(open: OpenTaxes, deadline: TaxDeadlineRow): number[] {
  const isNil = open.asked.toPayOf(deadline) === 0 && !open.asked.askedBefore(deadline).length;
  return isNil && !open.madeFor(deadline).length ? open.asked.dutiesFor(deadline).slice(0, 1) : [];
}

/** What slips had left to pay on a payment's day beside others, the latest first. */
export function openOn(open: OpenTaxes, item: CashflowItemRow, named: readonly TaxDeadlineRow[]): OpenSlip[] {
  const { asked, payments } = open;
  const day = dayOf(item);
  const isNear = ({ dueDate }: TaxDeadlineRow) =>
    addMonthsClamped(dueDate, MONTHS_LATE) >= day && dueDate <= addDays(day, UNPAID_TAX_TOLD_DAYS.value);
  // A bank may call both VAT returns “KDV”.
  const taxes = new Set(named.map(returnKey).flatMap((tax) => (VAT.includes(tax) ? VAT : tax)));
  // The duty of a return without a tax is paid with whatever else is due.
  const mayPay = (deadline: TaxDeadlineRow) =>
    !taxes.size || taxes.has(returnKey(deadline)) || asked.toPayOf(deadline) === 0;
  return payments.deadlines
    .filter((deadline) => isNear(deadline) && mayPay(deadline))
    .flatMap((deadline): OpenSlip | [] => {
      const slip = payments.hasSlip(item, deadline) ? asked.slipOn(deadline, day) : undefined;
      if (!slip) return [];
      const nil = dutyOfNil(open, deadline);
      if (nil.length) return { deadline, minor: nil[0] ?? 0, duties: [], dueDate: undefined };
      if (!slip.minor) return [];
      const others = open.madeFor(deadline, item);
      const isWhole = open.paidBy(deadline, others) >= (asked.toPayOf(deadline) ?? 0);
      const until = others.filter((other) => dayOf(other) <= day);
      const minor = isWhole ? 0 : slip.minor - open.paidBy(deadline, until);
      if (minor <= 0) return [];
      return { deadline, minor, duties: asked.dutiesFor(deadline), dueDate: deadline.dueDate };
    })
    .sort((a, b) => b.deadline.dueDate.localeCompare(a.deadline.dueDate));
}

/** All selections, the fewest first. */
export function selectionsOf<Slip>(slips: readonly Slip[]): Slip[][] {
  let found: Slip[][] = [[]];
  for (const slip of slips) found = [...found, ...found.map((some) => [...some, slip])];
  return found.slice(1).sort((a, b) => a.length - b.length);
}

/** Those of a month or of one kind, or the last ones that were open. */
export const groupsOf = <Slip extends OpenSlip>(slips: readonly Slip[]): Slip[][] =>
  [
    ...Map.groupBy(slips, ({ deadline }) => monthOf(deadline.dueDate)).values(),
    ...Map.groupBy(slips, ({ deadline }) => returnKey(deadline)).values(),
    slips,
  ].map((group) => group.slice(0, MOST_TOGETHER));

/** What each slip got of a payment that is just what several had left, some of them late; none where it is what one had. */
export function sharesOfOpen(
  open: OpenTaxes,
  item: CashflowItemRow,
  how: 'just' | 'rounded' = 'just',
  /** Those that it names: without them it has paid no others. */
  named: readonly TaxDeadlineRow[] = [],
): ReadonlyMap<TaxDeadlineRow, number> | undefined {
  const { surcharges } = open.asked.law;
  const day = dayOf(item);
  for (const some of groupsOf(openOn(open, item, named)).flatMap(selectionsOf)) {
    const deadlines = some.map(({ deadline }) => deadline);
    const isOfNamed = !named.length || named.some((deadline) => deadlines.includes(deadline));
    // Of more slips a rounded sum is sooner or later some.
    if (how === 'rounded' && some.length > 2) return undefined;
    const isTax = deadlines.some((one) => open.asked.toPayOf(one));
    // What was due together is known by its whole slips.
    const isOther =
      some.length === 1 || deadlines.some((one) => one.dueDate < day || !open.asked.toPayOf(one));
    const shares =
      isOfNamed && isTax && isOther && sharesTogether(some, item.amountMinor, { day, surcharges }, how);
    if (shares)
      return some.length > 1 ? new Map(deadlines.map((one, at) => [one, shares[at] ?? 0])) : undefined;
  }
  return undefined;
}

export const explainShares = (
  open: OpenTaxes,
  item: CashflowItemRow,
  shares: ReadonlyMap<TaxDeadlineRow, number>,
): void => open.explain(item, [...shares.keys()], new Map([...shares].map(([{ id }, minor]) => [id, minor])));

/** What went for taxes may be for those of a month and what a correction has added to an earlier one. */
export function payWithEarlier(open: OpenTaxes, how: 'just' | 'rounded'): void {
  const { payments } = open;
  const ofAnyTax = new Set(
    open.ofSlip.flatMap(({ item }) =>
      !taxesNamedIn(item.title).size && (item.source === 'vergi' || payments.isToOffice(item)) ? item : [],
    ),
  );
  for (const item of payments.entered) {
    if (isOpenCashflowItem(item) || open.isExplained(item)) continue;
    const named = payments.deadlines.filter((deadline) =>
      payments.coveringOf(deadline).some((payment) => payment.isNamed && payment.item.id === item.id),
    );
    const shares = named.length || ofAnyTax.has(item) ? sharesOfOpen(open, item, how, named) : undefined;
    if (shares) explainShares(open, item, shares);
  }
}
