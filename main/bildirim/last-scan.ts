import { z } from 'zod';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import type { Db } from '../db/connection.ts';
import { getSetting } from '../db/stores/settings.ts';

export const ALERT_SCAN_JOB = 'alerts.scan';

const lastRun = z.object({ at: z.iso.datetime() });

/** The day of the last scan before this one; what has come since was never told. */
export function lastScanDay(db: Db): string | null {
  const at = lastRun.safeParse(getSetting(db, SETTING_KEYS.jobLastRun(ALERT_SCAN_JOB))).data?.at;
  return at ? localDateIso(new Date(at)) : null;
}
