/** What some of the amounts come to, whichever they are. */
export const sumsOfSome = (amounts: readonly number[]): number[] => {
  const sums: number[] = [];
  for (const amount of amounts) sums.push(amount, ...sums.map((sum) => sum + amount));
  return sums;
};
