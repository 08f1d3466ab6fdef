import { join } from 'node:path';
import type { SessionUser } from '#shared/access/session-user.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { RepoContext } from '../../db/history/save.ts';
import type { GeneratedReportRow } from '../../db/stores/rapor/generated-reports.ts';
import { markScheduledReportRun, type ScheduledReportRow } from '../../db/stores/rapor/scheduled-reports.ts';
import { freePath } from '../../files/free-path.ts';
import { templateStillUsed } from '../appearance/templates.ts';
import { reportRegistry } from '../definitions/registry.ts';
import type { ReportEnv } from '../pipeline/environment.ts';
import { type ProducedReport, persistReport } from '../pipeline/persist.ts';
import { produceReport } from '../pipeline/produce.ts';
import { paramsOf } from './access.ts';
import { parseEmailTo } from './view.ts';

/** Produces the schedule's report with the user's rights, outside any transaction. A missed run tells of the days up to its own. */
export async function prepareScheduledRun(
  schedule: ScheduledReportRow,
  env: ReportEnv,
  user: SessionUser,
  now: Date,
  dueAt: Date = now,
): Promise<ProducedReport> {
  const { reportCode, format, templateId } = schedule;
  const definition = reportRegistry.get(reportCode);
  if (!definition)
    throw new ZvError(
      'BULUNAMADI',
      'Zamanlanmış raporun tanımı artık kayıtlı değil (rapor kaldırılmış olabilir).',
    );
  const params = paramsOf(env.db, schedule);
  const outlived = await definition.outlived?.(params, env.db);
  if (outlived) throw new ZvError('DOGRULAMA', outlived);
  return produceReport({
    env,
    user,
    now,
    definition,
    format,
    templateId: templateStillUsed(env.db, reportCode, templateId),
    params,
    relativeTo: dueAt,
  });
}

export const markRun = (
  { db, now }: Pick<RepoContext, 'db' | 'now'>,
  { id }: ScheduledReportRow,
  lastResult: ScheduledReportRow['lastResult'],
  lastMessage: string,
): void => markScheduledReportRun(db, id, { lastRunAt: now, lastResult, lastMessage });

/** Two reports of one minute may share their name: a run never replaces a file. */
export function commitScheduledRun(
  repo: RepoContext,
  schedule: ScheduledReportRow,
  produced: ProducedReport,
): GeneratedReportRow {
  const filePath = freePath(join(schedule.outputFolder, produced.fileName), (number) => ` (${number})`);
  const report = persistReport(repo, { produced, filePath, scheduledReportId: schedule.id });
  // The program may be closed before the mail is gone: until then the run is no success.
  if (parseEmailTo(schedule.emailTo).length)
    markRun(repo, schedule, 'kismen', `${report.fileName} üretildi; e-posta gönderimi tamamlanmadı.`);
  else markRun(repo, schedule, 'basarili', report.fileName);
  return report;
}

/** What the audit trail keeps of a run. */
export const runAudit = ({
  id,
  companyId,
  scheduledReportId,
  reportCode,
  format,
  sha256,
}: GeneratedReportRow) => ({
  entityTable: 'generated_reports' as const,
  entityId: id,
  companyId,
  after: { scheduledReportId, reportCode, format, sha256 },
  reason: 'Zamanlanmış rapor çalıştırıldı.',
});
