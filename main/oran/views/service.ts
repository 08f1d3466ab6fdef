/*
 * Binds the analysis view contracts to the functions that build the views. Most handlers take a
 * run id and go through ofRun, which resolves the run before the view is built. The two statement
 * handlers resolve a pair of runs instead, since the caller may choose the run to compare with,
 * and the trend works on a company.
 */
import { setImmediate } from 'node:timers/promises';
import {
  analizDegerlendirme,
  analizKarsilastirma,
  analizOranlar,
  analizSkor,
  analizTablolar,
  analizTrend,
} from '#shared/contracts/analiz/analiz-gorunum.ts';
import { analizResmiTablolar, type FormalStatementsView } from '#shared/contracts/analiz/analiz-resmi.ts';
import { withPauses } from '#shared/data/steps.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { requireRun } from '../../analiz/context/records.ts';
import { runSummary } from '../../analiz/context/summaries.ts';
import { periodBasisOf } from '../../analiz/runs/period-basis.ts';
import { overdraftNotesOf } from '../../analiz/runs/ratio-notes.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import { requireComparedRuns } from '../../analiz/views/compare-run.ts';
import { resmiTablolarInSteps } from '../../analiz/views/formal.ts';
import { statementsView } from '../../analiz/views/statements.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { comparisonView } from './comparison.ts';
import { ratioCards } from './ratio-cards.ts';
import { assessmentView, scoreView } from './scores.ts';
import { ratioTrend } from './trend.ts';

/** What screens read of a stored run; nothing is computed again. */
export function registerViewHandlers(router: Router): void {
  // Calls the view with the database and the run alone, so further options keep their defaults;
  // assessmentView, for instance, runs with weakBeside false.
  const ofRun =
    <View>(view: (db: Db, run: AnalysisRunRow) => View) =>
    ({ runId }: { runId: string }, ctx: HandlerContext) =>
      view(ctx.db, requireRun(ctx, runId));
  router.handle(analizTablolar, (input, ctx) => {
    const { run, compare } = requireComparedRuns(ctx, input);
    return statementsView(ctx.db, run, compare);
  });
  // The work happens in prepare, which may be asynchronous; the handler itself just returns the
  // finished view that it receives as its third argument.
  router.handle(analizResmiTablolar, (_input, _ctx, view: FormalStatementsView) => view, {
    async prepare(input, ctx) {
      const { run, compare } = requireComparedRuns(ctx, input);
      // The promise form of setImmediate is needed here: awaiting it between steps lets the event
      // loop serve other work while the formal statements are built.
      return withPauses(resmiTablolarInSteps(ctx.db, run, compare), setImmediate);
    },
  });
  router.handle(analizOranlar, ofRun(ratiosView));
  router.handle(analizSkor, ofRun(scoreView));
  router.handle(analizDegerlendirme, ofRun(assessmentView));
  router.handle(analizKarsilastirma, ofRun(comparisonView));
  router.handle(analizTrend, ({ companyId }, { db }) => ratioTrend(db, companyId));
}

function ratiosView(db: Db, run: AnalysisRunRow) {
  // The overdraft notes are added after those of the period basis, in a new array, so the list
  // that periodBasisOf returned isn't changed.
  const result = resultOf(run);
  const periodBasis = periodBasisOf(db, run, result);
  return {
    run: runSummary(db, run),
    ratios: ratioCards(db, run.id),
    disclaimer: RATING_DISCLAIMER,
    periodBasis: { ...periodBasis, notes: [...periodBasis.notes, ...overdraftNotesOf(result)] },
  };
}
