// Payments that name a tax and no month: what they are as much as tells which month's they paid.
import { NO_DATE } from '#shared/dates/compare-keys.ts';
import { defined } from '#shared/money/defined.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { instalmentNamedIn } from '#shared/parametre/tax-deadline.ts';
import { foldText } from '#shared/text/folding.ts';
import type { CashflowItemRow } from '../../../../nakit/cashflow-items.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import type { PaymentWithoutMonth } from '../../payments/by-hand.ts';
import { dayOf } from '../../payments/tax-payments.ts';
import { sumOf } from '../../sums.ts';
import type { OpenTaxes } from '../open-taxes.ts';

export const ROUNDED_UP_MINOR = defined(
  100_00,
  'Vergi elden ya da havaleyle yuvarlanarak ödenebilir; yüz liraya kadar fazlası sorulmaz.',
  '2025-01-01',
);

const namesLaterPart = (title: string): boolean =>
  /taksi[td]/.test(foldText(title)) && instalmentNamedIn(title) !== '1';

const inTurn = (open: OpenTaxes) =>
  open.withoutMonth.toSorted((a, b) => dayOf(a.item).localeCompare(dayOf(b.item)));

/** What a slip of a day, or the one in force, has left to pay beside payments of other turns. */
function leftOnSlip(
  open: OpenTaxes,
  deadline: TaxDeadlineRow,
  day: string,
  made: readonly CashflowItemRow[],
) {
  const asks = open.asked.asksOf(deadline);
  if (!asks) return null;
  const slip = asks.slips.findLast(({ filedAt }) => filedAt <= day);
  const paidMinor = open.paidBy(deadline, made);
  const minor = (slip ? (slip.taxesMinor[0] ?? 0) : asks.minor) - paidMinor;
  return minor > 0 ? { minor, slipMinor: minor + asks.slipMinor - asks.minor, isRest: paidMinor > 0 } : null;
}

/**
 * The latest deadlines of its tax, when a payment is exactly what they had left open, by the returns of its day or by
 * those in force. The whole tax of one month may be as much as the next one's, whose return isn't filed yet: only a rest
 * that was paid proves the month, also with its surcharge, or just an older month's tax once the nearest one is filed.
 */
function paidTogether(
  open: OpenTaxes,
  { item, nearest, filed, areHalves }: PaymentWithoutMonth,
  day: string,
  isLater: (other: CashflowItemRow) => boolean,
): readonly TaxDeadlineRow[] | null {
  const { most } = open.asked.law.surcharges;
  const { amountMinor, settledOn } = item;
  const isMade = !isOpenCashflowItem(item);
  const provesMonth = isMade && nearest.every((deadline) => filed.includes(deadline));
  const [unpaid, sum] = [[] as TaxDeadlineRow[], { minor: 0, slipMinor: 0 }];
  for (const deadline of filed) {
    // The first half is paid before the second: no later payment was for it.
    const others = open
      .paymentsFor(deadline)
      .filter((other) => other.id !== item.id && !(areHalves && isLater(other)));
    const left = leftOnSlip(open, deadline, day, others);
    if (!left) continue;
    unpaid.push(deadline);
    sum.minor += left.minor;
    sum.slipMinor += left.slipMinor;
    const isRest = left.isRest && isMade;
    const lateMinor = isRest && unpaid.length === 1 ? most(deadline.dueDate, sum.minor, settledOn) : 0;
    if ((sum.minor <= amountMinor && amountMinor <= sum.minor + lateMinor) || sum.slipMinor === amountMinor)
      return unpaid.length > 1 || isRest || !nearest.length || provesMonth ? unpaid : null;
    const withSurcharge = left.minor + most(deadline.dueDate, left.minor, settledOn);
    if (provesMonth && left.minor <= amountMinor && amountMinor <= withSurcharge) return [deadline];
    // "KDV 2. taksit" goes on with the month of which a part was paid, and a later half is paid bit by bit, too.
    if (amountMinor < left.minor && (areHalves ? unpaid.length === 1 : isRest && namesLaterPart(item.title)))
      return [deadline];
  }
  return null;
}

export function payMonthsInTurn(open: OpenTaxes): void {
  const payments = inTurn(open);
  const turns = new Map(payments.map(({ item }, index) => [item.id, index]));
  for (const [turn, payment] of payments.entries()) {
    const isLater = ({ id }: CashflowItemRow) => (turns.get(id) ?? -1) > turn;
    const paid =
      paidTogether(open, payment, dayOf(payment.item), isLater) ??
      paidTogether(open, payment, NO_DATE, isLater);
    if (paid) open.explain(payment.item, paid);
  }
}

/** Whether a payment is what a deadline has open, with all that its slip may add to it. */
export function asksForAbout(open: OpenTaxes, deadline: TaxDeadlineRow, item: CashflowItemRow): boolean {
  const asks = open.asked.asksOf(deadline);
  if (!asks) return false;
  const restMinor = asks.minor - open.paidBy(deadline, open.madeFor(deadline, item));
  const lateMinor = open.asked.law.surcharges.most(deadline.dueDate, item.amountMinor, item.settledOn);
  const besideMinor = asks.slipMinor - asks.minor + lateMinor;
  const overMinor = item.amountMinor - restMinor;
  return restMinor > 0 && overMinor >= 0 && overMinor <= besideMinor + ROUNDED_UP_MINOR.value;
}

/**
 * Of a payment whose nearest return others have paid the whole of, the one that is open and asks for as much: equal rents
 * withhold the same tax each month.
 */
function openInPlaceOf(
  open: OpenTaxes,
  { item, nearest, filed, areHalves }: PaymentWithoutMonth,
): TaxDeadlineRow | undefined {
  const { asked } = open;
  const [own, ...others] = nearest;
  if (!own || others.length || areHalves || isOpenCashflowItem(item)) return undefined;
  const askedMinor = asked.toPayOf(own);
  if (!askedMinor || sumOf(open.madeFor(own, item)) < askedMinor) return undefined;
  return filed.find((deadline) => deadline !== own && asksForAbout(open, deadline, item));
}

/** What was paid of a month that others have paid is another month's. */
export function payMonthsInPlace(open: OpenTaxes): void {
  // The largest holds the surcharge of an earlier month, and of equal ones the last may be for the next.
  const payments = inTurn(open)
    .toReversed()
    .sort((a, b) => b.item.amountMinor - a.item.amountMinor);
  for (const payment of payments) {
    const deadline = openInPlaceOf(open, payment);
    if (deadline) open.explain(payment.item, [deadline]);
  }
}
