import { lstatSync, realpathSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';

/** The path with the name that a file there already has: Windows takes "mizan.pdf" for "Mizan.pdf". */
export function pathOnDisk(path: string): string {
  try {
    return lstatSync(path).isFile() ? join(dirname(path), basename(realpathSync.native(path))) : path;
  } catch {
    return path; // Nothing is there yet, or the drive can't tell.
  }
}
