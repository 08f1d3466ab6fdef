import type { InputOf } from '#shared/contracts/define.ts';
import { kararQuery, kararQueryPatterns, type QueryAnswer } from '#shared/contracts/karar/query.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { parseFinanceQuery } from '#shared/karar/sorgu/parse.ts';
import { describeQueryFilter, selectQueryRecords } from '#shared/karar/sorgu/select.ts';
import { MAX_QUERY_LENGTH, SUPPORTED_QUERY_PATTERNS } from '#shared/karar/sorgu/vocabulary.ts';
import { toCappedFigureDto } from '#shared/wire/figure-dto.ts';
import { listBanks } from '../../db/stores/banka/banks.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { loadNakitData } from '../../nakit/records/cash-data.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';

export function registerFinanceQuery(router: Router): void {
  router.handle(kararQueryPatterns, () => ({
    maxLength: MAX_QUERY_LENGTH.value,
    patterns: [...SUPPORTED_QUERY_PATTERNS.value],
  }));
  router.handle(kararQuery, runFinanceQuery);
}

function runFinanceQuery(
  input: InputOf<typeof kararQuery>,
  { db, user, scope, nowDate }: HandlerContext,
): QueryAnswer {
  const asOf = localDateIso(nowDate);
  const companies = listCompanies(db, { companyIds: companyIdsInReach({ db, scope }) });
  const { filter: asked, ...read } = parseFinanceQuery(input.text, asOf, { companies, banks: listBanks(db) });
  const answer = { ...read, asOf, unavailable: [] };
  if (!asked) return { ...answer, filterSummary: null, records: [], totals: [], notes: [] };

  const filter = { ...asked, companyId: asked.companyId ?? input.companyId ?? null };
  const companyIds = filter.companyId ? [filter.companyId] : companies.map(({ id }) => id);
  const data = loadNakitData({ db, user }, asOf, companyIds, filter.period?.last);
  const { records, totals, notes } = selectQueryRecords(filter, data);
  return {
    ...answer,
    filterSummary: describeQueryFilter(filter, data.labeler),
    records: records.map((record) => ({
      ...record,
      amount: record.amount && toCappedFigureDto(record.amount),
    })),
    totals: totals.map((sum) => ({ ...sum, figure: toCappedFigureDto(sum.figure) })),
    notes,
  };
}
