/*
 * Gathers what the share texts say about a report by turning the ids on its row into names and
 * labels. An id that is absent, or whose record isn't found, gives null instead of an error, so a
 * report can still be shared after such a record is gone.
 */
import { type ReportParams, textParam } from '#shared/rapor/params.ts';
import type { ShareInfo } from '#shared/rapor/sharing/texts.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { storedJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import type { GeneratedReportRow } from '../../db/stores/rapor/generated-reports.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import { getUser } from '../../db/stores/users/users.ts';
import { reportRegistry } from '../definitions/registry.ts';

export function shareInfoOf(db: Db, report: GeneratedReportRow): ShareInfo {
  const { companyId, runId, createdBy, reportCode, filtersJson } = report;
  // Screens and schedules name no period, but the analysis has one.
  const periodId = report.periodId ?? (runId && getAnalysisRun(db, runId)?.periodId);
  const period = periodId ? getFiscalPeriod(db, periodId) : undefined;
  // An unknown report code finds no definition, and the description is then null, as it is for
  // letters and for empty descriptions.
  const definition = reportRegistry.get(reportCode);
  return {
    ...report,
    companyName: (companyId && getCompany(db, companyId)?.name) ?? null,
    periodLabel: period ? formatPeriod(period) : null,
    scope: textParam(storedJson<ReportParams>(filtersJson) ?? {}, 'kapsam'),
    // It tells the program's user what the report is for; a letter's reader is somebody else.
    description: (!definition?.isLetter && definition?.description) || null,
    createdByName: (createdBy && getUser(db, createdBy)?.displayName) ?? null,
  };
}
