/** What an account was debited and credited with since the year began, by its code. */
export type Turnovers = ReadonlyMap<string, readonly [debit: number, credit: number]>;

const SIDES = [0, 1] as const;

/** Some print the main accounts alone: there an account that is missing may have moved all the same. */
const depthsOf = (turnovers: Turnovers): ReadonlySet<number> =>
  new Set([...turnovers.keys()].map((code) => code.length));

/**
 * Whether a later month's turnovers hold what was corrected in an earlier one since: turnovers never fall within a year. Null
 * where every account that was corrected has moved on so far that it proves neither.
 */
export function holdsCorrection(was: Turnovers, is: Turnovers, later: Turnovers): boolean | null {
  const depths = [was, later].map(depthsOf);
  let holds = false;
  for (const code of new Set([...was.keys(), ...is.keys()])) {
    if (depths.some((known) => !known.has(code.length))) continue;
    for (const side of SIDES) {
      const [before, now, then] = [was, is, later].map((of) => of.get(code)?.[side] ?? 0) as [
        number,
        number,
        number,
      ];
      if (before <= then && then < now) return false;
      if (before !== now && (then === now || (now < then && then < before))) holds = true;
    }
  }
  return holds || null;
}
