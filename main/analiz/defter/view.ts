import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { bookSummaryInSteps } from '#engine/analiz/books/summary.ts';
import { isProvisionalSpan } from '#engine/analiz/books/taxes.ts';
import { BOOK_TYPE_DEFS } from '#shared/analiz/defter/book-type-defs.ts';
import {
  BOOK_SPAN_DEFS,
  type BookSpan,
  defaultSpan,
  offeredSpans,
  spanOf,
} from '#shared/analiz/defter/spans.ts';
import type { BookView } from '#shared/contracts/analiz/defter.ts';
import { bookSummarySchema } from '#shared/contracts/analiz/defter-ozeti.ts';
import { atOnce, forEachInSteps, type Steps } from '#shared/data/steps.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import {
  bookEntriesInSteps,
  findActiveBookSummary,
  lastBookChange,
  listBookSummaries,
} from '../../db/stores/analiz/books.ts';
import { findFiscalPeriod, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { requireCompany, toCompany } from '../../sirket/companies/company.ts';
import { periodOf } from '../context/records.ts';
import { balancesFromMinor, toBookSummaryRecord, toEngineEntry } from './records.ts';
import { listRunsOfPeriod } from './run-list.ts';

/** The book of a period summed up for one of its spans, with everything that a screen or report tells of it. */
export function* bookViewInSteps(
  db: Db,
  companyId: string,
  periodId: string,
  requested?: BookSpan,
): Steps<BookView> {
  const { name, bookType } = toCompany(requireCompany(db, companyId));
  const { label, year, interimMonths } = periodOf(db, periodId, companyId);
  const spans = offeredSpans(interimMonths);
  const span = requested && spans.includes(requested) ? requested : defaultSpan(interimMonths);
  const saved = findActiveBookSummary(db, companyId, periodId, span);
  const lastRun = listRunsOfPeriod(db, companyId, periodId).find((run) => run.span === span) ?? null;
  const { set: parameters } = legalParameterSet(db);
  const rows = yield* bookEntriesInSteps(db, { companyId, periodId });
  const entries: BookEngineEntry[] = [];
  yield* forEachInSteps(rows, (row) => entries.push(toEngineEntry(row)));
  const summary = yield* bookSummaryInSteps({
    bookType,
    year,
    span,
    entries,
    balances: saved ? balancesFromMinor(saved, saved.id, saved.source) : null,
    parameters,
  });
  const { label: bookTypeLabel, profit: profitRule, ...def } = BOOK_TYPE_DEFS[bookType];
  return {
    ...def,
    companyId,
    companyName: name,
    bookType,
    bookTypeLabel,
    profitRule,
    periodId,
    periodLabel: label,
    year,
    span,
    spans: spans.map((code) => ({
      code,
      label: BOOK_SPAN_DEFS[code].label,
      provisional: isProvisionalSpan(code, year, parameters),
      note: BOOK_SPAN_DEFS[code].note,
    })),
    summary: summary && bookSummarySchema.parse(figuresToDto(summary)),
    record: saved ? toBookSummaryRecord(saved) : null,
    openingStockOffer:
      saved?.openingStockMinor == null ? openingStockOf(db, companyId, periodId, year) : null,
    lastRun,
    lastRunOutdated:
      lastRun !== null && (lastBookChange(db, { companyId, periodId }) ?? '') > lastRun.startedAt,
  };
}

export const computeView = (...of: Parameters<typeof bookViewInSteps>): BookView =>
  atOnce(bookViewInSteps(...of));

/** Every part of a year begins with the stock of 1 January, which last year's inventory counted. */
function openingStockOf(
  db: Db,
  companyId: string,
  periodId: string,
  year: number,
): BookView['openingStockOffer'] {
  // The first months of a year may be a period of their own.
  const others = listFiscalPeriods(db, companyId).filter((one) => one.year === year && one.id !== periodId);
  for (const id of [periodId, ...others.map((one) => one.id)])
    for (const { openingStockMinor: amountMinor, span } of listBookSummaries(db, { companyId, periodId: id }))
      if (amountMinor !== null)
        return { amountMinor, from: `${BOOK_SPAN_DEFS[spanOf(span)].label} özetinde` };
  const before = findFiscalPeriod(db, companyId, year - 1, FULL_YEAR_MONTHS);
  const closed = before && findActiveBookSummary(db, companyId, before.id, 'yil')?.closingStockMinor;
  return closed == null ? null : { amountMinor: closed, from: `${year - 1} dönem sonunda` };
}
