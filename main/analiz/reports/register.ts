/*
 * Offers the sector comparison report to the registry, with a loader that first resolves the run
 * and company label, then builds the view from that run.
 */
import { offerReports } from '../../rapor/definitions/registry.ts';
import { buildSektorKiyas } from '../../sektor/comparison-view.ts';
import { reportRun } from './run-report.ts';
import { createSektorKiyasReport } from './sector-report.ts';

/** The reports that are built on one analysis run. */
export function registerReports(): void {
  offerReports(
    createSektorKiyasReport((companyId, choice, ctx) => {
      const { run, companyLabel } = reportRun(ctx, companyId, choice);
      return { view: buildSektorKiyas(ctx, run), companyLabel };
    }),
  );
}
