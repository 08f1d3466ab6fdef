import type { ListTotals } from '#shared/beyanname/mutabakat/invoice-list.ts';
import { formatDate } from '#shared/text/dates.ts';

/** From the first invoice of a list to its last. */
export const dateRangeOf = ({
  periodStart,
  periodEnd,
}: Pick<ListTotals, 'periodStart' | 'periodEnd'>): string =>
  [...new Set([periodStart, periodEnd])].map((date) => formatDate(date)).join(' – ');
