import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../db/connection.ts';
import { type AnalysisRunRow, getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireRun } from '../context/records.ts';

export const previousRunOf = (
  db: Db,
  { prevRunId }: Pick<AnalysisRunRow, 'prevRunId'>,
): AnalysisRunRow | null => (prevRunId && getAnalysisRun(db, prevRunId)) || null;

/** The run beside which another is shown: the chosen one, else the one with which it was compared. */
export function resolveCompareRun(
  db: Db,
  run: AnalysisRunRow,
  chosen: AnalysisRunRow | null,
): AnalysisRunRow | null {
  if (chosen && chosen.companyId !== run.companyId)
    throw new ZvError('DOGRULAMA', 'Karşılaştırma çalıştırması aynı şirkete ait olmalıdır.');
  return chosen ?? previousRunOf(db, run);
}

/** The two runs that a view of statements was asked for. */
export function requireComparedRuns(
  ctx: Pick<HandlerContext, 'db' | 'assertCompanyAccess'>,
  { runId, compareRunId }: { runId: string; compareRunId: string | null },
): { run: AnalysisRunRow; compare: AnalysisRunRow | null } {
  const run = requireRun(ctx, runId);
  const chosen = compareRunId ? requireRun(ctx, compareRunId) : null;
  return { run, compare: resolveCompareRun(ctx.db, run, chosen) };
}
