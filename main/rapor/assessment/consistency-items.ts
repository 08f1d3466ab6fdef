/*
 * Finds the failed basic checks of the analysis runs on which a report rests. The parameters are
 * first turned into companies, each company into one run, and the checks of that run into
 * attention items. The report's single company finds its run through the parameters, a listed one
 * through its fiscal period. Errors on this path end in a warning and an empty list.
 */
import { consistencyItems } from '#shared/rapor/degerlendirme/consistency.ts';
import type { AttentionItem } from '#shared/rapor/degerlendirme/summary.ts';
import {
  COMPANY_CODES_KEY,
  COMPANY_PARAM,
  companyCodesOf,
  type ReportParams,
  raporBaglami,
  textParam,
} from '#shared/rapor/params.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import type { Db } from '../../db/connection.ts';
import { listChecks } from '../../db/stores/analiz/run-results.ts';
import { type CompanyRow, findCompanyByCode, getCompany } from '../../db/stores/sirket/companies.ts';
import { findPeriodOfLength } from '../../db/stores/sirket/fiscal-years.ts';
import { calistirmaCoz } from '../definitions/run-choice.ts';
import { warn } from './warnings.ts';

interface GateInput {
  params: ReportParams;
  ctx: { db: Db };
}

/** The report's own company, whose run the parameters choose, or one of a list with the period of the list. */
type ReportCompany =
  { company: CompanyRow; tek: true } | { company: CompanyRow; tek: false; periodId: string };

/** The companies of which a report tells. Who may see them was asked when it was built. */
export function raporSirketleri({ params, ctx: { db } }: GateInput): ReportCompany[] {
  const company = getCompany(db, textParam(params, COMPANY_PARAM.key) ?? '');
  // A company that is both the report's own and in the list is kept once, as the single one, so
  // its checks aren't told twice.
  const listed = listedCompanies(db, params).filter((entry) => entry.company.id !== company?.id);
  return company ? [{ company, tek: true }, ...listed] : listed;
}

function listedCompanies(db: Db, params: ReportParams): ReportCompany[] {
  const year = textParam(params, 'yil') ?? '';
  const months = textParam(params, 'donemUzunlugu') ?? String(FULL_YEAR_MONTHS);
  // Without a four-digit year and a length from 1 to 12 there are no listed companies: '3' passes,
  // while '03', '0' and '13' don't.
  if (!/^\d{4}$/.test(year) || !/^([1-9]|1[0-2])$/.test(months)) return [];
  const entries = new Map<string, ReportCompany>();
  for (const code of companyCodesOf(params[COMPANY_CODES_KEY])) {
    const company = findCompanyByCode(db, code);
    const period = company && findPeriodOfLength(db, company.id, Number(year), Number(months));
    // Keyed by id, so a code given twice yields one entry. An unknown code, or a company without a
    // period of that length, is passed over.
    if (period) entries.set(company.id, { company, tek: false, periodId: period.id });
  }
  return [...entries.values()];
}

function maddeleriHesapla(input: GateInput): AttentionItem[] {
  const { db } = input.ctx;
  const companies = raporSirketleri(input);
  return companies.flatMap((entry) => {
    const { company } = entry;
    const found = calistirmaCoz(
      db,
      company.id,
      entry.tek ? raporBaglami(input.params) : { periodId: entry.periodId },
    );
    // A company for which no run is found adds no items, but it still counts in companies.length,
    // which decides whether items name their company.
    if (!found.ok) return [];
    const runId = found.run.id;
    return consistencyItems({
      runId,
      checks: listChecks(db, { runId }),
      ...(companies.length > 1 && { company }),
    });
  });
}

/** The basic checks that failed in the analysis runs behind a report. */
export function temelTutarlilikMaddeleri(input: GateInput): AttentionItem[] {
  try {
    return maddeleriHesapla(input);
  } catch (failure) {
    warn('Temel tutarlılık kapısı çalıştırılamadı; genel değerlendirme kapısız üretildi.', failure);
    return [];
  }
}
