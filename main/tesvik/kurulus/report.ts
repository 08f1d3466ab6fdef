/*
 * Supplies the formation report and the executive summary that goes with it. Both start with
 * readProcesses, which reads the same view as the screen and checks access to each company in it,
 * so their headline and advice match what the user sees there. The report adds one set of tables
 * per process, built from the detail view. Labels and verdicts come ready from the views; the code
 * here only arranges them.
 */
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { KURULUS_DISCLAIMER, KURULUS_REPORT_CODE } from '#shared/tesvik/kurulus/vocabulary.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { SummaryProvider } from '../../rapor/assessment/providers.ts';
import { everyCompanyText, type ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { companiesOf, loadProcesses } from './processes.ts';
import { buildDetayView, buildSureclerView } from './views.ts';

const TITLE = 'Kuruluş ve yapılandırma raporu';

/**
 * Shared by the report and the summary, so that both cover the same companies and pass the same
 * access check.
 */
function readProcesses(params: ReportParams, ctx: ReportBuildContext) {
  const companyId = textParam(params, COMPANY_PARAM.key);
  const companyIds = companiesOf(ctx, companyId);
  const view = buildSureclerView(ctx.db, { companyIds });
  // The check looks at the companies that really occur in the rows. If it throws, nothing that was
  // read gets any further.
  for (const { process } of view.processes) ctx.assertCompanyAccess(process.companyId);
  // The name of a chosen company is taken from its first process, so a company without processes
  // leaves `subject` undefined. Both callers have to allow for that.
  return { view, companyIds, subject: companyId ? view.processes[0]?.companyName : everyCompanyText(ctx) };
}

/**
 * Derived from the builder, so a change in the detail view shows up here as a type error.
 */
type Detail = ReturnType<typeof buildDetayView>;

/**
 * The last column shows the document if there is one, otherwise the note, otherwise an empty text.
 * A step with both shows only the document.
 */
const stepTable = ({ process, steps }: Detail): ReportSection => ({
  type: 'table',
  heading: `${process.title}: kontrol adımları`,
  columns: [
    { key: 'area', label: 'Alan', weight: 1.2 },
    { key: 'title', label: 'Adım', weight: 2.4 },
    { key: 'state', label: 'Durum', weight: 1.3 },
    { key: 'doneOn', label: 'Tarih', type: 'tarih' },
    { key: 'evidence', label: 'Dayanak ya da neden', weight: 2 },
  ],
  rows: steps.map(({ record, areaTitle, verdictLabel }) => ({
    area: areaTitle,
    title: record.title,
    state: verdictLabel,
    doneOn: record.doneOn,
    evidence: record.evidenceRef ?? record.note ?? '',
  })),
});

/**
 * The amount is handed over as stored, and the column type 'para' tells the renderer that it is
 * money. The caller leaves this table out when a process has no questions.
 */
const devamTable = ({ process, devam }: Detail): ReportSection => ({
  type: 'table',
  heading: `${process.title}: teşvik devamı`,
  columns: [
    { key: 'title', label: 'Teşvik', weight: 1.6 },
    { key: 'verdict', label: 'Sonuç', weight: 1.3 },
    { key: 'message', label: 'Açıklama', weight: 2.6 },
    { key: 'carried', label: 'Devreden tutar', type: 'para', weight: 1.2 },
  ],
  rows: devam.map(({ record, title, verdictLabel, message }) => ({
    title,
    verdict: verdictLabel,
    message,
    carried: record.carriedMinor,
  })),
});

/**
 * The company is optional, so the report can span all companies the caller reaches. The summary is
 * registered under the same report code.
 */
export const kurulusReport: ReportDefinition = {
  code: KURULUS_REPORT_CODE,
  moduleId: 'tesvik',
  title: TITLE,
  description: 'Kuruluş ve yapılandırma süreçlerinin adımları, dayanak belgeleri ve teşvik devamı soruları.',
  permission: 'export',
  params: [{ ...COMPANY_PARAM, required: false }],
  build(params, ctx) {
    // This comes before the details are loaded, so a refused company ends the build early.
    const { view, companyIds, subject } = readProcesses(params, ctx);
    // Loaded with the same companies and, like the view, without archived processes. The tables
    // per process therefore belong to the rows of the overview table.
    const details = loadProcesses(ctx.db, { companyIds }).map((loaded) => buildDetayView(ctx.db, loaded));
    return {
      code: KURULUS_REPORT_CODE,
      title: TITLE,
      scope: [
        ...(subject ? [{ label: 'Kapsam', value: subject }] : []),
        { label: 'Tarih', value: formatDate(ctx.now.toISOString()) },
      ],
      sections: [
        { type: 'paragraph', heading: 'Özet', text: view.headline },
        {
          type: 'table',
          heading: 'Süreçler',
          columns: [
            { key: 'company', label: 'Şirket', weight: 1.6 },
            { key: 'title', label: 'Süreç', weight: 2 },
            { key: 'kind', label: 'Tür', weight: 1.6 },
            { key: 'phase', label: 'Aşama', weight: 1.3 },
            { key: 'closed', label: 'Kapanan', type: 'tamsayi' },
            { key: 'open', label: 'Açık', type: 'tamsayi' },
            { key: 'devam', label: 'Açık soru', type: 'tamsayi' },
          ],
          rows: view.processes.map((row) => ({
            company: row.companyName,
            title: row.process.title,
            kind: row.kindLabel,
            phase: row.phaseLabel,
            closed: row.closed,
            open: row.open,
            devam: row.devamOpen,
          })),
        },
        ...details.flatMap((detail) => [
          stepTable(detail),
          ...(detail.devam.length ? [devamTable(detail)] : []),
        ]),
      ],
      footnotes: [KURULUS_DISCLAIMER],
    };
  },
};

/**
 * Puts the view's headline, attention and next steps into the form of the executive summary. All
 * attention texts get the same priority, and all next steps lead to the same screen.
 */
export const kurulusEvaluation: SummaryProvider = ({ params, ctx }) => {
  const { view, subject } = readProcesses(params, ctx);
  // Where there are processes, the spread of `false` adds no key, so eksikNeden exists only for an
  // empty view. With no process for the chosen company, kapsam falls back to a general wording.
  return buildExecutiveSummary({
    kod: KURULUS_REPORT_CODE,
    konu: 'Kuruluş ve yapılandırma',
    dar: true,
    yargiEk: view.headline,
    ...(!view.processes.length && { eksikNeden: 'Henüz süreç kaydı yok.' }),
    bulgular: view.attention.map((metin) => ({ oncelik: 'orta', metin })),
    yol: view.next.map((adim) => ({ adim, hedef: { rota: '/tesvik/kurulus' } })),
    dayanak: ['Kuruluş süreçlerinin adım ve belge kayıtları'],
    kapsam: subject ?? 'Seçilen şirket',
  });
};
