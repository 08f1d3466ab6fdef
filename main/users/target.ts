/*
 * Finds the user that an operation is aimed at, decides whether the actor may manage him, and
 * tells him afterwards what was changed. The checks return nothing and refuse by throwing, so they
 * must run before anything is written. The notice comes after the change, and its text carries the
 * actor's name and the time of the context.
 */
import type { SessionUser } from '#shared/access/session-user.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { raiseAlert, resolveAlerts } from '../db/stores/bildirim/alerts.ts';
import { getUserCompanyIds } from '../db/stores/users/user-access.ts';
import { getUser, type UserRow } from '../db/stores/users/users.ts';
import type { HandlerContext } from '../router/context.ts';

const OWNER_ONLY = 'Sahip rolündeki kullanıcıyı yalnız bir sahip yönetebilir.';
const TARGET_SEES_ALL =
  'Tüm şirketlere erişimi olan kullanıcıyı yalnız tüm şirketlere erişimi olan biri yönetebilir.';
const TARGET_OUT_OF_SCOPE =
  'Kullanıcının şirketlerinden biri kapsamınızın dışında olduğu için onu yönetemezsiniz.';

type Target = Pick<UserRow, 'id' | 'role' | 'allCompanies'>;

export function requireTarget(ctx: HandlerContext, id: string): UserRow {
  const target = getUser(ctx.db, id);
  if (!target) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Kullanıcı'));
  return target;
}

/** For operations that everybody may use on himself. */
export function assertManagesUsers(ctx: HandlerContext, message: string): void {
  // Both are needed: the permission alone doesn't do without the module 'yonetim', and without a
  // user in the context the check fails.
  const manages = ctx.hasPermission('manageUsers') && ctx.user?.modules.includes('yonetim');
  if (!manages) throw new ZvError('YETKI_YOK', message, { permission: 'manageUsers' });
}

/** Every operation that changes another user's account asks this first. */
export function assertCanManageTarget(
  ctx: HandlerContext,
  actor: SessionUser,
  target: Target,
  options: { ownerMessage?: string } = {},
): void {
  // Stands before the shortcut below, so that an actor who sees all companies but is no 'sahip' is
  // still refused.
  if (target.role === 'sahip' && actor.role !== 'sahip')
    throw new ZvError('YETKI_YOK', options.ownerMessage ?? OWNER_ONLY);
  if (target.id === actor.id || actor.allCompanies) return;
  // From here on the actor is someone else and limited to his own list of companies.
  if (target.allCompanies) throw new ZvError('YETKI_YOK', TARGET_SEES_ALL, { scope: 'tum_sirketler' });
  // One company outside the actor's list is enough: a target with A and B is refused to an actor
  // who has only A. A target without companies passes.
  const foreign = getUserCompanyIds(ctx.db, target.id).some((id) => !actor.companyIds.includes(id));
  if (foreign) throw new ZvError('YETKI_YOK', TARGET_OUT_OF_SCOPE, { scope: 'kapsam_disi' });
}

export type AccountChange = 'parola' | 'ikifaktor' | 'kurtarma_eposta' | 'kurtarma_anahtari';

const ACCOUNT_CHANGE_TITLES: Readonly<Record<AccountChange, string>> = {
  parola: 'Parolanız başka bir kullanıcı tarafından sıfırlandı',
  ikifaktor: 'İki faktörlü doğrulamanız başka bir kullanıcı tarafından sıfırlandı',
  kurtarma_eposta: 'Kurtarma e-postanız başka bir kullanıcı tarafından değiştirildi',
  kurtarma_anahtari: 'Kurtarma anahtarınız başka bir kullanıcı tarafından iptal edildi',
};

/** Tells a user that somebody else changed his account. One notice stays open for each kind of change: the latest. */
export function notifyAccountChange(
  ctx: HandlerContext,
  actor: SessionUser,
  target: Target,
  change: AccountChange,
): void {
  if (actor.id === target.id) return;
  // The kind carries the change, as in 'hesap_parola', so a new notice about the password leaves
  // an open one about 'ikifaktor' alone.
  const source = { kind: `hesap_${change}`, entityTable: 'users', entityId: target.id } as const;
  // Must come before the new notice is raised: both share this source, and the other way round the
  // new one would match as well.
  resolveAlerts(ctx.repo, source, 'Yeni hesap güvenliği bildirimi açıldı');
  const who = `${actor.displayName} (${actor.username})`;
  raiseAlert(ctx.repo, {
    ...source,
    severity: 'uyari',
    title: ACCOUNT_CHANGE_TITLES[change],
    body: `${who} ${formatDateTime(ctx.now)} tarihinde hesabınızda bu değişikliği yaptı. Değişikliği siz istemediyseniz parolanızı hemen değiştirin ve program sahibine bildirin.`,
  });
}
