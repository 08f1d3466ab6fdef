import type { SessionUser } from '#shared/access/session-user.ts';
import type { UserSummary } from '#shared/contracts/users/users.ts';

/** Why the signed-in user may not manage this one, or null; the operations refuse for the same reasons. */
export function manageReason(
  actor: SessionUser | null,
  { id, role, allCompanies, companyIds }: UserSummary,
): string | null {
  if (!actor) return 'Oturum açık değil.';
  if (role === 'sahip' && actor.role !== 'sahip')
    return 'Sahip rolündeki kullanıcıyı yalnız bir sahip yönetebilir.';
  if (id === actor.id || actor.allCompanies) return null;
  if (allCompanies) return 'Kullanıcı bütün şirketleri görüyor; siz görmüyorsunuz.';
  return companyIds.every((companyId) => actor.companyIds.includes(companyId))
    ? null
    : 'Kullanıcının şirketlerinden biri kapsamınızın dışında.';
}
