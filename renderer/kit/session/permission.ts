/*
 * Answers what a user may do, and why not. `permissionView` works from the user alone, and
 * `usePermission` feeds it the user from the auth context, building a new view only when that user
 * changes. With no user, every permission and module is refused.
 */
import { useMemo } from 'react';
import { MODULE_LABELS, type ModuleId } from '#shared/access/modules.ts';
import { PERMISSION_LABELS, type Permission } from '#shared/access/permissions.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { useAuth } from './auth.ts';

export interface PermissionView {
  user: SessionUser | null;
  can(permission: Permission): boolean;
  canModule(module: ModuleId): boolean;
  /** The sentence beside a control that the user may not use; null when he may. */
  reasonFor(permission: Permission, module?: ModuleId): string | null;
}

export function permissionView(user: SessionUser | null): PermissionView {
  const can = (permission: Permission) =>
    user !== null && (user.role === 'sahip' || user.permissions.includes(permission));
  // Unlike `can`, this makes no exception for 'sahip': the module must be in the user's list.
  const canModule = (module: ModuleId) => user?.modules.includes(module) ?? false;
  const reasonFor = (permission: Permission, module?: ModuleId) => {
    // The module is checked first, so a closed one is named even if the permission is missing as
    // well.
    if (module && !canModule(module))
      return `Bu işlem için ${MODULE_LABELS[module]} modülünün açık olması gerekir.`;
    return can(permission) ? null : `Bu işlem için '${PERMISSION_LABELS[permission]}' yetkisi gerekir.`;
  };
  return { user, can, canModule, reasonFor };
}

export function usePermission(): PermissionView {
  const { user } = useAuth();
  return useMemo(() => permissionView(user), [user]);
}
