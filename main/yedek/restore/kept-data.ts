import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { AUDIT_ANCHOR } from '../../db/audit/anchor.ts';
import { RECOVERY_PASSWORD_KEY } from '../keys.ts';

/** What tells of this installation and not of the data: a restore leaves it as it is. */
export const KEPT_TABLES = ['backup_log', 'jobs_log', 'login_attempts'] as const;
const KEPT_SETTINGS = [
  YONETIM_SETTING_KEYS.backup,
  RECOVERY_PASSWORD_KEY,
  AUDIT_ANCHOR.settingKey,
  AUDIT_ANCHOR.statusKey,
];

export const KEPT_SETTINGS_SQL = KEPT_SETTINGS.map((key) => `'${key}'`).join(', ');
