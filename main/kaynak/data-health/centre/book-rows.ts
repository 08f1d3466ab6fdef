// The rows of a company that keeps a single-entry book.
import { ISLETME_OZETI, SERBEST_MESLEK_OZETI } from '#shared/analiz/defter/book-type-defs.ts';
import { bookParts } from '#shared/analiz/defter/spans.ts';
import { atOnce } from '#shared/data/steps.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { listRunsOfPeriod } from '../../../analiz/defter/run-list.ts';
import { computeView } from '../../../analiz/defter/view.ts';
import { writtenInSteps } from '../../../analiz/defter/year.ts';
import { listBookSummaries } from '../../../db/stores/analiz/books.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import { action, countText, joinParts, latestBy, type RowBody, type RowContext } from './row-parts.ts';

/**
 * Builds the three rows from one reading of the entries, which both the entries row and the run
 * row depend on. The summary row goes by the saved summaries and the computed view instead.
 */
export function bookRows(
  { db, companyId, period }: RowContext,
  bookType: BookType,
): Record<'entries' | 'summary' | 'run', RowBody> {
  const scope = { companyId, periodId: period.id };
  const { summaryRoute: route, summaryTitle } =
    bookType === 'serbest_meslek' ? SERBEST_MESLEK_OZETI : ISLETME_OZETI;
  // Runs the stepped reading through without pauses, then cuts it to the period with both end days
  // included. The dates are compared as text, which needs year, month and day in that order.
  const entries = atOnce(writtenInSteps(db, period)).filter(
    ({ entryDate }) => entryDate >= period.startDate && entryDate <= period.endDate,
  );
  // Also serves as the sign that the period has entries at all: it is undefined when the list is
  // empty.
  const changed = latestBy(entries, ({ updatedAt }) => updatedAt);

  function entriesRow(): RowBody {
    const actions = [
      action('dosya', 'Liste ya da ekstre', route, { sekme: 'iceaktar' }),
      action('elle', 'Elle gir', route, { sekme: 'kayitlar' }),
    ];
    if (!changed)
      return {
        status: 'eksik',
        detail:
          'Bu dönem için defter kaydı yok. Bir listeyi ya da banka ekstresini içe aktarın veya kayıtları elle girin.',
        actions,
      };
    // Counts the entries that came from an export, so the text can set them against the total.
    const exported = entries.filter(({ source }) => source === 'dbs_excel').length;
    const detail = joinParts(
      countText(entries.length, 'defter kaydı'),
      countText(exported, 'kayıt dışa aktarımdan'),
    );
    return { status: 'var', detail, updatedAt: changed.updatedAt, sourceLabel: changed.sourceRef, actions };
  }

  function summaryRow(): RowBody {
    // The summary wanted is the one for the last part of the book within the period. Summaries of
    // other spans don't fill the row and are only counted in its text.
    const part = bookParts(companyYears(db, companyId), period).at(-1);
    const summaries = listBookSummaries(db, scope);
    const summary = summaries.find((one) => one.span === part?.span);
    // The computed view tells whether opening or closing stock is missing. Only null counts as
    // missing, so a stock entered as zero is complete, and other kinds of book are never asked for
    // it.
    const book = computeView(db, companyId, period.id).summary;
    // Who carries or lets has no goods to count.
    const lacksStock =
      book?.kind === 'isletme' &&
      [book.expenseSide.openingStock, book.incomeSide.closingStock].some(({ value }) => value === null);
    const actions = [action('elle', 'Dönem özeti', route, { sekme: 'ozet-girisi' })];
    if (!summary) {
      const detail = lacksStock
        ? 'Dönem özeti girilmedi. Envanter listesi (dönem başı ve dönem sonu emtia) girilmeden kâr hesaplanmaz.'
        : 'Dönem özeti girilmedi. Kasa, banka, alacak ve borç girilirse nakit ve tecil likidite oranı hesaplanır.';
      return { status: 'eksik', detail, actions };
    }
    const detail = joinParts(
      part?.label,
      lacksStock && 'emtia mevcutları eksik',
      summaries.length > 1 && `${summaries.length} aralık kayıtlı`,
    );
    // A saved summary without its stock figures leaves the row partial, as the profit can't be
    // worked out from it.
    return { status: lacksStock ? 'kismi' : 'var', detail, updatedAt: summary.updatedAt, actions };
  }

  function runRow(): RowBody {
    // Picks the run started last among all the spans of the period.
    const run = latestBy(listRunsOfPeriod(db, companyId, period.id), ({ startedAt }) => startedAt);
    const actions = [action('analiz', summaryTitle, route)];
    if (!run) {
      // With entries present the text points to saving an analysis; without them that would be no
      // help, so it asks for the entries first.
      const detail = changed
        ? 'Kayıtlar hazır; hesap özeti ekranında "Analizi kaydet" ile çalıştırma oluşturun.'
        : 'Önce defter kayıtlarını girin.';
      return { status: 'eksik', detail, actions };
    }
    // The view is computed for the span of that run, so the run is judged outdated against its own
    // stretch of the book and not another.
    const stale = computeView(db, companyId, period.id, run.span).lastRunOutdated;
    const detail = joinParts(
      `sürüm ${run.runNo}`,
      stale && 'son çalıştırmadan sonra kayıt değişti; yeniden çalıştırın',
    );
    return { status: stale ? 'kismi' : 'var', detail, updatedAt: run.startedAt, actions };
  }

  return { entries: entriesRow(), summary: summaryRow(), run: runRow() };
}
