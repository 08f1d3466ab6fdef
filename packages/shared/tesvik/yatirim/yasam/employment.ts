import { compareText } from '../../../text/folding.ts';

export interface EmploymentCheck {
  id: string;
  asOfDate: string;
  committed: number;
  /** None while nobody has counted. */
  actual: number | null;
}

export interface EmploymentSummary {
  latest: EmploymentCheck | null;
  met: boolean | null;
  gap: number | null;
}

/** What the latest check says; of two on one day the later record counts, and a coming day's only while it is alone. */
export function summarizeEmployment(checks: readonly EmploymentCheck[], asOf: string): EmploymentSummary {
  const due = checks.filter(({ asOfDate }) => asOfDate <= asOf);
  const latest =
    (due.length ? due : checks)
      .toSorted((a, b) => compareText(a.asOfDate, b.asOfDate) || compareText(a.id, b.id))
      .at(-1) ?? null;
  if (!latest || latest.actual === null) return { latest, met: null, gap: null };
  const { committed, actual } = latest;
  return { latest, met: actual >= committed, gap: Math.max(0, committed - actual) };
}
