import type { Steps } from '#shared/data/steps.ts';
import { isBookedStaff, type UnbookedStaffCost } from '#shared/tesvik/destek/staff-costs.ts';
import type { Db } from '../../db/connection.ts';
import { lastStaffExpenses, sumStaffCosts } from '../../db/stores/tesvik/destek/entries.ts';

interface Asked {
  companyId: string;
  projectIds: readonly string[];
  /** Read one after the other: a large centre writes a hundred thousand entries a year. */
  days: readonly { from: string; to: string }[];
  /** Whether the calculation bears a project's costs of a month. */
  counts?: (projectId: string, month: string) => boolean;
  /** The day of each project's last staff expense. */
  booked: ReadonlyMap<string, string>;
}

/** By project, from expenses in any order. */
export function lastByProject(
  expenses: readonly { projectId: string; expenseDate: string }[],
): Map<string, string> {
  const last = new Map<string, string>();
  for (const { projectId, expenseDate } of expenses)
    if (expenseDate > (last.get(projectId) ?? '')) last.set(projectId, expenseDate);
  return last;
}

/** Staff costs that a calculation made of expenses doesn't see. */
export function* unbookedStaffCosts(
  db: Db,
  { companyId, projectIds, days, counts = () => true, booked }: Asked,
): Steps<UnbookedStaffCost[]> {
  const costs = new Map<string, UnbookedStaffCost>();
  if (!projectIds.length) return [];
  for (const { from, to } of days) {
    for (const { projectId, projectCode, month, costMinor } of sumStaffCosts(db, {
      companyId,
      projectIds,
      from,
      to,
      counting: true,
    })) {
      if (!counts(projectId, month) || isBookedStaff(month, booked.get(projectId))) continue;
      const earlier = costs.get(projectId)?.costMinor ?? 0;
      costs.set(projectId, { projectId, projectCode, costMinor: earlier + costMinor });
    }
    yield;
  }
  return [...costs.values()].filter(({ costMinor }) => costMinor > 0);
}

/** The staff time of each project that no staff expense bears. */
export function unbookedTimes(db: Db, projectIds: readonly string[]) {
  const booked = lastStaffExpenses(db, projectIds);
  const times = Map.groupBy(
    sumStaffCosts(db, { projectIds }).filter(
      ({ projectId, month }) => !isBookedStaff(month, booked.get(projectId)),
    ),
    ({ projectId }) => projectId,
  );
  const sum = (numbers: readonly number[]) => numbers.reduce((a, b) => a + b, 0);
  return (projectId: string) => {
    const own = times.get(projectId) ?? [];
    return {
      minor: sum(own.map(({ costMinor }) => costMinor)),
      count: sum(own.map(({ count }) => count)),
      unknown: sum(own.map(({ unknown }) => unknown)),
    };
  };
}
