import { existsSync, mkdirSync, readdirSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { DatabaseSync } from 'node:sqlite';

const PREFIX = 'oncesi-';
const SUFFIX = '.sqlite';

/** The newest copies that stay beside the one just made. */
export const PRE_MIGRATION_BACKUP_KEEP = 5;

const digits = (value: number, width = 2) => String(value).padStart(width, '0');

/** "oncesi-1.4.0-20260115-120000.sqlite", in local time. */
export function preMigrationBackupName(version: string, date: Date): string {
  const safeVersion = version.replace(/[^0-9A-Za-z.-]/g, '_') || 'surum';
  const day = digits(date.getFullYear(), 4) + digits(date.getMonth() + 1) + digits(date.getDate());
  const time = digits(date.getHours()) + digits(date.getMinutes()) + digits(date.getSeconds());
  return `${PREFIX}${safeVersion}-${day}-${time}${SUFFIX}`;
}

/** Copies the open database into the folder, whole and compact, and gives the copy's path. */
export function backupBeforeMigrations(
  sqlite: DatabaseSync,
  folder: string,
  version: string,
  date = new Date(),
): string {
  mkdirSync(folder, { recursive: true });
  const stem = join(folder, preMigrationBackupName(version, date).slice(0, -SUFFIX.length));
  let path = stem + SUFFIX;
  for (let number = 2; existsSync(path); number++) path = `${stem}-${number}${SUFFIX}`;
  sqlite.prepare('VACUUM INTO ?').run(path);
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
