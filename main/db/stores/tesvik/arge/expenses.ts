// What the deduction reads of a company's project expenses: twenty thousand a year, so only the columns it needs.
import { and, asc, desc, eq, gt, gte, isNull, lt, lte, ne, notInArray, or, sql } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import type { EarlierAsset, UnsharedGrant } from '#shared/tesvik/arge/base-gaps.ts';
import { APPROVED_DECISIONS, EXCLUDED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import { isContracted, TKD_FAILED_STAGES } from '#shared/tesvik/tubitak/codes.ts';
import type { Db } from '../../../connection.ts';
import {
  argeIndExpenseClasses,
  argeIndGrantEffects,
  destekAllocations,
  destekExpenses,
  destekProjects,
  destekSupports,
  tkdFiles,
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

/** An open end reaches any day. */
const overlaps = (first: SQLiteColumn, last: SQLiteColumn, from?: string, to?: string) =>
  and(
    to ? or(isNull(first), lte(first, to)) : undefined,
    from ? or(isNull(last), gte(last, from)) : undefined,
  );

/**
 * Approved grants of projects that take a share of nothing yet, also those that only their TÜBİTAK file knows of; and
 * those whose shares exceed the grant, or don't reach it although its time has ended.
 */
export function listUnsharedGrants(
  db: Db,
  { companyId, projectId, from, to }: Omit<ArgeExpenseFilter, 'ids'>,
): UnsharedGrant[] {
  const project = { projectId: destekProjects.id, projectCode: destekProjects.code };
  const { amountMinor, amountState, periodTo } = destekSupports;
  const shares = db
    .select({ minor: sql`sum(${destekAllocations.resolvedMinor})` })
    .from(destekAllocations)
    .where(and(eq(destekAllocations.supportId, destekSupports.id), eq(destekAllocations.status, 'aktif')));
  const sharedMinor = sql<number | null>`(${shares})`;
  const supports = db
    .select({ ...project, title: destekSupports.title, amountMinor, sharedMinor })
    .from(destekSupports)
    .innerJoin(destekProjects, eq(destekProjects.id, destekSupports.projectId))
    .where(
      and(
        eq(destekSupports.companyId, companyId),
        eq(destekSupports.status, 'aktif'),
        eq(destekSupports.benefitKind, 'hibe'),
        inList(destekSupports.decision, APPROVED_DECISIONS),
        same(destekSupports.projectId, projectId),
        overlaps(destekSupports.periodFrom, destekSupports.periodTo, from, to),
        or(
          isNull(sharedMinor),
          gt(sharedMinor, amountMinor),
          to ? and(lt(sharedMinor, amountMinor), eq(amountState, 'kesin'), lte(periodTo, to)) : undefined,
        ),
      ),
    )
    .orderBy(asc(destekProjects.code), asc(destekSupports.title))
    .all();
  const files = db
    .select({ ...project, stage: tkdFiles.stage })
    .from(tkdFiles)
    .innerJoin(destekProjects, eq(destekProjects.id, tkdFiles.projectId))
    .where(
      and(
        eq(tkdFiles.companyId, companyId),
        eq(tkdFiles.status, 'aktif'),
        isNull(tkdFiles.supportId),
        same(tkdFiles.projectId, projectId),
        overlaps(destekProjects.startDate, destekProjects.endDate, from, to),
      ),
    )
    .orderBy(asc(destekProjects.code))
    .all();
  return [
    ...supports,
    ...files.flatMap(({ stage, ...file }) =>
      isContracted({ stage }) && !TKD_FAILED_STAGES.includes(stage)
        ? { ...file, title: 'TÜBİTAK', amountMinor: null, sharedMinor: null }
        : [],
    ),
  ];
}

/** Assets that were bought before the day and entered the base, of projects that go on. */
export const listEarlierAssets = (db: Db, companyId: string, day: string): EarlierAsset[] =>
  db
    .select({
      projectId: expense.projectId,
      projectCode: destekProjects.code,
      expenseDate: expense.expenseDate,
      amountMinor: expense.amountMinor,
      depreciationMinor: klass.depreciationMinor,
    })
    .from(expense)
    .innerJoin(klass, and(eq(klass.expenseId, expense.id), eq(klass.status, 'aktif')))
    .innerJoin(destekProjects, eq(destekProjects.id, expense.projectId))
    .where(
      and(
        eq(expense.companyId, companyId),
        eq(expense.kind, 'varlik'),
        lt(expense.expenseDate, day),
        eq(expense.status, 'aktif'),
        eq(klass.deductionBasis, 'esas'),
        ne(klass.expenseClass, 'kapsam_disi'),
        gt(klass.depreciationMinor, 0),
        or(isNull(destekProjects.endDate), gte(destekProjects.endDate, day)),
      ),
    )
    .all();
