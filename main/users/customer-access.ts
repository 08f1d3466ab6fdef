/*
 * Decides whether a user may see customer data, and gives the reason and basis of that decision.
 * `customerAccessOf` loads the user's module overrides and leaves the verdict to `opensCustomers`,
 * which needs no database.
 */
import type { Role } from '#shared/access/roles.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import type { ResultOf } from '#shared/contracts/define.ts';
import type { musteriAccess } from '#shared/contracts/musteri/customers.ts';
import type { Db } from '../db/connection.ts';
import { type ModuleOverride, moduleOverridesOf } from '../db/stores/users/user-access.ts';

export const CUSTOMERS_DENIED =
  'Müşteri ve İstihbarat verisi gizlidir. Erişmek için bir yöneticinin bu modülü kullanıcınıza ayrıca açması gerekir.';

const isManager = (role: Role): boolean => role === 'sahip' || role === 'yonetici';

/**
 * Below a manager only a switch that someone set for the user counts, never his role's default. A manager loses the
 * customers with the module.
 */
export function opensCustomers(role: Role, overrides: readonly ModuleOverride[]): boolean {
  // If several overrides name the module, the last one in the list wins.
  const own = overrides.findLast(({ moduleId }) => moduleId === 'musteri');
  // An explicit `false` survives `??`, so it shuts out a manager as well; the role decides when no
  // override exists.
  return own?.enabled ?? isManager(role);
}

export function customerAccessOf({
  db,
  user,
}: {
  db: Db;
  user: Pick<SessionUser, 'id' | 'role'> | null;
}): ResultOf<typeof musteriAccess> {
  if (!user || !opensCustomers(user.role, moduleOverridesOf(db, user.id)))
    return { allowed: false, reason: CUSTOMERS_DENIED, basis: null };
  // A manager's basis is "rol" even if an override also opens the module for him.
  return { allowed: true, reason: null, basis: isManager(user.role) ? 'rol' : 'modul_anahtari' };
}
