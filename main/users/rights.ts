import { MODULE_LABELS, type ModuleId } from '#shared/access/modules.ts';
import { PERMISSION_LABELS, PERMISSIONS, type Permission } from '#shared/access/permissions.ts';
import type { Role } from '#shared/access/roles.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../db/connection.ts';
import { listCompanies } from '../db/stores/sirket/companies.ts';
import { type ModuleOverride, moduleOverridesOf, permissionsOf } from '../db/stores/users/user-access.ts';
import { countActiveOwners, type UserRow } from '../db/stores/users/users.ts';
import type { HandlerContext } from '../router/context.ts';
import { effectiveModules } from '../security/session-user.ts';
import { customerAccessOf, opensCustomers } from './customer-access.ts';

// What one user may hand on to another. Who may manage whom at all: target.ts.

function assertHolds(actor: SessionUser, permissions: readonly Permission[], refusal: string): void {
  if (actor.role === 'sahip') return;
  const missing = permissions.filter((permission) => !actor.permissions.includes(permission));
  if (!missing.length) return;
  const labels = missing.map((permission) => `'${PERMISSION_LABELS[permission]}'`).join(', ');
  throw new ZvError('YETKI_YOK', `${refusal}: ${labels}.`);
}

/** Nobody gives away a permission that he lacks. What the user holds already may stay or go. */
export function assertCanGrant(
  actor: SessionUser,
  permissions: readonly Permission[],
  held: readonly Permission[] = [],
): void {
  const added = permissions.filter((permission) => !held.includes(permission));
  assertHolds(actor, added, 'Kendinizde olmayan yetkileri başka kullanıcıya veremezsiniz');
}

/** Whoever sets an account's password, or the address that resets it, can sign in with that account's rights. */
export function assertCanEnterAccount(ctx: HandlerContext, actor: SessionUser, target: UserRow): void {
  const refusal = 'Bu kullanıcının parolasını ve kurtarma e-postasını bir sahip değiştirmelidir;';
  assertHolds(actor, permissionsOf(ctx.db, target), `${refusal} sizde olmayan yetkileri var`);
  const modules = effectiveModules(target.role, moduleOverridesOf(ctx.db, target.id));
  const beyond = new Set(modulesBeyond(actor, modules));
  if (modules.includes('musteri') && customersBeyond(ctx, actor, target)) beyond.add('musteri');
  if (!beyond.size) return;
  const labels = [...beyond].map((id) => MODULE_LABELS[id]).join(', ');
  throw new ZvError('YETKI_YOK', `${refusal} sizde açık olmayan modülleri var: ${labels}.`);
}

/** Customers' data takes more than the module. */
const customersBeyond = ({ db }: HandlerContext, actor: SessionUser, target: UserRow): boolean =>
  customerAccessOf({ db, user: target }).allowed && !mayOpenCustomers(db, actor);

/** An owner decides on them as on all modules, whether he has them switched on for himself or not. */
const mayOpenCustomers = (db: Db, actor: SessionUser): boolean =>
  actor.role === 'sahip' || customerAccessOf({ db, user: actor }).allowed;

/** Those of the modules that the actor may not switch on: an owner decides on all, others only on their own. */
export const modulesBeyond = (actor: SessionUser, modules: readonly ModuleId[]): ModuleId[] =>
  actor.role === 'sahip' ? [] : modules.filter((id) => !actor.modules.includes(id));

interface ModuleRights {
  role: Role;
  overrides: readonly ModuleOverride[];
}

/** The modules that these rights open and the actor may not; those of `before` were open already. */
export function openedBeyond(
  { db }: HandlerContext,
  actor: SessionUser,
  after: ModuleRights,
  before?: ModuleRights,
): ModuleId[] {
  const had = before ? effectiveModules(before.role, before.overrides) : [];
  const beyond = modulesBeyond(actor, effectiveModules(after.role, after.overrides));
  const opens = ({ role, overrides }: ModuleRights) => opensCustomers(role, overrides);
  const opensData = opens(after) && !(before && opens(before));
  const customers = opensData && !mayOpenCustomers(db, actor) ? (['musteri'] as const) : [];
  return [...new Set([...beyond.filter((id) => !had.includes(id)), ...customers])];
}

export function assertCanSwitchOn(
  ctx: HandlerContext,
  actor: SessionUser,
  before: ModuleRights,
  after: ModuleRights,
): void {
  const refused = openedBeyond(ctx, actor, after, before);
  if (!refused.length) return;
  const labels = refused.map((id) => MODULE_LABELS[id]).join(', ');
  throw new ZvError('YETKI_YOK', `Sizde açık olmayan modülleri yalnız bir sahip açabilir: ${labels}.`);
}

export function assertCanAssignRole(actor: SessionUser, role: Role): void {
  if (role === 'sahip' && actor.role !== 'sahip')
    throw new ZvError('YETKI_YOK', 'Sahip rolünü yalnız bir sahip verebilir.');
}

/** Nobody opens a company to another that he doesn't see himself. */
export function assertCanScope(
  ctx: HandlerContext,
  actor: SessionUser,
  allCompanies: boolean,
  companyIds: readonly string[],
): void {
  const wanted = new Set(companyIds);
  if (listCompanies(ctx.db, { includeArchived: true, companyIds: [...wanted] }).length !== wanted.size)
    throw fieldError('companyIds', 'Şirket kapsamında tanımsız bir şirket var.', {
      issue: 'Seçilen şirketlerden biri bulunamadı.',
    });
  if (actor.role === 'sahip' || actor.allCompanies) return;
  if (allCompanies)
    throw new ZvError(
      'YETKI_YOK',
      'Tüm şirketlere erişiminiz olmadığı için bu erişimi başka kullanıcıya veremezsiniz.',
    );
  if (companyIds.some((id) => !actor.companyIds.includes(id)))
    throw new ZvError('YETKI_YOK', 'Kapsamınız dışındaki şirketleri başka kullanıcıya atayamazsınız.');
}

/** The installation never loses its last active owner. */
export function assertOwnerRemains(
  ctx: HandlerContext,
  target: UserRow,
  nextRole: Role,
  nextStatus: UserRow['status'],
): void {
  const isOwner = target.role === 'sahip' && target.status === 'aktif';
  const staysOwner = nextRole === 'sahip' && nextStatus === 'aktif';
  if (isOwner && !staysOwner && countActiveOwners(ctx.db) <= 1)
    throw new ZvError(
      'DOGRULAMA',
      'En az bir etkin sahip kullanıcı kalmalıdır. Önce başka bir kullanıcıya sahip rolü verin.',
    );
}

export function assertOwnerKeepsAll(role: Role, permissions: readonly Permission[]): void {
  if (role === 'sahip' && !PERMISSIONS.every((permission) => permissions.includes(permission)))
    throw new ZvError(
      'DOGRULAMA',
      'Sahip rolünün yetkileri daraltılamaz; sahip her zaman tüm yetkilere sahiptir.',
    );
}

export function assertModuleOverrides(role: Role, overrides: readonly ModuleOverride[]): void {
  if (role === 'sahip' && overrides.some(({ moduleId, enabled }) => moduleId === 'yonetim' && !enabled))
    throw new ZvError('DOGRULAMA', 'Sahip rolünde Yönetim modülü kapatılamaz.');
}
