// Premiums that were deferred, and are paid in instalments that name their month.
import { addDays } from '#shared/dates/iso-date.ts';
import { monthsPaidBy } from '#shared/parametre/payment-months.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { CashflowItemRow } from '../nakit/cashflow-items.ts';
import type { MissedPremium } from './missed-premiums.ts';
import { isInstalmentOfPremium } from './moved-taxes.ts';
import { DEFERRED_DAYS } from './overpaid-taxes.ts';
import { sumOf } from './paid/sums.ts';
import { WHOLE_SHARE } from './premium-months.ts';

type Missed = Omit<MissedPremium, 'company'>;

/**
 * What is said of a missed premium in place of its being late: nothing once its instalments make a month's, and while they come that
 * the others are to be paid on their days. As long as the deferral stands the employer keeps his discount (5510 md. 81/ı).
 */
export function asDeferred(
  missed: Missed,
  payments: readonly CashflowItemRow[],
  { usualMinor, today }: { usualMinor: number; today: string },
): Missed | null {
  const { deadline, later } = missed;
  const instalments = [...new Map(payments.map((item) => [item.id, item])).values()].filter(
    (item) => isInstalmentOfPremium(item) && monthsPaidBy(item).includes(deadline.periodLabel),
  );
  const last = instalments
    .map(({ settledOn, dueDate }) => settledOn ?? dueDate)
    .sort()
    .at(-1);
  if (!last || later.length) return missed;
  if (sumOf(instalments) >= usualMinor * WHOLE_SHARE) return null;
  if (addDays(last, DEFERRED_DAYS) < today) return missed;
  const text = `${deadline.title}: son günü ${formatDate(deadline.dueDate)} idi; taksitle ödeniyor görünüyor. Tecil edildiyse kalan taksitleri gününde ödeyin: tecil sürdükçe işveren prim indirimi de sürer (5510 md. 81/ı). Edilmediyse kalanını gecikmeden ödeyin (md. 89).`;
  return { ...missed, text, isUnsure: true, isDeferred: true };
}
