/**
 * How many rows come again once other days have stood between: a list that was copied or printed twice. Rows of one day may
 * be alike.
 */
export function comesAgain(rows: readonly { day: string; text: string }[]): number {
  const blocks = new Map<string, number>();
  let [block, last, count] = [0, '', 0];
  for (const { day, text } of rows) {
    if (day !== last) block++;
    last = day;
    const key = `${day} ${text}`;
    const first = blocks.get(key);
    if (first === undefined) blocks.set(key, block);
    else if (first !== block) count++;
  }
  return count;
}
