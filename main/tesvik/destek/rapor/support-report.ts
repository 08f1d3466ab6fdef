/*
 * Builds the support report: projects, supports, their totals, allocation findings and next steps,
 * for one company or for those in the user's reach. The companies are settled first, because the
 * project view, the support view and the allocation check all take their ids. The two views also
 * share one set of options, so their figures stand on the same day and leave out archived records.
 * The build then lays the results out as sections, warnings first, and returns a document; the
 * definition at the end ties that build to its code, permission and parameters.
 */
import { setImmediate } from 'node:timers/promises';
import { withPauses } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { BENEFIT_KIND_BY_CODE } from '#shared/tesvik/destek/benefit-kinds.ts';
import { PROJECT_PHASE_LABELS } from '#shared/tesvik/destek/projects.ts';
import { DESTEK_REPORT_CODE } from '#shared/tesvik/destek/report-code.ts';
import {
  AMOUNT_STATE_LABELS,
  SUMMARY_BUCKET_LABELS,
  SUMMED_BUCKETS,
  SUPPORT_DECISION_LABELS,
} from '#shared/tesvik/destek/support-records.ts';
import { ALLOCATION_SEVERITY_LABELS } from '#shared/tesvik/destek/supports/allocation.ts';
import { formatDate } from '#shared/text/dates.ts';
import { listCompanies } from '../../../db/stores/sirket/companies.ts';
import { nextStepsSection } from '../../../rapor/assessment/next-steps.ts';
import type { ReportBuildContext } from '../../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../../rapor/definitions/registry.ts';
import { textTable } from '../../../rapor/definitions/report-parts.ts';
import { companyIdsInReach } from '../../../router/context.ts';
import { allocationIssues } from '../allocation-data.ts';
import { buildProjelerView } from '../projects.ts';
import { buildDesteklerView } from '../supports.ts';

const TITLE = 'Destek projeleri, destekler ve tahsisler';

/** The companies of which a support report tells: the one that is named, else all in the user's reach. */
export function reportCompanies(
  { db, scope, assertCompanyAccess }: ReportBuildContext,
  params: ReportParams,
) {
  // With no company named, this leaves the choice to the user's scope, so the result may hold
  // several companies.
  const companyId = textParam(params, COMPANY_PARAM.key);
  const companies = listCompanies(db, { companyIds: companyIdsInReach({ db, scope }, companyId) });
  // Access is asserted for each listed company before the list is returned, so a refusal that
  // throws stops the report before any figures are read.
  for (const { id } of companies) assertCompanyAccess(id);
  return companies;
}

/**
 * One company is shown by name; otherwise the count stands in, so three companies give "3 şirket"
 * and an empty list gives "0 şirket".
 */
export const companyScope = (companies: readonly { name: string }[]) => ({
  label: 'Şirket',
  value: companies.length === 1 && companies[0] ? companies[0].name : `${companies.length} şirket`,
});

/**
 * Returns a list rather than a section so that the caller can spread it: without messages it adds
 * nothing, and no empty warning box appears.
 */
function warnings(level: 'kritik' | 'uyari', messages: readonly string[]): ReportSection[] {
  const title = level === 'kritik' ? 'Hemen bakılacaklar' : 'Dikkat edilecekler';
  return messages.length ? [{ type: 'warning', level, title, messages }] : [];
}

async function build(params: ReportParams, ctx: ReportBuildContext): Promise<ReportDocument> {
  const { db } = ctx;
  const companies = reportCompanies(ctx, params);
  const companyIds = companies.map(({ id }) => id);
  const today = localDateIso(ctx.now);
  // The day comes from the context's clock once and goes to both views and the scope line, so the
  // report can't straddle midnight.
  const options = { companyIds, includeArchived: false, today };
  const { projects, ...projectView } = buildProjelerView(db, options);
  // The support view is awaited in steps, with setImmediate as the pause, which lets the event
  // loop serve other work in between. The project view above runs in one go.
  const { supports, summary, ...supportView } = await withPauses(
    buildDesteklerView(db, options),
    setImmediate,
  );
  // The full list fills the conflict table further down, while its "engel" findings are also
  // repeated as critical warnings at the top. A blocking finding therefore appears twice on
  // purpose.
  const issues = allocationIssues(db, { companyIds });
  const blocking = issues.filter(({ severity }) => severity === 'engel').map(({ message }) => message);
  const attention = [...supportView.attention, ...projectView.attention];
  // A bucket without a figure becomes null, not zero, so an unknown sum can't be read as an amount
  // of nothing. The total benefit is appended after the buckets and is mapped the same way.
  const totals: ReportSection = {
    type: 'keyValue',
    heading: 'Destek toplamları',
    items: [
      ...SUMMED_BUCKETS.map((bucket) => [SUMMARY_BUCKET_LABELS[bucket], summary.buckets[bucket]] as const),
      ['Toplam fayda (destek kayıtları)', summary.benefitTotal] as const,
    ].map(([label, figure]) => ({ label, type: 'para', value: figure ? figureCell(figure) : null })),
  };
  // The order of the sections is the order of the document. Next steps from both views pass
  // through a Set, so a step that both suggest is listed once, at its first place.
  return {
    code: DESTEK_REPORT_CODE,
    title: TITLE,
    scope: [companyScope(companies), { label: 'Tarih', value: formatDate(today) }],
    sections: [
      ...warnings('kritik', blocking),
      ...warnings('uyari', attention),
      totals,
      {
        type: 'table',
        heading: 'Destek projeleri',
        columns: [
          { key: 'company', label: 'Şirket', weight: 1.3 },
          { key: 'project', label: 'Proje', weight: 2 },
          { key: 'phase', label: 'Aşama', weight: 1.2 },
          { key: 'budget', label: 'Bütçe', type: 'para', weight: 1.3 },
          { key: 'expenses', label: 'Gider', type: 'para', weight: 1.3 },
          { key: 'timeCost', label: 'Personel', type: 'para', weight: 1.3 },
          { key: 'revenues', label: 'Gelir', type: 'para', weight: 1.3 },
        ],
        rows: projects.map((project) => ({
          company: project.companyName,
          project: `${project.code} · ${project.title}`,
          phase: PROJECT_PHASE_LABELS[project.phase],
          budget: project.budgetMinor,
          expenses: figureCell(project.expenses),
          timeCost: figureCell(project.timeCost),
          revenues: figureCell(project.revenues),
        })),
      },
      {
        type: 'table',
        heading: 'Destekler',
        columns: [
          { key: 'company', label: 'Şirket', weight: 1.3 },
          { key: 'title', label: 'Destek', weight: 1.8 },
          { key: 'kind', label: 'Fayda türü', weight: 1.3 },
          { key: 'decision', label: 'Karar', weight: 1 },
          { key: 'state', label: 'Tutarın durumu', weight: 1 },
          { key: 'amount', label: 'Tutar', type: 'para', weight: 1.3 },
          { key: 'taxEffect', label: 'Vergi etkisi', type: 'para', weight: 1.3 },
          { key: 'allocated', label: 'Tahsis edilen', type: 'para', weight: 1.3 },
        ],
        rows: supports.map((support) => ({
          company: support.companyName,
          title: support.title,
          kind: BENEFIT_KIND_BY_CODE[support.benefitKind].label,
          decision: SUPPORT_DECISION_LABELS[support.decision],
          state: AMOUNT_STATE_LABELS[support.amountState],
          amount: support.amountMinor,
          taxEffect: support.taxEffectMinor,
          allocated: support.allocatedMinor,
        })),
      },
      textTable(
        'Çakışma kontrolü',
        { Önem: 0.6, Bulgu: 5 },
        issues.map(({ severity, message }) => [ALLOCATION_SEVERITY_LABELS[severity], message]),
      ),
      nextStepsSection([...new Set([...supportView.next, ...projectView.next])]),
    ],
    footnotes: [
      'Tutarı bilinmeyen destek toplamlara sıfır olarak girmez. Kredi, teminat ve geri ödenecek destekler toplam dışındadır.',
    ],
  };
}

/**
 * Spreading COMPANY_PARAM first and then setting required to false makes the company optional here
 * without changing the shared parameter; reportCompanies handles its absence.
 */
export const supportReport: ReportDefinition = {
  code: DESTEK_REPORT_CODE,
  moduleId: 'tesvik',
  restsOnRecords: true,
  title: TITLE,
  description: 'Destek projeleri, desteklerin toplamları, tahsis edilen tutarlar ve çakışma kontrolü.',
  permission: 'read',
  params: [{ ...COMPANY_PARAM, required: false }],
  build,
};
