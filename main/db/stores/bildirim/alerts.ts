import { and, asc, desc, eq, gt, lt, ne, or, sql } from 'drizzle-orm';
import type { ListedSource } from '#shared/bildirim/categories.ts';
import type { Db } from '../../connection.ts';
import { findById, type RepoContext, saveWithHistory } from '../../history/save.ts';
import { newId } from '../../ids.ts';
import { type AlertSeverity, type AlertStatus, alerts, companies } from '../../schema/index.ts';
import { inList, ofCompaniesOrNone, sameOrEmpty } from '../conditions.ts';

export type AlertRow = typeof alerts.$inferSelect;

/** What an alert is about. One source has at most one alert that isn't closed. */
export interface AlertSource {
  kind: string;
  entityTable?: string | null;
  entityId?: string | null;
  /** Whose own alert it is: the others have theirs. */
  userId?: string | null;
}

interface AlertContent {
  entityId?: string | null;
  userId?: string | null;
  severity: AlertSeverity;
  title: string;
  body?: string | null;
  companyId?: string | null;
  dueDate?: string | null;
  causes?: string | null;
  /** Whoever closed it is told again after so many days, while its cause lasts. */
  againAfterDays?: number;
}

export type NewAlert = ListedSource & AlertContent;

const about = ({ kind, entityTable, entityId, userId }: AlertSource) =>
  and(
    eq(alerts.kind, kind),
    sameOrEmpty(alerts.entityTable, entityTable ?? null),
    sameOrEmpty(alerts.entityId, entityId ?? null),
    sameOrEmpty(alerts.userId, userId ?? null),
  );
const ofSource = (source: AlertSource) => and(about(source), ne(alerts.status, 'kapandi'));
const isDismissed = and(eq(alerts.status, 'kapandi'), eq(alerts.dismissed, true));

const DAY_MS = 24 * 3_600_000;
const SEVERITIES: readonly AlertSeverity[] = ['bilgi', 'uyari', 'kritik'];

/** Whether the alert tells more than the one that a user read or closed: it has grown worse, lasts on, or something has joined it. */
export function tellsMore(
  { severity, causes, againAfterDays }: NewAlert,
  closed: AlertRow,
  now: string,
): boolean {
  if (SEVERITIES.indexOf(severity) > SEVERITIES.indexOf(closed.severity)) return true;
  const age = Date.parse(now) - Date.parse(closed.resolvedAt ?? now);
  // One closed later than now was closed while the computer's clock was ahead.
  if (againAfterDays && (age < 0 || age >= againAfterDays * DAY_MS)) return true;
  const known = new Set(closed.causes?.split(' '));
  return causes?.split(' ').some((cause) => cause && !known.has(cause)) ?? false;
}

/**
 * Opens an alert, unless its source has one already, its company is archived, or a user closed it and nothing has changed
 * since.
 */
export function raiseAlert(repo: RepoContext, alert: NewAlert, reason = 'Alarm taraması'): AlertRow | null {
  const { kind, severity, title, body, companyId, entityTable, entityId, userId, dueDate, causes } = alert;
  if (companyId && findById(repo, companies, companyId)?.status === 'arsiv') return null;
  if (findActiveAlert(repo.db, alert)) return null;
  const closed = repo.db
    .select()
    .from(alerts)
    .where(and(about(alert), isDismissed))
    .get();
  if (closed && !tellsMore(alert, closed, repo.now)) return null;
  if (closed) forgetDismissal(repo, closed, reason);
  const row = { kind, severity, title, body, companyId, entityTable, entityId, userId, dueDate, causes };
  return saveWithHistory(alerts, row, repo, reason);
}

const forgetDismissal = (repo: RepoContext, { id, version }: AlertRow, reason: string) =>
  saveWithHistory(alerts, { id, version, dismissed: false }, repo, reason);

/** Closes the source's open alerts and tells how many there were. One that a user closed may come back from now on. */
export function resolveAlerts(repo: RepoContext, source: AlertSource, reason: string): number {
  for (const closed of repo.db
    .select()
    .from(alerts)
    .where(and(about(source), isDismissed))
    .all())
    forgetDismissal(repo, closed, reason);
  const open = repo.db.select().from(alerts).where(ofSource(source)).all();
  for (const { id, version } of open) {
    const closed = { id, version, status: 'kapandi', resolvedAt: repo.now } as const;
    saveWithHistory(alerts, closed, repo, reason, { action: 'status' });
  }
  return open.length;
}

export const findActiveAlert = (db: Db, source: AlertSource): AlertRow | undefined =>
  db.select().from(alerts).where(ofSource(source)).get();

/** Those of these kinds whose cause may still last: a scan looks whether it does, also when a user closed them. */
export const listWatchedAlerts = (db: Db, kinds: readonly string[]): AlertRow[] =>
  db
    .select()
    .from(alerts)
    .where(and(inList(alerts.kind, kinds), or(ne(alerts.status, 'kapandi'), isDismissed)))
    .all();

/**
 * The unread alerts that were opened after the one with that id, oldest first. An id later than now was made while the
 * computer's clock was wrong: it hides nothing.
 */
export function listOpenAlertsAfter(db: Db, id: string): AlertRow[] {
  const now = newId();
  return db
    .select()
    .from(alerts)
    .where(and(eq(alerts.status, 'acik'), gt(alerts.id, id < now ? id : ''), lt(alerts.id, now)))
    .orderBy(asc(alerts.id))
    .all();
}

/** Removes the alerts that were closed before the time, while their cause is gone, and tells how many there were. */
export const pruneClosedAlerts = (db: Db, before: string): number =>
  Number(
    db
      .delete(alerts)
      .where(
        and(eq(alerts.status, 'kapandi'), sql`${alerts.dismissed} IS NOT 1`, lt(alerts.resolvedAt, before)),
      )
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

/** A company's newest alerts about one kind of record, the closed ones too. */
export const listAlertsAbout = (
  db: Db,
  { kind, entityTable }: ListedSource,
  companyId: string,
  limit: number,
): AlertRow[] =>
  db
    .select()
    .from(alerts)
    .where(
      and(
        eq(alerts.kind, kind),
        sameOrEmpty(alerts.entityTable, entityTable),
        eq(alerts.companyId, companyId),
      ),
    )
    .orderBy(desc(alerts.createdAt), desc(alerts.id))
    .limit(limit)
    .all();
