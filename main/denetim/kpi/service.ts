/*
 * Registers the calls that list, add, change, pause and archive KPI thresholds and read their
 * alerts, and connects the thresholds to the alert scanner, to analysis runs and to the trend
 * report. A write checks company and record first, saves with history, closes alerts and findings
 * the change has made void, and ends in an audit record and the row as the screen gets it.
 * Measured values come from the evaluation; the handlers here at most clear them.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type KpiThreshold,
  kpiAlarmDurum,
  kpiAlarmEkle,
  kpiAlarmGecmis,
  kpiAlarmGuncelle,
  kpiAlarmListe,
} from '#shared/contracts/denetim/kpi-alarm.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { D } from '#shared/money/decimal.ts';
import { CORE_CODES } from '#shared/oran/library/library.ts';
import { TREND_KPI_REPORT_CODE } from '#shared/rapor/codes.ts';
import { offerRunControl } from '../../bulgu/run-controls.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { kpiAlerts } from '../../db/schema/tables/denetim/kpi-alerts.ts';
import { listAlertsAbout, resolveAlerts } from '../../db/stores/bildirim/alerts.ts';
import { type KpiAlertRow, listKpiAlerts } from '../../db/stores/denetim/kpi-alerts.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { assertNotArchived } from '../../router/records.ts';
import type { Router } from '../../router/router.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import {
  evaluateStoredKpis,
  kpiAlarminBulgulariniCoz,
  kpiAlertScanner,
  kpiAlertSource,
  operatorOf,
  ratioMeta,
} from './evaluate.ts';
import { trendKpiReport } from './report.ts';
import { trendKpiOzeti } from './summary.ts';

/**
 * Holds for the company as a whole, not for each threshold.
 */
const HISTORY_LIMIT = 200;

export function registerKpiHandlers(router: Router, { yonetim }: ServiceDeps): void {
  router.handle(kpiAlarmListe, ({ companyId }, { db }) =>
    kpiThresholdsOf(db, requireCompany(db, companyId).id),
  );
  router.handle(kpiAlarmEkle, addKpi);
  router.handle(kpiAlarmGuncelle, changeKpi);
  router.handle(kpiAlarmDurum, setKpiStatus);
  router.handle(kpiAlarmGecmis, ({ companyId }, { db }) =>
    kpiAlertHistory(db, requireCompany(db, companyId).id),
  );
  // Catches what happens between analyses, such as a threshold that is resumed while its last
  // value is in breach.
  yonetim.alerts.registerScanner(kpiAlertScanner());
  // An analysis judges itself by the thresholds of its day.
  offerRunControl({
    ad: 'KPI alarmları',
    // Names the thresholds a run was judged by. Adding or editing one changes these pairs, while
    // recording a new measurement leaves the version, and so the list, as it was.
    okunan: ({ db, company }) =>
      listKpiAlerts(db, { companyIds: [company.id] }).map(({ id, version }) => [id, version]),
    // Works in two steps: the outer function takes the run and the repository, and nothing is
    // evaluated until the function it returns is called.
    hazirla:
      (run, { repo }) =>
      () =>
        evaluateStoredKpis(repo, run),
  });
  // Report and summary get the same reader as the list on the screen, so the three start from the
  // same thresholds.
  offerReports(trendKpiReport(kpiThresholdsOf));
  registerOzetSaglayici(TREND_KPI_REPORT_CODE, trendKpiOzeti(kpiThresholdsOf));
}

/**
 * Name and unit are looked up by the ratio's code on each read instead of being stored with the
 * threshold. The users who created and last changed it are held back.
 */
function toDto(kpi: KpiAlertRow): KpiThreshold {
  const { createdBy: _createdBy, updatedBy: _updatedBy, ...shown } = kpi;
  const { name, unit } = ratioMeta(kpi.ratioCode);
  return { ...shown, ratioName: name, unit, operator: operatorOf(kpi) };
}

/**
 * Asks for no status, so paused and archived thresholds come along; callers that don't want them
 * filter for themselves.
 */
const kpiThresholdsOf = (db: Db, companyId: string) =>
  listKpiAlerts(db, { companyIds: [companyId] }).map(toDto);

/**
 * The table is part of the filter because other alerts, such as those of the cash plan, carry the
 * kind "kpi" too. Fields are picked one by one, so a column added to the alerts doesn't reach the
 * screen by itself.
 */
const kpiAlertHistory = (db: Db, companyId: string) =>
  listAlertsAbout(db, { kind: 'kpi', entityTable: 'kpi_alerts' }, companyId, HISTORY_LIMIT).map(
    ({ id, title, body, severity, status, createdAt, resolvedAt }) => ({
      id,
      title,
      body,
      severity,
      status,
      createdAt,
      resolvedAt,
    }),
  );

/** A ratio that no run stores could never set off its alarm. */
function assertKnownRatio(code: string): void {
  if (!CORE_CODES.has(code))
    throw fieldError('ratioCode', 'Seçilen oran analizde saklanmıyor; listeden bir oran seçin.');
}

/**
 * Takes the row as saved, so the caller gets the new version number that its next change has to
 * send.
 */
function audited(
  ctx: HandlerContext,
  saved: KpiAlertRow,
  change: { before?: object; after: object; reason?: string },
): KpiThreshold {
  auditRecord(ctx, { table: 'kpi_alerts', id: saved.id, companyId: saved.companyId, ...change });
  return toDto(saved);
}

function addKpi(input: InputOf<typeof kpiAlarmEkle>, ctx: HandlerContext): KpiThreshold {
  requireActiveCompany(ctx, input.companyId);
  assertKnownRatio(input.ratioCode);
  // Compares the thresholds as decimals: "1.2" and "1.20" are the same condition.
  const isTwin = ({ ratioCode, operator, threshold }: KpiAlertRow) =>
    ratioCode === input.ratioCode && operator === input.operator && D(threshold).eq(input.threshold);
  // Only active thresholds count as twins; a paused or archived one doesn't stand in the way of a
  // new one.
  if (listKpiAlerts(ctx.db, { companyIds: [input.companyId], statuses: ['aktif'] }).some(isTwin))
    throw fieldError('threshold', 'Bu oranın aynı koşullu eşiği zaten var; her aşımda iki alarm açılırdı.');
  // The flag and the status say the same thing twice and have to be written together, here as in
  // setKpiStatus.
  const after = saveWithHistory(kpiAlerts, { ...input, active: true, status: 'aktif' }, ctx.repo);
  return audited(ctx, after, { after });
}

function changeKpi(input: InputOf<typeof kpiAlarmGuncelle>, ctx: HandlerContext): KpiThreshold {
  requireActiveCompany(ctx, input.companyId);
  const before = requireOwned(ctx, kpiAlerts, input, 'KPI eşiği');
  assertNotArchived(before);
  assertKnownRatio(input.ratioCode);
  // The new ratio may have no value, and would leave what was measured of the old one.
  const isOther = input.ratioCode !== before.ratioCode;
  // False when the ratio is the same, and spreading false adds no fields, so the last measurement
  // then survives the change.
  const unmeasured = isOther && { lastRunId: null, lastValue: null, lastTriggeredAt: null };
  const after = saveWithHistory(kpiAlerts, { ...input, ...unmeasured }, ctx.repo);
  // Open alerts and findings speak of the former ratio, and no later measurement of the new one
  // could settle them. A change of operator or limit alone closes nothing here.
  if (isOther) {
    const reason = 'KPI eşiği başka bir orana geçti';
    resolveAlerts(ctx.repo, kpiAlertSource(after.id), reason);
    kpiAlarminBulgulariniCoz(ctx.repo, after, reason);
  }
  return audited(ctx, after, { before, after });
}

function setKpiStatus(input: InputOf<typeof kpiAlarmDurum>, ctx: HandlerContext): KpiThreshold {
  const { id, companyId, version, status, reason } = input;
  // Only resuming needs an active company; pausing and archiving skip this check.
  if (status === 'aktif') requireActiveCompany(ctx, companyId);
  const before = requireOwned(ctx, kpiAlerts, input, 'KPI eşiği');
  if (before.status === status) throw new ZvError('DOGRULAMA', 'KPI eşiği zaten bu durumda.');
  // Archiving asks for the delete permission on top, which pausing doesn't.
  if (status === 'arsiv' && !ctx.hasPermission('delete'))
    throw new ZvError('YETKI_YOK', "KPI eşiğini arşive almak için 'Arşivleme ve silme' yetkisi gerekir.", {
      permission: 'delete',
    });
  const active = status === 'aktif';
  const saved = saveWithHistory(kpiAlerts, { id, version, status, active }, ctx.repo, reason, {
    action: 'status',
  });
  // Pausing or archiving ends an open breach at once. Resuming opens nothing here: the next scan
  // or analysis has to find the breach again.
  if (!active) {
    resolveAlerts(ctx.repo, kpiAlertSource(id), reason);
    // Tells of changed findings only if there were some to resolve.
    if (kpiAlarminBulgulariniCoz(ctx.repo, saved, reason))
      veriDegisti(ctx, { companyId, periodId: null, turler: ['bulgu'] });
  }
  return audited(ctx, saved, { before: { status: before.status }, after: { status }, reason });
}
