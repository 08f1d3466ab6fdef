/*
 * Answers the calls to list, save, switch and run scheduled reports, and registers the job that
 * the scheduler runs. A call that names a schedule loads it through `requireSchedule`, which
 * throws where the row is missing or closed to the caller; saving and switching then also pass
 * `assertCanManage`. Saving makes its own checks before it writes. A run by hand goes in stages:
 * `produceNow` makes the report, `saveRun` records it, and `finish` takes the email step and
 * answers with the row as it then stands.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  raporScheduleList,
  raporScheduleRun,
  raporScheduleSave,
  raporScheduleStatus,
} from '#shared/contracts/rapor/schedules.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { validateReportParams } from '#shared/rapor/normalize-params.ts';
import { isTimeOfDay, scheduleText, validateScheduleSpec } from '#shared/rapor/schedule.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { generatedReports, scheduledReports } from '../../db/schema/index.ts';
import { assertLasting } from '../../db/shared-data.ts';
import {
  countScheduleFrom,
  listScheduledReports,
  type ScheduledReportRow,
  takeOverSchedule,
} from '../../db/stores/rapor/scheduled-reports.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { resolveTemplate } from '../appearance/templates.ts';
import { createBuildContext } from '../definitions/build-context.ts';
import { reportFormats, requireReport } from '../definitions/registry.ts';
import { requireSubject } from '../definitions/subject.ts';
import { closedReason } from '../open-results.ts';
import { assertWritableFolder } from '../output/writable-folder.ts';
import { envOf } from '../pipeline/environment.ts';
import type { ProducedReport } from '../pipeline/persist.ts';
import { shareDepsOf } from '../sharing/outcome.ts';
import {
  assertScheduleOpen,
  auditedCompany,
  restingReason,
  resultOf,
  scheduleClosedReason,
  storedParams,
} from './access.ts';
import { runScheduledEmailStep } from './email-step.ts';
import { createScheduledReportsJob, runningUser, scheduleOwner } from './job.ts';
import { commitScheduledRun, prepareScheduledRun, runAudit } from './run.ts';
import { EMAIL_SEPARATOR, toScheduledReport } from './view.ts';

const TABLE = 'scheduled_reports';

export function registerSchedules(router: Router, deps: ServiceDeps): void {
  deps.yonetim.scheduler.register(createScheduledReportsJob(deps));
  // A schedule that is closed to the caller is left out without a word here, while asking for it
  // by id throws in `requireSchedule`.
  router.handle(raporScheduleList, ({ includeArchived }, ctx) =>
    listScheduledReports(ctx.db, { includeArchived })
      .filter((row) => !scheduleClosedReason(resultOf(ctx.db, row), ctx))
      .map((row) => toScheduledReport(ctx, row)),
  );
  router.handle(raporScheduleSave, (input, ctx) => {
    assertLasting(ctx.db);
    return save(input, ctx, deps.app.appVersion);
  });
  router.handle(raporScheduleStatus, setStatus);
  router.handle(raporScheduleRun, saveRun, {
    prepare: ({ id }, ctx) => produceNow(id, ctx, deps),
    // Only the report's id comes over from `saveRun`, so report and schedule are read again. The
    // schedule is read once more after the email step, so that the answer shows what that step may
    // have written to it.
    async finish({ id }, ctx, { reportId }) {
      const run = { database: ctx.handle, repo: ctx.repo, schedule: requireSchedule(ctx, id) };
      const report = findById(ctx, generatedReports, reportId);
      if (report) await runScheduledEmailStep({ ...run, report }, shareDepsOf(deps));
      return { reportId, schedule: toScheduledReport(ctx, requireSchedule(ctx, id)) };
    },
  });
}

function requireSchedule(ctx: HandlerContext, id: string): ScheduledReportRow {
  const row = findById(ctx, scheduledReports, id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Zamanlanmış rapor'));
  assertScheduleOpen(resultOf(ctx.db, row), ctx);
  return row;
}

function assertCanManage(ctx: HandlerContext, { createdBy }: ScheduledReportRow): void {
  if (createdBy !== ctx.requireUser().id && !ctx.hasPermission('manageUsers'))
    throw new ZvError(
      'YETKI_YOK',
      'Bu zamanlanmış raporu yalnız oluşturan kullanıcı veya kullanıcı yönetimi yetkisi olan biri değiştirebilir.',
    );
}

type SaveInput = InputOf<typeof raporScheduleSave>;

function save(input: SaveInput, ctx: HandlerContext, appVersion: string) {
  // `params` is taken out so that the raw input doesn't reach the row; `checkedReport` supplies
  // the checked form as `filtersJson`. `emailTo` is taken out because the row holds it as one
  // text.
  const { id, version, params: _, emailTo, ...fields } = input;
  if (id && !version) throw fieldError('version', 'Güncelleme için kaydın sürümü gereklidir.');
  // A version without an id counts as a new schedule: `before` stays undefined and the version is
  // dropped from `values`.
  const before = id && version ? requireSchedule(ctx, id) : undefined;
  if (before) assertCanManage(ctx, before);
  const refusal = validateScheduleSpec(input);
  // The refusal is a single text, so the field to mark is worked out here: a malformed time marks
  // `timeOfDay`, anything else `dayOf`.
  if (refusal) throw fieldError(isTimeOfDay(input.timeOfDay) ? 'dayOf' : 'timeOfDay', refusal);
  // Nobody else's rights are left to run it with.
  const isOrphan = before !== undefined && !runningUser(ctx.db, before);
  // Whose rights the report is checked against: the caller's for an orphan, otherwise the
  // creator's, even if someone else edits. A new schedule has no maker yet and passes null.
  const makerId = isOrphan ? ctx.requireUser().id : (before?.createdBy ?? null);
  const report = checkedReport(input, makerId, ctx, appVersion);
  assertWritableFolder(input.outputFolder);
  // `report` is spread after `fields`, so the derived module and company win. An empty address
  // list joins to an empty text and is stored as null, which `parseEmailTo` turns back into an
  // empty list.
  const values = {
    ...fields,
    ...report,
    emailTo: emailTo.join(EMAIL_SEPARATOR) || null,
    ...(before && { id, version }),
  };
  if (isOrphan) takeOverSchedule(ctx.db, before.id, makerId);
  // Moved from seven to nine o'clock at ten, it would send today's report a second time.
  if (before && scheduleText(before) !== scheduleText(input))
    countScheduleFrom(ctx.db, before.id, ctx.repo.now);
  const after = saveWithHistory(scheduledReports, values, ctx.repo);
  auditRecord(ctx, {
    table: TABLE,
    id: after.id,
    companyId: auditedCompany(ctx.db, resultOf(ctx.db, after)),
    before,
    after,
  });
  return toScheduledReport(ctx, after);
}

/**
 * Checks the order in the input and returns the columns derived from it. The order of steps
 * matters: the parameters are normalized first, and the access check, the subject and the stored
 * filters all use that form instead of the raw one.
 */
function checkedReport(
  { reportCode, format, templateId, params: raw }: SaveInput,
  makerId: string | null,
  ctx: HandlerContext,
  appVersion: string,
) {
  const user = ctx.requireUser();
  const definition = requireReport(reportCode);
  const { moduleId, params: specs = [] } = definition;
  const closed = closedReason(definition, ctx);
  if (closed) throw new ZvError('YETKI_YOK', closed);
  if (!reportFormats(definition).includes(format))
    throw fieldError('format', 'Bu rapor seçilen biçimde üretilemez.');
  const params = validateReportParams(specs, raw);
  assertScheduleOpen({ reportCode, params, makerId }, ctx);
  // The subject is resolved in a context of the caller, whereas the check above goes by `makerId`;
  // the two can be different users.
  const { companyId, periodId } = requireSubject(
    specs,
    params,
    createBuildContext(ctx.db, user, ctx.nowDate, appVersion),
  );
  // The result is dropped; the call matters here only for what it refuses.
  resolveTemplate(ctx.db, reportCode, templateId);
  const period = periodId ? getFiscalPeriod(ctx.db, periodId) : undefined;
  // A company named by the parameters wins; failing that, the company of the period. A report with
  // only a period of company A is thus filed under A, and one with neither under null.
  return {
    moduleId,
    filtersJson: storedParams(ctx.db, params),
    companyId: companyId ?? period?.companyId ?? null,
  };
}

function setStatus({ id, ...change }: InputOf<typeof raporScheduleStatus>, ctx: HandlerContext) {
  const current = requireSchedule(ctx, id);
  assertCanManage(ctx, current);
  // Counting starts anew, or what was missed while the schedule was off would be due at once. A
  // daily nine o'clock report switched on again on Thursday at ten next runs on Friday at nine.
  if (change.status === 'aktif') countScheduleFrom(ctx.db, id, ctx.repo.now);
  const row = changeStatus(ctx, scheduledReports, current, change, ['aktif', 'kapali']);
  const { status } = row;
  // Only the status goes into the audit entry, with the reason given, while `save` records the
  // whole row before and after.
  auditRecord(ctx, {
    table: TABLE,
    id,
    companyId: auditedCompany(ctx.db, resultOf(ctx.db, row)),
    before: { status: current.status },
    after: { status },
    reason: change.reason,
  });
  return toScheduledReport(ctx, row);
}

async function produceNow(id: string, ctx: HandlerContext, deps: ServiceDeps): Promise<ProducedReport> {
  const schedule = requireSchedule(ctx, id);
  // Only the archive is refused by status; a schedule that is 'kapali' gets past this line.
  if (schedule.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Arşivdeki zamanlanmış rapor çalıştırılamaz.');
  const resting = restingReason(ctx.db, schedule);
  if (resting) throw new ZvError('DOGRULAMA', resting);
  assertWritableFolder(schedule.outputFolder);
  // The run is handed the schedule's owner, who need not be the user who asked for it.
  return prepareScheduledRun(schedule, envOf(ctx, deps), scheduleOwner(ctx.db, schedule), ctx.nowDate);
}

function saveRun({ id }: { id: string }, ctx: HandlerContext, produced: ProducedReport) {
  // Producing the report took time, so the row is read and its access checked again. If it was
  // lost meanwhile, this throws before anything is recorded.
  const schedule = requireSchedule(ctx, id);
  const report = commitScheduledRun(ctx.repo, schedule, produced);
  ctx.audit(runAudit(report));
  return { reportId: report.id, schedule: toScheduledReport(ctx, schedule) };
}
