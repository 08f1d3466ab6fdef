import { payDayOf } from '../../dates/due-day.ts';
import { MOST_LATE_INTEREST } from './limits.ts';

/** Whether several taxes were paid in one sum with what their delay costs. On the last day more than was planned was an estimate. */
export const isWithLateInterest = (
  taxes: readonly { dueDate: string; amountMinor: number | bigint }[],
  paidOn: string,
  paidMinor: number | bigint,
): boolean => {
  const more = Number(paidMinor) / taxes.reduce((sum, { amountMinor }) => sum + Number(amountMinor), 0) - 1;
  return (
    taxes.length > 1 &&
    taxes.some(({ dueDate }) => payDayOf(dueDate) < paidOn) &&
    more > 0 &&
    more <= MOST_LATE_INTEREST.value
  );
};
