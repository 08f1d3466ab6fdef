// What belongs to the base of the deduction, or comes out of it, but stands with no expense.
import type { Steps } from '#shared/data/steps.ts';
import { type BaseGap, grantGap, staffCostGap } from '#shared/tesvik/arge/base-gaps.ts';
import { deductionKindOf } from '#shared/tesvik/arge/records.ts';
import type { Db } from '../../db/connection.ts';
import { listUnsharedGrants } from '../../db/stores/tesvik/arge/expenses.ts';
import { listArgeIndLinks } from '../../db/stores/tesvik/arge/records.ts';
import { entryDays } from '../destek/entry-days.ts';
import { unbookedStaffCosts } from '../destek/staff-costs.ts';
import { type ArgeExpense, isOfCenter } from './expense-context.ts';

export function* loadBaseGaps(
  db: Db,
  companyId: string,
  range: { from: string; to: string },
  expenses: readonly ArgeExpense[],
): Steps<BaseGap[]> {
  const links = listArgeIndLinks(db, { companyIds: [companyId], statuses: ['aktif'] });
  const staffCosts = yield* unbookedStaffCosts(db, {
    companyId,
    projectIds: links.map(({ projectId }) => projectId),
    days: entryDays(db, companyId, range),
    booked: new Set(expenses.flatMap(({ isStaff, projectId }) => (isStaff ? projectId : []))),
  });
  const grants = listUnsharedGrants(db, { companyId, ...range });
  return links.flatMap((link) => {
    const column = { deductionKind: deductionKindOf(link.activityKind), ofCenter: isOfCenter(link) };
    const ofProject = ({ projectId }: { projectId: string }) => projectId === link.projectId;
    return [
      ...staffCosts.filter(ofProject).map((cost) => ({ ...column, ...staffCostGap(cost) })),
      ...grants.filter(ofProject).map((grant) => ({ ...column, ...grantGap(grant) })),
    ];
  });
}
