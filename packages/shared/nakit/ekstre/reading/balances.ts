import type { EkstreParseResult, ParsedMovement } from './parsed.ts';

type Balances = Pick<EkstreParseResult, 'openingMinor' | 'closingMinor'>;

/** The balances of movements that stand oldest first; none when they don't run through. */
function runThrough(lines: readonly ParsedMovement[]): Balances | null {
  const [first, ...later] = lines;
  if (!first || first.balanceAfterMinor === null) return null;
  let closingMinor = first.balanceAfterMinor;
  for (const { amountMinor, balanceAfterMinor } of later) {
    closingMinor += amountMinor;
    if (closingMinor !== balanceAfterMinor) return null;
  }
  return { openingMinor: first.balanceAfterMinor - first.amountMinor, closingMinor };
}

/** The balances that can be relied on. A table tells its order only by how its balances follow each other. */
export function deriveBalances({
  format,
  lines,
  openingMinor,
  closingMinor,
  periodEnd,
}: EkstreParseResult): Balances {
  if (format === 'MT940') return { openingMinor, closingMinor };
  if (lines.some(({ balanceAfterMinor }) => balanceAfterMinor === null))
    return { openingMinor, closingMinor: null };
  // A single balance follows no other.
  const [oldestFirst, newestFirst] =
    lines.length > 1 ? [runThrough(lines), runThrough(lines.toReversed())] : [null, null];
  const datesFall = (lines.at(0)?.txDate ?? '') > (lines.at(-1)?.txDate ?? '');
  const running = datesFall ? (newestFirst ?? oldestFirst) : (oldestFirst ?? newestFirst);
  if (running) return running;
  const [latest, another] = lines.filter(({ txDate }) => txDate === periodEnd);
  return { openingMinor: null, closingMinor: latest && !another ? latest.balanceAfterMinor : null };
}

/** The balances that start from what the account held before: what came and went on one day may run through both ways. */
export const runningFrom = (lines: readonly ParsedMovement[], beforeMinor: number): Balances | null =>
  [runThrough(lines), runThrough(lines.toReversed())].find(
    (running) => running?.openingMinor === beforeMinor,
  ) ?? null;

/** Of so many of a list's balances a few may be wrong; of more, they are no running ones. */
const SHARE_OF_GAPS = 0.2;

/**
 * The rows before which the balance isn't one that another movement left, in whatever order they stand: a movement is
 * missing there, or moved more than its amount. The first of all has none before it.
 */
export function rowsBehindGap(lines: readonly ParsedMovement[]): number[] {
  if (lines.length < 3 || lines.some(({ balanceAfterMinor }) => balanceAfterMinor === null)) return [];
  const left = new Map<number, number>();
  const count = (balance: number, change: number) => left.set(balance, (left.get(balance) ?? 0) + change);
  for (const { balanceAfterMinor } of lines) count(balanceAfterMinor ?? 0, 1);
  const isNewestFirst = (lines.at(0)?.txDate ?? '') > (lines.at(-1)?.txDate ?? '');
  const [, ...behind] = (isNewestFirst ? lines.toReversed() : lines).filter(
    ({ balanceAfterMinor, amountMinor }) => {
      const before = (balanceAfterMinor ?? 0) - amountMinor;
      if (!left.get(before)) return true;
      count(before, -1);
      return false;
    },
  );
  return behind.length <= Math.max(1, lines.length * SHARE_OF_GAPS) ? behind.map(({ rowNo }) => rowNo) : [];
}
