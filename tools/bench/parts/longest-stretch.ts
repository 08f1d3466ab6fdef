const busyMs = (): number => {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
};

/** How long the main thread works at a stretch while the work goes on; what other programs take isn't counted. */
export async function longestStretch(work: () => Promise<unknown>): Promise<number> {
  let last = busyMs();
  let longest = 0;
  let running = true;
  const turn = () => {
    const now = busyMs();
    longest = Math.max(longest, now - last);
    last = now;
    if (running) setImmediate(turn);
  };
  setImmediate(turn);
  await work();
  running = false;
  turn();
  return longest;
}
