/** Sorts after every date. */
export const NO_DATE = '9999';

/** Dates and ids are plain ASCII: they need no collation. */
export const compareKeys = (a: string | null, b: string | null): number => {
  const [first, second] = [a ?? NO_DATE, b ?? NO_DATE];
  return first < second ? -1 : Number(first > second);
};
