import type { Steps } from '#shared/data/steps.ts';
import type { UnbookedStaffCost } from '#shared/tesvik/destek/staff-costs.ts';
import type { Db } from '../../db/connection.ts';
import { sumStaffCosts } from '../../db/stores/tesvik/destek/entries.ts';

interface Asked {
  companyId: string;
  projectIds: readonly string[];
  /** Read one after the other: a large centre writes a hundred thousand entries a year. */
  days: readonly { from: string; to: string }[];
  /** Projects whose staff stands among the expenses; counting its time as well would count a salary twice. */
  booked: ReadonlySet<string>;
}

/** Staff costs that a calculation made of expenses doesn't see. */
export function* unbookedStaffCosts(
  db: Db,
  { companyId, projectIds, days, booked }: Asked,
): Steps<UnbookedStaffCost[]> {
  const open = projectIds.filter((id) => !booked.has(id));
  const costs = new Map<string, UnbookedStaffCost>();
  if (!open.length) return [];
  for (const { from, to } of days) {
    for (const cost of sumStaffCosts(db, { companyId, projectIds: open, from, to })) {
      const earlier = costs.get(cost.projectId)?.costMinor ?? 0;
      costs.set(cost.projectId, { ...cost, costMinor: earlier + cost.costMinor });
    }
    yield;
  }
  return [...costs.values()].filter(({ costMinor }) => costMinor > 0);
}
