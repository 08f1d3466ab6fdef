import { createHash } from 'node:crypto';
import { asc, eq, min, sql } from 'drizzle-orm';
import type { Db } from '../connection.ts';
import { dataSources, generatedReports, settings, uploadedFiles } from '../schema/index.ts';
import { listSourceBackups, type SourceBackupRow } from '../stores/kaynak/source-backups.ts';
import type { RecordCount } from '../stores/linkage.ts';
import { listCompanySettings } from '../stores/settings.ts';
import { closedMonthsOf, listFiscalPeriods } from '../stores/sirket/periods.ts';
import { collectKeys, isCollected, keysOf, PURGE_KEYS } from './keys.ts';
import { type CompanyPurgePlan, companyPurgePlan } from './plan.ts';

/** Work that the program is doing now. A person's task of that status is no hindrance. */
export const COMPANY_PURGE_ACTIVE_STATUSES: Readonly<Record<string, readonly string[]>> = {
  derivation_runs: ['suruyor'],
};

export interface StoredFile {
  /** The first of the rows that name it. */
  id: string;
  storageKey: string;
}

/** What goes with a company, and what stands beside it. */
export interface PurgeSummary {
  companyId: string;
  /** The fullest table first. */
  tables: RecordCount[];
  totalRows: number;
  settingsKeys: string[];
  /** Stored files that no other row uses. */
  storedFiles: StoredFile[];
  /** Databases to which backups of an accounting program were restored. */
  sourceCopies: SourceBackupRow[];
  reportFiles: string[];
  activeRows: RecordCount[];
  closedPeriods: number;
  closedMonths: number;
  /** Differs once a row has come or gone. */
  fingerprint: string;
}

export function summarizeCompanyPurge(db: Db, companyId: string): PurgeSummary {
  const plan = companyPurgePlan();
  collectKeys(db, plan, companyId);
  return readSummary(db, plan, companyId);
}

/** Sums up the rows that are collected now. */
export function readSummary(db: Db, plan: CompanyPurgePlan, companyId: string): PurgeSummary {
  const tables = countCollected(db);
  const settingsKeys = settingsKeysOf(db, companyId);
  return {
    companyId,
    tables,
    totalRows: tables.reduce((total, { count }) => total + count, 0),
    settingsKeys,
    storedFiles: storedFilesToDelete(db),
    sourceCopies: listSourceBackups(db, { companyId, statuses: ['geri_yuklendi'] }),
    reportFiles: db
      .select({ path: generatedReports.filePath })
      .from(generatedReports)
      .where(isCollected(generatedReports))
      .orderBy(asc(generatedReports.id))
      .all()
      .map(({ path }) => path),
    activeRows: tables
      .filter(({ table }) => plan.columns.get(table)?.has('status'))
      .map(({ table }) => ({ table, count: countActive(db, table) }))
      .filter(({ count }) => count),
    // A period archived closed is still closed.
    closedPeriods: listFiscalPeriods(db, companyId, { includeArchived: true }).filter(
      ({ status, archivedFrom }) => [status, archivedFrom].includes('kapali'),
    ).length,
    closedMonths: closedMonthsOf(db, [companyId]).get(companyId)?.length ?? 0,
    fingerprint: fingerprintOf(companyId, tables, settingsKeys),
  };
}

const countCollected = (db: Db): RecordCount[] =>
  db.statements
    .prepare(`SELECT tbl, count(*) AS count FROM ${PURGE_KEYS} GROUP BY tbl ORDER BY count DESC, tbl`)
    .all()
    .map(({ tbl, count }) => ({ table: String(tbl), count: Number(count) }));

function countActive(db: Db, table: string): number {
  const row = db.statements
    .prepare(
      `SELECT count(*) AS count FROM "${table}" WHERE rowid IN ${keysOf(table)} AND status IN (SELECT value FROM json_each(?))`,
    )
    .get(JSON.stringify(COMPANY_PURGE_ACTIVE_STATUSES[table] ?? []));
  return Number(row?.count);
}

/** Several rows may name one stored file: it goes with the last of them. */
const storedFilesToDelete = (db: Db): StoredFile[] =>
  db
    .select({ id: sql<string>`${min(uploadedFiles.id)}`, storageKey: uploadedFiles.storageKey })
    .from(uploadedFiles)
    .groupBy(uploadedFiles.storageKey)
    .having(sql`min(${isCollected(uploadedFiles)})`)
    .orderBy(asc(uploadedFiles.storageKey))
    .all();

/** The company's settings and the sealed passwords of its data sources. */
function settingsKeysOf(db: Db, companyId: string): string[] {
  const secrets = db
    .select({ key: settings.key })
    .from(settings)
    .innerJoin(dataSources, eq(dataSources.secretRef, settings.key))
    .where(isCollected(dataSources))
    .all();
  const keys = [...listCompanySettings(db, companyId), ...secrets].map(({ key }) => key);
  return [...new Set(keys)].sort();
}

function fingerprintOf(companyId: string, counts: readonly RecordCount[], settingsKeys: readonly string[]) {
  const tables = counts
    .map(({ table, count }) => ({ table, count }))
    .sort((a, b) => (a.table < b.table ? -1 : 1));
  const text = JSON.stringify({ companyId, tables, settingsKeys });
  return createHash('sha256').update(text).digest('hex').slice(0, 32);
}
