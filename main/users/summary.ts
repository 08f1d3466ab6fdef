/*
 * Turns a user row into the summary shown to those who manage users, adding access, lock, presence
 * and remembered devices. Whoever maps a list should call besideUsers once and pass its result on,
 * because the default argument reads both tables again for each user.
 */
import type { UserSummary } from '#shared/contracts/users/users.ts';
import { countActiveTokensByUser } from '../db/stores/users/sign-in.ts';
import { accessOfUsers } from '../db/stores/users/user-access.ts';
import type { UserRow } from '../db/stores/users/users.ts';
import type { HandlerContext } from '../router/context.ts';
import { waitSecondsUntil } from '../security/lockout.ts';
import { effectiveModules } from '../security/session-user.ts';

/** What stands beside the rows of `users`, read once for a whole list. */
export const besideUsers = (ctx: HandlerContext) => ({
  accessOf: accessOfUsers(ctx.db),
  rememberedDevices: countActiveTokensByUser(ctx.db, ctx.now),
});

/** A user as those who manage him see him. */
export function toUserSummary(
  ctx: HandlerContext,
  user: UserRow,
  { accessOf, rememberedDevices } = besideUsers(ctx),
): UserSummary {
  // The fields after the two spreads replace those of the row: a lock with no seconds left becomes
  // null, and a 'sahip' has all companies whatever his row says.
  const access = accessOf(user);
  return {
    ...user,
    ...access,
    lockedUntil: waitSecondsUntil(user.lockedUntil, ctx.now) ? user.lockedUntil : null,
    allCompanies: user.role === 'sahip' || user.allCompanies,
    modules: effectiveModules(user.role, access.moduleOverrides),
    online: ctx.sessions.isUserOnline(user.id),
    rememberedDevices: rememberedDevices.get(user.id) ?? 0,
  };
}
