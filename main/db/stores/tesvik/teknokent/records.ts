/*
 * Queries the tgb tables: registrations with their events, activities and IP rights, calculations
 * with their pool lines, and the assessments and attributions that belong to revenues and
 * expenses. Some lists take a company or project filter and hand it to scoped; the events and pool
 * lines take the ids of parents instead, so a caller reads registrations or calculations first and
 * passes their ids on. The find functions at the end share one condition, activeOf, and return a
 * single row or undefined. The lists all order by id last, so rows that tie on the other keys
 * still come in a fixed order.
 */
import { and, asc, desc, eq, ne } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import { registrationOn } from '#shared/tesvik/teknokent/window.ts';
import type { Db } from '../../../connection.ts';
import {
  destekProjects,
  tgbActivities,
  tgbCalculations,
  tgbEvents,
  tgbExpenseAttributions,
  tgbIpRights,
  tgbPoolLines,
  tgbRegistrations,
  tgbRevenueAssessments,
} from '../../../schema/index.ts';
import { inList, ofKinds } from '../../conditions.ts';
import { readOnce } from '../../known-until-written.ts';
import { type CompanyFilter, type ProjectFilter, scoped } from '../destek/projects.ts';

export type TgbRegistrationRow = typeof tgbRegistrations.$inferSelect;
export type TgbEventRow = typeof tgbEvents.$inferSelect;
export type TgbActivityRow = typeof tgbActivities.$inferSelect;
export type TgbIpRightRow = typeof tgbIpRights.$inferSelect;
export type TgbCalculationRow = typeof tgbCalculations.$inferSelect;
export type TgbPoolLineRow = typeof tgbPoolLines.$inferSelect;

type Statuses = NonNullable<CompanyFilter['statuses']>;
/**
 * The default of the lists that take parent ids. A caller who wants rows of other statuses has to
 * pass its own list.
 */
const ACTIVE: Statuses = ['aktif'];

/**
 * Newest first. zoneReader keeps this order within a project, because Map.groupBy leaves rows in
 * the order in which it meets them.
 */
export const listTgbRegistrations = readOnce((db, filter: ProjectFilter): TgbRegistrationRow[] =>
  db
    .select()
    .from(tgbRegistrations)
    .where(scoped(tgbRegistrations, filter))
    .orderBy(desc(tgbRegistrations.createdAt), asc(tgbRegistrations.id))
    .all(),
);

/** By project and day: the registration under which the project was then in a zone. */
export function zoneReader(db: Db, filter: Omit<ProjectFilter, 'statuses'>) {
  // The rows are read and grouped once, when the reader is made, so many lookups cost one query. A
  // registration written later is not seen by a reader that already exists.
  const rows = Map.groupBy(listTgbRegistrations(db, filter), ({ projectId }) => projectId);
  return (projectId: string, day: string): TgbRegistrationRow | undefined =>
    registrationOn(rows.get(projectId) ?? [], day);
}

/** The registrations with the names of their projects. */
export const listTgbProjects = (db: Db, filter: CompanyFilter) =>
  db
    .select({
      id: tgbRegistrations.id,
      companyId: tgbRegistrations.companyId,
      zoneName: tgbRegistrations.zoneName,
      stage: tgbRegistrations.stage,
      code: destekProjects.code,
      title: destekProjects.title,
    })
    .from(tgbRegistrations)
    .innerJoin(destekProjects, eq(destekProjects.id, tgbRegistrations.projectId))
    .where(scoped(tgbRegistrations, filter))
    .orderBy(asc(destekProjects.code), asc(tgbRegistrations.id))
    .all();

/** In the order in which they happened. */
export const listTgbEvents = (
  db: Db,
  registrationIds: readonly string[],
  statuses: Statuses = ACTIVE,
): TgbEventRow[] =>
  registrationIds.length
    ? db
        .select()
        .from(tgbEvents)
        .where(and(inList(tgbEvents.registrationId, registrationIds), ofKinds(tgbEvents.status, statuses)))
        .orderBy(asc(tgbEvents.eventDate), asc(tgbEvents.createdAt), asc(tgbEvents.id))
        .all()
    : [];

export const listTgbActivities = (db: Db, filter: ProjectFilter): TgbActivityRow[] =>
  db
    .select()
    .from(tgbActivities)
    .where(scoped(tgbActivities, filter))
    .orderBy(asc(tgbActivities.name), asc(tgbActivities.id))
    .all();

export const listTgbIpRights = (db: Db, filter: ProjectFilter): TgbIpRightRow[] =>
  db
    .select()
    .from(tgbIpRights)
    .where(scoped(tgbIpRights, filter))
    .orderBy(asc(tgbIpRights.title), asc(tgbIpRights.id))
    .all();

/** The latest period first. */
export const listTgbCalculations = readOnce((db, filter: CompanyFilter): TgbCalculationRow[] =>
  db
    .select()
    .from(tgbCalculations)
    .where(scoped(tgbCalculations, filter))
    .orderBy(desc(tgbCalculations.periodTo), desc(tgbCalculations.periodFrom), asc(tgbCalculations.id))
    .all(),
);

/**
 * Without calculations there is nothing to ask, so no query runs. The order is by description
 * across all the calculations given; a caller who passed several has to group the lines by
 * calculationId.
 */
export const listTgbPoolLines = (
  db: Db,
  calculationIds: readonly string[],
  statuses: Statuses = ACTIVE,
): TgbPoolLineRow[] =>
  calculationIds.length
    ? db
        .select()
        .from(tgbPoolLines)
        .where(
          and(inList(tgbPoolLines.calculationId, calculationIds), ofKinds(tgbPoolLines.status, statuses)),
        )
        .orderBy(asc(tgbPoolLines.description), asc(tgbPoolLines.id))
        .all()
    : [];

/**
 * What activeOf needs of a table. The parent's column is passed apart, since it differs from table
 * to table: projectId, revenueId or expenseId.
 */
interface ParentedTable {
  status: SQLiteColumn;
  id: SQLiteColumn;
}
/**
 * exceptId leaves one row out, so a record that is being changed does not find itself as its own
 * rival.
 */
const activeOf = (table: ParentedTable, parent: SQLiteColumn, parentId: string, exceptId: string) =>
  and(eq(parent, parentId), eq(table.status, 'aktif'), ne(table.id, exceptId));

/**
 * get reads one row and no order is set, so the answer is definite only while a project has at
 * most one active registration besides the excepted one.
 */
export const findActiveTgbRegistration = (db: Db, projectId: string, exceptId = '') =>
  db
    .select()
    .from(tgbRegistrations)
    .where(activeOf(tgbRegistrations, tgbRegistrations.projectId, projectId, exceptId))
    .get();

/**
 * Searched by the revenue, not by the assessment's own id: undefined means that the revenue has no
 * active assessment.
 */
export const findActiveAssessment = (db: Db, revenueId: string) =>
  db
    .select()
    .from(tgbRevenueAssessments)
    .where(activeOf(tgbRevenueAssessments, tgbRevenueAssessments.revenueId, revenueId, ''))
    .get();

export const findActiveAttribution = (db: Db, expenseId: string) =>
  db
    .select()
    .from(tgbExpenseAttributions)
    .where(activeOf(tgbExpenseAttributions, tgbExpenseAttributions.expenseId, expenseId, ''))
    .get();
