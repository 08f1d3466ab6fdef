/*
 * Keeps the reports of imports in the settings table, one row for each under a common key prefix,
 * and reads them back. A report is stored whole, checked against its schema again on reading, and
 * cut down to its main figures for lists.
 */
import { desc, like } from 'drizzle-orm';
import { type StoredLegacyReport, storedLegacyReport } from '#shared/contracts/yedek/aktarim.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { settings } from '../../db/schema/index.ts';
import { putSetting } from '../../db/stores/settings.ts';

const KEY_PREFIX = 'aktarim.rapor.';
/**
 * The limit applies before the values are checked. A row that no longer fits the schema is dropped
 * silently but still takes one of the 50 places, so fewer may come back.
 */
const SHOWN_REPORTS = 50;

export function storeReport(repo: RepoContext, report: StoredLegacyReport): void {
  putSetting(repo, KEY_PREFIX + report.id, report, { history: false });
}

export interface StoredReport extends Omit<StoredLegacyReport['totals'], 'read'> {
  id: string;
  at: string;
  by: string | null;
  fileName: string;
  sourceCreatedAt: string;
  conflict: StoredLegacyReport['conflict'];
}

/** The imports from the former program, newest first. */
export const storedReports = (db: Db): StoredLegacyReport[] =>
  db
    .select()
    .from(settings)
    .where(like(settings.key, `${KEY_PREFIX}%`))
    // Their keys end in ids, which sort by time.
    .orderBy(desc(settings.key))
    .limit(SHOWN_REPORTS)
    .all()
    .flatMap(({ valueJson }) => storedLegacyReport.safeParse(JSON.parse(valueJson)).data ?? []);

/** What other screens tell of them. */
export const listStoredReports = (db: Db): StoredReport[] =>
  storedReports(db).map(({ id, at, by, fileName, sourceCreatedAt, conflict, totals }) => {
    // StoredReport has no read count, so it is taken out before the other totals are spread.
    const { read: _, ...outcome } = totals;
    return { id, at, by, fileName, sourceCreatedAt, conflict, ...outcome };
  });
