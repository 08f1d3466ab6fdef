import type { SessionUser } from '#shared/access/session-user.ts';
import type { RouteDefinition } from '../routes/definitions.ts';

/** Why the user may not open a screen, or null. */
export function lockedReasonFor(
  { permission }: Pick<RouteDefinition, 'permission'>,
  user: SessionUser | null,
): string | null {
  if (!permission || !user || user.role === 'sahip' || user.permissions.includes(permission)) return null;
  return 'Bu ekran için yetkiniz yok.';
}
