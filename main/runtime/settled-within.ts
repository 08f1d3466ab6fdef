/** Waits until all have ended, however they end, but no longer than the limit; tells whether they did. */
export async function settledWithin(running: Iterable<Promise<unknown>>, limitMs: number): Promise<boolean> {
  const { promise: limit, resolve } = Promise.withResolvers<boolean>();
  const timer = setTimeout(resolve, limitMs, false);
  const finished = await Promise.race([Promise.allSettled(running).then(() => true), limit]);
  clearTimeout(timer);
  return finished;
}
