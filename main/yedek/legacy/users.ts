/*
 * Turns a row of the former users table into a new account with a temporary password that must be
 * changed. The name is normalised and looked up first, and a match ends the import of that row.
 * Otherwise the account is saved, and its id then ties the permissions and closed modules to it.
 */
import { z } from 'zod';
import type { ModuleId } from '#shared/access/modules.ts';
import { ROLE_DEFAULT_PERMISSIONS } from '#shared/access/roles.ts';
import { newUsername } from '#shared/contracts/users/auth.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { users } from '../../db/schema/index.ts';
import { replaceUserModuleOverrides, replaceUserPermissions } from '../../db/stores/users/user-access.ts';
import { getUserByUsername } from '../../db/stores/users/users.ts';
import { normalizeUsername } from '../../security/sign-in.ts';
import { textOrNone } from './fields.ts';
import type { LegacyImporter } from './importer.ts';

/**
 * Zod drops keys that aren't listed, so a role or password in the old row never gets through.
 */
export const legacyUser = z.object({
  id: z.string().min(1),
  username: newUsername,
  display_name: textOrNone,
});

export const NEW_ROLE = 'izleyici';

export interface NewAccounts {
  /** Of the temporary password. */
  passwordHash: string;
  /** Whoever gives the password doesn't hand on what is closed to himself. */
  closedModules: readonly ModuleId[];
}

/** What a user may see and do is decided here: the new account only reads, and reaches no company yet. */
export const legacyUsers = ({ passwordHash, closedModules }: NewAccounts): LegacyImporter => ({
  table: 'users',
  label: 'Kullanıcı',
  importRow(row, { repo, reason }) {
    const { username: typed, display_name } = legacyUser.parse(row);
    const username = normalizeUsername(typed);
    // Returns before any write, so a repeated import leaves the existing account's password and
    // rights alone.
    if (getUserByUsername(repo.db, username)) return 'existing';
    const permissions = ROLE_DEFAULT_PERMISSIONS[NEW_ROLE];
    // Without a display name the name is shown as it was typed, not in its normalised form.
    const account = {
      username,
      displayName: display_name ?? typed,
      role: NEW_ROLE,
      allCompanies: false,
      passwordHash,
      passwordChangedAt: repo.now,
      mustChangePassword: true,
    } as const;
    // Permissions and companies aren't part of the account row, so the history entry receives them
    // separately.
    const { id } = saveWithHistory(users, account, repo, reason, {
      historyExtra: { permissions, companyIds: [] },
    });
    replaceUserPermissions(repo.db, id, permissions);
    replaceUserModuleOverrides(
      repo.db,
      id,
      closedModules.map((moduleId) => ({ moduleId, enabled: false })),
    );
    return 'created';
  },
});
