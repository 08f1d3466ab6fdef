import { ZvError } from '#shared/errors/zv-error.ts';
import {
  COMPANY_CODES_KEY,
  companyCodesOf,
  REPORT_COMPANY_CODES_SEPARATOR,
  type ReportParams,
  textParam,
} from '#shared/rapor/params.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { storedJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import type { ScheduledReportRow } from '../../db/stores/rapor/scheduled-reports.ts';
import { findCompanyByCode, getCompany } from '../../db/stores/sirket/companies.ts';
import { getUser } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import { buildSessionUser } from '../../security/session-user.ts';
import { reportRegistry } from '../definitions/registry.ts';
import { namedCompanies } from '../definitions/subject.ts';
import { closedReason } from '../open-results.ts';

function withCompanies(params: ReportParams, named: (company: string) => string): ReportParams {
  const companies = companyCodesOf(params[COMPANY_CODES_KEY]);
  if (!companies.length) return params;
  return { ...params, [COMPANY_CODES_KEY]: companies.map(named).join(REPORT_COMPANY_CODES_SEPARATOR) };
}

/** A code may be another company's one day, whose figures would go to this one's recipients: so their ids are kept. */
export const storedParams = (db: Db, params: ReportParams): string =>
  canonicalJson(withCompanies(params, (code) => findCompanyByCode(db, code)?.id ?? code));

export const paramsOf = (db: Db, { filtersJson }: Pick<ScheduledReportRow, 'filtersJson'>): ReportParams =>
  withCompanies(storedJson<ReportParams>(filtersJson) ?? {}, (id) => getCompany(db, id)?.code ?? id);

/** What a schedule is to produce, and who for. */
export interface ScheduledResult {
  reportCode: string;
  params: ReportParams;
  /** None for one that is yet to be made. */
  makerId: string | null;
}

export const resultOf = (db: Db, row: ScheduledReportRow): ScheduledResult => ({
  reportCode: row.reportCode,
  params: paramsOf(db, row),
  makerId: row.createdBy,
});

export const scheduledCompanies = (db: Db, { reportCode, params }: ScheduledResult): string[] =>
  namedCompanies(db, reportRegistry.get(reportCode)?.params ?? [], params);

/** Why an active schedule doesn't run: nobody works with its company, or with the record that it tells of, any more. */
export function restingReason(db: Db, row: ScheduledReportRow): string | null {
  const result = resultOf(db, row);
  const archived = scheduledCompanies(db, result)
    .map((id) => getCompany(db, id))
    .find((company) => company?.status === 'arsiv');
  if (archived) return `${archived.name} arşivde olduğu için çalışmaz.`;
  const { choices = {}, params = [] } = reportRegistry.get(result.reportCode) ?? {};
  const ofArchived = params.find(({ key }) =>
    choices[key]?.isArchived?.(db, textParam(result.params, key) ?? ''),
  );
  return ofArchived ? `Seçilen kayıt (${ofArchived.label}) arşivde olduğu için çalışmaz.` : null;
}

/** Companies that aren't named are those that the maker sees. */
const tellsOfAll = (db: Db, result: ScheduledResult): boolean =>
  reportRegistry.get(result.reportCode)?.spansCompanies === true || !scheduledCompanies(db, result).length;

/** Under which company the audit trail tells of it; none when the report tells of more than that one. */
export function auditedCompany(db: Db, result: ScheduledResult): string | null {
  const [first = null, ...others] = scheduledCompanies(db, result);
  return others.length || tellsOfAll(db, result) ? null : first;
}

/**
 * Why the asker may not have what the schedule produces; null when he may. A run has its maker's rights, so anybody
 * else must be able to produce the same himself.
 */
export function scheduleClosedReason(result: ScheduledResult, ctx: HandlerContext): string | null {
  const { scope } = ctx;
  const { makerId } = result;
  if (!scope.all && scheduledCompanies(ctx.db, result).some((id) => !scope.ids.has(id)))
    return 'Bu zamanlanmış raporun şirketlerinden birine erişim yetkiniz yok.';
  if (makerId === ctx.requireUser().id) return null;
  if (makerId && !scope.all && tellsOfAll(ctx.db, result))
    return 'Şirket seçilmeyen rapor, oluşturan kullanıcının bütün şirketlerini kapsar; başkasının böyle bir raporu yalnız tüm şirketlere erişimi olanlara açıktır.';
  const definition = reportRegistry.get(result.reportCode);
  const maker = makerId ? getUser(ctx.db, makerId) : undefined;
  return definition ? closedReason(definition, ctx, maker && buildSessionUser(ctx.db, maker, null)) : null;
}

export function assertScheduleOpen(result: ScheduledResult, ctx: HandlerContext): void {
  const reason = scheduleClosedReason(result, ctx);
  if (reason) throw new ZvError('YETKI_YOK', reason);
}
