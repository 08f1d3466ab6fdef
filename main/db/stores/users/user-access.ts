import { asc, eq } from 'drizzle-orm';
import type { ModuleId } from '#shared/access/modules.ts';
import { PERMISSIONS, type Permission } from '#shared/access/permissions.ts';
import type { Role } from '#shared/access/roles.ts';
import type { Db } from '../../connection.ts';
import { userCompanyScope, userModuleAccess, userPermissions } from '../../schema/index.ts';

/** A module switched on or off for one user against the default of his role. */
export interface ModuleOverride {
  moduleId: ModuleId;
  enabled: boolean;
}

/**
 * What a user may do, in the order of `PERMISSIONS`. The owner holds everything, whatever is stored; everybody may
 * read, for without it a user could neither unlock his session nor sign out.
 */
function effectivePermissions(role: Role, granted: readonly { permission: Permission }[]): Permission[] {
  const held = new Set(granted.map(({ permission }) => permission));
  return PERMISSIONS.filter((key) => role === 'sahip' || key === 'read' || held.has(key));
}

export const permissionsOf = (db: Db, { id, role }: { id: string; role: Role }): Permission[] =>
  effectivePermissions(role, db.select().from(userPermissions).where(eq(userPermissions.userId, id)).all());

export function replaceUserPermissions(db: Db, userId: string, permissions: readonly Permission[]): void {
  db.delete(userPermissions).where(eq(userPermissions.userId, userId)).run();
  const rows = [...new Set(permissions)].map((permission) => ({ userId, permission }));
  if (rows.length) db.insert(userPermissions).values(rows).run();
}

export const getUserCompanyIds = (db: Db, userId: string): string[] =>
  db
    .select({ id: userCompanyScope.companyId })
    .from(userCompanyScope)
    .where(eq(userCompanyScope.userId, userId))
    .orderBy(asc(userCompanyScope.companyId))
    .all()
    .map(({ id }) => id);

export function replaceUserCompanyScope(db: Db, userId: string, companyIds: readonly string[]): void {
  db.delete(userCompanyScope).where(eq(userCompanyScope.userId, userId)).run();
  const rows = [...new Set(companyIds)].map((companyId) => ({ userId, companyId }));
  if (rows.length) db.insert(userCompanyScope).values(rows).run();
}

export const moduleOverridesOf = (db: Db, userId: string): ModuleOverride[] =>
  db
    .select({ moduleId: userModuleAccess.moduleId, enabled: userModuleAccess.enabled })
    .from(userModuleAccess)
    .where(eq(userModuleAccess.userId, userId))
    .orderBy(asc(userModuleAccess.moduleId))
    .all();

/** Where several overrides name one module, the last one counts. */
export function replaceUserModuleOverrides(
  db: Db,
  userId: string,
  overrides: readonly ModuleOverride[],
): void {
  db.delete(userModuleAccess).where(eq(userModuleAccess.userId, userId)).run();
  const enabledOf = new Map(overrides.map(({ moduleId, enabled }) => [moduleId, enabled]));
  const rows = [...enabledOf].map(([moduleId, enabled]) => ({ userId, moduleId, enabled }));
  if (rows.length) db.insert(userModuleAccess).values(rows).run();
}

export interface UserAccess {
  permissions: Permission[];
  companyIds: string[];
  moduleOverrides: ModuleOverride[];
}

/** The rights of every user, read at once for a whole list of them. */
export function accessOfUsers(db: Db): (user: { id: string; role: Role }) => UserAccess {
  const byUser = <Row extends { userId: string }>(rows: Row[]) => Map.groupBy(rows, ({ userId }) => userId);
  const granted = byUser(db.select().from(userPermissions).all());
  const scopes = byUser(db.select().from(userCompanyScope).orderBy(asc(userCompanyScope.companyId)).all());
  const switches = byUser(db.select().from(userModuleAccess).orderBy(asc(userModuleAccess.moduleId)).all());
  return ({ id, role }) => ({
    permissions: effectivePermissions(role, granted.get(id) ?? []),
    companyIds: (scopes.get(id) ?? []).map(({ companyId }) => companyId),
    moduleOverrides: (switches.get(id) ?? []).map(({ moduleId, enabled }) => ({ moduleId, enabled })),
  });
}
