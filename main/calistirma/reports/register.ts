/*
 * Registers the reports on sector comparison, closing checks and inflation, each fed by a loader
 * that picks an analysis run and builds the view from it. It also registers the judge that tells
 * whether the books behind a saved report's run have changed.
 */
import { setImmediate } from 'node:timers/promises';
import { withPauses } from '#shared/data/steps.ts';
import { type ReportLoader, reportRun } from '../../analiz/reports/run-report.ts';
import { outdatedByBooks } from '../../analiz/runs/awaited-books.ts';
import { findById } from '../../db/history/save.ts';
import { analysisRuns } from '../../db/schema/index.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import { kapanisInSteps } from '../../kapanis/checklist/view.ts';
import { enflasyonInSteps } from '../../kapanis/enflasyon/view.ts';
import { createKapanisKontrolReport } from '../../kapanis/reports/closing-report.ts';
import { createEnflasyonEtkiReport } from '../../kapanis/reports/inflation-report.ts';
import { createSektorKiyasReport } from '../../oran/reports/sector-report.ts';
import { buildSektorKiyas } from '../../oran/sektor/comparison-view.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { BOOKS_READ, judgeNoted } from '../../rapor/definitions/settled-records.ts';

/**
 * Adapts a function of context and run to the loader that the reports expect. A view that is still
 * a promise is passed on as it is, so whoever uses the loader has to await it.
 */
const loaderOf =
  <View>(
    viewOf: (ctx: ReportBuildContext, run: AnalysisRunRow) => View | Promise<View>,
  ): ReportLoader<View> =>
  (companyId, choice, ctx) => {
    const { run, companyLabel } = reportRun(ctx, companyId, choice);
    return { view: viewOf(ctx, run), companyLabel };
  };

/**
 * Keeps the answers per database, so many saved reports on one run cost a single check.
 */
const known = knownUntilWritten<string | null>();

/** The reports that are built on one analysis run, and why any saved one may say otherwise by now. */
export function registerReports(): void {
  judgeNoted(BOOKS_READ, ({ db }, id) => {
    const answers = known(db);
    // Null is an answer too, meaning no reason to doubt the report. Hence `has` decides whether
    // the run must be looked up, not the value.
    const run = answers.has(id) ? undefined : findById({ db }, analysisRuns, id);
    // A run that no longer exists is noted as null, like one that is still current.
    if (!answers.has(id)) answers.set(id, run ? outdatedByBooks(db, run) : null);
    return answers.get(id) ?? null;
  });
  offerReports(
    createSektorKiyasReport(loaderOf(buildSektorKiyas)),
    createKapanisKontrolReport(
      loaderOf((ctx, { id }) => withPauses(kapanisInSteps(ctx, { runId: id }), setImmediate)),
    ),
    createEnflasyonEtkiReport(loaderOf((ctx, { id }) => withPauses(enflasyonInSteps(ctx, id), setImmediate))),
  );
}
