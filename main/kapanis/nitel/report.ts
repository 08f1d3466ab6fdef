/*
 * Builds the report on a company's qualitative rating for one period. The document is put together
 * from the saved answers and the question list, so it can be produced before anything is saved:
 * the tables then show each question as unanswered and a notice says how to create the record. The
 * score is taken from the record, while the counts, points and assessment text come from the
 * shared scoring code.
 */
import type { QualitativeRating } from '#shared/contracts/kapanis/nitel.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { QUALITATIVE_QUESTIONS, type QualitativeGroup } from '#shared/kapanis/nitel/questions.ts';
import {
  type Answers,
  assessmentText,
  chosenOption,
  QUALITATIVE_NOTE,
  scoreOf,
} from '#shared/kapanis/nitel/score.ts';
import { NITEL_DEGERLENDIRME_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { COMPANY_PARAM, PERIOD_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { periodOf } from '../../analiz/context/records.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { screenCover, screenDocument } from '../../rapor/screens/screen-document.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { qualitativeRatingOf } from './rating.ts';

/**
 * Also the marker by which the service's summary rule recognises unanswered rows, so both must use
 * this constant.
 */
export const NOT_ANSWERED = 'Cevaplanmadı';
const TITLE = 'Nitel Değerlendirme raporu';
const NO_RECORD =
  'Bu şirket ve dönem için kayıtlı nitel değerlendirme yok; soruları Banka > Nitel Değerlendirme ekranında cevaplayıp kaydedin.';

const information = (message: string): ReportSection => ({
  type: 'warning',
  level: 'bilgi',
  messages: [message],
});

function summarySection(rating: QualitativeRating | null): ReportSection {
  // A missing rating is scored as an empty set of answers, which still gives the totals, for
  // example 0 / 20.
  const { answered, total, maxTotal } = scoreOf(rating?.answers ?? {});
  // Null without a rating, which the table shows as the empty value. With one, a missing name is
  // dropped so that no stray comma follows the date.
  const saved = rating && [formatDateTime(rating.updatedAt), rating.updatedByName].filter(Boolean).join(', ');
  // The score appears only if something is answered and a score was stored; otherwise the cell
  // holds the empty value rather than 0 or the word null.
  return {
    type: 'keyValue',
    heading: 'Özet',
    items: [
      { label: 'Cevaplanan soru', value: `${answered} / ${total}` },
      {
        label: 'Bilgi puanı',
        value: answered && rating?.score !== null ? `${rating?.score} / ${maxTotal}` : EMPTY_VALUE,
      },
      { label: 'Son kayıt', value: saved ?? EMPTY_VALUE },
      { label: 'Dayanak', value: QUALITATIVE_QUESTIONS.basis },
    ],
  };
}

const groupTable = ({ title, questions }: QualitativeGroup, answers: Answers): ReportSection => ({
  type: 'table',
  heading: title,
  sheetName: title,
  columns: [
    { key: 'question', label: 'Soru', weight: 4 },
    { key: 'answer', label: 'Cevap', weight: 3 },
    { key: 'points', label: 'Puan', type: 'tamsayi', weight: 0.8 },
    { key: 'max', label: 'En çok', type: 'tamsayi', weight: 0.8 },
  ],
  rows: questions.map((question) => {
    // Undefined when the question has no answer. The points cell then stays blank, so an
    // unanswered question can be told from an answer worth 0 points.
    const option = chosenOption(question, answers);
    return {
      question: question.title,
      answer: option?.label ?? NOT_ANSWERED,
      points: option?.points,
      max: question.maxPoints,
    };
  }),
});

function qualitativeDocument(params: ReportParams, ctx: ReportBuildContext): ReportDocument {
  const company = requireCompany(ctx.db, textParam(params, COMPANY_PARAM.key) ?? '');
  // Comes before the period and the rating are read, so a user without access to the company gets
  // nothing from them.
  ctx.assertCompanyAccess(company.id);
  const periodId = textParam(params, PERIOD_PARAM.key);
  if (!periodId) throw new ZvError('DOGRULAMA', `${TITLE} için mali dönem seçin.`);
  // The company id goes along so that the period is looked up within this company and not by its
  // id alone.
  const { label: period } = periodOf(ctx.db, periodId, company.id);
  const rating = qualitativeRatingOf(ctx.db, company.id, periodId);
  const answers = rating?.answers ?? {};
  // Optional sections are written as false when they don't apply and filtered out at the end. That
  // filter drops exactly false, which is why the answered count is wrapped in Boolean: a bare 0 or
  // undefined would stay in the list.
  const sections: (ReportSection | false)[] = [
    screenCover(ctx, {
      company,
      period,
      run: 'Analiz çalıştırmasına bağlı değildir; şirket ve dönemin kayıtlı nitel değerlendirmesinden okunur.',
      source: 'Nitel değerlendirme kaydı (kullanıcı cevapları)',
    }),
    summarySection(rating),
    !rating && information(NO_RECORD),
    ...QUALITATIVE_QUESTIONS.value.map((group) => groupTable(group, answers)),
    Boolean(rating?.answered) && {
      type: 'paragraph',
      tag: 'yorum',
      heading: 'Değerlendirme',
      text: assessmentText(answers),
    },
    rating?.note ? { type: 'paragraph', heading: 'Not', text: rating.note } : false,
    information(QUALITATIVE_NOTE),
  ];
  return screenDocument({
    code: NITEL_DEGERLENDIRME_REPORT_CODE,
    title: TITLE,
    subtitle: `${company.name} · ${period}`,
    scope: [
      { label: 'Şirket', value: companyLabel(company) },
      { label: 'Dönem', value: period },
    ],
    sections: sections.filter((section) => section !== false),
  });
}

/**
 * Offered by the service at registration, which also uses its code to attach the summary. The
 * period is required here, and the builder checks it again before using it.
 */
export const qualitativeReport: ReportDefinition = {
  code: NITEL_DEGERLENDIRME_REPORT_CODE,
  moduleId: 'banka',
  restsOnRecords: true,
  title: TITLE,
  description:
    'Ortaklar, yönetim, pazar, raporlama ve banka geçmişi sorularına verilen cevaplar ve bilgi puanı.',
  permission: 'export',
  params: [
    COMPANY_PARAM,
    { key: PERIOD_PARAM.key, label: PERIOD_PARAM.label, type: 'donem', required: true },
  ],
  build: qualitativeDocument,
};
