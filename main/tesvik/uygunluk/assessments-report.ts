/*
 * Builds the report that judges stored investment assessments anew on the day of ctx.now. The rows
 * are gathered first: the companies within reach are looked up, their active assessments are read,
 * and each one with an amount is passed through the previewer. That one list then feeds both
 * tables and the closing list of next steps, so the three parts agree on which records they cover
 * and what was decided about them. A record without an amount stays in the report but carries no
 * preview, and each part has its own way of dealing with that.
 */
import { localDateIso } from '#shared/dates/iso-date.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { TESVIK_ASSESSMENTS_REPORT_CODE } from '#shared/tesvik/veri/report-code.ts';
import {
  ELIGIBILITY_DISCLAIMER,
  ELIGIBILITY_OUTCOME_LABELS,
} from '#shared/tesvik/yatirim/uygunluk/evaluate.ts';
import { formatDate } from '#shared/text/dates.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { listIncentiveAssessments } from '../../db/stores/tesvik/yatirim/lifecycle.ts';
import { nextStepsSection } from '../../rapor/assessment/next-steps.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { companyIdsInReach } from '../../router/context.ts';
import { assessmentPreviewer, isOpenAssessment } from '../yatirim/yasam/assessments.ts';

const TITLE = 'Kayıtlı teşvik değerlendirmeleri';
/**
 * Stands in the result column when a row has no preview, so that the reader sees why there is no
 * verdict instead of an empty cell.
 */
const NO_AMOUNT = 'Yatırım tutarı girilmediği için değerlendirilemedi.';

/**
 * Pairs each active assessment with its company's name and its preview. The order matters: the ids
 * of the companies found here narrow the query for the assessments, and the same map later gives
 * the names.
 */
function evaluatedAssessments(params: ReportParams, ctx: ReportBuildContext) {
  // The company is an optional parameter of this report; the choice, if there is one, goes to
  // companyIdsInReach together with the context, which yields the ids to list.
  const companyId = textParam(params, COMPANY_PARAM.key);
  const companies = listCompanies(ctx.db, { companyIds: companyIdsInReach(ctx, companyId) });
  const names = new Map(companies.map(({ id, name }) => [id, name]));
  // The previewer is made once, with the database and one date, and then reused, so all rows are
  // judged as of the same day.
  const preview = assessmentPreviewer(ctx.db, localDateIso(ctx.now));
  const rows = listIncentiveAssessments(ctx.db, { companyIds: [...names.keys()], statuses: ['aktif'] });
  return rows.map((row) => {
    // Access is asserted for each row on top of the company filter in the query. Keep it before
    // the row is returned, so that nothing of a record reaches the report ahead of the check.
    ctx.assertCompanyAccess(row.companyId);
    return {
      row,
      companyName: names.get(row.companyId) ?? 'Şirket',
      // Without an amount no threshold can be tested: it doesn't count as zero.
      preview: row.investmentMinor === null ? null : preview(row),
    };
  });
}

/** What keeps the assessments from being certain. */
const openSteps = (assessments: ReturnType<typeof evaluatedAssessments>): string[] =>
  assessments
    .filter(({ row }) => isOpenAssessment(row))
    .flatMap(({ row, preview }) =>
      (preview?.gate.missing ?? ['Sabit yatırım tutarını girin.']).map((step) => `${row.title}: ${step}`),
    );

/**
 * Lays out the document from a single evaluation. The first table has one row per assessment, the
 * second one row per assessment and programme: an assessment previewed against five programmes
 * adds five rows there, and one without an amount adds none.
 */
function build(params: ReportParams, ctx: ReportBuildContext): ReportDocument {
  const assessments = evaluatedAssessments(params, ctx);
  // Each step carries the title of its investment, as in "Soğuk depo: Sabit yatırım tutarını
  // girin.", the fallback for a record without a preview. If no open assessment lacks anything the
  // list is empty, and the section is left out altogether.
  const steps = openSteps(assessments);
  return {
    code: TESVIK_ASSESSMENTS_REPORT_CODE,
    title: TITLE,
    scope: [{ label: 'Değerlendirme tarihi', value: formatDate(localDateIso(ctx.now)) }],
    sections: [
      {
        type: 'table',
        heading: 'Kayıtlı değerlendirmeler',
        columns: [
          { key: 'company', label: 'Şirket', weight: 1.5 },
          { key: 'title', label: 'Yatırım', weight: 1.8 },
          { key: 'place', label: 'Yer', weight: 1.3 },
          { key: 'amount', label: 'Sabit yatırım', type: 'para', weight: 1.4 },
          { key: 'result', label: 'Sonuç', weight: 2.6 },
        ],
        rows: assessments.map(({ row, companyName, preview }) => ({
          company: companyName,
          title: row.title,
          place: [row.province, row.district].filter(Boolean).join(' / '),
          amount: row.investmentMinor,
          result: preview?.headline ?? NO_AMOUNT,
        })),
      },
      {
        type: 'table',
        heading: 'Programlara göre sonuç',
        columns: [
          { key: 'title', label: 'Yatırım', weight: 1.5 },
          { key: 'program', label: 'Program', weight: 1.8 },
          { key: 'outcome', label: 'Ön değerlendirme', weight: 1.3 },
          { key: 'contribution', label: 'Yatırıma katkı', type: 'para', weight: 1.4 },
          { key: 'reasons', label: 'Gerekçe', weight: 3 },
        ],
        rows: assessments.flatMap(({ row, preview }) =>
          (preview?.programs ?? []).map((program) => ({
            title: row.title,
            program: program.name,
            outcome: ELIGIBILITY_OUTCOME_LABELS[program.outcome],
            contribution: figureCell(program.contribution),
            reasons: program.reasons.join(' '),
          })),
        ),
      },
      ...(steps.length ? [nextStepsSection(steps)] : []),
    ],
    disclaimer: ELIGIBILITY_DISCLAIMER,
  };
}

/**
 * restsOnRecords is set here but not on the eligibility report, which works from typed-in
 * parameters; this one reads its content from stored assessments.
 */
export const assessmentsReport: ReportDefinition = {
  code: TESVIK_ASSESSMENTS_REPORT_CODE,
  moduleId: 'tesvik',
  restsOnRecords: true,
  title: TITLE,
  description:
    'Başvuru öncesi kaydedilen yatırım değerlendirmelerini bugünkü listeler ve yasal parametrelerle beş programa göre verir.',
  permission: 'export',
  params: [{ ...COMPANY_PARAM, required: false }],
  build,
};
