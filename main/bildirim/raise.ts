import { type RepoContext, saveWithHistory } from '../db/history/save.ts';
import { alerts } from '../db/schema/index.ts';
import {
  type AlertRow,
  findActiveAlert,
  type NewAlert,
  raiseAlert,
  resolveAlerts,
  tellsMore,
} from '../db/stores/bildirim/alerts.ts';
import { archivedCompanyIds } from '../db/stores/sirket/companies.ts';
import { shouldRecordAlert } from './preferences.ts';

/** Opens the alert unless nobody wants its category, its source has one already or its company is archived. */
export const raiseAlertIfWanted = (repo: RepoContext, alert: NewAlert, reason?: string): AlertRow | null =>
  shouldRecordAlert(repo.db, alert) ? raiseAlert(repo, alert, reason) : null;

/** Opens the alert or brings the open one of its source up to date; gives the number of new ones. */
export function upsertAlert(
  repo: RepoContext,
  alert: NewAlert,
  updateReason = 'Alarm taraması: ayrıntı güncellendi',
): 0 | 1 {
  const open = findActiveAlert(repo.db, alert);
  if (!open) return raiseAlertIfWanted(repo, alert) ? 1 : 0;
  if (archivedCompanyIds(repo.db).has(alert.companyId ?? null)) {
    resolveAlerts(repo, alert, 'Şirket arşivde');
    return 0;
  }
  return refreshAlert(repo, open, alert, updateReason) === 'opened' ? 1 : 0;
}

/** Has the open alert tell what holds now. What whoever read it can't know yet opens it anew. */
export function refreshAlert(
  repo: RepoContext,
  open: AlertRow,
  { keepOnly, ...alert }: NewAlert & { keepOnly?: boolean },
  reason: string,
): 'opened' | 'updated' | 'unchanged' {
  const { title, severity, body = null, dueDate = null, causes = null } = alert;
  const now = { title, body, severity, dueDate, causes };
  if (Object.entries(now).every(([field, value]) => open[field as keyof typeof now] === value))
    return 'unchanged';
  if (open.status === 'okundu' && !keepOnly && tellsMore(alert, open, repo.now)) {
    resolveAlerts(repo, alert, reason);
    return raiseAlertIfWanted(repo, alert, reason) ? 'opened' : 'updated';
  }
  saveWithHistory(alerts, { id: open.id, version: open.version, ...now }, repo, reason);
  return 'updated';
}

/** About as many alerts as are written within one frame. */
export const ALERTS_AT_ONCE = 25;

/** Keeps the alert open while its condition holds; gives the number of new ones. */
export function toggleAlert(
  repo: RepoContext,
  holds: boolean,
  alert: NewAlert,
  closingReason: string,
): number {
  if (holds) return upsertAlert(repo, alert);
  resolveAlerts(repo, alert, closingReason);
  return 0;
}
