import { getTableConfig } from 'drizzle-orm/sqlite-core';
import { SETTING_KEYS, YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { users } from '../db/schema/index.ts';
import { KEPT_SETTINGS_SQL, KEPT_TABLES } from './restore/kept-data.ts';

/** Audit rows of signing in and out, of jobs, of syncs and of backups; what these changed stands in other tables. */
const LOGGED_ONLY = `action LIKE 'auth.%' OR action LIKE 'yedek.%'
  OR entity_table IN ('jobs_log', 'remember_tokens', 'source_syncs')`;

const SIGN_IN_COLUMNS = ['failed_logins', 'locked_until', 'last_login_at'];
const userColumns = getTableConfig(users)
  .columns.map(({ name }) => name)
  .filter((name) => !SIGN_IN_COLUMNS.includes(name));

/**
 * What tells whether the data has changed since a backup. What the program notes of its own jobs, backups and sign-ins
 * is no change, nor is what a restore wouldn't bring back.
 */
export const COUNTED_DATA: Readonly<Record<string, string | null>> = {
  ...Object.fromEntries(KEPT_TABLES.map((table) => [table, null])),
  // A restore ends them all.
  remember_tokens: null,
  // Written again whenever a control runs; what it found stands in the findings.
  finding_scopes: null,
  // Nobody has read or put off what the scan opened by itself; it opens it again.
  alerts: 'SELECT * FROM alerts WHERE updated_by IS NOT NULL',
  audit_log: `SELECT * FROM audit_log WHERE NOT coalesce(${LOGGED_ONLY}, 0)`,
  record_history: `SELECT * FROM record_history
    WHERE table_name <> 'remember_tokens' AND NOT (table_name = 'alerts' AND changed_by IS NULL)
      AND NOT (table_name = 'settings' AND record_id IN (${KEPT_SETTINGS_SQL}))`,
  // A scheduled source is asked every hour, and mostly has nothing new.
  source_syncs: `SELECT * FROM source_syncs WHERE status = 'basarili'`,
  settings: `SELECT key, value_json FROM settings
    WHERE key NOT IN (${KEPT_SETTINGS_SQL})
      AND key NOT LIKE '${SETTING_KEYS.jobLastRun('%')}' AND key NOT LIKE '${YONETIM_SETTING_KEYS.totpStep('%')}'
      AND key NOT LIKE '%.state' AND key NOT IN ('notifications.integrity', 'kripto.snapshot', 'remember.device')`,
  users: `SELECT ${userColumns.join(', ')} FROM users`,
};
