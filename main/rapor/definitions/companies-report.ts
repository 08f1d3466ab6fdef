/*
 * Defines the report on companies and their fiscal periods: a summary of counts, a table of
 * companies and a table of periods. `build` reads the companies within the caller's scope, notes
 * each one through the context, and loads periods by those same ids, so no period is asked for
 * outside the list. Both tables stay in the document even when they are empty.
 */
import type { ReportDocument, TableSection, WarningSection } from '#shared/rapor/document.ts';
import type { ReportParams } from '#shared/rapor/params.ts';
import {
  COMPANY_STATUS_LABELS,
  COMPANY_TYPE_LABELS,
  GROUP_ROLE_LABELS,
} from '#shared/sirket/companies/company-types.ts';
import { FISCAL_PERIOD_STATUS_LABELS, formatPeriod } from '#shared/sirket/periods/periods.ts';
import { type CompanyRow, listCompanies } from '../../db/stores/sirket/companies.ts';
import { type FiscalPeriodRow, listPeriodsOfCompanies } from '../../db/stores/sirket/periods.ts';
import { companyIdsEvenArchived } from '../../router/context.ts';
import { everyCompanyText, type ReportBuildContext } from './build-context.ts';
import type { ReportDefinition } from './registry.ts';

/**
 * Used by the definition and by the document it builds, so the two can't drift apart. Callers
 * request the report by this text, so changing it breaks their requests.
 */
const CODE = 'sirketler-ve-donemler';
const TITLE = 'Şirketler ve dönemler listesi';

/**
 * An empty list is information, not a fault. At level 'bilgi' the notice isn't counted as waiting
 * work when a report's warnings are gathered.
 */
const NO_COMPANY: WarningSection = {
  type: 'warning',
  level: 'bilgi',
  messages: [
    'Kapsamınızda listelenecek şirket bulunmuyor. Şirket eklemek için Veri > Şirketler ekranını kullanın.',
  ],
};

/**
 * The parameter concerns archived companies only; archived periods stay out whatever it says.
 */
export const companiesReport: ReportDefinition = {
  code: CODE,
  moduleId: 'rapor',
  title: TITLE,
  description: 'Yetkili olduğunuz şirketlerin künye bilgileri ve mali dönemleri.',
  permission: 'export',
  params: [
    { key: 'arsivdekiler', label: 'Arşivdeki şirketleri dahil et', type: 'evetHayir', defaultValue: false },
  ],
  build,
};

function build(params: ReportParams, ctx: ReportBuildContext): ReportDocument {
  const { db, scope } = ctx;
  // Only a literal true includes the archive; an absent value or one of another type leaves it
  // out.
  const includeArchived = params.arsivdekiler === true;
  // Two separate limits apply: the ids come from the caller's scope, the flag decides about
  // archived companies. Asking for the archive therefore doesn't widen the reach.
  const companies = listCompanies(db, {
    includeArchived,
    companyIds: companyIdsEvenArchived({ scope }),
  });
  const ids = companies.map(({ id }) => id);
  // The saved file tells of them all, so only who reaches them all may see it.
  for (const id of ids) ctx.assertCompanyAccess(id);
  // Filtered before anything is counted, so the number in the summary equals the rows of the
  // period table.
  const periods = listPeriodsOfCompanies(db, ids).filter(({ status }) => status !== 'arsiv');
  return {
    code: CODE,
    title: TITLE,
    scope: [
      { label: 'Şirketler', value: everyCompanyText(ctx) },
      { label: 'Arşiv', value: includeArchived ? 'Dahil' : 'Hariç' },
    ],
    sections: [
      {
        type: 'keyValue',
        heading: 'Özet',
        items: [
          { label: 'Şirket sayısı', value: companies.length, type: 'tamsayi' },
          { label: 'Mali dönem sayısı', value: periods.length, type: 'tamsayi' },
        ],
      },
      ...(companies.length ? [] : [NO_COMPANY]),
      companyTable(companies),
      periodTable(companies, periods),
    ],
  };
}

/**
 * Type and role may be absent. The && then passes the empty value on to the cell instead of
 * looking up a label for it.
 */
const companyTable = (companies: readonly CompanyRow[]): TableSection => ({
  type: 'table',
  heading: 'Şirketler',
  sheetName: 'Şirketler',
  source: 'Veri > Şirketler',
  columns: [
    { key: 'kod', label: 'Kod', weight: 0.8 },
    { key: 'unvan', label: 'Unvan', weight: 2 },
    { key: 'vergiNo', label: 'Vergi no' },
    { key: 'nace', label: 'NACE' },
    { key: 'tur', label: 'Tür' },
    { key: 'grupRolu', label: 'Grup rolü' },
    { key: 'paraBirimi', label: 'Para birimi', weight: 0.8 },
    { key: 'durum', label: 'Durum', weight: 0.8 },
  ],
  rows: companies.map((company) => ({
    kod: company.code,
    unvan: company.name,
    vergiNo: company.taxNo,
    nace: company.naceCode,
    tur: company.companyType && COMPANY_TYPE_LABELS[company.companyType],
    grupRolu: company.groupRole && GROUP_ROLE_LABELS[company.groupRole],
    paraBirimi: company.defaultCurrency,
    durum: COMPANY_STATUS_LABELS[company.status],
  })),
});

/**
 * Rows follow the order of the companies, and within a company the order in which its periods were
 * read. A company without periods adds no row: with two periods for the first and none for the
 * second, the table has two rows.
 */
function periodTable(companies: readonly CompanyRow[], periods: readonly FiscalPeriodRow[]): TableSection {
  // Grouping once spares a search through all periods for each company.
  const periodsOf = Map.groupBy(periods, ({ companyId }) => companyId);
  return {
    type: 'table',
    heading: 'Mali dönemler',
    sheetName: 'Mali dönemler',
    source: 'Veri > Şirketler > Dönemler',
    columns: [
      { key: 'sirket', label: 'Şirket', weight: 2 },
      { key: 'donem', label: 'Dönem' },
      { key: 'baslangic', label: 'Başlangıç', type: 'tarih' },
      { key: 'bitis', label: 'Bitiş', type: 'tarih' },
      { key: 'durum', label: 'Durum' },
    ],
    rows: companies.flatMap(({ id, name }) =>
      (periodsOf.get(id) ?? []).map((period) => ({
        sirket: name,
        donem: formatPeriod(period),
        baslangic: period.startDate,
        bitis: period.endDate,
        durum: FISCAL_PERIOD_STATUS_LABELS[period.status],
      })),
    ),
  };
}
