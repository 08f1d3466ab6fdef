/*
 * Goes through the active schedules, produces each report that is due with the rights its creator
 * has now, saves it and has it mailed. The schedules are handled one after another, and a report
 * that can't be produced is marked on its own schedule without stopping the rest. The outcomes are
 * counted and become the message and status of the job. The creator's account and companies are
 * judged by the same two helpers in both exported functions: scheduleOwner throws with a reason
 * for the user, while runningUser just gives undefined.
 */
import { MODULE_LABELS } from '#shared/access/modules.ts';
import { PERMISSION_LABELS } from '#shared/access/permissions.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { latestOccurrence } from '#shared/rapor/schedule.ts';
import { appendAudit } from '../../db/audit/log.ts';
import { type Db, withTransaction } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { scheduledReports } from '../../db/schema/index.ts';
import {
  countScheduleFrom,
  listActiveScheduledReports,
  type ScheduledReportRow,
} from '../../db/stores/rapor/scheduled-reports.ts';
import { getUser, type UserRow } from '../../db/stores/users/users.ts';
import { type JobDefinition, jobPartial } from '../../jobs/job.ts';
import { holdsPermission } from '../../router/context.ts';
import { buildSessionUser } from '../../security/session-user.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { assertWritableFolder } from '../output/writable-folder.ts';
import { envOf } from '../pipeline/environment.ts';
import { shareDepsOf } from '../sharing/outcome.ts';
import { restingReason, resultOf, scheduledCompanies } from './access.ts';
import { runScheduledEmailStep, type SavedRun } from './email-step.ts';
import { commitScheduledRun, markRun, prepareScheduledRun, runAudit } from './run.ts';
import { isDue } from './view.ts';

export const SCHEDULED_REPORT_JOB_ID = 'rapor.zamanlanmis';
/** A report comes at most this late. */
const SCHEDULED_REPORT_CHECK_MINUTES = 5;

export const createScheduledReportsJob = (deps: ServiceDeps): JobDefinition => ({
  id: SCHEDULED_REPORT_JOB_ID,
  title: 'Zamanlanmış raporlar',
  intervalMinutes: SCHEDULED_REPORT_CHECK_MINUTES,
  async run() {
    const { succeeded, failed, partial } = await runDueScheduledReports(deps);
    // `partial` needs no check here, since it is only raised for a run already counted in
    // `succeeded`.
    if (!succeeded && !failed) return 'Çalışacak zamanlanmış rapor yok.';
    if (partial)
      return jobPartial(
        `${succeeded} rapor üretildi; ${partial} raporun e-postası gönderilemedi, ${failed} rapor hata verdi. Ayrıntı Raporlar > Zamanlanmış Raporlar listesindedir.`,
      );
    const message = `${succeeded} rapor üretildi, ${failed} rapor hata verdi.`;
    return failed ? jobPartial(message) : message;
  },
});

/** One pass; the partial runs are among the succeeded ones. */
async function runDueScheduledReports(deps: ServiceDeps) {
  const { db } = deps.database;
  // One instant serves the whole pass, so the due check and the stored times agree however long
  // the reports take.
  const now = deps.yonetim.clock();
  const counts = { succeeded: 0, failed: 0, partial: 0 };
  for (const { id } of listActiveScheduledReports(db)) {
    // Read anew: it may have been paused, changed or run by hand while the earlier ones were produced.
    const schedule = findById({ db }, scheduledReports, id);
    // The optional chaining also skips a schedule that is no longer found: undefined isn't
    // 'aktif'.
    if (schedule?.status !== 'aktif' || !isDue(db, schedule, now)) continue;
    if (restingReason(db, schedule)) {
      // Counting starts anew from now, so occurrences that pass while the schedule rests aren't
      // made up for later. It is counted neither as succeeded nor as failed.
      withTransaction(deps.database, () => countScheduleFrom(db, id, now.toISOString()));
      continue;
    }
    const saved = await produceAndSave(schedule, now, deps);
    counts[saved ? 'succeeded' : 'failed']++;
    // A mail that fails leaves `succeeded` as it is, because the file exists: one report saved but
    // not mailed gives succeeded 1 and partial 1.
    if (saved && !(await runScheduledEmailStep(saved, shareDepsOf(deps)))) counts.partial++;
  }
  return counts;
}

const failureMessage = (error: unknown) =>
  kullaniciIletisi(error, 'Rapor üretilemedi. Ayrıntı günlük dosyasındadır.');

/** A failure is marked on the schedule, which then waits for its next occurrence, and gives null. */
async function produceAndSave(
  schedule: ScheduledReportRow,
  now: Date,
  deps: ServiceDeps,
): Promise<SavedRun | null> {
  const { database, logger } = deps;
  const { db } = database;
  const at = now.toISOString();
  try {
    const owner = scheduleOwner(db, schedule);
    // Writing the file would make the folder anew, where nobody looks for it any more.
    assertWritableFolder(schedule.outputFolder);
    // The last argument is when the run was due, not when it takes place, and relative dates count
    // from it. A monthly run due on 31 January but made on 2 February still tells of January.
    const produced = await prepareScheduledRun(
      schedule,
      envOf(database, deps),
      owner,
      now,
      latestOccurrence(schedule, now),
    );
    const actor = { userId: owner.id, username: owner.username };
    const repo = { ...actor, db, now: at };
    // Report row, run result and audit entry are written together. The SavedRun leaves only after
    // that, so the mail step never starts from a report that isn't recorded.
    return withTransaction(database, () => {
      const report = commitScheduledRun(repo, schedule, produced);
      appendAudit(db, { ...actor, ...runAudit(report), at, action: 'rapor.scheduled.run' });
      return { database, repo, schedule, report };
    });
  } catch (error) {
    logger.warn(`Zamanlanmış rapor üretilemedi: ${schedule.name}`, error);
    // Only `db` and `now` are handed over: when scheduleOwner itself has thrown, there is no user
    // to name.
    withTransaction(database, () => markRun({ db, now: at }, schedule, 'hata', failureMessage(error)));
    return null;
  }
}

/** The creator; none when his account is closed or a company of the report isn't his any more, until somebody takes the schedule over by saving it. */
export function runningUser(db: Db, schedule: ScheduledReportRow): UserRow | undefined {
  const user = activeCreator(db, schedule);
  return user && seesCompanies(db, user, schedule) ? user : undefined;
}

function activeCreator(db: Db, { createdBy }: ScheduledReportRow): UserRow | undefined {
  const user = createdBy ? getUser(db, createdBy) : undefined;
  return user?.status === 'aktif' ? user : undefined;
}

function seesCompanies(db: Db, user: UserRow, schedule: ScheduledReportRow): boolean {
  // The rights are built from the database at each call, so a company taken from the creator after
  // the schedule was saved counts at once.
  const { allCompanies, companyIds } = buildSessionUser(db, user, null);
  return (
    allCompanies || scheduledCompanies(db, resultOf(db, schedule)).every((id) => companyIds.includes(id))
  );
}

/** The creator with the rights that he has now. */
export function scheduleOwner(db: Db, schedule: ScheduledReportRow): SessionUser {
  // The order decides which reason the user reads: first the account, then the companies, the
  // module and the export right. The first that fails ends the run, and produceAndSave puts its
  // message on the schedule.
  const user = activeCreator(db, schedule);
  if (!user)
    throw new ZvError(
      'YETKI_YOK',
      'Zamanlanmış raporu oluşturan kullanıcı bulunamadığı veya kapatıldığı için rapor üretilemedi.',
    );
  if (!seesCompanies(db, user, schedule))
    throw new ZvError(
      'YETKI_YOK',
      `Zamanlanmış raporu oluşturan ${user.displayName} raporun şirketini artık görmediği için rapor üretilemedi. Şirketi gören biri zamanlamayı açıp kaydederse rapor onun yetkisiyle sürer.`,
    );
  const owner = buildSessionUser(db, user, null);
  if (!owner.modules.includes('rapor'))
    throw new ZvError(
      'YETKI_YOK',
      `Zamanlanmış raporu oluşturan kullanıcı için ${MODULE_LABELS.rapor} modülü açık olmadığından rapor üretilemedi.`,
    );
  // Some reports take no more than the right to read; sending their files out takes this one.
  if (!holdsPermission(owner, 'export'))
    throw new ZvError(
      'YETKI_YOK',
      `Zamanlanmış raporu oluşturan kullanıcının '${PERMISSION_LABELS.export}' yetkisi kalmadığı için rapor üretilemedi.`,
    );
  return owner;
}
