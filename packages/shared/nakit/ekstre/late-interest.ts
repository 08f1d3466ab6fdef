import { MOST_LATE_INTEREST } from './limits.ts';

/** Whether several taxes were paid in one sum with what their delay costs. */
export const isWithLateInterest = (
  taxes: readonly { amountMinor: number | bigint }[],
  paidMinor: number | bigint,
): boolean => {
  const more = Number(paidMinor) / taxes.reduce((sum, { amountMinor }) => sum + Number(amountMinor), 0) - 1;
  return taxes.length > 1 && more > 0 && more <= MOST_LATE_INTEREST.value;
};
