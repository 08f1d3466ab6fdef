// Taxes that a loaded bank statement shows as paid, though nobody has recorded their payment.
import { addDays } from '#shared/dates/iso-date.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { monthsPaidBy } from '#shared/parametre/payment-months.ts';
import { concernsTax, taxesPaidBy } from '#shared/parametre/payment-title.ts';
import { monthsOfLabel, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import type { Db } from '../../connection.ts';
import { unexplainedMovements } from '../nakit/bank-statement-lines.ts';
import type { TaxState } from './filed-taxes.ts';
import type { TaxDeadlineRow } from './tax-calendar.ts';

type Asked = Pick<TaxState, 'toPayMinor' | 'slipMinor' | 'unpaidMinor'>;

/** Tells whether a movement that no record explains has paid just what a tax still asks for, each movement one tax alone. */
export function taxesMoved(db: Db, companyIds: readonly string[], from: string) {
  const moved = unexplainedMovements(db, companyIds, from).filter(
    ({ amountMinor, text }) => amountMinor < 0 && concernsTax(text) && taxesPaidBy(text) !== null,
  );
  const paid = new Map<string, string>();
  return (companyId: string, deadline: TaxDeadlineRow, { toPayMinor, slipMinor, unpaidMinor }: Asked) => {
    if (!moved.length || !toPayMinor || !unpaidMinor) return false;
    const dutiesMinor = Math.max(0, (slipMinor ?? 0) - toPayMinor);
    const own = taxesNamedIn(`${deadline.taxType} ${deadline.title}`);
    const months = monthsOfLabel(deadline.periodLabel);
    const key = `${companyId} ${deadline.id}`;
    const found = moved.find((movement) => {
      const { id, txDate, text, amountMinor } = movement;
      const named = taxesPaidBy(text) ?? new Set();
      const ofMonths = monthsPaidBy({ title: text, dueDate: txDate });
      return (
        movement.companyId === companyId &&
        (paid.get(id) ?? key) === key &&
        -amountMinor >= unpaidMinor &&
        -amountMinor <= unpaidMinor + dutiesMinor &&
        (!named.size || [...own].some((tax) => named.has(tax))) &&
        (months && ofMonths.length
          ? ofMonths.some((month) => months.first <= month && month <= months.last)
          : txDate <= addDays(deadline.dueDate, UNPAID_TAX_TOLD_DAYS.value)) &&
        txDate >= addDays(deadline.dueDate, -UNPAID_TAX_TOLD_DAYS.value)
      );
    });
    if (found) paid.set(found.id, key);
    return found !== undefined;
  };
}
