import { z } from 'zod';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import type { Db } from '../db/connection.ts';
import type { RepoContext } from '../db/history/save.ts';
import { getSetting, putSetting } from '../db/stores/settings.ts';

const notificationSettings = z.object({
  /** The master switch of desktop notifications for everybody who uses this computer. */
  windows: z.boolean(),
});

export const notificationSettingsOf = (db: Db): z.infer<typeof notificationSettings> =>
  notificationSettings.safeParse(getSetting(db, YONETIM_SETTING_KEYS.notifications)).data ?? {
    windows: true,
  };

/** The newest alert of which a desktop notification was decided, for each user of this computer. */
const notifiedUntil = z.object({
  users: z.record(z.string(), z.string()).default({}),
  /** For whoever has none of his own: an earlier build kept one for all. */
  alertId: z.string().default(''),
});

const notifiedOf = (db: Db) =>
  notifiedUntil.safeParse(getSetting(db, YONETIM_SETTING_KEYS.notificationsState)).data ??
  notifiedUntil.parse({});

export function notifiedUntilOf(db: Db, userId: string): string {
  const { users, alertId } = notifiedOf(db);
  return users[userId] ?? alertId;
}

export function noteNotified(repo: RepoContext, userId: string, alertId: string): void {
  const state = notifiedOf(repo.db);
  const users = { ...state.users, [userId]: alertId };
  putSetting(repo, YONETIM_SETTING_KEYS.notificationsState, { ...state, users }, { history: false });
}
