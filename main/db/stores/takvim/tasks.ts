import { and, asc, eq, ne } from 'drizzle-orm';
import type { TaskStatus } from '#shared/nakit/tasks.ts';
import type { Db } from '../../connection.ts';
import { tasks } from '../../schema/index.ts';
import { inList, ofCompaniesOrNone, ofKinds, same, sameOrEmpty, within } from '../conditions.ts';

export type TaskRow = typeof tasks.$inferSelect;

export interface TaskFilter {
  /** Tasks of these companies and of none. */
  companyScope?: readonly string[] | null;
  statuses?: readonly TaskStatus[];
  assigneeUserId?: string;
  /** Due on that day at the latest; leaves out tasks without a date. */
  dueUntil?: string;
}

/** Tasks without a date first, then what is due first. */
export const listTasks = (
  db: Db,
  { companyScope, statuses, assigneeUserId, dueUntil }: TaskFilter = {},
): TaskRow[] =>
  db
    .select()
    .from(tasks)
    .where(
      and(
        ofCompaniesOrNone(tasks.companyId, companyScope),
        ofKinds(tasks.status, statuses),
        same(tasks.assigneeUserId, assigneeUserId),
        within(tasks.dueDate, undefined, dueUntil),
      ),
    )
    .orderBy(asc(tasks.dueDate), asc(tasks.id))
    .all();

export const findTasks = (db: Db, ids: readonly string[]): TaskRow[] =>
  db.select().from(tasks).where(inList(tasks.id, ids)).all();

interface TaskSource {
  /** Null for what concerns no company. */
  companyId: string | null;
  sourceScreen: string;
  sourceKeys: readonly string[];
}

/** The tasks that were raised from these steps of a screen and not cancelled, oldest first. */
export const listTasksBySource = (db: Db, { companyId, sourceScreen, sourceKeys }: TaskSource): TaskRow[] =>
  db
    .select()
    .from(tasks)
    .where(
      and(
        sameOrEmpty(tasks.companyId, companyId),
        eq(tasks.sourceScreen, sourceScreen),
        inList(tasks.sourceKey, sourceKeys),
        ne(tasks.status, 'iptal'),
      ),
    )
    .orderBy(asc(tasks.createdAt), asc(tasks.id))
    .all();
