import { and, eq, or, type SQL, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { generatedReports } from '../../schema/index.ts';
import { inList, newestFirst, same, unlessArchived } from '../conditions.ts';

export type GeneratedReportRow = typeof generatedReports.$inferSelect;

const { companyId, companyIdsJson, createdBy } = generatedReports;

/** A company of the report's list for which the condition on `value` holds. */
const listsCompany = (condition: SQL): SQL =>
  sql`EXISTS (SELECT 1 FROM json_each(${companyIdsJson}) WHERE ${condition})`;

/**
 * Which reports a user may see. Without a scope all of them; else those that tell of no company outside it. A report
 * that tells of no company at all is only its maker's.
 */
export const generatedReportVisibility = (
  scope: readonly string[] | null | undefined,
  viewerId: string | null | undefined,
): SQL | undefined =>
  scope
    ? sql`CASE WHEN ${companyId} IS NULL AND NOT ${listsCompany(sql`1`)}
        THEN ${createdBy} = ${viewerId ?? null}
        ELSE (${companyId} IS NULL OR ${inList(companyId, scope)})
          AND NOT ${listsCompany(sql`value NOT IN (SELECT value FROM json_each(${JSON.stringify(scope)}))`)} END`
    : undefined;

export interface GeneratedReportFilter {
  reportCode?: string;
  /** Reports of which it is the company or one of several. */
  companyId?: string;
  scope?: readonly string[] | null;
  viewerId?: string | null;
  limit: number;
}

export const listGeneratedReports = (db: Db, filter: GeneratedReportFilter): GeneratedReportRow[] =>
  db
    .select()
    .from(generatedReports)
    .where(
      and(
        unlessArchived(generatedReports.status),
        same(generatedReports.reportCode, filter.reportCode),
        filter.companyId === undefined
          ? undefined
          : or(eq(companyId, filter.companyId), listsCompany(sql`value = ${filter.companyId}`)),
        generatedReportVisibility(filter.scope, filter.viewerId),
      ),
    )
    .orderBy(...newestFirst(generatedReports))
    .limit(filter.limit)
    .all();

export const isGeneratedReportVisible = (
  db: Db,
  id: string,
  { scope, viewerId }: Pick<GeneratedReportFilter, 'scope' | 'viewerId'>,
): boolean =>
  db
    .select({ id: generatedReports.id })
    .from(generatedReports)
    .where(and(eq(generatedReports.id, id), generatedReportVisibility(scope, viewerId)))
    .get() !== undefined;

/** Those of the reports over whose file a later one was saved. */
export const findReplacedReports = (db: Db, ids: readonly string[]): Set<string> =>
  new Set(
    db
      .select({ id: generatedReports.id })
      .from(generatedReports)
      .where(
        and(
          inList(generatedReports.id, ids),
          sql`EXISTS (SELECT 1 FROM generated_reports AS later
            WHERE later.file_path = generated_reports.file_path AND later.rowid > generated_reports.rowid)`,
        ),
      )
      .all()
      .map(({ id }) => id),
  );
