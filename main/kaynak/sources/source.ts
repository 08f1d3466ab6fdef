/*
 * Holds what the handlers of data sources have in common: finding a source that the caller may
 * use, reading and changing its options, building its view and writing its audit entry. The
 * options live as JSON in one column, and optionsOf is the way in for both withOptions and
 * sourceDto. The view is put together from the row, its profile, its last run, its restored backup
 * and its secret's presence, then passed through the shared schema.
 */
import { win32 } from 'node:path';
import { z } from 'zod';
import { type DataSource, dataSourceSchema, programGroupSchema } from '#shared/contracts/kaynak/kaynak.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { connectionTestResultSchema } from '#shared/kaynak/sql/permissions.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { dataSources, sourceBackups, sourceProfiles } from '../../db/schema/index.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import type { SourceBackupRow } from '../../db/stores/kaynak/source-backups.ts';
import { listSourceSyncs } from '../../db/stores/kaynak/source-syncs.ts';
import type { AuditRequest, HandlerContext } from '../../router/context.ts';
import { hasSecret } from '../../security/sealed-secrets.ts';
import { classifySqlHost } from '../sql/host-scope.ts';
import { serverKey } from '../sql/target.ts';

/**
 * Throws unless the source exists, belongs to a company that the caller may reach and isn't
 * archived. A caller that must work on archived sources says so with allowArchived.
 */
export function requireSource(
  ctx: HandlerContext,
  id: string,
  { allowArchived = false } = {},
): DataSourceRow {
  const source = findById(ctx, dataSources, id);
  if (!source) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Veri kaynağı'));
  // Comes before the archive check, so a caller without access gets the access error and isn't
  // told the source's status.
  ctx.assertCompanyAccess(source.companyId);
  if (source.status === 'arsiv' && !allowArchived)
    throw new ZvError('DOGRULAMA', 'Veri kaynağı arşivde; işlem yapılamaz.');
  return source;
}

/** The restored backup that the source reads now. */
export const backupOf = (db: Db, { backupId }: DataSourceRow): SourceBackupRow | undefined =>
  backupId ? findById({ db }, sourceBackups, backupId) : undefined;

/** As of when a source that is read now tells: a backup holds nothing later than itself. */
export const readingTime = (db: Db, source: DataSourceRow, now: string): Date =>
  new Date(backupOf(db, source)?.backupDate ?? now);

/** Several writers share the column, each with its own keys. */
const optionsSchema = z.looseObject({
  schedulePeriodId: z.string().nullish(),
  watchFolder: z.string().nullish(),
  programGroup: programGroupSchema.nullish(),
  crossCheck: z.unknown().optional(),
  /** Whose books the source brings, where the program may hold several firms of the company. */
  firma: z.object({ anahtar: z.string(), ad: z.string() }).nullish(),
});

/**
 * Text that doesn't fit the schema gives no options rather than an error. One key of a wrong type
 * is enough: {"watchFolder":5,"schedulePeriodId":"p"} yields an empty object.
 */
export const optionsOf = ({
  optionsJson,
}: Pick<DataSourceRow, 'optionsJson'>): z.output<typeof optionsSchema> =>
  optionsSchema.safeParse(parseJson(optionsJson)).data ?? {};

/** The column's new text: the other keys stay as they are. */
export const withOptions = (
  source: Pick<DataSourceRow, 'optionsJson'>,
  changes: z.input<typeof optionsSchema>,
): string => JSON.stringify({ ...optionsOf(source), ...changes });

/** The schema drops the columns that the view doesn't name. */
export function sourceDto(db: Db, row: DataSourceRow): DataSource {
  // The secret's reference and the two raw JSON texts are taken out here so that the spread below
  // can't carry them into the view. The database's name goes in under another key.
  const { secretRef, optionsJson, lastTestResult, databaseName, ...columns } = row;
  const options = optionsOf({ optionsJson });
  const profile = row.profileId ? findById({ db }, sourceProfiles, row.profileId) : undefined;
  const [sync] = listSourceSyncs(db, row.id, 1);
  // The view shows the last part of the path: D:\Zirve\Yedek gives Yedek. A bare drive has no last
  // part, so D:\ is shown whole. The win32 rules split backslashes on every platform.
  const folder = options.watchFolder;
  return dataSourceSchema.parse({
    ...columns,
    database: databaseName,
    hasSecret: hasSecret(db, secretRef ?? ''),
    addressScope: row.accessMode === 'yedek_yerel' ? 'yerel' : classifySqlHost(row.host),
    serverKey: serverKey(row),
    profileName: profile?.name ?? null,
    profileVerified: profile?.verified ?? null,
    lastTest: connectionTestResultSchema.safeParse(parseJson(lastTestResult ?? '')).data ?? null,
    schedulePeriodId: options.schedulePeriodId ?? null,
    watchFolderLabel: folder ? win32.basename(folder) || folder : null,
    lastSync: sync ? { ...sync, at: sync.startedAt } : null,
    backup: backupOf(db, row) ?? null,
    programGroup: options.programGroup ?? null,
  } satisfies DataSource);
}

/**
 * The entry is filed under the source's own company, taken from the row.
 */
export function auditSource(
  ctx: Pick<HandlerContext, 'audit'>,
  { id, companyId }: DataSourceRow,
  change: Pick<AuditRequest, 'before' | 'after'>,
): void {
  ctx.audit({ entityTable: 'data_sources', entityId: id, companyId, ...change });
}
