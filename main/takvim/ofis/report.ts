/*
 * Turns the office's records into a report document and into an evaluation, both from one reading
 * of the data. That reading takes the optional company, loads the records, runs the access check
 * on the companies found and then summarizes. The report lays the figures, the clients and the
 * open issues out as sections; the evaluation turns the same issues into findings and next steps
 * with links. Both therefore rest on the same day and the same summary.
 */
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { issuePath, OUTSIDE_PORTFOLIO, sorunlar, stepsOf } from '#shared/takvim/ofis/summary.ts';
import { OFIS_REPORT_CODE, OFIS_YAKLASAN_GUN } from '#shared/takvim/ofis/vocabulary.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { SummaryProvider } from '../../rapor/assessment/providers.ts';
import { everyCompanyText, type ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { activeClients, loadOfisData, nameOf, summarize, viewOptions } from './data.ts';
import { portfolioRows } from './views.ts';

/**
 * Used by the document and by its definition, so both show the same title.
 */
const TITLE = 'Ofis yönetici özeti';

/**
 * The access check runs before the summary and the subject are made, so a refusal there stops both
 * callers before they show a figure or a name.
 */
function readOffice(params: ReportParams, ctx: ReportBuildContext) {
  const companyId = textParam(params, COMPANY_PARAM.key);
  // Archived records are left out. The clock has to be handed over as nowDate, the name under
  // which viewOptions expects it; the report context calls it now.
  const options = viewOptions({ companyId, includeArchived: false }, { ...ctx, nowDate: ctx.now });
  const data = loadOfisData(ctx.db, options);
  // Fees are gone through as well as clients, so a company that appears with nothing but a fee is
  // checked too.
  for (const { companyId } of [...data.clients, ...data.fees]) ctx.assertCompanyAccess(companyId);
  return {
    data,
    summary: summarize(data, options.today),
    today: options.today,
    subject: companyId ? nameOf(data, companyId) : everyCompanyText(ctx),
  };
}

/**
 * Rows without a client are dropped from the table of clients, and a client without a responsible
 * person shows "Atanmadı". Of the severities just "kritik" is told apart; whatever else comes is
 * shown as "Dikkat".
 */
function build(params: ReportParams, ctx: ReportBuildContext): ReportDocument {
  const { data, summary, today, subject } = readOffice(params, ctx);
  const { figures } = summary;
  return {
    code: OFIS_REPORT_CODE,
    title: TITLE,
    scope: [
      { label: 'Kapsam', value: subject },
      { label: 'Tarih', value: formatDate(today) },
    ],
    sections: [
      {
        type: 'keyValue',
        heading: 'Özet',
        items: [
          {
            label: `Yaklaşan süreler (${OFIS_YAKLASAN_GUN} gün)`,
            type: 'tamsayi',
            value: figureCell(figures.upcoming),
          },
          { label: 'Geciken işler', type: 'tamsayi', value: figureCell(figures.overdue) },
          { label: 'Eksik belgeler', type: 'tamsayi', value: figureCell(figures.missingDocs) },
          { label: 'Tamamlanma oranı', type: 'yuzde', value: figureCell(figures.completion) },
          { label: 'Bekleyen vergi ödemesi', type: 'para', value: figureCell(figures.pendingTax) },
          { label: 'Bekleyen hizmet ücreti alacağı', type: 'para', value: figureCell(figures.receivable) },
          { label: 'Vadesi geçmiş alacak', type: 'para', value: figureCell(figures.overdueReceivable) },
        ],
      },
      {
        type: 'table',
        heading: 'Mükellefler',
        columns: [
          { key: 'name', label: 'Mükellef', weight: 2 },
          { key: 'responsible', label: 'Sorumlu' },
          { key: 'obligations', label: 'Yükümlülükler', weight: 2 },
          { key: 'open', label: 'Açık iş', type: 'tamsayi' },
          { key: 'overdue', label: 'Geciken', type: 'tamsayi' },
          { key: 'completed', label: 'Tamamlanan', type: 'tamsayi' },
        ],
        rows: portfolioRows(data, summary)
          .filter(({ client }) => client)
          .map((row) => ({
            name: row.companyName,
            responsible: row.responsibleName ?? 'Atanmadı',
            obligations: row.obligations.map(({ taxType }) => taxType).join(', '),
            open: row.openWork,
            overdue: row.overdueWork,
            completed: row.completedWork,
          })),
      },
      {
        type: 'table',
        heading: 'Açık maddeler',
        columns: [
          { key: 'name', label: 'Mükellef' },
          { key: 'severity', label: 'Önem' },
          { key: 'message', label: 'Madde', weight: 4 },
        ],
        rows: sorunlar(summary.issues).map(({ issue, companyId }) => ({
          name: nameOf(data, companyId),
          severity: issue.severity === 'kritik' ? 'Kritik' : 'Dikkat',
          message: issue.message,
        })),
      },
    ],
    footnotes: ['Rapor ofisin kendi kayıtlarına dayanır; resmî sistemlerden doğrulanmamıştır.'],
  };
}

/**
 * required: false stands after the spread, so it overrides what COMPANY_PARAM says; without a
 * company the report covers the ones that the reader may see.
 */
export const officeReport: ReportDefinition = {
  code: OFIS_REPORT_CODE,
  moduleId: 'uyum',
  title: TITLE,
  description:
    'Mükelleflerin açık ve geciken işleri, eksik belgeleri, bekleyen vergileri ve ücret alacakları.',
  permission: 'read',
  params: [{ ...COMPANY_PARAM, required: false }],
  build,
};

/**
 * The issues become findings whose link holds the page for the issue's code and the record to mark
 * there.
 */
export const officeEvaluation: SummaryProvider = ({ params, ctx }) => {
  const { data, summary, subject } = readOffice(params, ctx);
  // The reason for a lack is added just where there are no active clients: spreading false adds no
  // key. A chosen company outside the portfolio gets another text than an empty portfolio.
  return buildExecutiveSummary({
    kod: OFIS_REPORT_CODE,
    konu: 'Ofis işleri',
    ...(!activeClients(data).length && {
      eksikNeden: data.outsidePortfolio ? OUTSIDE_PORTFOLIO : 'Portföyde henüz mükellef yok.',
    }),
    bulgular: sorunlar(summary.issues).map(({ issue, companyId, recordId }) => ({
      oncelik: issue.severity === 'kritik' ? 'kritik' : 'orta',
      metin: `${nameOf(data, companyId)}: ${issue.message}`,
      hedef: { rota: issuePath(issue.code), satir: recordId },
    })),
    yol: stepsOf(summary.issues).map(({ adim, ...hedef }) => ({ adim, hedef })),
    dayanak: ['Ofisin dönem işi, beyan, belge ve ücret kayıtları'],
    kapsam: subject,
  });
};
