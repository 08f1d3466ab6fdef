/*
 * Builds one company's account summary for one period as a document. The build settles the company
 * first, then the period, then the optional span, and computes the view from the database with all
 * three. Before the view goes to the document builder, months that have not ended and show no
 * income are taken out. The default period and that month cut-off both go by ctx.now, so a run
 * judges them by the same day.
 */
import { buildDefterDocument } from '#shared/analiz/defter/report/book-document.ts';
import { BOOK_SPAN_LABELS, BOOK_SPANS } from '#shared/analiz/defter/spans.ts';
import type { BookView } from '#shared/contracts/analiz/defter.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { addMonths, monthEnd, monthOf } from '#shared/dates/months.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { DEFTER_REPORT_CODE } from '#shared/rapor/codes.ts';
import { COMPANY_PARAM, PERIOD_PARAM, textParam } from '#shared/rapor/params.ts';
import { formatDate } from '#shared/text/dates.ts';
import { tarihinDonemKimligi } from '../../db/stores/sirket/periods.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { computeView } from './view.ts';

export const bookSummaryReport: ReportDefinition = {
  code: DEFTER_REPORT_CODE,
  moduleId: 'analiz',
  restsOnRecords: true,
  title: 'Hesap özeti',
  description: 'İşletme hesabı ya da serbest meslek kazanç özeti; KDV, stopaj ve geçici vergiyle birlikte.',
  permission: 'export',
  formats: ['pdf', 'xlsx', 'html'],
  params: [
    COMPANY_PARAM,
    { ...PERIOD_PARAM, hint: 'Seçilmezse son biten ayın dönemi alınır.' },
    {
      key: 'aralik',
      label: 'Aralık',
      type: 'secim',
      options: BOOK_SPANS.map((value) => ({ value, label: BOOK_SPAN_LABELS[value] })),
      hint: 'Seçilmezse dönemin tamamı alınır.',
    },
  ],
  build(params, ctx) {
    const companyId = textParam(params, COMPANY_PARAM.key) ?? '';
    // Comes before the first use of the database, since the period lookup and the view both take
    // this company id.
    ctx.assertCompanyAccess(companyId);
    // A schedule names no period: each month's report tells of the year of the month before.
    const lastMonth = monthEnd(addMonths(monthOf(localDateIso(ctx.now)), -1));
    // Run on 14 January 2026 without a chosen period, this looks for the one that holds 31
    // December 2025.
    const periodId = textParam(params, PERIOD_PARAM.key) ?? tarihinDonemKimligi(ctx.db, companyId, lastMonth);
    if (!periodId)
      throw fieldError(
        PERIOD_PARAM.key,
        `Şirketin ${formatDate(lastMonth)} gününü içeren dönemi yok. Dönemi açın ya da başka bir dönem seçin.`,
      );
    // A missing or unknown value leaves the span undefined instead of failing.
    const span = BOOK_SPANS.find((one) => one === params.aralik);
    const view = computeView(ctx.db, companyId, periodId, span, localDateIso(ctx.now));
    // In March, a March whose income is null is left out, while an equally empty February stays.
    return buildDefterDocument(withoutMonthsToCome(view, monthOf(localDateIso(ctx.now))));
  },
};

/** Of a month that isn't over nobody misses the entries yet. */
const withoutMonthsToCome = ({ summary, ...view }: BookView, thisMonth: string): BookView => ({
  ...view,
  summary: summary && {
    ...summary,
    monthly: summary.monthly.filter(({ month, income }) => month < thisMonth || income.value !== null),
  },
});
