/** More columns would take too long. */
export const MOST_PARTS = 12;
/** All ways to choose some of a few columns, none first. */
export const subsetsOf = (columns: readonly number[]): number[][] =>
  Array.from({ length: 2 ** Math.min(columns.length, MOST_PARTS) }, (_, chosen) =>
    columns.filter((_column, at) => Math.floor(chosen / 2 ** at) % 2 === 1),
  );
