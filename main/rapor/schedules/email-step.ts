/*
 * Mails the saved file of a scheduled run to the addresses on its schedule and records how that
 * went. The run comes in with its file and report row already saved, so nothing that happens here
 * can undo them. Sending takes place outside any transaction; share log, audit entry and run
 * result are then written together in one. The boolean that comes back tells the caller whether
 * the run counts as partial.
 */
import { buildBody, buildSubject } from '#shared/rapor/sharing/texts.ts';
import { appendAudit } from '../../db/audit/log.ts';
import { type DatabaseHandle, withTransaction } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import type { GeneratedReportRow } from '../../db/stores/rapor/generated-reports.ts';
import type { ScheduledReportRow } from '../../db/stores/rapor/scheduled-reports.ts';
import { sendBySmtp } from '../sharing/channels/email.ts';
import { type ShareDeps, shareAuditAfter, writeShareLog } from '../sharing/outcome.ts';
import { shareInfoOf } from '../sharing/share-info.ts';
import { markRun } from './run.ts';
import { parseEmailTo } from './view.ts';

/** A run whose file is saved; `repo` names who ran it, and when. */
export interface SavedRun {
  database: DatabaseHandle;
  repo: RepoContext;
  schedule: ScheduledReportRow;
  report: GeneratedReportRow;
}

const emailStepFailedMessage = (fileName: string) =>
  `${fileName} üretildi ancak e-posta adımı tamamlanamadı. Ayrıntı günlük dosyasındadır.`;

/** Mails the file to the schedule's recipients. A failure leaves the file, makes the run partial and gives false. */
export async function runScheduledEmailStep(run: SavedRun, share: ShareDeps): Promise<boolean> {
  const { database, repo, schedule, report } = run;
  const to = parseEmailTo(schedule.emailTo);
  // Without recipients the step counts as done, and the 'basarili' that commitScheduledRun wrote
  // stays.
  if (!to.length) return true;
  try {
    // The await is needed: without it a rejected mail would go past the catch to the caller.
    return await mailReport(run, to, share);
  } catch (error) {
    share.logger.warn(`Zamanlanmış rapor sonrası adım başarısız: ${schedule.name}`, error);
    withTransaction(database, () =>
      markRun(repo, schedule, 'kismen', emailStepFailedMessage(report.fileName)),
    );
    return false;
  }
}

async function mailReport(
  { database, repo, schedule, report }: SavedRun,
  to: string[],
  share: ShareDeps,
): Promise<boolean> {
  const { db, userId, username, now: at } = repo;
  const info = shareInfoOf(db, report);
  const outcome = await sendBySmtp(db, share, report, {
    to,
    cc: [],
    subject: buildSubject(info),
    body: buildBody(info),
  });
  const { status, message } = outcome.output;
  const sent = status === 'gonderildi';
  // Opened only after sendBySmtp has returned, so no transaction stays open while the mail server
  // answers.
  withTransaction(database, () => {
    const entry = writeShareLog(repo, report, outcome);
    appendAudit(db, {
      at,
      userId,
      username,
      action: 'paylasim.zamanlanmisEposta',
      entityTable: 'share_log',
      entityId: entry.id,
      companyId: report.companyId,
      after: { scheduledReportId: schedule.id, ...shareAuditAfter(entry) },
      reason: sent
        ? 'Zamanlanmış rapor e-postayla gönderildi.'
        : 'Zamanlanmış rapor e-postası gönderilemedi.',
    });
    // Only 'gonderildi' lifts the run from the 'kismen' that commitScheduledRun set beforehand;
    // otherwise it stays partial and now says why.
    if (sent) markRun(repo, schedule, 'basarili', `${report.fileName} · ${message}`);
    else
      markRun(
        repo,
        schedule,
        'kismen',
        `${report.fileName} üretildi ancak e-posta gönderilemedi: ${message}`,
      );
  });
  return sent;
}
