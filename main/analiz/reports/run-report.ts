import { ZvError } from '#shared/errors/zv-error.ts';
import type { ExecutiveSummary } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import {
  COMPANY_PARAM,
  RAPOR_CALISTIRMA_PARAMLARI,
  type ReportParams,
  type RunChoice,
  raporBaglami,
  textParam,
} from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { calistirmaZorunlu } from '../../rapor/definitions/run-choice.ts';
import { requireCompany } from '../../sirket/companies/company.ts';

export function reportRun(ctx: ReportBuildContext, companyId: string, choice: RunChoice) {
  const company = requireCompany(ctx.db, companyId);
  ctx.assertCompanyAccess(companyId);
  return { run: calistirmaZorunlu(ctx.db, companyId, choice), companyLabel: companyLabel(company) };
}

/** One request asks for the document and then for its summary; the run's lines are read and judged once. */
export function oncePerRequest<Found>(
  load: (params: ReportParams, ctx: ReportBuildContext) => Found,
): typeof load {
  const loaded = new WeakMap<ReportBuildContext, { params: ReportParams; found: Found }>();
  return (params, ctx) => {
    const known = loaded.get(ctx);
    if (known?.params === params) return known.found;
    const found = load(params, ctx);
    loaded.set(ctx, { params, found });
    return found;
  };
}

/** Reads what a report shows, so that the report knows nothing of how it is read. */
export type ReportLoader<View> = (
  companyId: string,
  choice: RunChoice,
  ctx: ReportBuildContext,
) => { view: View | Promise<View>; companyLabel: string };

interface RunReport<View>
  extends Pick<ReportDefinition, 'code' | 'title' | 'description' | 'restsOnRecords'> {
  document(view: View, companyLabel: string): ReportDocument;
  /** A report that judges also lets its reader leave the comments out. */
  summary?(view: View, companyLabel: string): ExecutiveSummary;
}

/** The definition of a report on one analysis run; its summary is registered along with it. */
export function createRunReport<View>(report: RunReport<View>, loader: ReportLoader<View>): ReportDefinition {
  const { code, title, description, restsOnRecords, document, summary } = report;
  const load = oncePerRequest((params, ctx) => {
    const companyId = textParam(params, COMPANY_PARAM.key);
    if (!companyId) throw new ZvError('DOGRULAMA', `${title} için şirket seçin.`);
    return loader(companyId, raporBaglami(params), ctx);
  });
  if (summary)
    registerOzetSaglayici(code, async ({ params, ctx }) => {
      const { view, companyLabel } = load(params, ctx);
      return summary(await view, companyLabel);
    });
  return {
    code,
    moduleId: 'analiz',
    title,
    description,
    restsOnRecords,
    permission: 'export',
    params: [COMPANY_PARAM, ...RAPOR_CALISTIRMA_PARAMLARI],
    async build(params, ctx) {
      const { view, companyLabel } = load(params, ctx);
      return document(await view, companyLabel);
    },
  };
}
