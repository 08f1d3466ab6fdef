import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { computeDataPaths } from '../runtime/data-paths.ts';
import type { CommandLine } from './command-line.ts';

/** Beside the standard data folder: where the data really lies. */
const NOTE = 'veri-klasoru.txt';

/** An empty program has a data file, too. One that can't be read counts as somebody's. */
function hasUser(dbPath: string): boolean {
  if (!existsSync(dbPath)) return false;
  try {
    const file = new DatabaseSync(dbPath, { readOnly: true });
    try {
      return file.prepare('SELECT 1 FROM users LIMIT 1').get() !== undefined;
    } finally {
      file.close();
    }
  } catch {
    return true;
  }
}

function notedFolder(note: string): string | undefined {
  return existsSync(note) ? readFileSync(note, 'utf8').trim() || undefined : undefined;
}

/**
 * The data folder of this start in place of the standard one. Whoever names one on the command line is led there by every
 * later start that names none, as "Birlikte aç" and new shortcuts do; but not once the standard folder has a user, since
 * then both are in use. A folder that is still nobody's, as one with a slip in its name, takes no place from somebody's.
 */
export function chosenDataFolder(
  { dataDir, smoke }: Pick<CommandLine, 'dataDir' | 'smoke'>,
  appDataDir: string,
): string | undefined {
  const standard = computeDataPaths(appDataDir);
  const note = join(dirname(standard.dataDir), NOTE);
  if (smoke !== 'off' || (!dataDir && !existsSync(note)) || hasUser(standard.dbPath)) return dataDir;
  const noted = notedFolder(note);
  if (!dataDir) return noted;
  if (noted === resolve(dataDir)) return dataDir;
  const isSomebodys = (folder: string) => hasUser(computeDataPaths(appDataDir, folder).dbPath);
  if (noted && isSomebodys(noted) && !isSomebodys(dataDir)) return dataDir;
  try {
    mkdirSync(dirname(note), { recursive: true });
    writeFileSync(note, resolve(dataDir));
  } catch {
    // This start has its folder.
  }
  return dataDir;
}
