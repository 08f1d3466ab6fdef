import type { SessionUser } from '#shared/access/session-user.ts';
import type { ResultOf } from '#shared/contracts/define.ts';
import type { musteriAccess } from '#shared/contracts/musteri/customers.ts';
import type { Db } from '../db/connection.ts';
import { moduleOverridesOf } from '../db/stores/users/user-access.ts';

export const CUSTOMERS_DENIED =
  'Müşteri ve İstihbarat verisi gizlidir. Erişmek için bir yöneticinin bu modülü kullanıcınıza ayrıca açması gerekir.';

/** Below a manager only a switch that someone set for the user counts, never his role's default. */
export function customerAccessOf({
  db,
  user,
}: {
  db: Db;
  user: Pick<SessionUser, 'id' | 'role'> | null;
}): ResultOf<typeof musteriAccess> {
  if (user?.role === 'sahip' || user?.role === 'yonetici')
    return { allowed: true, reason: null, basis: 'rol' };
  return user &&
    moduleOverridesOf(db, user.id).some(({ moduleId, enabled }) => moduleId === 'musteri' && enabled)
    ? { allowed: true, reason: null, basis: 'modul_anahtari' }
    : { allowed: false, reason: CUSTOMERS_DENIED, basis: null };
}
