import { existsSync, readdirSync, statSync } from 'node:fs';
import { basename, join, parse } from 'node:path';
import { z } from 'zod';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import type { BackupSettings } from '#shared/yedek/settings.ts';
import type { DatabaseHandle } from '../db/connection.ts';
import { systemContext } from '../db/history/save.ts';
import { getSetting, putSetting } from '../db/stores/settings.ts';
import { freePath } from '../files/free-path.ts';
import { moveFile, removePath } from '../files/held-files.ts';
import { makeFolder } from '../files/make-folder.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { SECOND_COPY_KEY } from './keys.ts';
import { runBackupTask } from './worker-client.ts';
import { PARTIAL_SUFFIX, type WrittenBackup } from './write-file.ts';

export const DETAIL_IN_LOG = 'Ayrıntı günlük dosyasına yazıldı.';

const copyState = z.object({
  dir: z.string(),
  /** Of the last good copy there; without one, of the first failure. */
  at: z.string(),
  failed: z.boolean(),
});

export type CopiedBackup = Pick<WrittenBackup, 'path' | 'sha256'>;

interface SecondLocationParts {
  handle: DatabaseHandle;
  logger: Logger;
  clock(): Date;
  settings(): BackupSettings;
}

/** The folder that receives a copy of each backup, for the day on which the first disk dies. */
export class SecondLocation {
  readonly #parts: SecondLocationParts;

  constructor(parts: SecondLocationParts) {
    this.#parts = parts;
  }

  /** Gives what the user must know when there is no copy. The backup itself stands. */
  async copy(
    { path, sha256 }: CopiedBackup,
    failure = 'Yedek alındı ama ikinci konuma kopyalanamadı.',
  ): Promise<string | null> {
    const { secondaryDir } = this.#parts.settings();
    if (!secondaryDir) return null;
    // Another computer may keep its backups there too.
    const copy = freePath(join(secondaryDir, basename(path)));
    const partial = copy + PARTIAL_SUFFIX;
    try {
      await makeFolder(secondaryDir);
      await removePath(partial);
      await runBackupTask('kopyala', { from: path, to: partial, sha256 });
      await moveFile(partial, copy);
      this.#note(secondaryDir, false);
      return null;
    } catch (error) {
      this.#parts.logger.warn('Yedek ikinci konuma kopyalanamadı.', error);
      await removePath(partial).catch(() => {});
      this.#note(secondaryDir, true);
      return `${failure} ${kullaniciIletisi(error, DETAIL_IN_LOG)}`;
    }
  }

  /** Copies a backup that isn't there yet. */
  async complete(last: CopiedBackup): Promise<string | null> {
    const { secondaryDir } = this.#parts.settings();
    if (!secondaryDir) return null;
    if (!holds(secondaryDir, last.path)) return this.copy(last, 'Son yedek ikinci konuma kopyalanamadı.');
    this.#note(secondaryDir, false);
    return null;
  }

  /** Since when the folder has taken no copy; null while it does. */
  missingSince(): string | null {
    const { settings, handle } = this.#parts;
    const state = copyState.safeParse(getSetting(handle.db, SECOND_COPY_KEY)).data;
    return state?.failed && state.dir === settings().secondaryDir ? state.at : null;
  }

  #note(dir: string, failed: boolean): void {
    const { handle, clock } = this.#parts;
    const now = clock().toISOString();
    const known = copyState.safeParse(getSetting(handle.db, SECOND_COPY_KEY)).data;
    // What is dated in the future was noted under a wrong clock.
    const at = failed && known?.dir === dir && known.at < now ? known.at : now;
    putSetting(systemContext(handle.db, now), SECOND_COPY_KEY, { dir, at, failed }, { history: false });
  }
}

function holds(folder: string, path: string): boolean {
  if (!existsSync(folder)) return false;
  // Another computer's file may have taken the name: then the copy has a number behind it.
  const { name, ext } = parse(path);
  const { size } = statSync(path);
  return readdirSync(folder).some(
    (other) =>
      other.startsWith(name) &&
      other.endsWith(ext) &&
      statSync(join(folder, other), { throwIfNoEntry: false })?.size === size,
  );
}
