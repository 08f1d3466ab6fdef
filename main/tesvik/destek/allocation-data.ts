// What the allocation check reads: the sources, the supports that share them and the rules between programmes.
import {
  ALLOCATION_SOURCE_LABELS,
  type AllocationSourceKind,
} from '#shared/tesvik/destek/support-records.ts';
import {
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
} from '../../db/stores/tesvik/destek/projects.ts';
import {
  type DestekAllocationRow,
  type DestekSupportRow,
  listDestekAllocations,
  listDestekSupports,
} from '../../db/stores/tesvik/destek/supports.ts';

const ACTIVE = ['aktif'] as const;

const bookedSource = (
  { id, description, documentNo, amountMinor, partyId }: DestekExpenseRow | DestekRevenueRow,
  kind: AllocationSourceKind,
  date: string,
): AllocationSource => ({
  kind,
  id,
  label: `${ALLOCATION_SOURCE_LABELS[kind]}: ${description} (${documentNo ?? formatDate(date)})`,
  totalMinor: amountMinor,
  partyId,
});

export const expenseSource = (expense: DestekExpenseRow): AllocationSource =>
  bookedSource(expense, expense.kind === 'varlik' ? 'varlik' : 'gider', expense.expenseDate);

export const revenueSource = (revenue: DestekRevenueRow): AllocationSource =>
  bookedSource(revenue, 'gelir', revenue.revenueDate);

export const timeSource = (entry: DestekTimeEntryRow): AllocationSource => ({
  kind: 'zaman',
  id: entry.id,
  label: `${ALLOCATION_SOURCE_LABELS.zaman}: ${entry.personRef}, ${formatDate(entry.workDate)}, ${entry.minutes} dk`,
  totalMinor: entry.costMinor,
  partyId: entry.partyId,
});

const sourcesWhere = (db: Db, filter: EntryFilter): AllocationSource[] => [
  ...listDestekExpenses(db, filter).map(expenseSource),
  ...listDestekTimeEntries(db, filter).map(timeSource),
  ...listDestekRevenues(db, filter).map(revenueSource),
];

const activeOf = (companyId: string, projectId?: string | null): EntryFilter => ({
  companyIds: [companyId],
  statuses: ACTIVE,
  ...(projectId && { projectIds: [projectId] }),
});

/** Every source of the company; of years of staff time that is a great many. */
export const loadSources = (db: Db, companyId: string, projectId?: string | null): AllocationSource[] =>
  sourcesWhere(db, activeOf(companyId, projectId));

/** The supports as what sources are allocated to. */
export function loadAllocationSupports(db: Db, supports: readonly DestekSupportRow[]): AllocationSupport[] {
  const codes = new Map(listDestekPrograms(db).map(({ id, code }) => [id, code]));
  return supports.map(({ id, title, programId, partyId }) => ({
    id,
    label: title,
    programCode: codes.get(programId ?? '') ?? null,
    partyId,
  }));
}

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

export interface CheckedAllocations {
  /** The sources that have an allocation. */
  sources: AllocationSource[];
  allocations: DestekAllocationRow[];
  issues: AllocationIssue[];
}

/** The company's allocations with what is wrong with them, all of them or those to one project's sources. */
export function checkedAllocations(db: Db, companyId: string, projectId?: string | null): CheckedAllocations {
  const own = { companyIds: [companyId], statuses: ACTIVE };
  const allocations = listDestekAllocations(db, own);
  const sources = sourcesWhere(db, {
    ...activeOf(companyId, projectId),
    ids: allocations.map(({ sourceId }) => sourceId),
  });
  const supports = loadAllocationSupports(db, listDestekSupports(db, own));
  const { issues } = checkAllocations(sources, supports, allocations.map(toEntry), compatRulesOf(db));
  return { sources, allocations, issues };
}
