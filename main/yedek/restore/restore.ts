import { basename } from 'node:path';
import type { ReportProgress } from '#workers/serve-task.ts';
import { closeForWrites, type DatabaseHandle, reopenForWrites } from '../../db/connection.ts';
import { newId } from '../../db/ids.ts';
import { runRestoreTask } from '../worker-client.ts';
import type { WrittenBackup } from '../write-file.ts';
import { keepDamagedFile } from './damaged-copy.ts';
import type { OpenedBackup } from './open.ts';
import type { FormerData, RestoreOrder } from './place.ts';

interface RestoreParts {
  handle: DatabaseHandle;
  backupDir: string;
  filesDir: string;
  clock(): Date;
  takeSafetyCopy(): Promise<WrittenBackup>;
}

/** Puts an opened backup in the place of the program's data. Whatever fails, that data stays as it is. */
export async function restoreBackup(
  { folder, manifest }: OpenedBackup,
  order: RestoreOrder,
  parts: RestoreParts,
  report: ReportProgress,
): Promise<FormerData> {
  const { handle, filesDir, clock } = parts;
  closeForWrites(handle, 'Yedek geri yükleniyor; bitene kadar kayıt yapılamaz.');
  try {
    const former = await keepFormerData(parts);
    const restore = { order, former, restoreId: newId(), backupCreatedAt: manifest.createdAt };
    const now = clock().toISOString();
    await runRestoreTask('yerlestir', { ...restore, folder, live: handle.file, filesDir, now }, report);
    return former;
  } finally {
    reopenForWrites(handle);
  }
}

/** No verified copy can be made of damaged data, and that is when a restore is needed most. */
async function keepFormerData({
  handle,
  backupDir,
  clock,
  takeSafetyCopy,
}: RestoreParts): Promise<FormerData> {
  try {
    return { fileName: basename((await takeSafetyCopy()).path), damaged: false };
  } catch (error) {
    if (await runRestoreTask('saglamMi', handle.file)) throw error;
    return { fileName: basename(await keepDamagedFile(handle.file, backupDir, clock())), damaged: true };
  }
}
