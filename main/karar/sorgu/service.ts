/*
 * Answers a finance question typed as free text. The text is parsed into a filter against the
 * companies in the user's reach and the known banks, cash data is loaded for that filter, and the
 * matching records are selected and totalled. Rights work on two levels: searchedBy tells which
 * kinds are closed to the user and also gives the test that each event must pass. One local date
 * serves parsing, loading and the answer.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import { kararQuery, kararQueryPatterns, type QueryAnswer } from '#shared/contracts/karar/query.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { parseFinanceQuery } from '#shared/karar/sorgu/parse.ts';
import { describeQueryFilter, selectQueryRecords } from '#shared/karar/sorgu/select.ts';
import {
  MAX_QUERY_LENGTH,
  type QueryKind,
  SUPPORTED_QUERY_PATTERNS,
} from '#shared/karar/sorgu/vocabulary.ts';
import type { MaturityEvent } from '#shared/nakit/periods/maturity-calendar.ts';
import { toCappedFigureDto } from '#shared/wire/figure-dto.ts';
import { listBanks } from '../../db/stores/banka/banks.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { loadNakitData } from '../../nakit/records/cash-data.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { closedRecords } from '../access.ts';

export function registerFinanceQuery(router: Router): void {
  router.handle(kararQueryPatterns, () => ({
    maxLength: MAX_QUERY_LENGTH.value,
    patterns: [...SUPPORTED_QUERY_PATTERNS.value],
  }));
  router.handle(kararQuery, runFinanceQuery);
}

const LOAN_TABLES = ['products', 'installments', 'collaterals'];

/** What the user may search: written cheques are payments, too. */
function searchedBy(ctx: Pick<HandlerContext, 'user'>, kinds: readonly QueryKind[]) {
  // Each value is the reason why that group is closed, or empty when it is open. Closed loans make
  // every asked kind unavailable; closed cash affects cheques, and payments in so far as they
  // include cheques.
  const { cash, loans } = closedRecords(ctx);
  const lacking = kinds.flatMap((kind) => {
    if (loans) return { kind, reason: loans };
    return cash && (kind === 'cek' || kind === 'odeme') ? { kind: 'cek' as const, reason: cash } : [];
  });
  // Asking for both cheques and payments would name 'cek' twice, so only the first entry of each
  // kind stays.
  return {
    unavailable: lacking.filter(({ kind }, index) => lacking.findIndex((one) => one.kind === kind) === index),
    // With cash open every event passes. Otherwise loans must be open and the event's first source
    // must be a loan table; an event without a source doesn't pass.
    mayRead: ({ sources: [record] }: MaturityEvent) =>
      !cash || (!loans && LOAN_TABLES.includes(record?.table ?? '')),
  };
}

function runFinanceQuery(
  input: InputOf<typeof kararQuery>,
  { db, user, scope, nowDate }: HandlerContext,
): QueryAnswer {
  const asOf = localDateIso(nowDate);
  const companies = listCompanies(db, { companyIds: companyIdsInReach({ db, scope }) });
  const { filter: asked, ...read } = parseFinanceQuery(input.text, asOf, { companies, banks: listBanks(db) });
  const answer = { ...read, asOf };
  // Nothing was understood, so the answer ends here, before any cash data is loaded.
  if (!asked) return { ...answer, filterSummary: null, records: [], totals: [], notes: [], unavailable: [] };

  // A company named in the text goes before the one chosen on the screen.
  const filter = { ...asked, companyId: asked.companyId ?? input.companyId ?? null };
  const companyIds = filter.companyId ? [filter.companyId] : companies.map(({ id }) => id);
  // Loads up to the last day of the asked period; without a period no end day is passed.
  const data = loadNakitData({ db, user }, asOf, companyIds, filter.period?.last);
  const { mayRead, unavailable } = searchedBy({ user }, filter.kinds);
  const { records, totals, notes } = selectQueryRecords(filter, data, mayRead);
  // A record's amount may be empty and then stays so; the other amounts and the totals become
  // capped figures for the wire.
  return {
    ...answer,
    unavailable,
    filterSummary: describeQueryFilter(filter, data.labeler),
    records: records.map((record) => ({
      ...record,
      amount: record.amount && toCappedFigureDto(record.amount),
    })),
    totals: totals.map((sum) => ({ ...sum, figure: toCappedFigureDto(sum.figure) })),
    notes,
  };
}
