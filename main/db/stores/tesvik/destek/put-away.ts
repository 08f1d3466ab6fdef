// What archived projects hold of some days. It counts nowhere, which someone who put a finished project away may not expect.
import { and, asc, eq, exists, not, or, sql } from 'drizzle-orm';
import type { ArgeActivityKind } from '#shared/tesvik/arge/records.ts';
import type { Db } from '../../../connection.ts';
import {
  argeIndExpenseClasses,
  argeIndProjectLinks,
  destekExpenses,
  destekProjects,
  destekRevenues,
  tgbRegistrations,
  tgbRevenueAssessments,
} from '../../../schema/index.ts';
import { within } from '../../conditions.ts';
import { entersDeduction } from '../uses.ts';

/**
 * One row stands for one project, since both queries group by the project's id and not by its
 * code: two projects sharing a code give two rows. A project without matching spending or income
 * gives no row at all, because the joins are inner ones.
 */
export interface PutAway {
  code: string;
  /**
   * The sum over the project's matching rows. SQL's sum skips nulls and is itself null when
   * nothing else is left, which coalesce turns into 0.
   */
  minor: number;
}

interface Days {
  from: string;
  to: string;
}

/** Spending that was decided to enter the research deduction. */
export const listSpendingPutAway = (
  db: Db,
  companyId: string,
  { from, to }: Days,
): (PutAway & { activityKind: ArgeActivityKind })[] =>
  db
    .select({
      code: destekProjects.code,
      activityKind: argeIndProjectLinks.activityKind,
      // An asset enters with its depreciation.
      minor: sql<number>`coalesce(sum(CASE WHEN ${destekExpenses.kind} = 'varlik' THEN ${argeIndExpenseClasses.depreciationMinor} ELSE ${destekExpenses.amountMinor} END), 0)`,
    })
    .from(destekProjects)
    .innerJoin(
      argeIndProjectLinks,
      and(eq(argeIndProjectLinks.projectId, destekProjects.id), eq(argeIndProjectLinks.status, 'aktif')),
    )
    .innerJoin(
      destekExpenses,
      and(
        eq(destekExpenses.projectId, destekProjects.id),
        eq(destekExpenses.status, 'aktif'),
        within(destekExpenses.expenseDate, from, to),
      ),
    )
    .innerJoin(argeIndExpenseClasses, entersDeduction)
    .where(and(eq(destekProjects.companyId, companyId), eq(destekProjects.status, 'arsiv')))
    .groupBy(destekProjects.id)
    .orderBy(asc(destekProjects.code))
    .all();

/** Income that was assessed for a technopark's exemption, of projects that lie in the archive or whose registration does. */
export const listIncomePutAway = (db: Db, companyId: string, { from, to }: Days): PutAway[] => {
  // Runs only inside the query below, as it refers to the project of the outer row. One active
  // registration is enough, however many archived ones lie beside it.
  const registrations = db
    .select({ one: sql`1` })
    .from(tgbRegistrations)
    .where(and(eq(tgbRegistrations.projectId, destekProjects.id), eq(tgbRegistrations.status, 'aktif')));
  // An archived project comes in whether registered or not, any other only without an active
  // registration. Revenues of 30000 and 20000 give such a project one row of 50000. The sum relies
  // on a revenue having at most one active assessment, as a second would join again and add the
  // amount twice.
  return db
    .select({
      code: destekProjects.code,
      minor: sql<number>`coalesce(sum(${destekRevenues.amountMinor}), 0)`,
    })
    .from(destekRevenues)
    .innerJoin(
      tgbRevenueAssessments,
      and(eq(tgbRevenueAssessments.revenueId, destekRevenues.id), eq(tgbRevenueAssessments.status, 'aktif')),
    )
    .innerJoin(destekProjects, eq(destekProjects.id, destekRevenues.projectId))
    .where(
      and(
        eq(destekRevenues.companyId, companyId),
        eq(destekRevenues.status, 'aktif'),
        within(destekRevenues.revenueDate, from, to),
        or(eq(destekProjects.status, 'arsiv'), not(exists(registrations))),
      ),
    )
    .groupBy(destekProjects.id)
    .orderBy(asc(destekProjects.code))
    .all();
};
