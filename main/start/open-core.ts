/*
 * Opens the data file and builds the core on it, with one attempt at repair when the file turns
 * out to be damaged. The way leads from openCore through open, which owns the database handle
 * until a core exists, to openOn, which first moves old data and then joins the core with dialogs,
 * network and updater. A self-check goes the same way but without network and updates, and with
 * its own place for file dialogs.
 */
import { join } from 'node:path';
import type { Shell } from '#shell/types.ts';
import { type DatabaseHandle, withTransaction } from '../db/connection.ts';
import { systemContext } from '../db/history/save.ts';
import { nowIso } from '../db/ids.ts';
import { initializeDatabase } from '../db/initialize.ts';
import { isDamage } from '../db/sqlite-error.ts';
import { createFileDialogs } from '../files/dialogs.ts';
import { makeFolderAtOnce } from '../files/make-folder.ts';
import type { OpenFileQueue } from '../files/open-file-queue.ts';
import type { DataPaths } from '../runtime/data-paths.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { installationIdIn } from '../runtime/platform/installation-id.ts';
import type { PlatformAdapters } from '../runtime/platform/platform.ts';
import { disabledUpdater, type Updater } from '../runtime/platform/updater.ts';
import { createMemoryKeyProtector } from '../security/key-protector.ts';
import { eskiProfilYanitlariniTasi } from '../sirket/companies/old-profile-answers.ts';
import { remembersUser } from '../users/remember/device-token.ts';
import { GUNCELLEME_KLASORU } from '../yonetim/factory-reset/own-items.ts';
import { createFeedUpdater, type FeedUpdaterOptions } from '../yonetim/updates/feed-updater.ts';
import { type Core, type CoreOptions, createCore } from './core.ts';

/**
 * What the caller must supply. Parts that openOn doesn't take out by name are passed on to
 * createCore as they are.
 */
export interface OpenCoreParts extends Pick<CoreOptions, 'emit' | 'fabrikaSifirla'> {
  shell: Shell;
  paths: DataPaths;
  logger: Logger;
  appVersion: string;
  /** Running from its sources. */
  development: boolean;
  inSmoke: boolean;
  openFiles: OpenFileQueue;
  isAppFocused(): boolean;
  installAfterExit: FeedUpdaterOptions['installAfterExit'];
  /** Replaces what the run really has. */
  platform?: Partial<PlatformAdapters>;
}

/** Opens the user's data and everything that works on it. Damage that costs no row mustn't send anyone back to a backup. */
export async function openCore(parts: OpenCoreParts): Promise<Core> {
  try {
    // open works without a promise, so what it throws is caught here even without an await.
    return open(parts);
  } catch (error) {
    // Only damage is worth a repair. Other failures, such as a failed migration, go to the caller
    // unchanged.
    if (!isDamage(error)) throw error;
    const { paths, logger } = parts;
    const { repairDataFile } = await import('../yedek/data-repair.ts');
    const repair = { backupDir: paths.backupDir, logger, clock: () => new Date() };
    // Any other result means that the file was not repaired, and the caller gets the first error,
    // which names the real cause. The second attempt stands outside the try, so there is no
    // further repair after it.
    if ((await repairDataFile(paths.dbPath, repair)) !== 'onarildi') throw error;
    return open(parts);
  }
}

function open(parts: OpenCoreParts): Core {
  const { paths, appVersion } = parts;
  makeFolderAtOnce(paths.dataDir);
  const { handle } = initializeDatabase(paths.dbPath, { backupDir: paths.backupDir, appVersion });
  try {
    return openOn(handle, parts);
  } catch (error) {
    // The core closes the database, but here there is none yet. An open handle would also stay on
    // the file while openCore tries to repair it.
    handle.close();
    throw error;
  }
}

function openOn(handle: DatabaseHandle, parts: OpenCoreParts): Core {
  const { shell, paths, inSmoke, openFiles, isAppFocused, installAfterExit, platform, ...core } = parts;
  // Runs before the core exists, so no service sees the data half moved; if it fails, the
  // transaction takes it back and the start fails.
  withTransaction(handle, () => eskiProfilYanitlariniTasi(systemContext(handle.db, nowIso())));
  const opened = createCore({
    ...core,
    database: handle,
    paths,
    shell,
    dialogs: createFileDialogs(shell, { openFiles, smokeDir: inSmoke ? paths.dataDir : undefined }),
    platform: {
      installationId: installationIdIn(paths.windowDir),
      networkEnabled: !inSmoke,
      // Without a key store no backup is written, and the self-check could not look at one.
      ...(inSmoke && !shell.secrets.available() && { keyProtector: createMemoryKeyProtector() }),
      isAppFocused,
      updater: createUpdater(parts),
      ...platform,
    },
  });
  // A remembered user's first screen asks the services at once. A failure is told to whoever waits for them.
  if (remembersUser(handle.db)) opened.loadServices().catch(() => {});
  return opened;
}

function createUpdater(parts: OpenCoreParts): Updater {
  const { logger, appVersion, paths, development, inSmoke, installAfterExit } = parts;
  // A run from sources or a self-check must not fetch or install a new version.
  if (development || inSmoke) return disabledUpdater;
  return createFeedUpdater({
    logger,
    appVersion,
    folder: join(paths.windowDir, GUNCELLEME_KLASORU),
    installAfterExit,
  });
}
