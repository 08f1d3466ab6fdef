/*
 * Stores users for tests directly in the database, with a password hash that is quick to compute.
 * The user row is saved first, because the permissions, company scope and module settings written
 * after it need its id.
 */
import { scryptSync } from 'node:crypto';
import { MODULE_IDS, type ModuleId } from '#shared/access/modules.ts';
import type { Permission } from '#shared/access/permissions.ts';
import { ROLE_DEFAULT_PERMISSIONS } from '#shared/access/roles.ts';
import { saveWithHistory, systemContext } from '../db/history/save.ts';
import { users } from '../db/schema/index.ts';
import {
  replaceUserCompanyScope,
  replaceUserModuleOverrides,
  replaceUserPermissions,
} from '../db/stores/users/user-access.ts';
import type { UserRow } from '../db/stores/users/users.ts';
import type { Core } from '../start/core.ts';

export const TEST_PASSWORD = 'dogru parola 1';

/** A hash that costs next to nothing to check. */
function cheapHash(password: string): string {
  const salt = Buffer.from('tuz');
  // The three cost numbers must match those written into the string below, as a check has to
  // derive the key with the same ones. 2 is the smallest N that scrypt takes.
  const key = scryptSync(password, salt, 32, { N: 2, r: 1, p: 1 });
  return ['scrypt', 2, 1, 1, salt.toString('base64'), key.toString('base64')].join('$');
}

/** What a test wants of a user beside his role's usual rights and every module. */
export interface TestUserFields extends Partial<UserRow> {
  permissions?: readonly Permission[];
  modules?: readonly ModuleId[];
  companyIds?: readonly string[];
}

/** A stored user who can sign in with `TEST_PASSWORD`. */
export function addUser(
  core: Pick<Core, 'database' | 'yonetim'>,
  username: string,
  fields: TestUserFields = {},
): UserRow {
  const { db } = core.database;
  // Takes out what is not a plain column value, so that `row` can be spread into the saved user.
  // The id travels separately as `createId`.
  const { id: createId, role = 'sahip', companyIds = [], modules = MODULE_IDS, permissions, ...row } = fields;
  const user = saveWithHistory(
    users,
    { displayName: username.toUpperCase(), passwordHash: cheapHash(TEST_PASSWORD), ...row, role, username },
    systemContext(db, core.yonetim.clock().toISOString()),
    null,
    { createId },
  );
  // An empty list given by the test is kept and leaves the user without permissions; the role's
  // defaults apply just when the field is missing.
  replaceUserPermissions(db, user.id, permissions ?? ROLE_DEFAULT_PERMISSIONS[role]);
  replaceUserCompanyScope(db, user.id, companyIds);
  // Writes a setting for every module, so a module left out of `modules` is stored as switched
  // off.
  replaceUserModuleOverrides(
    db,
    user.id,
    MODULE_IDS.map((moduleId) => ({ moduleId, enabled: modules.includes(moduleId) })),
  );
  return user;
}
