import type { ReportProgress } from '#workers/serve-task.ts';
import { closeForWrites, type DatabaseHandle, reopenForWrites } from '../../db/connection.ts';
import { newId } from '../../db/ids.ts';
import { runRestoreTask } from '../worker-client.ts';
import type { WrittenBackup } from '../write-file.ts';
import type { OpenedBackup } from './open.ts';
import type { PlacedBackup } from './place.ts';

export interface RestoredBackup extends PlacedBackup {
  restoreId: string;
  /** Holds the data as it was before. */
  safetyCopy: WrittenBackup;
}

interface RestoreParts {
  handle: DatabaseHandle;
  filesDir: string;
  clock(): Date;
  takeSafetyCopy(): Promise<WrittenBackup>;
}

/** Puts an opened backup in the place of the program's data. Whatever fails, that data stays as it is. */
export async function restoreBackup(
  { folder }: OpenedBackup,
  { handle, filesDir, clock, takeSafetyCopy }: RestoreParts,
  report: ReportProgress,
): Promise<RestoredBackup> {
  const restoreId = newId();
  closeForWrites(handle, 'Yedek geri yükleniyor; bitene kadar kayıt yapılamaz.');
  try {
    const safetyCopy = await takeSafetyCopy();
    const now = clock().toISOString();
    const input = { folder, live: handle.file, filesDir, restoreId, now };
    return { ...(await runRestoreTask('yerlestir', input, report)), restoreId, safetyCopy };
  } finally {
    reopenForWrites(handle);
  }
}
