let last: Promise<unknown> = Promise.resolve();

/** Runs heavy work that nobody started by hand one step at a time, so that it never takes the whole computer. */
export function genelSiradaCalistir<Result>(step: () => Promise<Result>): Promise<Result> {
  const result = last.then(step);
  // The failure belongs to the step's caller; the lane goes on.
  last = result.catch(() => {});
  return result;
}
