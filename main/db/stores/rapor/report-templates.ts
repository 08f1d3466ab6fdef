/*
 * Reads report templates from the database: a single one by its id, a list sorted by name, or
 * those marked as default.
 */
import { asc, eq } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { reportTemplates } from '../../schema/index.ts';
import { unlessArchived } from '../conditions.ts';

export type ReportTemplateRow = typeof reportTemplates.$inferSelect;

/**
 * The status is not looked at, so an archived template is still found by its id. An unknown id
 * gives undefined.
 */
export const getReportTemplate = (db: Db, id: string): ReportTemplateRow | undefined =>
  db.select().from(reportTemplates).where(eq(reportTemplates.id, id)).get();

export const listReportTemplates = (
  db: Db,
  { includeArchived }: { includeArchived?: boolean } = {},
): ReportTemplateRow[] =>
  db
    .select()
    .from(reportTemplates)
    .where(unlessArchived(reportTemplates.status, includeArchived))
    .orderBy(asc(reportTemplates.name))
    .all();

/** At most one for each report code. */
export const listDefaultReportTemplates = (db: Db): ReportTemplateRow[] =>
  db.select().from(reportTemplates).where(eq(reportTemplates.isDefault, true)).all();
