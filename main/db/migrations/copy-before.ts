import { mkdirSync, readdirSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { DatabaseSync } from 'node:sqlite';
import { fileStamp } from '#shared/dates/iso-date.ts';
import { freePath } from '../../files/free-path.ts';

const PREFIX = 'oncesi-';
const SUFFIX = '.sqlite';

/** The newest copies that stay beside the one just made. */
export const PRE_MIGRATION_BACKUP_KEEP = 5;

/** "oncesi-1.4.0-20260115-120000.sqlite", in local time. */
export function preMigrationBackupName(version: string, date: Date): string {
  const safeVersion = version.replace(/[^0-9A-Za-z.-]/g, '_') || 'surum';
  return `${PREFIX}${safeVersion}-${fileStamp(date)}${SUFFIX}`;
}

/** Copies the open database into the folder, whole and compact, and gives the copy's path. */
export function backupBeforeMigrations(
  sqlite: DatabaseSync,
  folder: string,
  version: string,
  date = new Date(),
): string {
  mkdirSync(folder, { recursive: true });
  const path = freePath(join(folder, preMigrationBackupName(version, date)));
  try {
    sqlite.prepare('VACUUM INTO ?').run(path);
  } catch (error) {
    // Half a copy would fill the disk and later push a whole one out.
    rmSync(path, { force: true });
    throw error;
  }
  prunePreMigrationBackups(folder, path);
  return path;
}

/** Removes old copies. That one can't be removed must not keep the program from starting. */
export function prunePreMigrationBackups(folder: string, justMade: string): void {
  try {
    const old = readdirSync(folder)
      .filter((name) => name.startsWith(PREFIX) && name.endsWith(SUFFIX))
      .map((name) => join(folder, name))
      .map((path) => ({ path, modified: statSync(path).mtimeMs }))
      .sort((a, b) => b.modified - a.modified || (a.path < b.path ? 1 : -1))
      .slice(PRE_MIGRATION_BACKUP_KEEP)
      .filter(({ path }) => path !== justMade);
    for (const { path } of old) rmSync(path, { force: true });
  } catch {
    // The next copy prunes again.
  }
}
