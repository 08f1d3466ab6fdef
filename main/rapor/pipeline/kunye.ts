/*
 * Gathers the tax numbers and the date that place a report's figures. buildKunye reads the
 * companies and the period from the database and, where these give no date, falls back on
 * tekTarih, which looks for one telling date among the parameters. The naming of report files uses
 * tekTarih too, so a change to its choice shows in both.
 */
import { isIsoDate } from '#shared/dates/iso-date.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import type { ReportParamSpec, ReportParams } from '#shared/rapor/params.ts';
import { KUNYE_BELIRTILMEDI } from '#shared/rapor/print/kunye.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { foldChars } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { type CompanyRow, listCompanies } from '../../db/stores/sirket/companies.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';

type ReportKunye = NonNullable<ReportDocument['kunye']>;

/** More than these don't fit below a title. */
const KUNYE_EN_COK_SIRKET = 5;
/**
 * Tested against folded text, hence the plain letters without Turkish marks.
 */
const BITIS_DESENI = /bitis|\bson tarih/;
const BASLANGIC_DESENI = /baslangic|baslama|\bilk tarih/;

interface KunyeInput {
  db: Db;
  companyIds: readonly string[];
  periodId: string | null;
  /** Where that isn't the period's last day. */
  dataDate?: string | undefined;
  params: ReportParams;
  specs: readonly ReportParamSpec[];
}

/** Whose figures these are and of which day, so that a printed page can always be placed. */
export function buildKunye({
  db,
  companyIds,
  periodId,
  dataDate,
  params,
  specs,
}: KunyeInput): ReportKunye | null {
  // Sorting by id fixes which companies are listed before the cut. Archived ones are included,
  // since a report about only such companies would otherwise get null.
  const companies = listCompanies(db, { companyIds, includeArchived: true }).sort((a, b) =>
    a.id < b.id ? -1 : 1,
  );
  if (!companies.length) return null;
  const taxId = taxIdLine(companies);
  const periodEnd = dataDate ?? (periodId && getFiscalPeriod(db, periodId)?.endDate);
  if (isIsoDate(periodEnd)) return { taxId, dataDate: formatDateTR(periodEnd), dataDateLabel: 'Dönem sonu' };
  const date = tekTarih(params, specs);
  return date
    ? { taxId, dataDate: formatDateTR(date), dataDateLabel: 'Rapor tarihi' }
    : { taxId, dataDate: null };
}

/**
 * A tax number of nothing but spaces counts as none.
 */
const taxNoOf = (company: CompanyRow | undefined) => company?.taxNo?.trim() || null;

function taxIdLine(companies: readonly CompanyRow[]): string | null {
  // A single company without a number gives null, whereas in a list its code stays and the
  // placeholder follows it.
  if (companies.length === 1) return taxNoOf(companies[0]);
  const listed = companies
    .slice(0, KUNYE_EN_COK_SIRKET)
    .map((company) => `${company.code}: ${taxNoOf(company) ?? KUNYE_BELIRTILMEDI}`);
  // With 7 companies the first 5 are listed and the line ends in '+2 şirket daha'; with 5 nothing
  // is added.
  const rest = companies.length - listed.length;
  return [...listed, ...(rest ? [`+${rest} şirket daha`] : [])].join('; ');
}

const names = (pattern: RegExp, { key, label }: ReportParamSpec) =>
  pattern.test(foldChars(`${key} ${label}`));

/** The one day that a report is about: the end of its span, or its only date that begins none. */
export function tekTarih(params: ReportParams, specs: readonly ReportParamSpec[]): string | null {
  const dates = specs.filter(({ type }) => type === 'tarih');
  const ends = dates.filter((spec) => names(BITIS_DESENI, spec));
  // A start and an end date give the end. Two end dates, or two dates that name neither a start
  // nor an end, set `another` and give null, as does a start date alone.
  const [only, another] = ends.length ? ends : dates.filter((spec) => !names(BASLANGIC_DESENI, spec));
  const value = only && !another && params[only.key];
  return isIsoDate(value) ? value : null;
}
