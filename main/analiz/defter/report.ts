import { buildDefterDocument } from '#shared/analiz/defter/report/book-document.ts';
import { BOOK_SPAN_LABELS, BOOK_SPANS } from '#shared/analiz/defter/spans.ts';
import { DEFTER_REPORT_CODE } from '#shared/rapor/codes.ts';
import { COMPANY_PARAM, textParam } from '#shared/rapor/params.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { computeView } from './view.ts';

export const bookSummaryReport: ReportDefinition = {
  code: DEFTER_REPORT_CODE,
  moduleId: 'analiz',
  title: 'Hesap özeti',
  description: 'İşletme hesabı ya da serbest meslek kazanç özeti; KDV, stopaj ve geçici vergiyle birlikte.',
  permission: 'export',
  formats: ['pdf', 'xlsx', 'html'],
  params: [
    COMPANY_PARAM,
    { key: 'donem', label: 'Dönem', type: 'donem', required: true },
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
    ctx.assertCompanyAccess(companyId);
    const span = BOOK_SPANS.find((one) => one === params.aralik);
    return buildDefterDocument(computeView(ctx.db, companyId, textParam(params, 'donem') ?? '', span));
  },
};
