import { z } from 'zod';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import type { Db } from '../db/connection.ts';
import { getSetting } from '../db/stores/settings.ts';

const notificationSettings = z.object({
  /** The master switch of desktop notifications for everybody who uses this computer. */
  windows: z.boolean(),
});

export const notificationSettingsOf = (db: Db): z.infer<typeof notificationSettings> =>
  notificationSettings.safeParse(getSetting(db, YONETIM_SETTING_KEYS.notifications)).data ?? {
    windows: true,
  };

/** The newest alert of which a desktop notification was decided. */
const notifiedUntil = z.object({ alertId: z.string() });

export const notifiedUntilOf = (db: Db): string =>
  notifiedUntil.safeParse(getSetting(db, YONETIM_SETTING_KEYS.notificationsState)).data?.alertId ?? '';
