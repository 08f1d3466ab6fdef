/*
 * Lets the user choose backup files and opens a session for each, whose token a later restore
 * order carries. A single pick belongs to one company, while a multiple pick belongs to none yet.
 * Both run the same job, which inspects and hashes the files one after another, and the sessions
 * are opened from its results. The view made of a session adds what the user should know before
 * restoring: an earlier copy of the same file, or a missing log.
 */
import { basename } from 'node:path';
import { BACKUP_MULTI_PICK_LIMIT, type BackupSessionView } from '#shared/contracts/kaynak/yedek.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { SourceBackupRow } from '../../db/stores/kaynak/source-backups.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { inspectBackupFileGms, sha256File } from './inspect.ts';
import { NO_LOG_FILE } from './restore.ts';
import type { BackupSession } from './sessions.ts';

/**
 * These only narrow the file window. The second entry lets any file through, and the inspection
 * decides what it is.
 */
const BACKUP_FILTERS = [
  { name: 'Muhasebe programı yedeği', extensions: ['bak', 'yed', 'zip', 'rar', '7z', 'mdf'] },
  { name: 'Tüm dosyalar', extensions: ['*'] },
];

/** Opens no session until every file has been read. */
async function openSessions(
  runtime: KaynakRuntime,
  ctx: HandlerContext,
  { jobId, companyId }: { jobId: string; companyId: string | null },
  paths: readonly string[],
): Promise<BackupSession[]> {
  const userId = ctx.requireUser().id;
  const files = await runtime.jobs.run(jobId, userId, async ({ signal, progress }) => {
    const read = [];
    for (const [index, path] of paths.entries()) {
      const fileName = basename(path);
      // A company is given only for a single pick, which needs no file name or count in its
      // progress text.
      const step = companyId
        ? 'Yedek dosyasının özeti (SHA-256) hesaplanıyor'
        : `${fileName} dosyasının özeti (SHA-256) hesaplanıyor (${index + 1} / ${paths.length})`;
      const { companion, ...inspection } = await inspectBackupFileGms(path);
      // Each file has an equal share of the bar, whatever its size: halfway through the second of
      // four files it stands at (1 + 0.5) / 4 = 0.375.
      const sha256 = await sha256File(path, (done) => progress(step, (index + done) / paths.length), signal);
      read.push({ ...inspection, path, fileName, companionPath: companion, sha256 });
    }
    return read;
  });
  return files.map((file) =>
    runtime.sessions.open({ ...file, userId, companyId, openedAtMs: ctx.nowDate.getTime() }),
  );
}

export async function pickBackup(
  runtime: KaynakRuntime,
  order: { jobId: string; companyId: string },
  ctx: HandlerContext,
) {
  const path = await runtime.pickFile('Muhasebe programının yedek dosyasını seçin', BACKUP_FILTERS);
  // Without a chosen file no job is started and the answer is an empty list.
  return path ? openSessions(runtime, ctx, order, [path]) : [];
}

export async function pickBackups(runtime: KaynakRuntime, jobId: string, ctx: HandlerContext) {
  const title = 'Muhasebe programının yedek dosyalarını seçin (birden çok seçilebilir)';
  const paths = await runtime.pickFiles(title, BACKUP_FILTERS);
  // Counted before the job starts, so an oversized selection costs no hashing.
  if (paths.length > BACKUP_MULTI_PICK_LIMIT)
    throw new ZvError(
      'DOGRULAMA',
      `Tek seferde en çok ${BACKUP_MULTI_PICK_LIMIT} yedek dosyası seçilebilir; ${paths.length} dosya seçtiniz. Kalan dosyaları ikinci seçimle ekleyin.`,
    );
  // With a null company, `restorePicked` skips its check that the backup was chosen for the
  // company in the order.
  return openSessions(runtime, ctx, { jobId, companyId: null }, paths);
}

/**
 * One sentence for two places: a warning in the session's view, and the refusal when a restore is
 * ordered all the same.
 */
export const restoredAlready = ({ databaseName }: SourceBackupRow): string =>
  `Bu yedek (aynı SHA-256) ${databaseName} adıyla zaten geri yüklendi; ikinci kez geri yüklenmez. Önce o kopyayı silin.`;

/** `copy` is the one that was made of the same file before. */
export function sessionView(session: BackupSession, copy: SourceBackupRow | undefined): BackupSessionView {
  // The file's path stays out of the view; the token stands for it.
  const { token, fileName, sizeBytes, modifiedAt, format, sha256 } = session;
  return {
    token,
    fileName,
    sizeBytes,
    modifiedAt,
    format,
    sha256,
    innerFileName: null,
    alreadyRestored: copy
      ? { backupId: copy.id, databaseName: copy.databaseName, restoredAt: copy.restoredAt }
      : null,
    warnings: [
      ...(format.format === 'mdf' && !session.companionPath ? [NO_LOG_FILE] : []),
      ...(copy ? [restoredAlready(copy)] : []),
    ],
  };
}
