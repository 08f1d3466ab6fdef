// What belongs to the base of the deduction, or comes out of it, but stands with no expense.
import type { Steps } from '#shared/data/steps.ts';
import {
  assetGap,
  type BaseGap,
  grantedAssetGap,
  grantGap,
  grantWithoutProject,
  hasValueLeft,
  holdsGrantedDepreciation,
  lacksOnlyThisPeriod,
  staffCostGap,
} from '#shared/tesvik/arge/base-gaps.ts';
import { certificateOn } from '#shared/tesvik/arge/certificate.ts';
import { deductionKindOf } from '#shared/tesvik/arge/records.ts';
import { isUnsupported, supportSpan } from '#shared/tesvik/arge/supported-project.ts';
import { APPROVED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import type { Db } from '../../db/connection.ts';
import {
  listEarlierAssets,
  listGrantLines,
  listGrantsWithoutProject,
  listUnsharedGrants,
} from '../../db/stores/tesvik/arge/expenses.ts';
import { listResearchProjects, type ResearchProject } from '../../db/stores/tesvik/arge/records.ts';
import { entryDays } from '../destek/entry-days.ts';
import { lastByProject, unbookedStaffCosts } from '../destek/staff-costs.ts';
import { certificateFiles } from './certificates.ts';
import { type ArgeExpense, isOfCenter } from './expense-context.ts';
import { projectsWithFirstWages } from './first-wages.ts';

/**
 * The end of the support span goes before the project's own end date. The last day still belongs
 * to the project: one that ends on 2025-03-31 is over from 2025-04-01, and one without any end
 * never is.
 */
function isOverOn(link: ResearchProject, day: string): boolean {
  const to = supportSpan(link).to ?? link.endDate;
  return Boolean(to && to < day);
}

/** Projects whose assets of earlier years are still written off, while the period holds no depreciation of them. */
function projectsWithAssets(
  db: Db,
  companyId: string,
  range: { from: string; to: string },
  expenses: readonly ArgeExpense[],
  isLostOn: (link: ResearchProject, day: string) => boolean,
): (link: ResearchProject) => string[] {
  // One booked depreciation expense is enough to take the whole project out, however many of its
  // assets are still written off.
  const written = new Set(
    expenses.flatMap(({ classCode, accountingKind, projectId }) =>
      classCode === 'amortisman' && accountingKind === 'gider' ? projectId : [],
    ),
  );
  const open = listEarlierAssets(db, companyId, range.from).filter(
    (asset) => !written.has(asset.projectId) && hasValueLeft(asset, range.to),
  );
  // Keyed by project, so that three open assets of one project give a single gap.
  const codes = new Map(open.map(({ projectId, projectCode }) => [projectId, projectCode]));
  return (link) => {
    const code = codes.get(link.projectId);
    // Only the first day of the range counts here: a project that ends or is lost during the
    // period could still have had depreciation in it.
    return code && !isOverOn(link, range.from) && !isLostOn(link, range.from) ? [code] : [];
  };
}

/** Projects whose depreciation still holds what grants have paid of their earlier assets. */
function projectsWithGrantedAssets(
  db: Db,
  companyId: string,
  from: string,
  expenses: readonly ArgeExpense[],
): (link: ResearchProject) => string[] {
  // Keeps only depreciation that stands in the base in full: a row with a reason for its deduction
  // or with grants of its own has already been dealt with.
  const written = Map.groupBy(
    expenses.filter(
      ({ classCode, accountingKind, deductionBasis, deductionReason, grants }) =>
        classCode === 'amortisman' &&
        accountingKind === 'gider' &&
        deductionBasis === 'esas' &&
        !deductionReason &&
        !grants.length,
    ),
    ({ projectId }) => projectId,
  );
  // Without such depreciation no project can have this gap, so the assets and grant lines are not
  // read at all.
  if (!written.size) return () => [];
  const assets = listEarlierAssets(db, companyId, from).filter(({ projectId }) => written.has(projectId));
  const lines = assets.length
    ? listGrantLines(
        db,
        companyId,
        assets.map(({ id }) => id),
      )
    : [];
  // An asset counts as granted when a line lowers the base, its decision is an approved one and
  // its resolved amount is neither null nor zero.
  const granted = new Set(
    lines.flatMap(({ expenseId, effect, decision, resolvedMinor }) =>
      effect === 'dusulur' && APPROVED_DECISIONS.includes(decision) && resolvedMinor ? expenseId : [],
    ),
  );
  return ({ projectId, code }) =>
    holdsGrantedDepreciation(
      written.get(projectId) ?? [],
      assets.filter((asset) => asset.projectId === projectId),
      ({ id }) => granted.has(id),
    )
      ? [code]
      : [];
}

/**
 * Gathers the gaps of each project that can still have a base in the period, then those of grants
 * tied to no project. As a generator it does nothing until it is stepped through, and the list is
 * its return value, not something it yields.
 */
export function* loadBaseGaps(
  db: Db,
  companyId: string,
  range: { from: string; to: string },
  expenses: readonly ArgeExpense[],
): Steps<BaseGap[]> {
  const files = certificateFiles(db, companyId);
  // Outside a centre, a project is lost once it is over. In a centre, it is lost when it was
  // cancelled or transferred and is also over, or when the centre's certificate is cancelled on
  // that day; merely passing its end date is not enough.
  const isLostOn = (link: ResearchProject, day: string) => {
    const isGone = link.phase === 'iptal_edildi' || Boolean(link.transferredOn && link.transferredOn < day);
    if (!isOfCenter(link) || (isGone && isOverOn(link, day))) return isOverOn(link, day);
    // A centre whose file isn't found does not make the project lost.
    const center = files.find(({ id }) => id === link.centerId);
    return Boolean(center && certificateOn(center, day).state === 'iptal');
  };
  // What a lost centre or a project that nobody supports goes on spending belongs to no base.
  const links = listResearchProjects(db, companyId).filter(
    (link) =>
      !(isLostOn(link, range.from) && isLostOn(link, range.to)) && (isOfCenter(link) || !isUnsupported(link)),
  );
  // Staff costs booked by the partner, `ortak`, are not passed as booked, so they don't hide a
  // cost that the company itself has yet to book.
  const staffCosts = yield* unbookedStaffCosts(db, {
    companyId,
    projectIds: links.map(({ projectId }) => projectId),
    days: entryDays(db, companyId, range),
    booked: lastByProject(expenses.filter(({ isStaff, spender }) => isStaff && spender !== 'ortak')),
  });
  // Projects with at least one expense that is not marked as outside the base.
  const spending = new Set(
    expenses.flatMap(({ projectId, deductionBasis }) => (deductionBasis === 'esas_degil' ? [] : projectId)),
  );
  // A grant that lacks only this period is told just for a project in `spending`; with nothing
  // spent there is nothing it could be taken from. Other grants stay regardless.
  const grants = listUnsharedGrants(db, { companyId, ...range }).filter(
    (grant) => !lacksOnlyThisPeriod(grant) || spending.has(grant.projectId),
  );
  const loose = listGrantsWithoutProject(db, { companyId, ...range }).map(grantWithoutProject);
  const assetsOf = projectsWithAssets(db, companyId, range, expenses, isLostOn);
  const grantedAssetsOf = projectsWithGrantedAssets(db, companyId, range.from, expenses);
  const firstWagesOf = projectsWithFirstWages(db, companyId, files, expenses);
  const columns = Map.groupBy(links, ({ activityKind }) => deductionKindOf(activityKind));
  // A grant without a project could belong to any column, so it is repeated for each deduction
  // kind in use: two grants and two kinds give four gaps. Without projects there are no columns
  // and the grants are not told.
  const ofAnyProject = [...columns].flatMap(([deductionKind, own]) =>
    loose.map((gap) => ({ ...gap, deductionKind, ofCenter: own.some(isOfCenter) })),
  );
  const ofProjects = links.flatMap((link) => {
    // Each gap carries the column of its project, so that it lands beside the expenses of the same
    // deduction kind.
    const column = { deductionKind: deductionKindOf(link.activityKind), ofCenter: isOfCenter(link) };
    const ofProject = ({ projectId }: { projectId: string }) => projectId === link.projectId;
    return [
      ...staffCosts.filter(ofProject).map((cost) => ({ ...column, ...staffCostGap(cost) })),
      ...grants.filter(ofProject).map((grant) => ({ ...column, ...grantGap(grant) })),
      ...assetsOf(link).map((code) => ({ ...column, ...assetGap(code) })),
      ...grantedAssetsOf(link).map((code) => ({ ...column, ...grantedAssetGap(code) })),
      ...firstWagesOf(link).map((gap) => ({ ...column, ...gap })),
    ];
  });
  return [...ofProjects, ...ofAnyProject];
}
