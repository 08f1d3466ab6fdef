import { realpathSync } from 'node:fs';
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';

const IGNORES_CASE = process.platform === 'win32' || process.platform === 'darwin';

/** The form in which paths are compared. */
export function normalizeYol(path: string): string {
  const full = resolve(path);
  return IGNORES_CASE ? full.toLowerCase() : full;
}

export const ayniYolMu = (one: string, other: string): boolean => normalizeYol(one) === normalizeYol(other);

/** Whether the path is the folder itself or lies in it. */
export function icindeMi(path: string, folder: string): boolean {
  const way = relative(normalizeYol(folder), normalizeYol(path));
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}

export const surucuKokuMu = (path: string): boolean => dirname(path) === path;

/** The path with its links resolved, as far as it exists. */
export function gercekYoluCoz(path: string): string {
  const full = resolve(path);
  const missing: string[] = [];
  for (let candidate = full; ; candidate = dirname(candidate)) {
    try {
      return join(realpathSync.native(candidate), ...missing);
    } catch {
      if (surucuKokuMu(candidate)) return full;
      missing.unshift(basename(candidate));
    }
  }
}
