import { closeSync, existsSync, mkdirSync, openSync, readdirSync, readSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { DatabaseSync } from 'node:sqlite';
import { fileStamp } from '#shared/dates/iso-date.ts';
import { freePath } from '../../files/free-path.ts';

const PREFIX = 'oncesi-';
const SUFFIX = '.sqlite';

/** The newest copies that stay beside the one just made. */
export const PRE_MIGRATION_BACKUP_KEEP = 5;

const beginningOf = (version: string) => `${PREFIX}${version.replace(/[^0-9A-Za-z.-]/g, '_') || 'surum'}-`;

/** "oncesi-1.4.0-20260115-120000.sqlite", in local time. */
export const preMigrationBackupName = (version: string, date: Date): string =>
  `${beginningOf(version)}${fileStamp(date)}${SUFFIX}`;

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

/**
 * The path of the copy that an upgrade which failed has left, while the data is still the same: trying again would fill
 * the folder with equal copies, which push out those of earlier versions.
 */
export function copyOfFailedUpgrade(sqlite: DatabaseSync, folder: string, version: string): string | null {
  const last = (existsSync(folder) ? readdirSync(folder) : [])
    .filter((name) => name.startsWith(beginningOf(version)) && name.endsWith(SUFFIX))
    .sort()
    .at(-1);
  if (!last) return null;
  const [path, now] = [join(folder, last), join(folder, `${last}.yeni`)];
  try {
    rmSync(now, { force: true });
    sqlite.prepare('VACUUM INTO ?').run(now);
    return isSameFile(path, now) ? path : null;
  } finally {
    rmSync(now, { force: true });
  }
}

const COMPARED_AT_ONCE = 1 << 20;

function isSameFile(one: string, other: string): boolean {
  if (statSync(one).size !== statSync(other).size) return false;
  const files = [openSync(one, 'r'), openSync(other, 'r')] as const;
  const [a, b] = [Buffer.alloc(COMPARED_AT_ONCE), Buffer.alloc(COMPARED_AT_ONCE)];
  try {
    for (;;) {
      const length = readSync(files[0], a);
      if (length !== readSync(files[1], b) || !a.subarray(0, length).equals(b.subarray(0, length)))
        return false;
      if (!length) return true;
    }
  } finally {
    for (const file of files) closeSync(file);
  }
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
