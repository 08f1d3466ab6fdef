import { scryptSync } from 'node:crypto';
import { ROLE_DEFAULT_PERMISSIONS } from '#shared/access/roles.ts';
import { saveWithHistory, systemContext } from '../db/history/save.ts';
import { users } from '../db/schema/index.ts';
import { replaceUserCompanyScope, replaceUserPermissions } from '../db/stores/user-access.ts';
import type { UserRow } from '../db/stores/users.ts';
import type { TestCore } from './test-core.ts';

export const TEST_PASSWORD = 'dogru parola 1';

/** A hash that costs next to nothing to check. */
function cheapHash(password: string): string {
  const salt = Buffer.from('tuz');
  const key = scryptSync(password, salt, 32, { N: 2, r: 1, p: 1 });
  return ['scrypt', 2, 1, 1, salt.toString('base64'), key.toString('base64')].join('$');
}

/** A stored user with his role's usual rights, who can sign in with `TEST_PASSWORD`. */
export function addUser(
  core: TestCore,
  username: string,
  fields: Partial<UserRow> = {},
  companyIds: readonly string[] = [],
): UserRow {
  const { db } = core.database;
  const role = fields.role ?? 'sahip';
  const user = saveWithHistory(
    users,
    {
      displayName: username.toUpperCase(),
      passwordHash: cheapHash(TEST_PASSWORD),
      ...fields,
      role,
      username,
      id: undefined,
    },
    systemContext(db, core.yonetim.clock().toISOString()),
  );
  replaceUserPermissions(db, user.id, ROLE_DEFAULT_PERMISSIONS[role]);
  replaceUserCompanyScope(db, user.id, companyIds);
  return user;
}
