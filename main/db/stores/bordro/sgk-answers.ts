/*
 * Reads the active assessments and entitlements of a workplace, and an employee's active
 * entitlement for one incentive. Assessments carry the workplace themselves, while entitlements
 * are matched to it through their employee, hence the join. Both lists end their order with the
 * id, so rows keep their place from one read to the next.
 */
import { and, asc, eq, getTableColumns } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { sgkAssessments, sgkEmployees, sgkEntitlements } from '../../schema/index.ts';
import { onlyActive } from '../conditions.ts';

export type SgkAssessmentRow = typeof sgkAssessments.$inferSelect;
export type SgkEntitlementRow = typeof sgkEntitlements.$inferSelect;

export const listSgkAssessments = (db: Db, workplaceId: string): SgkAssessmentRow[] =>
  db
    .select()
    .from(sgkAssessments)
    .where(and(eq(sgkAssessments.workplaceId, workplaceId), onlyActive(sgkAssessments.status)))
    .orderBy(asc(sgkAssessments.criterionId), asc(sgkAssessments.id))
    .all();

/** Those of archived employees too. */
export const listSgkEntitlements = (db: Db, workplaceId: string): SgkEntitlementRow[] =>
  db
    .select(getTableColumns(sgkEntitlements))
    .from(sgkEntitlements)
    .innerJoin(sgkEmployees, eq(sgkEmployees.id, sgkEntitlements.employeeId))
    .where(and(eq(sgkEmployees.workplaceId, workplaceId), onlyActive(sgkEntitlements.status)))
    .orderBy(asc(sgkEntitlements.id))
    .all();

/**
 * Archived entitlements aren't matched, so undefined doesn't mean that the employee never had this
 * incentive.
 */
export const findActiveSgkEntitlement = (
  db: Db,
  employeeId: string,
  incentiveKey: string,
): SgkEntitlementRow | undefined =>
  db
    .select()
    .from(sgkEntitlements)
    .where(
      and(
        eq(sgkEntitlements.employeeId, employeeId),
        eq(sgkEntitlements.incentiveKey, incentiveKey),
        onlyActive(sgkEntitlements.status),
      ),
    )
    .get();
