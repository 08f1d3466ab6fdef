import { sirketBulunamadi, ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../connection.ts';
import type { RepoContext } from '../history/save.ts';
import { companies, settings, uploadedFiles } from '../schema/index.ts';
import { inList } from '../stores/conditions.ts';
import { removeRecord } from '../stores/removal.ts';
import { getCompany } from '../stores/sirket/companies.ts';
import { withoutDeleteGuards } from './delete-guards.ts';
import { keysOf } from './keys.ts';
import { companyPurgePlan, type PurgeEdge } from './plan.ts';
import { distributeKeptFiles } from './shared-files.ts';
import { type PurgeSummary, type StoredFile, summarizeCompanyPurge } from './summary.ts';

export const COMPANY_CHANGED_MESSAGE =
  'Önizlemeden sonra şirketin kayıtları değişti; silme yapılmadı. Pencereyi kapatıp sayımı yeniden görün.';

export interface PurgeOrder {
  id: string;
  /** The version and the fingerprint that the user saw. */
  version: number;
  fingerprint: string;
  reason: string;
}

/**
 * Deletes the company and everything that belongs to it, within the caller's transaction. `assertAllowed` refuses what
 * must not go now.
 */
export function purgeCompany(
  repo: RepoContext,
  { id, version, fingerprint, reason }: PurgeOrder,
  assertAllowed: (summary: PurgeSummary) => void,
): { summary: PurgeSummary; deletedRows: number } {
  const { db } = repo;
  const company = getCompany(db, id);
  if (!company) throw sirketBulunamadi();
  const summary = summarizeCompanyPurge(db, id);
  assertAllowed(summary);
  if (company.version !== version || summary.fingerprint !== fingerprint)
    throw new ZvError('DOGRULAMA', COMPANY_CHANGED_MESSAGE);

  const { tables, edges } = companyPurgePlan();
  // Records of the company may name a file that is handed over or dropped before they are deleted themselves.
  db.statements.prepare('PRAGMA defer_foreign_keys = ON').run();
  return withoutDeleteGuards(db, tables, () => {
    const droppedFiles = distributeKeptFiles(repo, id, reason);
    dropReferences(db, edges);
    emptyVersions(db, id, summary.settingsKeys);
    const deletedRows = tables.reduce((total, table) => total + deleteCollected(db, table), 0);
    db.delete(settings).where(inList(settings.key, summary.settingsKeys)).run();
    removeRecord(repo, companies, company, reason);
    emptyVersionsOf(db, 'companies', 'SELECT ?', id);
    const storedFiles = withoutUser(db, [...summary.storedFiles, ...droppedFiles]);
    return { summary: { ...summary, storedFiles }, deletedRows };
  });
}

/** A record that stays with another company, such as a report of a schedule, no longer names what goes. */
function dropReferences(db: Db, edges: readonly PurgeEdge[]): void {
  // Files that others use have been handed over.
  for (const { child, childColumn, parent, parentColumn } of edges)
    if (parent !== 'uploaded_files')
      db.statements
        .prepare(
          `UPDATE "${child}" SET "${childColumn}" = NULL
           WHERE "${childColumn}" IN (SELECT "${parentColumn}" FROM "${parent}" WHERE rowid IN ${keysOf(parent)})
             AND rowid NOT IN ${keysOf(child)}`,
        )
        .run();
}

const emptyVersionsOf = (db: Db, table: string, recordIds: string, given: string) =>
  db.statements
    .prepare(
      `UPDATE record_history SET payload_json = '{}' WHERE table_name = '${table}' AND record_id IN (${recordIds})`,
    )
    .run(given);

/** The history goes on telling that there were versions, no more what they held: names of customers and employees. */
function emptyVersions(db: Db, companyId: string, settingsKeys: readonly string[]): void {
  const { tables, columns } = companyPurgePlan();
  for (const table of tables)
    if (columns.get(table)?.has('id'))
      emptyVersionsOf(
        db,
        table,
        `SELECT id FROM "${table}" WHERE ? <> '' AND rowid IN ${keysOf(table)}`,
        companyId,
      );
  emptyVersionsOf(db, 'settings', 'SELECT value FROM json_each(?)', JSON.stringify(settingsKeys));
  // Of records that were deleted before the company.
  db.statements
    .prepare(
      `UPDATE record_history SET payload_json = '{}' WHERE json_extract(payload_json, '$.companyId') = ?`,
    )
    .run(companyId);
}

const deleteCollected = (db: Db, table: string): number =>
  Number(db.statements.prepare(`DELETE FROM "${table}" WHERE rowid IN ${keysOf(table)}`).run().changes);

/** The stored files that no row names any more, each once. */
function withoutUser(db: Db, files: readonly StoredFile[]): StoredFile[] {
  const byKey = new Map(files.map(({ id, storageKey }) => [storageKey, { id, storageKey }]));
  const used = db
    .select({ key: uploadedFiles.storageKey })
    .from(uploadedFiles)
    .where(inList(uploadedFiles.storageKey, [...byKey.keys()]))
    .all();
  for (const { key } of used) byKey.delete(key);
  return [...byKey.values()];
}
