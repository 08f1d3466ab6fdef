// What pays off older debts in monthly instalments.
import { daysBetween } from '#shared/dates/iso-date.ts';
import { isDeferredTax, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import type { CashflowItemRow } from '../../../nakit/cashflow-items.ts';
import type { SlipPayment } from '../payments/by-hand.ts';
import type { OpenTaxes } from './open-taxes.ts';

/** A month's last day may be a holiday; parts of one tax follow each other sooner. */
const DAYS_BETWEEN_INSTALMENTS = 25;

/** What is paid alike in other months, too, where no tax is open that may explain it. */
export const isInstalment = (
  open: OpenTaxes,
  { id, amountMinor, dueDate }: CashflowItemRow,
  mayPayTax: (payment: SlipPayment) => boolean = () => false,
): boolean =>
  open.payments.entered.some(
    (item) =>
      item.id !== id &&
      item.amountMinor === amountMinor &&
      !open.isExplained(item) &&
      (open.payments.isToOffice(item) || isDeferredTax(item.title)) &&
      !taxesNamedIn(item.title).size &&
      Math.abs(daysBetween(item.dueDate, dueDate) ?? 0) >= DAYS_BETWEEN_INSTALMENTS &&
      !open.ofSlip.some((payment) => payment.item.id === item.id && mayPayTax(payment)),
  );
