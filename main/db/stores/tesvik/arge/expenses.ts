// What the deduction reads of a company's project expenses: twenty thousand a year, so only the columns it needs.
import { and, asc, desc, eq, notInArray } from 'drizzle-orm';
import { EXCLUDED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import type { Db } from '../../../connection.ts';
import {
  argeIndExpenseClasses,
  argeIndGrantEffects,
  destekAllocations,
  destekExpenses,
  destekSupports,
} from '../../../schema/index.ts';
import { inList, same, within } from '../../conditions.ts';

const [expense, klass] = [destekExpenses, argeIndExpenseClasses];

export interface ArgeExpenseFilter {
  companyId: string;
  projectId?: string | undefined;
  from?: string | undefined;
  to?: string | undefined;
  ids?: readonly string[];
}

/** Active expenses with their classes, the latest first. */
export const listArgeExpenses = (db: Db, { companyId, projectId, from, to, ids }: ArgeExpenseFilter) =>
  db
    .select({
      id: expense.id,
      projectId: expense.projectId,
      kind: expense.kind,
      expenseDate: expense.expenseDate,
      description: expense.description,
      documentNo: expense.documentNo,
      amountMinor: expense.amountMinor,
      classCode: klass.expenseClass,
      deductionBasis: klass.deductionBasis,
      deductionReason: klass.deductionReason,
      grantEligibility: klass.grantEligibility,
      projectSharePercent: klass.projectSharePercent,
      depreciationMinor: klass.depreciationMinor,
    })
    .from(expense)
    .leftJoin(klass, and(eq(klass.expenseId, expense.id), eq(klass.status, 'aktif')))
    .where(
      and(
        eq(expense.companyId, companyId),
        eq(expense.status, 'aktif'),
        same(expense.projectId, projectId),
        within(expense.expenseDate, from, to),
        ids && inList(expense.id, ids),
      ),
    )
    .orderBy(desc(expense.expenseDate), desc(expense.id))
    .all();
export type ArgeExpenseRow = ReturnType<typeof listArgeExpenses>[number];

/** The shares that grants take of expenses and assets, with what was decided about each. */
export const listGrantLines = (db: Db, companyId: string, expenseIds?: readonly string[]) =>
  db
    .select({
      expenseId: destekAllocations.sourceId,
      allocationId: destekAllocations.id,
      supportId: destekSupports.id,
      supportLabel: destekSupports.title,
      decision: destekSupports.decision,
      resolvedMinor: destekAllocations.resolvedMinor,
      effect: argeIndGrantEffects.effect,
      effectRef: argeIndGrantEffects.basisRef,
      effectRowId: argeIndGrantEffects.id,
      effectRowVersion: argeIndGrantEffects.version,
    })
    .from(destekAllocations)
    .innerJoin(destekSupports, eq(destekSupports.id, destekAllocations.supportId))
    .leftJoin(
      argeIndGrantEffects,
      and(
        eq(argeIndGrantEffects.allocationId, destekAllocations.id),
        eq(argeIndGrantEffects.status, 'aktif'),
      ),
    )
    .where(
      and(
        eq(destekAllocations.companyId, companyId),
        inList(destekAllocations.sourceKind, ['gider', 'varlik']),
        eq(destekAllocations.status, 'aktif'),
        eq(destekSupports.status, 'aktif'),
        eq(destekSupports.benefitKind, 'hibe'),
        notInArray(destekSupports.decision, [...EXCLUDED_DECISIONS]),
        expenseIds && inList(destekAllocations.sourceId, expenseIds),
      ),
    )
    .orderBy(
      asc(destekAllocations.sourceKind),
      asc(destekAllocations.sourceId),
      asc(destekAllocations.createdAt),
      asc(destekAllocations.id),
    )
    .all();
