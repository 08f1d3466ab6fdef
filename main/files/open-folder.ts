import { mkdirSync } from 'node:fs';
import type { Shell } from '#shell/types.ts';
import type { Logger } from '../runtime/log/logger.ts';

/** Shows a folder of the program in the system's file browser; one that was never needed so far is made first. */
export async function openFolder(
  folder: string,
  { shell, logger }: { shell: Pick<Shell, 'openPath'>; logger: Logger },
): Promise<void> {
  try {
    mkdirSync(folder, { recursive: true });
    await shell.openPath(folder);
  } catch (error) {
    logger.warn('Klasör açılamadı.', { folder, error });
  }
}
