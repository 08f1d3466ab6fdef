// Round sums that went to the tax office.
import { daysBetween } from '#shared/dates/iso-date.ts';
import { isDeferredTax, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import type { CashflowItemRow } from '../../../nakit/cashflow-items.ts';
import { isInTime, isMovedSince, isRound, type OpenTaxes } from '../open-taxes.ts';

/** A month's last day may be a holiday; parts of one tax follow each other sooner. */
const DAYS_BETWEEN_INSTALMENTS = 25;

/** What is paid alike in other months, too, and no tax explains there, pays off older debts. */
export const isInstalment = (open: OpenTaxes, { id, amountMinor, dueDate }: CashflowItemRow): boolean =>
  open.payments.entered.some(
    (other) =>
      other.id !== id &&
      other.amountMinor === amountMinor &&
      !open.isExplained(other) &&
      (open.payments.isToOffice(other) || isDeferredTax(other.title)) &&
      !taxesNamedIn(other.title).size &&
      Math.abs(daysBetween(other.dueDate, dueDate) ?? 0) >= DAYS_BETWEEN_INSTALMENTS,
  );

/** No slip asks for a round sum: it is a part of the only tax that was open then. Of several the user is asked. */
export function payParts(open: OpenTaxes): void {
  const parts = open.leftToOffice.filter(({ item }) => isRound(item) && !isInstalment(open, item));
  const mayBeOf = [isInTime(open), isMovedSince(open)];
  for (const { item, slips } of parts) {
    const [only, ...others] = slips.flatMap((deadline) => {
      const [restMinor] = mayBeOf.some((mayPay) => mayPay(item, deadline)) ? open.restsOf(deadline) : [];
      return restMinor ? { deadline, restMinor } : [];
    });
    if (only && !others.length && item.amountMinor < only.restMinor) open.explain(item, [only.deadline]);
  }
}
