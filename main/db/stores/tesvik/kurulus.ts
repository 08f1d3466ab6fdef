/*
 * Reads processes and the two kinds of rows that belong to them. Company and status narrow the
 * processes only; the other two lists take process ids, so a caller lists the processes first and
 * hands their ids on. Rows of several processes come back mixed, in the order of their own ids,
 * and must be grouped by `processId`.
 */
import { and, asc, type SQL } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { kurulusDevam, kurulusProcesses, kurulusSteps } from '../../schema/index.ts';
import { inList, ofCompanies, ofKinds } from '../conditions.ts';

export type KurulusProcessRow = typeof kurulusProcesses.$inferSelect;
export type KurulusStepRow = typeof kurulusSteps.$inferSelect;
export type KurulusDevamRow = typeof kurulusDevam.$inferSelect;

interface ProcessFilter {
  companyIds?: readonly string[] | undefined;
  statuses?: readonly KurulusProcessRow['status'][] | undefined;
}

/**
 * When neither part sets a condition, `and` gives undefined, and `where` then leaves the query
 * unfiltered.
 */
const conditions = ({ companyIds, statuses }: ProcessFilter): SQL | undefined =>
  and(ofCompanies(kurulusProcesses.companyId, companyIds), ofKinds(kurulusProcesses.status, statuses));

/** Ids grow with time: the oldest process comes first. */
export const listKurulusProcesses = (db: Db, filter: ProcessFilter): KurulusProcessRow[] =>
  db.select().from(kurulusProcesses).where(conditions(filter)).orderBy(asc(kurulusProcesses.id)).all();

export const listKurulusSteps = (db: Db, processIds: readonly string[]): KurulusStepRow[] =>
  db
    .select()
    .from(kurulusSteps)
    .where(inList(kurulusSteps.processId, processIds))
    .orderBy(asc(kurulusSteps.id))
    .all();

export const listKurulusDevam = (db: Db, processIds: readonly string[]): KurulusDevamRow[] =>
  db
    .select()
    .from(kurulusDevam)
    .where(inList(kurulusDevam.processId, processIds))
    .orderBy(asc(kurulusDevam.id))
    .all();
