import { z } from 'zod';
import { defaultModuleEnabled, MODULE_IDS, type ModuleId } from '#shared/access/modules.ts';
import type { Role } from '#shared/access/roles.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { IDLE_LOCK_DEFAULT_MINUTES, IDLE_LOCK_MIN_MINUTES } from '#shared/access/sign-in.ts';
import { SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import type { Db } from '../db/connection.ts';
import { getSetting } from '../db/stores/settings.ts';
import {
  getUserCompanyIds,
  type ModuleOverride,
  moduleOverridesOf,
  permissionsOf,
} from '../db/stores/users/user-access.ts';
import type { UserRow } from '../db/stores/users/users.ts';
import type { HandlerContext } from '../router/context.ts';

/** The modules that are on for a user. The owner never loses the administration. */
export function effectiveModules(role: Role, overrides: readonly ModuleOverride[]): ModuleId[] {
  const enabledOf = new Map(overrides.map(({ moduleId, enabled }) => [moduleId, enabled]));
  return MODULE_IDS.filter(
    (id) => (role === 'sahip' && id === 'yonetim') || (enabledOf.get(id) ?? defaultModuleEnabled(id, role)),
  );
}

/** `previousLoginAt` is the sign-in before the one that opens or opened the session. */
export function buildSessionUser(db: Db, user: UserRow, previousLoginAt: string | null): SessionUser {
  const { id, username, displayName, role, mustChangePassword } = user;
  return {
    id,
    username,
    displayName,
    role,
    permissions: permissionsOf(db, user),
    allCompanies: role === 'sahip' || user.allCompanies,
    companyIds: getUserCompanyIds(db, id),
    modules: effectiveModules(role, moduleOverridesOf(db, id)),
    mustChangePassword,
    previousLoginAt,
  };
}

/** Once the call is committed, the open session reaches the companies that are then its user's. */
export function refreshCompanyScope({ db, sessions, afterCommit }: HandlerContext): void {
  afterCommit(() => {
    const user = sessions.current();
    if (user) sessions.refreshUser({ ...user, companyIds: getUserCompanyIds(db, user.id) });
  });
}

const sessionSetting = z.object({ idleLockMinutes: z.int().positive() });

export function idleLockMinutesOf(db: Db): number {
  const stored = sessionSetting.safeParse(getSetting(db, SETTING_KEYS.session));
  return stored.success
    ? Math.max(stored.data.idleLockMinutes, IDLE_LOCK_MIN_MINUTES)
    : IDLE_LOCK_DEFAULT_MINUTES;
}

/** Opens the user's session once the sign-in is committed. */
export function startSession(
  ctx: HandlerContext,
  user: SessionUser,
  options: { remembered?: boolean } = {},
): void {
  const minutes = idleLockMinutesOf(ctx.db);
  ctx.afterCommit(() => ctx.sessions.setIdleLockMinutes(minutes));
  ctx.afterCommit(() => ctx.sessions.start(user, options));
}
