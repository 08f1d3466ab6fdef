import { setImmediate } from 'node:timers/promises';
import { withPauses } from '#shared/data/steps.ts';
import { type ReportLoader, reportRun } from '../../analiz/reports/run-report.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { kapanisInSteps } from '../../kapanis/checklist/view.ts';
import { enflasyonInSteps } from '../../kapanis/enflasyon/view.ts';
import { createKapanisKontrolReport } from '../../kapanis/reports/closing-report.ts';
import { createEnflasyonEtkiReport } from '../../kapanis/reports/inflation-report.ts';
import { createSektorKiyasReport } from '../../oran/reports/sector-report.ts';
import { buildSektorKiyas } from '../../oran/sektor/comparison-view.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';

const loaderOf =
  <View>(
    viewOf: (ctx: ReportBuildContext, run: AnalysisRunRow) => View | Promise<View>,
  ): ReportLoader<View> =>
  (companyId, choice, ctx) => {
    const { run, companyLabel } = reportRun(ctx, companyId, choice);
    return { view: viewOf(ctx, run), companyLabel };
  };

/** The reports that are built on one analysis run. */
export function registerReports(): void {
  offerReports(
    createSektorKiyasReport(loaderOf(buildSektorKiyas)),
    createKapanisKontrolReport(
      loaderOf((ctx, { id }) => withPauses(kapanisInSteps(ctx, { runId: id }), setImmediate)),
    ),
    createEnflasyonEtkiReport(loaderOf((ctx, { id }) => withPauses(enflasyonInSteps(ctx, id), setImmediate))),
  );
}
