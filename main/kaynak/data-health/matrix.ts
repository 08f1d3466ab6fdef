/*
 * Builds, for each company that the caller may see, a row telling which data its periods hold and
 * when its sources last delivered. Companies, period data, sources and arrivals are fetched for
 * the whole selection first and grouped by company, and then each company is assembled from those
 * groups. The state of a single period is judged by donemSagligi; the code here settles which kind
 * of books applies, adds the note on corrected months and sums the counts.
 */
import type { SirketSagligi } from '#shared/contracts/kaynak/veri-sagligi.ts';
import { type DonemSagligi, donemSagligi, ozetCumlesi } from '#shared/data/period-health.ts';
import { KAYNAK_PROGRAM_LABELS } from '#shared/kaynak/programs.ts';
import { bookTypeOn } from '#shared/sirket/companies/company-types.ts';
import { correctedUploadText } from '../../analiz/runs/corrected-uploads.ts';
import type { Db } from '../../db/connection.ts';
import { recordedBooks } from '../../db/stores/analiz/book-types.ts';
import { donemVerileri } from '../../db/stores/analiz/period-data.ts';
import { guncelMizan } from '../../db/stores/analiz/trial-balances.ts';
import { type DataSourceRow, listDataSources } from '../../db/stores/kaynak/data-sources.ts';
import { lastArrivals } from '../../db/stores/kaynak/source-syncs.ts';
import { type CompanyRow, listCompanies } from '../../db/stores/sirket/companies.ts';
import { type FiscalPeriodRow, listPeriodsOfCompanies } from '../../db/stores/sirket/periods.ts';
import { toCompany } from '../../sirket/companies/company.ts';

interface Selection {
  includeArchived?: boolean;
  companyId?: string;
}

/** Which data each period of the companies has; without a scope of all companies. */
export function veriSagligiMatrisi(
  db: Db,
  scope: readonly string[] | undefined,
  { includeArchived, companyId }: Selection = {},
): SirketSagligi[] {
  // The scope is applied first and companyId only narrows it, so asking for a company outside the
  // scope gives an empty list and no error.
  const companies = listCompanies(db, { includeArchived, companyIds: scope }).filter(
    ({ id }) => companyId === undefined || id === companyId,
  );
  const companyIds = companies.map(({ id }) => id);
  const dataOf = donemVerileri(db, companyIds);
  const sources = listDataSources(db, { companyIds });
  const arrivals = lastArrivals(
    db,
    sources.map(({ id }) => id),
  );
  // A company without open periods gets no group at all, hence the empty fallbacks where the
  // groups are read.
  const periodsOf = Map.groupBy(openPeriods(db, companyIds), (period) => period.companyId);
  const sourcesOf = Map.groupBy(sources, (source) => source.companyId);
  return companies.map((company) => {
    const dated = { ...company, bookType: toCompany(company).bookType };
    const periods = periodsOf.get(company.id) ?? [];
    const correctedSince = monthsCorrectedSince(db, periods, dataOf);
    return {
      ...identityOf(company),
      ...periodsHealth(
        periods.map((period) => {
          const data = dataOf(period);
          // The kind of books is taken as of the period's end, so a company that changed it can
          // have periods of both kinds.
          const card = bookTypeOn(dated, period.endDate) === 'bilanco' ? 'bilanco' : 'tek-tarafli';
          // What was really recorded in the period outranks the company's card, which decides only
          // when recordedBooks gives no answer.
          const books = recordedBooks(data.ownBook, data.mizanAt !== null) ?? card;
          return {
            periodId: period.id,
            etiket: period.label,
            ...donemSagligi({ ...data, eskiMizan: correctedSince(period) }, books === 'tek-tarafli'),
          };
        }),
      ),
      ...sourcesView(sourcesOf.get(company.id) ?? [], arrivals),
    };
  });
}

/** Few have loaded an earlier month after a later one, so only theirs are compared. */
function monthsCorrectedSince(
  db: Db,
  periods: readonly FiscalPeriodRow[],
  dataOf: ReturnType<typeof donemVerileri>,
) {
  // A period without a trial balance gets an empty time, which is falsy and so is never compared
  // as its own below.
  const loaded = periods.map((period) => ({ endDate: period.endDate, at: dataOf(period).mizanAt ?? '' }));
  return ({ id, companyId, endDate }: FiscalPeriodRow): string | null => {
    const own = loaded.find((one) => one.endDate === endDate)?.at;
    // True when an earlier period was loaded at the same time or later. If March arrives on the
    // 9th and June arrived on the 5th, June is passed and its trial balance is looked up; March
    // has nothing before it and costs no query.
    const isPassed = own && loaded.some((one) => one.endDate < endDate && one.at >= own);
    const mizan = isPassed ? guncelMizan(db, companyId, id) : undefined;
    return mizan ? correctedUploadText(db, mizan) : null;
  };
}

/**
 * Archived periods are left out before anything is counted, so they affect neither the summary nor
 * the comparison of months.
 */
const openPeriods = (db: Db, companyIds: readonly string[]) =>
  listPeriodsOfCompanies(db, companyIds).filter(({ status }) => status !== 'arsiv');

const identityOf = ({ id, code, name, taxNo, companyType, status }: CompanyRow) => ({
  companyId: id,
  code,
  name,
  taxNo,
  companyType,
  status,
});

function periodsHealth(donemler: (DonemSagligi & { periodId: string; etiket: string })[]) {
  // This counts periods, while the two sums below count cells, so one period can add more than one
  // to them.
  const hazirDonem = donemler.filter(({ hazir }) => hazir).length;
  const bayatHucre = donemler.reduce((total, donem) => total + donem.bayatHucre, 0);
  const eksikHucre = donemler.reduce((total, donem) => total + donem.eksikVeri, 0);
  const ozet = ozetCumlesi({
    donem: donemler.length,
    hazir: hazirDonem,
    bayat: bayatHucre,
    eksik: eksikHucre,
  });
  return { donemler, ozet, hazirDonem, bayatHucre, eksikHucre };
}

/**
 * Sources that never delivered add nothing to the last arrival, and with no arrivals it is null.
 * The newest is found by sorting text, so the times must be written so that text order is time
 * order, as 2026-01-02 before 2026-01-03.
 */
const sourcesView = (sources: readonly DataSourceRow[], arrivals: ReadonlyMap<string, string>) => ({
  kaynaklar: sources.map(({ id, name, program }) => ({
    id,
    ad: name,
    program,
    programAdi: KAYNAK_PROGRAM_LABELS[program],
  })),
  sonAktarim:
    sources
      .flatMap(({ id }) => arrivals.get(id) ?? [])
      .sort()
      .at(-1) ?? null,
});
