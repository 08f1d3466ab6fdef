/*
 * Works out which companies and periods a report's parameters name and refuses choices that can't
 * stand. namedCompanies gathers company ids from company, period and company-code parameters;
 * requireSubject runs the access check over that list first, then confirms that the chosen records
 * exist and that the periods belong to the chosen companies. Its result carries the first company
 * and period in the order of the specs.
 */
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import {
  COMPANY_CODES_KEY,
  companyCodesOf,
  type ReportParamSpec,
  type ReportParams,
  textParam,
} from '#shared/rapor/params.ts';
import type { Db } from '../../db/connection.ts';
import { findCompanyByCode, getCompany } from '../../db/stores/sirket/companies.ts';
import { type FiscalPeriodRow, getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import type { ReportBuildContext } from './build-context.ts';

/** The first company and the first period that a report's parameters name. */
export interface ReportSubject {
  companyId: string | null;
  periodId: string | null;
}

/** The companies that the parameters name, by whatever parameter. */
export function namedCompanies(db: Db, specs: readonly ReportParamSpec[], params: ReportParams): string[] {
  // An empty array returned to flatMap drops the entry, so an unknown period adds nothing here;
  // namedPeriod is what refuses it later.
  const ids = specs.flatMap(({ key, type }) => {
    const id = textParam(params, key);
    if (id && type === 'sirket') return id;
    // A period counts as naming its company, so access is checked even when no company parameter
    // is filled in.
    if (id && type === 'donem') return getFiscalPeriod(db, id)?.companyId ?? [];
    return key === COMPANY_CODES_KEY
      ? companyCodesOf(params[key]).flatMap((code) => findCompanyByCode(db, code)?.id ?? [])
      : [];
  });
  return [...new Set(ids)];
}

/** Refuses companies and periods that aren't there, aren't the user's or don't belong together. */
export function requireSubject(
  specs: readonly ReportParamSpec[],
  params: ReportParams,
  ctx: ReportBuildContext,
): ReportSubject {
  for (const id of namedCompanies(ctx.db, specs, params)) ctx.assertCompanyAccess(id);
  // With companies A and B chosen, a period of B passes; with no company chosen the comparison
  // below isn't made at all.
  const companyIds: string[] = [];
  const periods: { key: string; period: FiscalPeriodRow }[] = [];
  for (const { key, type } of specs) {
    const id = textParam(params, key);
    if (id && type === 'sirket') companyIds.push(namedCompany(ctx, id));
    if (id && type === 'donem') periods.push({ key, period: namedPeriod(ctx, id) });
  }
  // The report would bear one company's name above another's period.
  const foreign =
    companyIds.length > 0 && periods.find(({ period }) => !companyIds.includes(period.companyId));
  if (foreign)
    throw fieldError(
      foreign.key,
      'Seçilen mali dönem bu şirkete ait değil. Şirketin dönemlerinden birini seçin.',
    );
  // companyId stays null when just a period was chosen; it isn't derived from the period.
  return { companyId: companyIds[0] ?? null, periodId: periods[0]?.period.id ?? null };
}

function namedCompany(ctx: ReportBuildContext, id: string): string {
  if (!getCompany(ctx.db, id)) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Seçilen şirket'));
  return id;
}

function namedPeriod(ctx: ReportBuildContext, id: string): FiscalPeriodRow {
  const period = getFiscalPeriod(ctx.db, id);
  if (!period) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Seçilen mali dönem'));
  return period;
}
