import { ROLE_DEFAULT_PERMISSIONS, ROLES } from '#shared/access/roles.ts';
import type { RepoContext } from './history/save.ts';
import { rolePermissions } from './schema/index.ts';
import { getSettingRow, putSetting } from './stores/settings.ts';

/** Every key gets a row with its default at the first start that knows it. */
export const DEFAULT_SETTINGS: Readonly<Record<string, unknown>> = {};

/** Adds the rows that the program counts on; nothing that is there is touched. */
export function seedDefaults(repo: RepoContext): void {
  const pairs = ROLES.flatMap((role) =>
    ROLE_DEFAULT_PERMISSIONS[role].map((permission) => ({ role, permission })),
  );
  repo.db.insert(rolePermissions).values(pairs).onConflictDoNothing().run();
  for (const [key, value] of Object.entries(DEFAULT_SETTINGS))
    if (!getSettingRow(repo.db, key)) putSetting(repo, key, value, { reason: 'Varsayılan ayar' });
}
