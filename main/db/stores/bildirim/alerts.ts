import { and, asc, desc, eq, gt, lt, ne } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { findById, type RepoContext, saveWithHistory } from '../../history/save.ts';
import { type AlertSeverity, type AlertStatus, alerts, companies } from '../../schema/index.ts';
import { inList, ofCompaniesOrNone, sameOrEmpty } from '../conditions.ts';

export type AlertRow = typeof alerts.$inferSelect;

/** What an alert is about. One source has at most one alert that isn't closed. */
export interface AlertSource {
  kind: string;
  entityTable?: string | null;
  entityId?: string | null;
}

export interface NewAlert extends AlertSource {
  severity: AlertSeverity;
  title: string;
  body?: string | null;
  companyId?: string | null;
  dueDate?: string | null;
}

const ofSource = ({ kind, entityTable, entityId }: AlertSource) =>
  and(
    eq(alerts.kind, kind),
    sameOrEmpty(alerts.entityTable, entityTable ?? null),
    sameOrEmpty(alerts.entityId, entityId ?? null),
    ne(alerts.status, 'kapandi'),
  );

/** Opens an alert, unless its source has one already or its company is archived. */
export function raiseAlert(repo: RepoContext, alert: NewAlert, reason = 'Alarm taraması'): AlertRow | null {
  const { kind, severity, title, body, companyId, entityTable, entityId, dueDate } = alert;
  if (companyId && findById(repo, companies, companyId)?.status === 'arsiv') return null;
  if (findActiveAlert(repo.db, alert)) return null;
  const row = { kind, severity, title, body, companyId, entityTable, entityId, dueDate };
  return saveWithHistory(alerts, row, repo, reason);
}

/** Closes the source's open alerts and tells how many there were. */
export function resolveAlerts(repo: RepoContext, source: AlertSource, reason: string): number {
  const open = repo.db.select().from(alerts).where(ofSource(source)).all();
  for (const { id, version } of open) {
    const closed = { id, version, status: 'kapandi', resolvedAt: repo.now } as const;
    saveWithHistory(alerts, closed, repo, reason, { action: 'status' });
  }
  return open.length;
}

export const findActiveAlert = (db: Db, source: AlertSource): AlertRow | undefined =>
  db.select().from(alerts).where(ofSource(source)).get();

/** The alerts of these kinds that aren't closed. */
export const listUnresolvedAlerts = (db: Db, kinds: readonly string[]): AlertRow[] =>
  db
    .select()
    .from(alerts)
    .where(and(inList(alerts.kind, kinds), ne(alerts.status, 'kapandi')))
    .all();

/** The unread alerts that were opened after the one with that id, oldest first. */
export const listOpenAlertsAfter = (db: Db, id: string): AlertRow[] =>
  db
    .select()
    .from(alerts)
    .where(and(eq(alerts.status, 'acik'), gt(alerts.id, id)))
    .orderBy(asc(alerts.id))
    .all();

/** Removes the alerts that were closed before the time and tells how many there were. */
export const pruneClosedAlerts = (db: Db, before: string): number =>
  Number(
    db
      .delete(alerts)
      .where(and(eq(alerts.status, 'kapandi'), lt(alerts.resolvedAt, before)))
      .run().changes,
  );

export interface AlertFilter {
  statuses?: readonly AlertStatus[];
  /** Alerts of these companies and those of none; absent: of every company. */
  companyScope?: readonly string[];
  limit?: number;
}

export function listAlerts(
  db: Db,
  { statuses = ['acik', 'okundu'], companyScope, limit = 100 }: AlertFilter = {},
): AlertRow[] {
  return db
    .select()
    .from(alerts)
    .where(and(inList(alerts.status, statuses), ofCompaniesOrNone(alerts.companyId, companyScope)))
    .orderBy(desc(alerts.createdAt), desc(alerts.id))
    .limit(limit)
    .all();
}

/** A company's newest alerts of one kind, the closed ones too. */
export const listAlertsOfKind = (db: Db, kind: string, companyId: string, limit: number): AlertRow[] =>
  db
    .select()
    .from(alerts)
    .where(and(eq(alerts.kind, kind), eq(alerts.companyId, companyId)))
    .orderBy(desc(alerts.createdAt), desc(alerts.id))
    .limit(limit)
    .all();
