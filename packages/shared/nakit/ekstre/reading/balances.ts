import type { EkstreParseResult, ParsedMovement } from './parsed.ts';

type Balances = Pick<EkstreParseResult, 'openingMinor' | 'closingMinor'>;

/** The balances of movements that stand oldest first; none when they don't run through. */
function runThrough(lines: readonly ParsedMovement[]): Balances | null {
  const [first, ...later] = lines;
  if (!first || first.balanceAfterMinor === null || !later.length) return null;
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
  const [oldestFirst, newestFirst] = [runThrough(lines), runThrough(lines.toReversed())];
  const datesFall = (lines.at(0)?.txDate ?? '') > (lines.at(-1)?.txDate ?? '');
  const running = datesFall ? (newestFirst ?? oldestFirst) : (oldestFirst ?? newestFirst);
  if (running) return running;
  const [latest, another] = lines.filter(({ txDate }) => txDate === periodEnd);
  return { openingMinor: null, closingMinor: latest && !another ? latest.balanceAfterMinor : null };
}
