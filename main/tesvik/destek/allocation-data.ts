// What the allocation check reads: the sources, the supports that share them and the rules between programmes.
import {
  ALLOCATION_SOURCE_LABELS,
  type AllocationSourceKind,
  EXCLUDED_DECISIONS,
} from '#shared/tesvik/destek/support-records.ts';
import {
  ALLOCATION_SEVERITIES,
  type AllocationEntry,
  type AllocationIssue,
  type AllocationSource,
  type AllocationSupport,
  checkAllocations,
  sourceKeyOf,
} from '#shared/tesvik/destek/supports/allocation.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { Db } from '../../db/connection.ts';
import {
  type DestekAllocationRow,
  listDestekAllocations,
  listDoubtfulSourceIds,
} from '../../db/stores/tesvik/destek/allocations.ts';
import {
  type DestekCompatRuleRow,
  listDestekCompatRules,
  listDestekPrograms,
} from '../../db/stores/tesvik/destek/catalogue.ts';
import {
  type DestekExpenseRow,
  type DestekRevenueRow,
  type DestekTimeEntryRow,
  type EntryFilter,
  listDestekExpenses,
  listDestekRevenues,
  listDestekTimeEntries,
} from '../../db/stores/tesvik/destek/entries.ts';
import { type DestekSupportRow, listDestekSupports } from '../../db/stores/tesvik/destek/supports.ts';
import { listClaimedSourceIds } from '../../db/stores/tesvik/uses.ts';
import { type SharedCost, sharedInvoices, sharedWages, usesOfExpenses } from '../uses.ts';

const ACTIVE = ['aktif'] as const;

/**
 * Expenses and revenues differ here in kind and date, which the caller passes in; the label falls
 * back to that date when there is no document number.
 */
const bookedSource = (
  { id, description, documentNo, amountMinor, projectId, partyId }: DestekExpenseRow | DestekRevenueRow,
  kind: AllocationSourceKind,
  date: string,
): AllocationSource => ({
  kind,
  id,
  label: `${ALLOCATION_SOURCE_LABELS[kind]}: ${description} (${documentNo ?? formatDate(date)})`,
  totalMinor: amountMinor,
  projectId,
  partyId,
});

/**
 * Assets live among the expenses: a row of kind varlik becomes an asset source, and whatever other
 * kind it has makes it a gider.
 */
export const expenseSource = (expense: DestekExpenseRow): AllocationSource =>
  bookedSource(expense, expense.kind === 'varlik' ? 'varlik' : 'gider', expense.expenseDate);

export const revenueSource = (revenue: DestekRevenueRow): AllocationSource =>
  bookedSource(revenue, 'gelir', revenue.revenueDate);

export const timeSource = (entry: DestekTimeEntryRow): AllocationSource => ({
  kind: 'zaman',
  id: entry.id,
  label: `${ALLOCATION_SOURCE_LABELS.zaman}: ${entry.personRef}, ${formatDate(entry.workDate)}, ${entry.minutes} dk`,
  totalMinor: entry.costMinor,
  projectId: entry.projectId,
  partyId: entry.partyId,
});

/**
 * One filter goes to all three tables, so a list of ids may mix kinds. Whoever needs a certain
 * kind has to test it on the result, as resolveFitting does.
 */
export const sourcesWhere = (db: Db, filter: EntryFilter): AllocationSource[] => [
  ...listDestekExpenses(db, filter).map(expenseSource),
  ...listDestekTimeEntries(db, filter).map(timeSource),
  ...listDestekRevenues(db, filter).map(revenueSource),
];

/** Every active source of the company; years of staff time are a great many. */
export const loadSources = (db: Db, companyId: string, projectId?: string | null): AllocationSource[] =>
  sourcesWhere(db, {
    companyIds: [companyId],
    statuses: ACTIVE,
    ...(projectId && { projectIds: [projectId] }),
  });

/** The supports as what sources are allocated to. */
export function loadAllocationSupports(db: Db, supports: readonly DestekSupportRow[]): AllocationSupport[] {
  // Programmes are read without a status filter, and a support whose programme isn't found gets
  // null as its code.
  const codes = new Map(listDestekPrograms(db).map(({ id, code }) => [id, code]));
  return supports.map(({ id, title, programId, projectId, partyId }) => ({
    id,
    label: title,
    programCode: codes.get(programId ?? '') ?? null,
    projectId,
    partyId,
  }));
}

/**
 * Entries find their source by this key, so kind and id must both be the source's own.
 */
export const toEntry = (allocation: DestekAllocationRow): AllocationEntry => ({
  id: allocation.id,
  supportId: allocation.supportId,
  sourceKey: sourceKeyOf({ kind: allocation.sourceKind, id: allocation.sourceId }),
  mode: allocation.mode,
  amountMinor: allocation.amountMinor,
  percent: allocation.percent,
});

export const compatRulesOf = (db: Db): DestekCompatRuleRow[] =>
  listDestekCompatRules(db, { statuses: ACTIVE });

/** What institutions are asked for beyond the allocations, as if it were allocated to them. */
function claimsAsEntries(db: Db, sources: readonly AllocationSource[]) {
  const expenses = sources.filter(({ kind }) => kind === 'gider' || kind === 'varlik');
  const usesOf = usesOfExpenses(
    db,
    expenses.map(({ id }) => id),
  );
  // The allocated part is already among the entries, so the surplus alone is added: 1,000 claimed
  // with 400 allocated gives 600 here, and 400 claimed with 400 allocated gives nothing.
  const claims = expenses.flatMap((source) =>
    usesOf(source.id)
      .filter(({ claimedMinor, allocatedMinor }) => claimedMinor > allocatedMinor)
      .map((use) => ({ sourceKey: sourceKeyOf(source), use })),
  );
  // Whoever claims is listed as a support under the id in by, which can be that of a granted
  // support; allocationIssues then drops this second listing.
  return {
    supports: claims.map(
      ({ use: { by, label, programCode } }): AllocationSupport => ({
        id: by,
        label,
        programCode,
        projectId: null,
        partyId: null,
      }),
    ),
    entries: claims.map(
      ({ sourceKey, use: { by, claimedMinor, allocatedMinor } }): AllocationEntry => ({
        id: `${sourceKey} ${by}`,
        supportId: by,
        sourceKey,
        mode: 'tutar',
        amountMinor: claimedMinor - allocatedMinor,
        percent: null,
      }),
    ),
  };
}

/** Stands for all its records: wages for their expenses and for the staff time that these bear. */
const sharedSource = ({ key: id, label, totalMinor, settledBy }: SharedCost): AllocationSource => ({
  kind: 'gider',
  id,
  label,
  totalMinor,
  projectId: null,
  partyId: null,
  settledBy,
});
/**
 * The index keeps two shares of one support apart: a cost with two shares gives ids that end in 0
 * and 1. The source key comes from sharedSource, so it matches the source that allocationIssues
 * adds for the same cost.
 */
const sharedEntries = (cost: SharedCost): AllocationEntry[] =>
  cost.shares.map(({ supportId, minor }, index) => ({
    id: `${cost.key} ${index}`,
    supportId,
    sourceKey: sourceKeyOf(sharedSource(cost)),
    mode: 'tutar',
    amountMinor: minor,
    percent: null,
  }));

interface Checked {
  companyIds?: readonly string[] | null | undefined;
  /**
   * Narrows which sources are loaded; supports, allocations and shared costs are read without it.
   */
  projectId?: string | null | undefined;
  /** Only these sources. */
  sourceIds?: readonly string[];
}

/**
 * What the allocation check says of all active allocations, the worst first. Sources of which there is nothing to
 * say are not even read: a company has years of staff time.
 */
export function allocationIssues(
  db: Db,
  { companyIds = null, projectId, sourceIds }: Checked,
): AllocationIssue[] {
  // With given sources this is the quick check after a save: wages and invoices shared by several
  // records are left out, and no search for doubtful sources runs.
  const invoices = sourceIds ? [] : sharedInvoices(db, companyIds);
  const shared = sourceIds ? [] : [...sharedWages(db, companyIds), ...invoices];
  // One source can be doubtful, claimed and part of a shared invoice at once; the set reads it a
  // single time.
  const ids = sourceIds ?? [
    ...new Set([
      ...listDoubtfulSourceIds(db, companyIds),
      ...listClaimedSourceIds(db, companyIds),
      ...invoices.flatMap(({ expenseIds }) => expenseIds),
    ]),
  ];
  // Shared costs can give findings without a single id, so both lists must be empty to stop here.
  if (!ids.length && !shared.length) return [];
  const sources = sourcesWhere(db, { ids, ...(projectId && { projectIds: [projectId] }) });
  // Supports that are archived or whose decision is excluded take nothing from a source, so their
  // allocations drop out below with them.
  const granted = listDestekSupports(db, { companyIds, statuses: ACTIVE }).filter(
    ({ decision }) => !EXCLUDED_DECISIONS.includes(decision),
  );
  const supports = loadAllocationSupports(db, granted);
  const known = new Set(granted.map(({ id }) => id));
  const allocations = listDestekAllocations(db, { sourceIds: ids, statuses: ACTIVE }).filter(
    ({ supportId }) => known.has(supportId),
  );
  const claims = claimsAsEntries(db, sources);
  // A claim made under a granted support counts for that support, with its own title and
  // programme, hence the filter on known ids.
  const { issues } = checkAllocations(
    [...sources, ...shared.map(sharedSource)],
    [...supports, ...claims.supports.filter(({ id }) => !known.has(id))],
    [...allocations.map(toEntry), ...claims.entries, ...shared.flatMap(sharedEntries)],
    compatRulesOf(db),
  );
  // Relies on the severities being listed from worst to mildest. The sort is stable, so findings
  // of equal severity keep the order of the check.
  return issues.toSorted(
    (a, b) => ALLOCATION_SEVERITIES.indexOf(a.severity) - ALLOCATION_SEVERITIES.indexOf(b.severity),
  );
}
