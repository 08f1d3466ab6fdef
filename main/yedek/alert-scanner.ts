/*
 * Turns the state of the backups into three independent alerts: automatic backups failing or
 * stale, copies missing from the second folder, and a portable backup being due. Each scan works
 * out every condition afresh and hands it to toggleAlert together with the text for raising and
 * the note for ending the alert. The three are told apart by their entityId, so those values must
 * stay distinct and stable between scans.
 */
import { formatDateTime } from '#shared/text/dates.ts';
import type { AlertScanner } from '../bildirim/alert-service.ts';
import { toggleAlert } from '../bildirim/raise.ts';
import { asClause, hoursBefore, REMINDED_AFTER_DAYS } from '../bildirim/scanners/texts.ts';
import type { RepoContext } from '../db/history/save.ts';
import { type BackupLogRow, listBackupLogs } from '../db/stores/yedek/backup-log.ts';
import type { PlatformAdapters } from '../runtime/platform/platform.ts';
import { withoutCompanyCode } from './all-companies.ts';
import type { BackupManager } from './manager.ts';

/** Automatic backups come every two hours: after a day without one something is wrong. */
export const BACKUP_STALE_CRITICAL_HOURS = 24;
/**
 * Limits the search for the latest automatic attempt; if the newest 50 rows are all of other
 * kinds, no attempt is found and only staleness can raise the alert.
 */
const RECENT_LOG_ROWS = 50;
const NO_KEY_STORE =
  'İşletim sisteminin anahtar deposu kullanılamadığı için bu bilgisayarda otomatik yedek şifrelenemiyor. Yedekleme ekranındaki "Parolalı yedek" ile düzenli yedek alın.';
const LOST_KEY =
  'Windows parolanız sıfırlandığı için bu bilgisayarın yedek anahtarı açılmıyor. Yedekleme ekranından yeni anahtar oluşturun.';
const STALE = `Son başarılı otomatik yedek ${BACKUP_STALE_CRITICAL_HOURS} saatten eski. Yedekleme ekranından durumu kontrol edin.`;

/**
 * The log message may name a company in its opening words, and the alert can reach people without
 * access to it, so withoutCompanyCode replaces that part before the text is embedded.
 */
const failureText = ({ message }: BackupLogRow) =>
  `Son otomatik yedek denemesi başarısız oldu: ${asClause(withoutCompanyCode(message))}. Yedekleme ekranından "Şimdi yedekle" ile yeniden deneyin.`;

/** Watches the automatic backups and the time of the next portable one. */
export const backupAlertScanner = (
  backups: Pick<
    BackupManager,
    'settings' | 'lastSuccessful' | 'secondCopyMissingSince' | 'reminderDue' | 'worksWithoutPassword'
  >,
  lostKey: PlatformAdapters['lostKey'],
): AlertScanner => ({
  id: 'yedek',
  title: 'Yedek denetimi',
  scan(repo, now) {
    const { autoEnabled, reminderDays } = backups.settings();
    const last = backups.lastSuccessful();
    const attempt = latestAutomaticAttempt(repo);
    // A copy of unchanged data is as good as a new one.
    const goodAt = last && (last.unchangedAt ?? last.at);
    // A failure stops counting once a later run found the data unchanged since the last good
    // backup. If the attempt failed at 10:00 and unchangedAt is 12:00, the good copy still covers
    // everything and the alert ends.
    const attemptFailed = attempt?.status === 'hata' && !(last?.unchangedAt && last.unchangedAt > attempt.at);
    // With no successful backup at all goodAt is undefined and nothing counts as stale; a failed
    // attempt can still raise the alert. At 09:00 on 15 January, a copy last good at 08:00 on the
    // 14th is stale.
    const isStale = goodAt !== undefined && goodAt < hoursBefore(now, BACKUP_STALE_CRITICAL_HOURS);
    // A failure explains more than age does, so it wins when both hold. Since attemptFailed is a
    // constant, TypeScript knows that attempt is defined in this branch.
    const cause = attemptFailed ? failureText(attempt) : STALE;
    // The body goes from the most basic cause to the most specific: a lost key, then a key store
    // that can't be used, and only then the failure or the age. Switching automatic backups off
    // makes the condition false, whatever the log says.
    const failing = toggleAlert(
      repo,
      autoEnabled && (attemptFailed || isStale),
      {
        kind: 'yedek',
        entityTable: 'backup_log',
        entityId: 'otomatik',
        severity: 'kritik',
        title: 'Otomatik yedek alınamıyor',
        body: lostKey.isLost() ? LOST_KEY : backups.worksWithoutPassword() ? cause : NO_KEY_STORE,
        againAfterDays: REMINDED_AFTER_DAYS,
      },
      'Otomatik yedek yeniden alındı.',
    );
    // Null means no copy is missing. A gap has to last longer than 24 hours before it is reported,
    // so a disk unplugged for a short while raises nothing. The fallback to repo.now only gives
    // the text a date when the alert isn't raised.
    const missingSince = backups.secondCopyMissingSince();
    const second = toggleAlert(
      repo,
      missingSince !== null && missingSince < hoursBefore(now, BACKUP_STALE_CRITICAL_HOURS),
      {
        kind: 'yedek',
        entityTable: 'backup_log',
        entityId: 'ikinci_konum',
        severity: 'uyari',
        title: 'Yedekler ikinci konuma kopyalanamıyor',
        body: `İkinci konuma ${formatDateTime(missingSince ?? repo.now)} tarihinden beri yedek kopyalanamadı. Diskin takılı ve klasörün yazılabilir olduğunu denetleyin ya da Yedekleme ekranından başka bir ikinci konum seçin.`,
        againAfterDays: REMINDED_AFTER_DAYS,
      },
      'Yedekler ikinci konuma yeniden kopyalanıyor ya da konum değişti.',
    );
    // The reminder repeats after the same number of days that the user chose as the interval, not
    // after the fixed one the other two alerts use.
    const reminder = toggleAlert(
      repo,
      backups.reminderDue(),
      {
        kind: 'yedek',
        entityTable: 'backup_log',
        entityId: 'parolali',
        severity: 'uyari',
        title: 'Parolalı yedek hatırlatması',
        body: `Son ${reminderDays} günde parolalı (taşınabilir) yedek alınmadı. Bilgisayar arızasına karşı Yedekleme ekranından parolalı yedeği USB belleğe veya harici diske alın.`,
        againAfterDays: reminderDays,
      },
      'Parolalı yedek alındı.',
    );
    return failing + second + reminder;
  },
});

/**
 * Takes the first match as the latest, which relies on the log being listed newest first. Backups
 * made at closing count as automatic ones; those made by hand don't.
 */
const latestAutomaticAttempt = ({ db, now }: RepoContext): BackupLogRow | undefined =>
  listBackupLogs(db, RECENT_LOG_ROWS, now).find(({ kind }) => kind === 'otomatik' || kind === 'kapanis');
