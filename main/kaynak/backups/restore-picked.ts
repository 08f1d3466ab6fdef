// A picked backup is restored, tested and given to a source.
import type { InputOf } from '#shared/contracts/define.ts';
import { INSTANCE_COPY_CONFIRM, type kaynakYedekGeriYukle } from '#shared/contracts/kaynak/yedek.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { parseAccountingDatabaseName, sameText } from '#shared/kaynak/firms/database-names.ts';
import { majorVersion } from '#shared/kaynak/sql/reader-login.ts';
import type { SqlTarget } from '#shared/kaynak/sql/task.ts';
import type { Db } from '../../db/connection.ts';
import { findActiveBackupBySha, listSourceBackups } from '../../db/stores/kaynak/source-backups.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { adminSpecOf, assertCanKeepPassword } from '../sources/reader.ts';
import { requireSource, sourceDto } from '../sources/source.ts';
import { type ReadContext, readAsJob, testConnection } from '../sql/read.ts';
import { type SqlConnectionSpec, targetOf } from '../sql/target.ts';
import { discardCopy, keepCopy, localAdminTarget, localSpec } from './copies.ts';
import { restoredAlready } from './pick.ts';
import { recordCopy, restoreAudit, type TestedCopy } from './record.ts';
import {
  assertInstanceFormat,
  type RestoreResult,
  restorableFormat,
  restoreInstanceCopy,
  restoreLocalCopy,
} from './restore.ts';
import type { BackupSession } from './sessions.ts';

type Order = InputOf<typeof kaynakYedekGeriYukle>;

/** Where a copy is made, and as whom it is read afterwards. */
interface Place {
  /**
   * Used for making the copy and, when a later step fails, for dropping it again.
   */
  adminTarget: SqlTarget;
  /**
   * Its database is filled in by `restorePicked`, as the copy's name is known only after the
   * restore.
   */
  reader: SqlConnectionSpec;
  restore(read: ReadContext): Promise<RestoreResult>;
}

/**
 * The label and the stamp go into the copy's name. The path is handed on as it is, so on an
 * instance the server itself must be able to read it there.
 */
const requestOf = ({ path, format, companionPath }: BackupSession, label: string, stamp: string) => ({
  filePath: path,
  format,
  companionPath,
  label,
  stamp,
});

/**
 * Needs no server, identity or confirmation from the order, because the copy is made and read in
 * LocalDB with the Windows sign-in.
 */
function inLocalDb(runtime: KaynakRuntime, order: Order, session: BackupSession, now: string): Place {
  return {
    adminTarget: localAdminTarget(runtime),
    reader: localSpec(null),
    restore: (read) => restoreLocalCopy(runtime, { ...read, ...requestOf(session, order.name, now) }),
  };
}

/**
 * Makes every check that needs no restored copy before it returns, so a refusal here leaves
 * nothing on the server. Two identities are in play: the temporary one makes the copy, and the one
 * in `server` reads it.
 */
function onInstance(runtime: KaynakRuntime, order: Order, session: BackupSession, now: string): Place {
  const { server, admin, confirm } = order;
  assertInstanceFormat(session.format);
  if (!server || !admin)
    throw new ZvError(
      'DOGRULAMA',
      'Ayrı kopya için sunucuyu ve dbcreator yetkili geçici kimliği yazın (saklanmaz).',
    );
  // Blanks around the word and small letters are accepted; a missing answer is refused like a
  // wrong one.
  if (confirm?.trim().toUpperCase() !== INSTANCE_COPY_CONFIRM)
    throw fieldError(
      'confirm',
      `Sunucuda ayrı bir veri tabanı açılmasını onaylamak için ${INSTANCE_COPY_CONFIRM} yazın.`,
    );
  const reader: SqlConnectionSpec = { ...server, accessMode: 'yedek_ornek' };
  // What is missing for reading the copy is said before it is made.
  targetOf(reader, runtime.tools());
  // `recordCopy` will store this password after the restore. Finding out only then that it can't
  // be kept would waste the whole run.
  if (reader.password) assertCanKeepPassword(runtime);
  const adminSpec = adminSpecOf(server, admin);
  const adminTarget = targetOf(adminSpec, runtime.tools());
  return {
    adminTarget,
    reader,
    async restore(read) {
      // The version is asked for with the temporary identity, because the statements that add the
      // reader to the copy depend on it.
      const serverMajorVersion = majorVersion((await testConnection(read, adminSpec, now)).serverVersion);
      const request = { ...read, ...requestOf(session, order.name, now) };
      return restoreInstanceCopy(runtime, { ...request, adminTarget, serverMajorVersion });
    },
  };
}

/**
 * Checks that the order may still be carried out and returns what `recordCopy` takes as its
 * reader. It is called before the restore, after it and when the records are saved, so it must
 * stay free of side effects.
 */
function readerOf({ companyId, sourceId, name, program }: Order, ctx: HandlerContext, sha256: string) {
  requireActiveCompany(ctx, companyId);
  // Looked up per company: another company's copy of the same file is no obstacle here.
  const earlier = findActiveBackupBySha(ctx.db, companyId, sha256);
  if (earlier) throw new ZvError('DOGRULAMA', restoredAlready(earlier));
  if (!sourceId) return { companyId, name, program };
  const source = requireSource(ctx, sourceId);
  if (source.companyId !== companyId) throw new ZvError('DOGRULAMA', 'Veri kaynağı başka bir şirkete ait.');
  if (source.accessMode === 'canli' || source.kind !== 'sql')
    throw new ZvError(
      'DOGRULAMA',
      'Yedek yalnız yedek kopyası okuyan bir kaynağa bağlanır; yeni kaynak açın.',
    );
  // Its older copies are dropped through the server that it names.
  if (source.accessMode === 'yedek_ornek' && source.backupId)
    throw new ZvError('DOGRULAMA', 'Önce kaynağın sunucudaki eski kopyasını silin ya da yeni kaynak açın.');
  // This is the row as just read, with its current version; an earlier reading shouldn't be kept
  // for saving.
  return source;
}

/** A source goes on with the firm that it has read so far: another one's books would take the place of its own. */
function assertSameFirm(db: Db, { sourceId }: Order, { sourceDatabaseName }: RestoreResult): void {
  // A new source has no earlier backup, so there is nothing to compare and the check passes.
  const [earlier] = sourceId ? listSourceBackups(db, { dataSourceId: sourceId }) : [];
  // Only the company part of the two names is compared. If either can't be parsed, as with a data
  // file, which tells no name, the copy is let through.
  const [own, given] = [earlier?.sourceDatabaseName, sourceDatabaseName].map(
    (name) => parseAccountingDatabaseName(name ?? '').company,
  );
  if (own && given && !sameText(own, given))
    throw new ZvError(
      'DOGRULAMA',
      `Bu yedek ${given} firmasının; kaynak ${own} firmasının kayıtlarını okuyor. Bu firma için yeni kaynak açın.`,
    );
}

/**
 * Does the long part, from the session to a tested copy, and saves no record. `recordPicked` is to
 * follow with the result; until then no record names the database.
 */
export async function restorePicked(
  runtime: KaynakRuntime,
  order: Order,
  ctx: HandlerContext,
): Promise<TestedCopy> {
  const session = runtime.sessions.get(order.token, ctx.requireUser().id, ctx.nowDate.getTime());
  const { fileName, sha256, sizeBytes, companyId } = session;
  // A backup from a multiple pick has no company and fits whichever one the order names.
  if (companyId && companyId !== order.companyId)
    throw new ZvError('DOGRULAMA', 'Bu yedek başka bir şirket için seçildi. Yedek dosyasını yeniden seçin.');
  // An unsupported format is refused here, before any server is asked.
  const file = { fileName, sha256, sizeBytes, format: restorableFormat(session.format) };
  // Called for its refusals only; the result is dropped because it may be out of date by the time
  // of saving.
  readerOf(order, ctx, sha256);
  const place = (order.mode === 'yerel' ? inLocalDb : onInstance)(runtime, order, session, ctx.now);
  // Stays undefined while the restore itself runs: if that fails, `makeCopy` has already dropped
  // what there was.
  let made: string | undefined;
  try {
    const copy = await readAsJob(runtime, ctx, order.jobId, async (read) => {
      const restored = await place.restore(read);
      // Set before the next checks, so that a copy of the wrong firm or one that fails its test is
      // dropped below.
      made = restored.databaseName;
      assertSameFirm(ctx.db, order, restored);
      const spec = { ...place.reader, database: made };
      // Tested with the identity that will read it later, not with the one that made it.
      return { file, restored, spec, test: await testConnection(read, spec, ctx.now) };
    });
    // A restore takes minutes: another may have finished meanwhile.
    readerOf(order, ctx, sha256);
    return copy;
  } catch (error) {
    // A failed drop is logged and not thrown, so the first error is the one that reaches the
    // caller.
    if (made) await discardCopy(runtime, place.adminTarget, made);
    throw error;
  }
}

/**
 * Reads the source and repeats the checks once more, then saves both rows and the audit entry. The
 * session and the mark beside the copy's files are left to later hooks.
 */
export function recordPicked(runtime: KaynakRuntime, order: Order, ctx: HandlerContext, copy: TestedCopy) {
  const { source, backup } = recordCopy(runtime, ctx.repo, readerOf(order, ctx, copy.file.sha256), copy);
  ctx.audit(restoreAudit(backup, { kip: backup.mode, kaynak: source.name }));
  // The token is given up only after the commit, so a failed save doesn't close the session.
  ctx.afterCommit(() => runtime.sessions.close(order.token));
  // If the program ends before the mark is gone, `dropAbandonedCopies` finds the recorded name and
  // removes only the mark.
  ctx.beforeAnswer(() => keepCopy(runtime, backup.databaseName));
  return { source: sourceDto(ctx.db, source), backup, warnings: copy.restored.warnings };
}
