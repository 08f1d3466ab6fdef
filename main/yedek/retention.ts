import { existsSync, readdirSync, rmSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { fileStamp } from '#shared/dates/iso-date.ts';
import { BACKUP_KEEP_MINIMUM } from '#shared/yedek/settings.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { BACKUP_EXTENSION } from './write-file.ts';

const DAY_MS = 86_400_000;

/** Begins the names of the files that retention may remove; the time follows, so that names sort by age. */
export const AUTOMATIC_PREFIX = 'zevra-otomatik';
const AUTOMATIC_FILE = new RegExp(`^${AUTOMATIC_PREFIX}-\\d{8}-\\d{6}(-\\d+)?\\.${BACKUP_EXTENSION}$`);

/** The sizes of this program's own backups, by their files' names. */
export type OwnBackups = ReadonlyMap<string, number | null>;

/**
 * Removes a folder's automatic backups that are older than the days, never one of the newest; gives their paths. In a
 * folder that computers share, `own` tells which are this one's: another's may be the last that are left of its data.
 */
export function removeOldBackups(
  folder: string,
  days: number,
  { now, logger, own }: { now: Date; logger: Logger; own?: OwnBackups },
): string[] {
  if (!existsSync(folder)) return [];
  const oldest = `${AUTOMATIC_PREFIX}-${fileStamp(new Date(now.getTime() - days * DAY_MS))}`;
  return readdirSync(folder)
    .filter((name) => AUTOMATIC_FILE.test(name) && (!own || own.has(name)))
    .sort()
    .slice(0, -BACKUP_KEEP_MINIMUM)
    .filter((name) => name < oldest)
    .map((name) => join(folder, name))
    .filter((path) => {
      try {
        // Two computers can name a backup alike.
        if (own && statSync(path).size !== own.get(basename(path))) return false;
        rmSync(path);
        return true;
      } catch (error) {
        logger.warn('Eski yedek dosyası silinemedi; sonraki temizlikte yeniden denenir.', error);
        return false;
      }
    });
}
