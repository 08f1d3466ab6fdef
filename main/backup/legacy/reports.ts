/*
 * Keeps the reports of legacy imports as JSON values in the settings table, one row per report id
 * under a shared key prefix, and reads them back flattened for a list. Writing and listing meet in
 * that prefix: with another value, rows already stored would drop out of the list.
 */
import { desc, like } from 'drizzle-orm';
import { type LegacyImportReport, legacyImportReport } from '#shared/contracts/aktarim.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { settings } from '../../db/schema/index.ts';
import { putSetting } from '../../db/stores/settings.ts';

const KEY_PREFIX = 'aktarim.rapor.';
const SHOWN_REPORTS = 50;

export function storeReport(repo: RepoContext, report: LegacyImportReport): void {
  putSetting(repo, KEY_PREFIX + report.id, report, { history: false });
}

export interface StoredReport extends Omit<LegacyImportReport['totals'], 'read'> {
  id: string;
  at: string;
  by: string | null;
  fileName: string;
  sourceCreatedAt: string;
  conflict: LegacyImportReport['conflict'];
}

/** The imports from the former program, newest first. */
export const listStoredReports = (db: Db): StoredReport[] =>
  db
    .select()
    .from(settings)
    .where(like(settings.key, `${KEY_PREFIX}%`))
    // Their keys end in ids, which sort by time.
    .orderBy(desc(settings.key))
    .limit(SHOWN_REPORTS)
    .all()
    .flatMap(({ valueJson }) => {
      // A value that doesn't fit the schema, or has no id, is skipped after the limit was applied,
      // so the list can be shorter than 50 though older reports exist.
      const report = legacyImportReport.safeParse(JSON.parse(valueJson)).data;
      if (!report?.id) return [];
      const { id, at, by, fileName, sourceCreatedAt, conflict, totals } = report;
      const { read: _, ...outcome } = totals;
      return [{ id, at, by, fileName, sourceCreatedAt, conflict, ...outcome }];
    });
