import { and, eq, isNotNull, lte, max, or, type SQL, sql } from 'drizzle-orm';
import type { Db } from '../../connection.ts';
import { analysisRuns, generatedReports, ledgerBatches } from '../../schema/index.ts';
import { inList, newestFirst, same, unlessArchived } from '../conditions.ts';

export type GeneratedReportRow = typeof generatedReports.$inferSelect;

const { companyId, companyIdsJson, createdBy, moduleId, needsJson, reportCode } = generatedReports;

/** A company of the report's list for which the condition on `value` holds. */
const listsCompany = (condition: SQL): SQL =>
  sql`EXISTS (SELECT 1 FROM json_each(${companyIdsJson}) WHERE ${condition})`;

/** Who asks for saved reports. */
export interface ReportViewer {
  /** None for all companies. */
  scope?: readonly string[] | null;
  viewerId?: string | null;
  /** Which reports he may produce himself; without it all of them. */
  producible?: {
    modules: readonly string[];
    /** All that a report's needs may name. */
    rights: readonly string[];
    closedCodes: readonly string[];
    /** Reports that may hold more than he can read, as long as the file doesn't tell. */
    doubtfulCodes: readonly string[];
  };
}

const mayProduce = (
  { modules, rights, closedCodes, doubtfulCodes }: NonNullable<ReportViewer['producible']>,
  viewerId: ReportViewer['viewerId'],
): SQL =>
  sql`(${inList(moduleId, modules)} AND NOT ${inList(reportCode, closedCodes)}
    AND CASE WHEN ${needsJson} IS NULL
      THEN ${createdBy} = ${viewerId ?? null} OR (${inList(moduleId, rights)} AND NOT ${inList(reportCode, doubtfulCodes)})
      ELSE NOT EXISTS (SELECT 1 FROM json_each(${needsJson})
        WHERE value NOT IN (SELECT value FROM json_each(${JSON.stringify(rights)}))) END)`;

/**
 * Which reports a user may see: those that he may produce and that tell of no company outside his scope. A report that
 * tells of no company at all is only its maker's.
 */
export const generatedReportVisibility = ({ scope, viewerId, producible }: ReportViewer): SQL | undefined =>
  and(producible && mayProduce(producible, viewerId), ofScope(scope, viewerId));

const ofScope = (scope: ReportViewer['scope'], viewerId: ReportViewer['viewerId']): SQL | undefined =>
  scope
    ? sql`CASE WHEN ${companyId} IS NULL AND NOT ${listsCompany(sql`1`)}
        THEN ${createdBy} = ${viewerId ?? null}
        ELSE (${companyId} IS NULL OR ${inList(companyId, scope)})
          AND NOT ${listsCompany(sql`value NOT IN (SELECT value FROM json_each(${JSON.stringify(scope)}))`)} END`
    : undefined;

export interface GeneratedReportFilter extends ReportViewer {
  reportCode?: string;
  /** Reports of which it is the company or one of several. */
  companyId?: string;
  /** Those of which this holds; without it all. */
  matches?: (row: GeneratedReportRow) => boolean;
  limit: number;
}

export function listGeneratedReports(db: Db, filter: GeneratedReportFilter): GeneratedReportRow[] {
  const { matches, limit } = filter;
  const query = db
    .select()
    .from(generatedReports)
    .where(
      and(
        unlessArchived(generatedReports.status),
        same(generatedReports.reportCode, filter.reportCode),
        filter.companyId === undefined
          ? undefined
          : or(eq(companyId, filter.companyId), listsCompany(sql`value = ${filter.companyId}`)),
        generatedReportVisibility(filter),
      ),
    )
    .orderBy(...newestFirst(generatedReports));
  return matches ? query.all().filter(matches).slice(0, limit) : query.limit(limit).all();
}

export const isGeneratedReportVisible = (db: Db, id: string, viewer: ReportViewer): boolean =>
  db
    .select({ id: generatedReports.id })
    .from(generatedReports)
    .where(and(eq(generatedReports.id, id), generatedReportVisibility(viewer)))
    .get() !== undefined;

/** When the schedule last produced a report, up to a time. */
export const lastReportOfSchedule = (db: Db, scheduledReportId: string, until: string): string | null =>
  db
    .select({ at: max(generatedReports.createdAt) })
    .from(generatedReports)
    .where(
      and(eq(generatedReports.scheduledReportId, scheduledReportId), lte(generatedReports.createdAt, until)),
    )
    .get()?.at ?? null;

/** An analysis of which the report tells. */
const isOfReport = or(
  eq(analysisRuns.id, generatedReports.runId),
  sql`${analysisRuns.id} IN (SELECT value FROM json_each(${generatedReports.booksJson}))`,
);

/** Those of the reports one of whose analyses has been withdrawn since. */
export const findWithdrawnReports = (db: Db, ids: readonly string[]): Set<string> =>
  new Set(
    db
      .select({ id: generatedReports.id })
      .from(generatedReports)
      .innerJoin(analysisRuns, isOfReport)
      .where(and(inList(generatedReports.id, ids), isNotNull(analysisRuns.archivedAt)))
      .all()
      .map(({ id }) => id),
  );

/** Those of the reports whose period was analysed anew since, from other books or choices. */
export const findReanalysedReports = (db: Db, ids: readonly string[]): Set<string> =>
  new Set(
    db
      .select({ id: generatedReports.id })
      .from(generatedReports)
      .innerJoin(analysisRuns, isOfReport)
      .where(
        and(
          inList(generatedReports.id, ids),
          sql`EXISTS (SELECT 1 FROM analysis_runs AS later
            WHERE later.company_id = ${analysisRuns.companyId} AND later.period_id = ${analysisRuns.periodId}
              AND later.run_no > ${analysisRuns.runNo}
              AND later.status = 'tamamlandi' AND later.archived_at IS NULL
              AND (later.trial_balance_id <> ${analysisRuns.trialBalanceId}
                OR later.input_fingerprint IS NOT ${analysisRuns.inputFingerprint}))`,
        ),
      )
      .all()
      .map(({ id }) => id),
  );

/** Those of the reports whose ledgers were archived since, or read anew for some of their days. */
export const findReportsOfOldLedgers = (db: Db, ids: readonly string[]): Set<string> =>
  new Set(
    db
      .select({ id: generatedReports.id })
      .from(generatedReports)
      .innerJoin(
        ledgerBatches,
        sql`${ledgerBatches.id} IN (SELECT value FROM json_each(${generatedReports.booksJson}))`,
      )
      .where(
        and(
          inList(generatedReports.id, ids),
          sql`(${ledgerBatches.status} = 'arsiv' OR EXISTS (SELECT 1 FROM ledger_batches AS later
            WHERE later.company_id = ${ledgerBatches.companyId} AND later.kind = ${ledgerBatches.kind}
              AND later.status <> 'arsiv' AND later.created_at > ${generatedReports.createdAt}
              AND later.period_start <= ${ledgerBatches.periodEnd}
              AND later.period_end >= ${ledgerBatches.periodStart}))`,
        ),
      )
      .all()
      .map(({ id }) => id),
  );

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
