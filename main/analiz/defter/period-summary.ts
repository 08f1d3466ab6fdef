/*
 * Saves the summary that a user typed for a span of a fiscal period, together with the profit
 * worked out from it and from the book's entries. Every check runs before the write: the span must
 * belong to the period, its last month must be open, and the user must have seen the summary that
 * is already there. The row found for that check then decides between update and insert, and is
 * the "before" of the audit record.
 */
import { buildBookAccountSummary } from '#engine/analiz/books/summary.ts';
import { bookParts } from '#shared/analiz/defter/spans.ts';
import type { BookSummaryRecord, defterOzetKaydet } from '#shared/contracts/analiz/defter.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { atOnce } from '#shared/data/steps.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { bookSummaries } from '../../db/schema/index.ts';
import { type BookSummaryRow, findActiveBookSummary } from '../../db/stores/analiz/books.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { type BookContext, requireBookContext } from './book-context.ts';
import { balancesFromMinor, toBookSummaryRecord } from './records.ts';
import { type BookYear, bookYearInSteps } from './year.ts';

type SummaryInput = InputOf<typeof defterOzetKaydet>;

export function savePeriodSummary(input: SummaryInput, ctx: HandlerContext): BookSummaryRecord {
  const { companyId, periodId, span, id, version, ...values } = input;
  const context = requireBookContext(ctx, companyId, periodId);
  const part = bookParts(companyYears(ctx.db, companyId), context.period).find((one) => one.span === span);
  if (!part) throw new ZvError('DOGRULAMA', 'Seçilen özet aralığı bu mali dönemin ayları içinde değil.');
  ctx.assertMonthOpen(companyId, part.endDate);
  const before = findActiveBookSummary(ctx.db, companyId, periodId, span);
  assertKnown(before, id);
  const year = atOnce(bookYearInSteps(ctx.db, context.period, context.company.bookType));
  // A book with entries is the source itself, whatever the input names; the input's own source
  // stands only where the year has none.
  const source = year.entries.length ? 'hesap' : input.source;
  // The span's part of the year goes in, not the whole year, along with the typed balances; a
  // first save has no summary id yet.
  const profitMinor = profitOf(context, year.partOf(part), input, before?.id ?? null);
  const saved = saveWithHistory(
    bookSummaries,
    {
      ...values,
      // Without the version that the user saw, the history writer refuses the update.
      ...(before && { id: before.id, version: version ?? undefined }),
      companyId,
      periodId,
      span,
      source,
      profitMinor,
    },
    ctx.repo,
  );
  auditRecord(ctx, { table: 'book_summaries', id: saved.id, companyId, before, after: saved });
  return toBookSummaryRecord(saved);
}

/**
 * Without a stored summary and without an id it is a first save, and passes. A stored one that the
 * user didn't know of is a conflict, and an id that isn't the stored one's, or has none to match,
 * is not found.
 */
function assertKnown(before: BookSummaryRow | undefined, id: string | null): void {
  if (before && !id)
    throw new ZvError(
      'SURUM_CAKISMASI',
      'Bu dönem ve aralık için özet başka bir oturumda kaydedilmiş. Ekranı yenileyip yeniden kaydedin.',
    );
  if (id && before?.id !== id) throw new ZvError('BULUNAMADI', 'Dönem özeti bulunamadı; ekranı yenileyin.');
}

/** In kuruş; none while a part of it is unknown. */
function profitOf(
  { company }: BookContext,
  part: ReturnType<BookYear['partOf']>,
  input: SummaryInput,
  summaryId: string | null,
): number | null {
  // Without a summary from the engine the empty object leaves the profit undefined, which ends as
  // null below.
  const { profit } =
    buildBookAccountSummary({
      companyType: company.companyType,
      naceCode: company.naceCode,
      bookType: company.bookType,
      ...part,
      balances: balancesFromMinor(input, summaryId, input.source),
    }) ?? {};
  return profit?.value && profit.status !== 'kismi' ? decimalToMinor(profit.value) : null;
}
