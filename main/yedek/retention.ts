import { existsSync, readdirSync, rmSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { z } from 'zod';
import { fileStamp } from '#shared/dates/iso-date.ts';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { BACKUP_KEEP_MINIMUM } from '#shared/yedek/settings.ts';
import type { RepoContext } from '../db/history/save.ts';
import { getSetting, putSetting } from '../db/stores/settings.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { BACKUP_EXTENSION } from './write-file.ts';

const DAY_MS = 86_400_000;

/** Begins the names of the files that retention may remove; the time follows, so that names sort by age. */
export const AUTOMATIC_PREFIX = 'zevra-otomatik';
const AUTOMATIC_FILE = new RegExp(`^${AUTOMATIC_PREFIX}-\\d{8}-\\d{6}(-\\d+)?\\.${BACKUP_EXTENSION}$`);

const cleanupState = z.object({
  day: z.iso.date(),
  /** On how many days the clean-up has run since the last long pause, as far as it matters. */
  runDays: z.number(),
});
const PAUSE_DAYS = 14;
const WAITING_DAYS = 7;

/**
 * Notes today's clean-up and tells whether it may remove anything. A computer that was away for weeks looks like one whose
 * clock is wrong for a single start, by which every backup would be old: so after such a pause all stay for a week of use.
 */
export function mayRemoveBackups(repo: RepoContext): boolean {
  const day = repo.now.slice(0, 10);
  const last = cleanupState.safeParse(getSetting(repo.db, YONETIM_SETTING_KEYS.backupCleanup)).data;
  const pause = last ? Math.abs(Date.parse(day) - Date.parse(last.day)) / DAY_MS : 0;
  const before = pause > PAUSE_DAYS ? 0 : (last?.runDays ?? WAITING_DAYS);
  const runDays = Math.min(WAITING_DAYS, day === last?.day ? before : before + 1);
  putSetting(repo, YONETIM_SETTING_KEYS.backupCleanup, { day, runDays }, { history: false });
  return before >= WAITING_DAYS;
}

/** The sizes of this program's own backups, by their files' names. */
export type OwnBackups = ReadonlyMap<string, number | null>;

/** For so many days every backup stays, for so many the last one of each day, and further back that of each week. */
const ALL_DAYS = 2;
const DAILY_DAYS = 7;

const dayOf = (name: string): string =>
  name.slice(AUTOMATIC_PREFIX.length + 1).replace(/^(\d{4})(\d{2})(\d{2}).*$/, '$1-$2-$3');

/** Counted from Monday to Sunday; the first day of the epoch was a Thursday. */
const weekOf = (name: string): number => Math.floor((Date.parse(dayOf(name)) / DAY_MS + 3) / 7);

/**
 * Thins a folder's automatic backups out and removes those that are older than the days, never one of the newest; gives
 * their paths. In a folder that computers share, `own` tells which are this one's: another's may be the last that are left of its data.
 */
export function removeOldBackups(
  folder: string,
  days: number,
  { now, logger, own }: { now: Date; logger: Logger; own?: OwnBackups },
): string[] {
  if (!existsSync(folder)) return [];
  const nameBefore = (age: number) =>
    `${AUTOMATIC_PREFIX}-${fileStamp(new Date(now.getTime() - age * DAY_MS))}`;
  const [expired, weekly, daily] = [nameBefore(days), nameBefore(DAILY_DAYS), nameBefore(ALL_DAYS)];
  const goes = (name: string, next = '') => {
    if (name < expired) return true;
    if (name >= daily) return false;
    return name >= weekly ? dayOf(name) === dayOf(next) : weekOf(name) === weekOf(next);
  };
  return readdirSync(folder)
    .filter((name) => AUTOMATIC_FILE.test(name) && (!own || own.has(name)))
    .sort()
    .filter(
      (name, index, names) => index < names.length - BACKUP_KEEP_MINIMUM && goes(name, names[index + 1]),
    )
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
