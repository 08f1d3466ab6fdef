// The records of a copy: the backup that it was made from, and the source that reads it.
import type { ConnectionTestResult } from '#shared/kaynak/sql/permissions.ts';
import type { RestorableFormat } from '#shared/kaynak/yedek/formats.ts';
import { type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { newId } from '../../db/ids.ts';
import { dataSources, sourceBackups } from '../../db/schema/index.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import type { SourceBackupRow } from '../../db/stores/kaynak/source-backups.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { connectionColumns, storePassword, testedColumns } from '../sources/connection.ts';
import type { SqlConnectionSpec } from '../sql/target.ts';
import type { RestoreResult } from './restore.ts';

/**
 * What a finished restore hands to `recordCopy`. Nothing in it has been saved yet, but the
 * database already exists on the server.
 */
export interface TestedCopy {
  file: { fileName: string; sha256: string; sizeBytes: number; format: RestorableFormat };
  restored: RestoreResult;
  /** How the copy is read. */
  spec: SqlConnectionSpec;
  test: ConnectionTestResult;
}

/** A source as it was just read, or what a new one is to be. */
type Reader =
  DataSourceRow | (Pick<DataSourceRow, 'companyId' | 'name' | 'program'> & { optionsJson?: string });

/**
 * Kept in the history of the two rows. A caller with another occasion passes its own pair.
 */
const REASONS = { backup: 'Yedek geri yüklendi', source: 'Kaynak yedek kopyasına bağlandı' };

/**
 * Saves the source first and the backup second, under one repo context. With an `id` in the reader
 * an existing source is moved to the new copy; without one a source is created.
 */
export function recordCopy(
  runtime: KaynakRuntime,
  repo: RepoContext,
  reader: Reader,
  { file, restored, spec, test }: TestedCopy,
  reasons = REASONS,
): { source: DataSourceRow; backup: SourceBackupRow } {
  // Both ids are fixed before anything is saved, because the rows name each other and the password
  // is stored under the source's id.
  const [sourceId, backupId] = ['id' in reader ? reader.id : newId(), newId()];
  const { accessMode, ...connection } = spec;
  // Without a password nothing is stored, and `secretRef` takes over the empty value, null for a
  // local copy.
  const bound = {
    accessMode,
    ...connectionColumns(connection),
    secretRef: spec.password && storePassword(runtime, repo, sourceId, spec.password),
    backupId,
    ...testedColumns(test),
  };
  // An existing source goes in with the version it was read with, and its name and program aren't
  // passed.
  const source = saveWithHistory(
    dataSources,
    'id' in reader
      ? { id: reader.id, version: reader.version, optionsJson: reader.optionsJson, ...bound }
      : { ...reader, ...bound },
    repo,
    reasons.source,
    { createId: sourceId },
  );
  // The warnings have no column of their own: they are joined into `message`, which is null when
  // there are none. The remaining fields are saved under their own names.
  const { warnings, ...copy } = restored;
  // The company comes from the saved source, so the two rows can't differ in it. The server label
  // is host\instance, or the host alone.
  const backup = saveWithHistory(
    sourceBackups,
    {
      companyId: source.companyId,
      dataSourceId: source.id,
      ...file,
      ...copy,
      mode: accessMode === 'yedek_yerel' ? 'yerel' : 'ornek',
      serverLabel: spec.instance ? `${spec.host}\\${spec.instance}` : spec.host,
      restoredAt: repo.now,
      message: warnings.join(' ') || null,
    },
    repo,
    reasons.backup,
    { createId: backupId },
  );
  return { source, backup };
}

/**
 * Changes the record only; the database itself is dropped by `dropCopy`. The row stays, with its
 * new status and the time of the drop.
 */
export const markDropped = (
  repo: RepoContext,
  { id, version }: Pick<SourceBackupRow, 'id' | 'version'>,
  reason: string,
): SourceBackupRow =>
  saveWithHistory(sourceBackups, { id, version, status: 'silindi', droppedAt: repo.now }, repo, reason, {
    action: 'status',
  });

/** What the audit trail keeps of a restore. */
export const restoreAudit = (
  { id, companyId, fileName, sha256, databaseName }: SourceBackupRow,
  more: object,
) => ({
  entityTable: 'source_backups' as const,
  entityId: id,
  companyId,
  after: { dosya: fileName, sha256, kopya: databaseName, ...more },
});
