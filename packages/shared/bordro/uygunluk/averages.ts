// The average numbers of insured people, against which added staff is counted. Whoever is hired is measured by the one
// that stood then, for as long as his incentive runs.
import type { AdditionalBasis } from './catalog.ts';

export interface AverageEntry {
  basis: AdditionalBasis;
  /** In which it was entered, or for which it was put right later. */
  month: string;
  /** In hundredths; none once it was emptied. */
  x100: number | null;
}

const yearOf = (month: string) => month.slice(0, 4);

/** None was entered: the first one that came later counts. */
export function averageAt(
  entries: readonly AverageEntry[],
  basis: AdditionalBasis,
  month: string,
): { month: string; x100: number } | null {
  const own = entries
    .filter((entry) => entry.basis === basis)
    // "Last year's" is another one in each year.
    .filter((entry) => basis === 'son6ay' || yearOf(entry.month) === yearOf(month))
    .toSorted((a, b) => a.month.localeCompare(b.month));
  const stood = own.findLast((entry) => entry.month <= month);
  const found = stood?.x100 == null ? own.find((entry) => entry.month > month && entry.x100 !== null) : stood;
  return found?.x100 == null ? null : { month: found.month, x100: found.x100 };
}

export const withAverage = (entries: readonly AverageEntry[], entry: AverageEntry): AverageEntry[] => [
  ...entries.filter(({ basis, month }) => basis !== entry.basis || month !== entry.month),
  entry,
];
