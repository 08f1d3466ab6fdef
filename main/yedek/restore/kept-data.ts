import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { AUDIT_ANCHOR } from '../../db/audit/anchor.ts';
import { RECOVERY_PASSWORD_KEY, SECOND_COPY_KEY } from '../keys.ts';

/** What tells of this installation and not of the data: a restore leaves it as it is. */
export const KEPT_TABLES = ['backup_log', 'jobs_log', 'login_attempts'] as const;
/**
 * What was sent can't be called back: a schedule counts every run of which either side knows, and what came due until
 * the restore (`now`) only where it was to run here as well. Another computer may have sent it, or somebody stopped it.
 */
export const keepRunsSql = (now: string): string => `UPDATE main.scheduled_reports AS restored
  SET (last_run_at, last_result, last_message) = (former.last_run_at, former.last_result, former.last_message)
  FROM canli.scheduled_reports AS former
  WHERE former.id = restored.id AND former.last_run_at > coalesce(restored.last_run_at, '');
  UPDATE main.scheduled_reports SET counts_from = nullif(max(coalesce(counts_from, ''), coalesce(
    (SELECT coalesce(former.counts_from, '') FROM canli.scheduled_reports AS former
      WHERE former.id = scheduled_reports.id AND former.status = 'aktif'), '${now}')), '')`;

const KEPT_SETTINGS = [
  YONETIM_SETTING_KEYS.backup,
  RECOVERY_PASSWORD_KEY,
  SECOND_COPY_KEY,
  AUDIT_ANCHOR.settingKey,
  AUDIT_ANCHOR.statusKey,
];

export const KEPT_SETTINGS_SQL = KEPT_SETTINGS.map((key) => `'${key}'`).join(', ');
