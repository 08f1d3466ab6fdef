/*
 * Reads report templates, the reports that companies make from them for a period, and the events
 * recorded under those reports. Reports are listed first, without their drafts, and their ids then
 * lead to the events. Two searches look for an active record with the same key, one for templates
 * and one for reports, and select only the id, which is enough to tell that one exists.
 */
import { and, asc, count, desc, eq, getTableColumns, ne } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import { tgbReportEvents, tgbReports, tgbReportTemplates } from '../../../schema/index.ts';
import { inList, ofKinds } from '../../conditions.ts';
import { type CompanyFilter, scoped } from '../destek/projects.ts';

export type TgbReportTemplateRow = typeof tgbReportTemplates.$inferSelect;
export type TgbReportRow = typeof tgbReports.$inferSelect;
export type TgbReportEventRow = typeof tgbReportEvents.$inferSelect;

type Statuses = NonNullable<CompanyFilter['statuses']>;

/**
 * Without statuses every template comes, active or not, unlike the events below, which default to
 * active ones.
 */
export const listTgbReportTemplates = (db: Db, statuses?: Statuses): TgbReportTemplateRow[] =>
  db
    .select()
    .from(tgbReportTemplates)
    .where(ofKinds(tgbReportTemplates.status, statuses))
    .orderBy(
      asc(tgbReportTemplates.zoneName),
      asc(tgbReportTemplates.name),
      asc(tgbReportTemplates.versionLabel),
    )
    .all();

/** Another active template of the same zone, name and version. */
export const findTwinTemplate = (
  db: Db,
  { zoneName, name, versionLabel }: Pick<TgbReportTemplateRow, 'zoneName' | 'name' | 'versionLabel'>,
  exceptId = '',
) =>
  db
    .select({ id: tgbReportTemplates.id })
    .from(tgbReportTemplates)
    .where(
      and(
        eq(tgbReportTemplates.zoneName, zoneName),
        eq(tgbReportTemplates.name, name),
        eq(tgbReportTemplates.versionLabel, versionLabel),
        eq(tgbReportTemplates.status, 'aktif'),
        ne(tgbReportTemplates.id, exceptId),
      ),
    )
    .get();

/**
 * Takes one column out and keeps the rest, so a column added to the table enters the list by
 * itself. A caller who needs draftJson must read it with another query.
 */
const { draftJson: _, ...listed } = getTableColumns(tgbReports);

/** Without their drafts, which can be long; the latest period first. */
export const listTgbReports = (db: Db, filter: CompanyFilter) =>
  db
    .select(listed)
    .from(tgbReports)
    .where(scoped(tgbReports, filter))
    .orderBy(desc(tgbReports.periodTo), desc(tgbReports.periodFrom), asc(tgbReports.id))
    .all();

type Period = Pick<TgbReportRow, 'companyId' | 'templateId' | 'periodFrom' | 'periodTo'>;

/**
 * All four values must match exactly. A report for January to June is not found by a search for
 * January to March, although the periods overlap.
 */
export const findActiveTgbReport = (db: Db, { companyId, templateId, periodFrom, periodTo }: Period) =>
  db
    .select({ id: tgbReports.id })
    .from(tgbReports)
    .where(
      and(
        eq(tgbReports.companyId, companyId),
        eq(tgbReports.templateId, templateId),
        eq(tgbReports.periodFrom, periodFrom),
        eq(tgbReports.periodTo, periodTo),
        eq(tgbReports.status, 'aktif'),
      ),
    )
    .get();

/**
 * Ordered by day across all the reports given, not report by report; events of one day follow the
 * order of their entry.
 */
export const listTgbReportEvents = (
  db: Db,
  reportIds: readonly string[],
  statuses: Statuses = ['aktif'],
): TgbReportEventRow[] =>
  reportIds.length
    ? db
        .select()
        .from(tgbReportEvents)
        .where(and(inList(tgbReportEvents.reportId, reportIds), ofKinds(tgbReportEvents.status, statuses)))
        .orderBy(asc(tgbReportEvents.eventDate), asc(tgbReportEvents.createdAt), asc(tgbReportEvents.id))
        .all()
    : [];

/**
 * Counts active events only. An aggregate without grouping gives one row even when nothing
 * matches, so 0 comes from the query itself; the fallback answers for the undefined in get's type.
 */
export const countTgbReportEvents = (db: Db, reportId: string): number =>
  db
    .select({ events: count() })
    .from(tgbReportEvents)
    .where(and(eq(tgbReportEvents.reportId, reportId), eq(tgbReportEvents.status, 'aktif')))
    .get()?.events ?? 0;
