/*
 * Administers user accounts: lists and creates them, edits them, and changes their rights, status,
 * sessions and passwords. A handler that changes an existing account loads the target first, puts
 * the signed-in actor through the assertions of rights.ts and target.ts, and writes once those
 * have passed. Where a user row is saved here it goes through saveWithHistory, while permissions,
 * company scope and module overrides are replaced beside it and join the history as extra data
 * where they matter. Live sessions are refreshed or ended in afterCommit callbacks, so they follow
 * what was stored.
 */
import { PERMISSION_LABELS, PERMISSIONS } from '#shared/access/permissions.ts';
import { ROLE_DEFAULT_PERMISSIONS } from '#shared/access/roles.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  usersCreate,
  usersList,
  usersResetPassword,
  usersRevokeSessions,
  usersSetPermissions,
  usersSetStatus,
  usersUpdate,
} from '#shared/contracts/users/users.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { saveWithHistory } from '../db/history/save.ts';
import { users } from '../db/schema/index.ts';
import {
  getUserCompanyIds,
  moduleOverridesOf,
  permissionsOf,
  replaceUserCompanyScope,
  replaceUserModuleOverrides,
  replaceUserPermissions,
} from '../db/stores/users/user-access.ts';
import { getUser, getUserByUsername, listUsers } from '../db/stores/users/users.ts';
import type { HandlerContext } from '../router/context.ts';
import type { Router } from '../router/router.ts';
import { hashPassword, type PasswordHashString } from '../security/passwords.ts';
import { buildSessionUser } from '../security/session-user.ts';
import { normalizeUsername } from '../security/sign-in.ts';
import { applyNewPassword } from './recovery/password-reset.ts';
import { revokeUserRememberTokens } from './remember/device-token.ts';
import {
  assertCanAssignRole,
  assertCanEnterAccount,
  assertCanGrant,
  assertCanScope,
  assertCanSwitchOn,
  assertModuleOverrides,
  assertOwnerKeepsAll,
  assertOwnerRemains,
  openedBeyond,
} from './rights.ts';
import { besideUsers, toUserSummary } from './summary.ts';
import { assertCanManageTarget, assertManagesUsers, notifyAccountChange, requireTarget } from './target.ts';

export function registerUserService(router: Router): void {
  // Hashing is slow and asynchronous while the handlers run synchronously. The prepare step
  // therefore does it beforehand, and its result reaches create and resetPassword as their third
  // argument.
  const hashTyped = { prepare: ({ password }: { password: string }) => hashPassword(password) };
  router.handle(usersList, list);
  router.handle(usersCreate, create, hashTyped);
  router.handle(usersUpdate, update);
  router.handle(usersSetPermissions, setPermissions);
  router.handle(usersSetStatus, setStatus);
  router.handle(usersRevokeSessions, revokeSessions);
  router.handle(usersResetPassword, resetPassword, hashTyped);
}

/** Brings the live session in line with changed rights: one's own goes on under them, another's ends. */
export function invalidateSession(ctx: HandlerContext, actor: SessionUser, targetId: string): void {
  // Waits for the commit: the session is rebuilt from the stored row and rights, and a change that
  // fails leaves it as it was.
  ctx.afterCommit(() => {
    // False for somebody else's account and undefined when one's own row is gone; both end in
    // revokeUser.
    const user = actor.id === targetId && getUser(ctx.db, targetId);
    // The earlier sign-in time is carried over from the actor, since a refresh is no new sign-in.
    if (user) ctx.sessions.refreshUser(buildSessionUser(ctx.db, user, actor.previousLoginAt));
    else ctx.sessions.revokeUser(targetId, 'yetki_degisti');
  });
}

function list(_input: unknown, ctx: HandlerContext) {
  // Fetched once and handed to each summary, so that the list does not gather it again for every
  // row.
  const beside = besideUsers(ctx);
  return listUsers(ctx.db).map((user) => toUserSummary(ctx, user, beside));
}

/** An owner sees every company, whatever the form says; who sees all has no list. */
function scopeOf(input: Pick<InputOf<typeof usersUpdate>, 'role' | 'allCompanies' | 'companyIds'>) {
  // The role wins over the form: 'sahip' with allCompanies false and companyIds ['a'] becomes
  // allCompanies true with an empty list.
  const allCompanies = input.role === 'sahip' || input.allCompanies;
  return { allCompanies, companyIds: allCompanies ? [] : input.companyIds };
}

/**
 * Runs the name, role, permission and scope checks before the first write. The rights of the new
 * account are measured against those of the actor, so the order of assertions decides which
 * refusal he sees first.
 */
function create(input: InputOf<typeof usersCreate>, ctx: HandlerContext, passwordHash: PasswordHashString) {
  const actor = ctx.requireUser();
  const { displayName, email, phone, role } = input;
  // Normalized before the lookup, so that another spelling of a taken name is found as a
  // duplicate, and the stored name is the one sign-in looks for.
  const username = normalizeUsername(input.username);
  if (getUserByUsername(ctx.db, username)) throw fieldError('username', 'Bu kullanıcı adı kullanılıyor.');
  assertCanAssignRole(actor, role);
  // An owner gets the full set whatever the form sent. For other roles the defaults step in for
  // null or undefined; an empty list from the form stays empty.
  const permissions = role === 'sahip' ? PERMISSIONS : (input.permissions ?? ROLE_DEFAULT_PERMISSIONS[role]);
  assertCanGrant(actor, permissions);
  const { allCompanies, companyIds } = scopeOf(input);
  assertCanScope(ctx, actor, allCompanies, companyIds);

  // Its maker knows the new account's password: what is closed to him starts closed.
  const moduleOverrides = openedBeyond(ctx, actor, { role, overrides: [] }).map((moduleId) => ({
    moduleId,
    enabled: false,
  }));

  // Saved first because the three replace calls below need the new id. Permissions and companies
  // live outside the row, so historyExtra carries them into the history.
  const user = saveWithHistory(
    users,
    {
      username,
      displayName,
      email,
      phone,
      role,
      allCompanies,
      passwordHash,
      passwordChangedAt: ctx.now,
      mustChangePassword: true,
    },
    ctx.repo,
    null,
    { historyExtra: { permissions, companyIds } },
  );
  replaceUserPermissions(ctx.db, user.id, permissions);
  replaceUserCompanyScope(ctx.db, user.id, companyIds);
  replaceUserModuleOverrides(ctx.db, user.id, moduleOverrides);
  ctx.audit({
    entityTable: 'users',
    entityId: user.id,
    after: { username, displayName, role, allCompanies, companyIds, permissions },
  });
  return toUserSummary(ctx, user);
}

/**
 * Compares as sets, so order and duplicates do not count: ['a', 'a', 'b'] and ['b', 'a'] both have
 * size 2 and match, while ['a'] and ['a', 'b'] fail on size 1 against 2.
 */
function sameSet(a: readonly string[], b: readonly string[]): boolean {
  const [left, right] = [new Set(a), new Set(b)];
  return left.size === right.size && a.every((id) => right.has(id));
}

function update(input: InputOf<typeof usersUpdate>, ctx: HandlerContext) {
  const actor = ctx.requireUser();
  const { id, version, displayName, email, phone, role } = input;
  const target = requireTarget(ctx, id);
  assertCanManageTarget(ctx, actor, target);
  assertCanAssignRole(actor, role);
  // Asks with the new role and the unchanged status, since a role change alone could take away the
  // last owner.
  assertOwnerRemains(ctx, target, role, target.status);
  const { allCompanies, companyIds } = scopeOf(input);
  assertCanScope(ctx, actor, allCompanies, companyIds);
  // Read before any write: these values decide below whether rights changed, and the audit needs
  // them as they were.
  const before = {
    displayName: target.displayName,
    role: target.role,
    allCompanies: target.allCompanies,
    companyIds: getUserCompanyIds(ctx.db, id),
  };
  const roleChanged = role !== before.role;
  const scopeChanged = allCompanies !== before.allCompanies || !sameSet(companyIds, before.companyIds);

  // A new role starts from its own default permissions, replacing those chosen by hand. With the
  // role unchanged, permissions and module overrides stay untouched here.
  if (roleChanged) {
    const permissions = ROLE_DEFAULT_PERMISSIONS[role];
    assertCanGrant(actor, permissions, permissionsOf(ctx.db, target));
    const before = moduleOverridesOf(ctx.db, id);
    // What was opened for him went with his old role; what was closed for him stays closed.
    const overrides = before.filter(({ enabled }) => !enabled);
    // Compares the old role and overrides with the new ones, so it has to run before the two
    // replacements.
    assertCanSwitchOn(ctx, actor, { role: target.role, overrides: before }, { role, overrides });
    replaceUserPermissions(ctx.db, id, permissions);
    replaceUserModuleOverrides(ctx.db, id, overrides);
  }
  replaceUserCompanyScope(ctx.db, id, companyIds);
  const changed = { id, version, displayName, email, phone, role, allCompanies };
  // Read after a possible replacement, and with the new role instead of the one in target, so that
  // the history records the rights now in force.
  const historyExtra = { permissions: permissionsOf(ctx.db, { id, role }), companyIds };
  const user = saveWithHistory(users, changed, ctx.repo, null, { historyExtra });
  const after = { displayName, role, allCompanies, companyIds };
  ctx.audit({ entityTable: 'users', entityId: id, before, after });
  // A new name, email or phone alone disturbs no session; a different role or set of companies
  // does.
  if (roleChanged || scopeChanged) invalidateSession(ctx, actor, id);
  return toUserSummary(ctx, user);
}

function setPermissions(input: InputOf<typeof usersSetPermissions>, ctx: HandlerContext) {
  const actor = ctx.requireUser();
  const { id, version, permissions, moduleOverrides } = input;
  const target = requireTarget(ctx, id);
  assertCanManageTarget(ctx, actor, target);
  assertOwnerKeepsAll(target.role, permissions);
  // Taken before the replacements: both checks weigh the new rights against these, and the audit
  // shows them as the earlier state.
  const before = {
    permissions: permissionsOf(ctx.db, target),
    moduleOverrides: moduleOverridesOf(ctx.db, id),
  };
  assertCanGrant(actor, permissions, before.permissions);
  assertModuleOverrides(target.role, moduleOverrides);
  assertCanSwitchOn(
    ctx,
    actor,
    { role: target.role, overrides: before.moduleOverrides },
    { role: target.role, overrides: moduleOverrides },
  );

  replaceUserPermissions(ctx.db, id, permissions);
  replaceUserModuleOverrides(ctx.db, id, moduleOverrides);
  // Changes no column: the new version tells forms that still show the old rights.
  const user = saveWithHistory(users, { id, version }, ctx.repo, 'Yetki matrisi güncellendi', {
    historyExtra: { permissions, moduleOverrides },
  });
  // toSorted makes a sorted copy, so the audit shows a steady order and the input keeps its own.
  const after = { permissions: permissions.toSorted(), moduleOverrides };
  ctx.audit({ entityTable: 'users', entityId: id, before, after });
  invalidateSession(ctx, actor, id);
  return toUserSummary(ctx, user);
}

function setStatus({ id, version, status, reason }: InputOf<typeof usersSetStatus>, ctx: HandlerContext) {
  const actor = ctx.requireUser();
  const target = requireTarget(ctx, id);
  assertCanManageTarget(ctx, actor, target);
  // Refuses any status change on one's own account, whichever status was asked for.
  if (id === actor.id) throw new ZvError('DOGRULAMA', 'Kendi kullanıcınızı kapatamazsınız.');
  // The mirror image of the check in update: here the role stays and the new status is weighed.
  assertOwnerRemains(ctx, target, target.role, status);
  const user = saveWithHistory(users, { id, version, status }, ctx.repo, reason, { action: 'status' });
  ctx.audit({
    entityTable: 'users',
    entityId: id,
    before: { status: target.status },
    after: { status },
    reason,
  });
  // The actor is not the target at this point, so this ends the target's sessions and does not
  // refresh them.
  invalidateSession(ctx, actor, id);
  return toUserSummary(ctx, user);
}

/** Everybody may end his own sessions; those of others only who manages users. */
function revokeSessions({ id, reason }: InputOf<typeof usersRevokeSessions>, ctx: HandlerContext) {
  const actor = ctx.requireUser();
  const target = requireTarget(ctx, id);
  if (id !== actor.id)
    assertManagesUsers(ctx, `Bu işlem için '${PERMISSION_LABELS.manageUsers}' yetkisi gerekir.`);
  assertCanManageTarget(ctx, actor, target);
  // Asked now, while the sessions still stand; after the revocation below the answer would no
  // longer tell whether someone was signed in.
  const revoked = ctx.sessions.isUserOnline(id);
  // Remembered computers have to forget the user too, or they could sign him in again once his
  // session has ended. The reason tells one's own wish from an administrator's act.
  const rememberedRevoked = revokeUserRememberTokens(
    ctx,
    id,
    id === actor.id ? 'cihaz_unutuldu' : 'yonetici',
  );
  ctx.audit({ entityTable: 'users', entityId: id, after: { revoked, rememberedRevoked }, reason });
  ctx.afterCommit(() => {
    ctx.sessions.revokeUser(id, 'oturum_dusuruldu');
  });
  return { revoked, rememberedRevoked };
}

function resetPassword(
  { id, version }: InputOf<typeof usersResetPassword>,
  ctx: HandlerContext,
  passwordHash: PasswordHashString,
) {
  const actor = ctx.requireUser();
  const target = requireTarget(ctx, id);
  assertCanManageTarget(ctx, actor, target);
  if (id === actor.id)
    throw new ZvError('DOGRULAMA', 'Kendi parolanızı Ayarlar ve Hesabım ekranından değiştirin.');
  // Whoever hands out a password can sign in with it, so the right to manage the account is not
  // enough here.
  assertCanEnterAccount(ctx, actor, target);
  // The version the form was opened with takes the place of the one just read, so the save is
  // judged by what the administrator saw.
  const user = applyNewPassword(ctx, { ...target, version }, passwordHash, 'Yönetici geçici parola verdi', {
    repo: ctx.repo,
    mustChangePassword: true,
  });
  ctx.audit({ entityTable: 'users', entityId: id, after: { passwordChangedAt: ctx.now } });
  notifyAccountChange(ctx, actor, target, 'parola');
  return toUserSummary(ctx, user);
}
