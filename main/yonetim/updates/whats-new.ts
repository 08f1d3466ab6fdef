/*
 * Decides whether the news of the installed version are shown, from one stored setting shared by
 * all users. Registration must run before the first user is created: with no users and no stored
 * version it marks the current one as seen, so a first installation shows no news. With users but
 * no stored version the news are shown until someone marks them seen.
 */
import { z } from 'zod';
import { surumMarkSeen, surumWhatsNew } from '#shared/contracts/yonetim/guncelleme.ts';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { compareVersions } from '#shared/yonetim/surum/versions.ts';
import { type Db, withTransaction } from '../../db/connection.ts';
import { type RepoContext, systemContext } from '../../db/history/save.ts';
import { getSetting, putSetting } from '../../db/stores/settings.ts';
import { countUsers } from '../../db/stores/users/users.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';

/** The version whose news somebody on this computer has seen. */
const whatsNew = z.object({ lastSeenVersion: z.string() });

/**
 * A missing setting and one of the wrong shape both give null instead of an error.
 */
const lastSeenVersion = (db: Db): string | null =>
  whatsNew.safeParse(getSetting(db, YONETIM_SETTING_KEYS.whatsNew)).data?.lastSeenVersion ?? null;

/**
 * 0.9.0 against 1.0.0 gives true; the same version, or a later one seen before going back, gives
 * false.
 */
export const shouldShowWhatsNew = (lastSeen: string | null, installed: string): boolean =>
  lastSeen === null || compareVersions(lastSeen, installed) === -1;

export function registerSurumService(router: Router, { app, database, yonetim }: ServiceDeps): void {
  const currentVersion = app.appVersion;
  const markSeen = (repo: RepoContext) =>
    putSetting(repo, YONETIM_SETTING_KEYS.whatsNew, { lastSeenVersion: currentVersion }, { history: false });
  const { db } = database;
  // Who installs the program anew has no earlier version to compare it with.
  if (lastSeenVersion(db) === null && countUsers(db) === 0)
    withTransaction(database, () => markSeen(systemContext(db, yonetim.clock().toISOString())));

  router.handle(surumWhatsNew, (_input, ctx) => {
    const lastSeen = lastSeenVersion(ctx.db);
    return { show: shouldShowWhatsNew(lastSeen, currentVersion), currentVersion, lastSeenVersion: lastSeen };
  });
  router.handle(surumMarkSeen, (_input, { repo }) => {
    markSeen(repo);
    return { ok: true } as const;
  });
}
