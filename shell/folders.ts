import { existsSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { readRegistryText } from './desktop/registry.ts';

function findAppDataDir(): string {
  switch (process.platform) {
    case 'win32':
      return process.env.APPDATA || join(homedir(), 'AppData', 'Roaming');
    case 'darwin':
      return join(homedir(), 'Library', 'Application Support');
    default:
      return process.env.XDG_CONFIG_HOME || join(homedir(), '.config');
  }
}

/** The user's folder for the data of programs. */
export const appDataDir = findAppDataDir();

const WINDOWS_FOLDERS = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders';

/** Windows and Linux let the user move the folder, to a cloud drive for instance. */
function movedDocumentsDir(): string | undefined {
  if (process.platform === 'darwin') return undefined;
  if (process.platform === 'win32')
    return readRegistryText(WINDOWS_FOLDERS, 'Personal')?.replace(
      /%([^%]+)%/g,
      (whole, name: string) => process.env[name] ?? whole,
    );
  const settings = readFileSync(join(appDataDir, 'user-dirs.dirs'), 'utf8');
  return /^XDG_DOCUMENTS_DIR="(.+)"$/m.exec(settings)?.[1]?.replace(/^\$HOME/, homedir());
}

export function findDocumentsDir(): string {
  let moved: string | undefined;
  try {
    moved = movedDocumentsDir();
  } catch {
    // No such setting: the folder is where the system puts it.
  }
  return [moved, join(homedir(), 'Documents')].find((folder) => folder && existsSync(folder)) ?? homedir();
}
