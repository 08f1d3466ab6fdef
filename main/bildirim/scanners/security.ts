/*
 * Raises alerts of the kind 'guvenlik' for two things: failed sign-ins that reach the limit within
 * 24 hours, and passwords changed within 24 hours. Failed sign-ins share a single alert that is
 * toggled by their number, while password changes get one alert for each user, withdrawn once the
 * change is too old. Both passes read a window that begins at hoursBefore(now, …) and ends at
 * repo.now, and scan adds up the numbers they return. Since both use one kind, the password pass
 * tells its own alerts by entityTable.
 */
import { LOGIN_MAX_FAILURES } from '#shared/access/sign-in.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { listWatchedAlerts, resolveAlerts } from '../../db/stores/bildirim/alerts.ts';
import { countFailedLogins } from '../../db/stores/users/sign-in.ts';
import { listPasswordChanges } from '../../db/stores/users/users.ts';
import type { AlertScanner } from '../alert-service.ts';
import { toggleAlert, upsertAlert } from '../raise.ts';
import { hoursBefore } from './texts.ts';

const SECURITY_FAILED_LOGIN_WINDOW_HOURS = 24;
/** As many as lock a user out. */
const SECURITY_FAILED_LOGIN_ALERT_COUNT = LOGIN_MAX_FAILURES;
const SECURITY_PASSWORD_CHANGE_HOURS = 24;

/** Watches sign-ins that fail and passwords that change. */
export const securityAlertScanner = (): AlertScanner => ({
  id: 'guvenlik',
  title: 'Güvenlik olayları denetimi',
  scan: (repo, now) => scanFailedLogins(repo, now) + scanPasswordChanges(repo, now),
});

function scanFailedLogins(repo: RepoContext, now: Date): number {
  const failures = countFailedLogins(repo.db, hoursBefore(now, SECURITY_FAILED_LOGIN_WINDOW_HOURS), repo.now);
  // The fixed entityId 'seri' makes the whole series one alert, however many attempts there are.
  // Reaching the limit exactly is enough to open it.
  return toggleAlert(
    repo,
    failures >= SECURITY_FAILED_LOGIN_ALERT_COUNT,
    {
      kind: 'guvenlik',
      entityTable: 'login_attempts',
      entityId: 'seri',
      severity: 'kritik',
      title: 'Başarısız giriş denemeleri',
      body: `Son ${SECURITY_FAILED_LOGIN_WINDOW_HOURS} saatte ${failures} başarısız giriş denemesi kaydedildi. Hangi kullanıcı adlarıyla denendiğini Yönetim > Denetim izi ekranında inceleyin; tanımadığınız denemeler varsa parolaları değiştirin ve iki faktörlü doğrulamayı açın.`,
    },
    'Başarısız giriş denemeleri eşiğin altına indi.',
  );
}

function scanPasswordChanges(repo: RepoContext, now: Date): number {
  const changes = listPasswordChanges(repo.db, hoursBefore(now, SECURITY_PASSWORD_CHANGE_HOURS), repo.now);
  let opened = 0;
  for (const { userId, displayName, changedAt } of changes)
    opened += upsertAlert(repo, {
      kind: 'guvenlik',
      entityTable: 'users',
      entityId: userId,
      severity: 'bilgi',
      title: `${displayName} kullanıcısının parolası değişti`,
      body: `Parola ${formatDateTime(changedAt)} tarihinde değiştirildi. Bu değişikliği kullanıcı kendisi veya bir yönetici yapmadıysa Yönetim > Denetim izi ekranını inceleyin ve parolayı sıfırlayın. Bildirim ${SECURITY_PASSWORD_CHANGE_HOURS} saat sonra kendiliğinden kalkar.`,
      causes: changedAt,
    });
  // Users whose change is still within the window keep their alert; the others' alerts are
  // resolved below. A password changed on Monday at 10:00 is still listed on Tuesday at 09:00, but
  // no longer at 11:00.
  const changed = new Set(changes.map(({ userId }) => userId));
  for (const alert of listWatchedAlerts(repo.db, ['guvenlik']))
    if (alert.entityTable === 'users' && !changed.has(alert.entityId ?? ''))
      resolveAlerts(repo, alert, 'Parola değişikliği bildirim süresi doldu.');
  // Counts only what upsertAlert reported; resolved alerts don't lower it.
  return opened;
}
