import { ZvError } from '#shared/errors/zv-error.ts';
import type { Db } from '../../db/connection.ts';
import {
  type AnalysisRunRow,
  completedRunRef,
  getAnalysisRun,
  latestRunRef,
} from '../../db/stores/analiz/analysis-runs.ts';
import { namedBooksLackOpening } from '../../db/stores/belge/journal-opening.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireRun } from '../context/records.ts';

export const previousRunOf = (
  db: Db,
  { prevRunId }: Pick<AnalysisRunRow, 'prevRunId'>,
): AnalysisRunRow | null => (prevRunId && getAnalysisRun(db, prevRunId)) || null;

/** Why the balances of a run and of the one before it can't be weighed against each other; none when they can. */
export function obstacleToBalances(db: Db, run: AnalysisRunRow): string | null {
  const previous = previousRunOf(db, run);
  return previous && [run, previous].some((one) => namedBooksLackOpening(db, one))
    ? 'Dönemlerden birinin açılış kayıtları olmadığı için bilançoların farkı hesaplanmadı.'
    : null;
}

/** What to say of a run whose comparison has been analysed anew since: it keeps the figures of then. */
export function outdatedComparison(db: Db, { companyId, prevRunId }: AnalysisRunRow): string | null {
  const compared = prevRunId ? completedRunRef(db, prevRunId) : undefined;
  const latest = compared && latestRunRef(db, companyId, compared.periodId);
  // The same books may have been analysed twice.
  const isSame = latest?.inputFingerprint && latest.inputFingerprint === compared?.inputFingerprint;
  return latest && latest.runNo > compared.runNo && !isSame
    ? `Karşılaştırma, önceki dönemin ${compared.runNo}. sürüm analizine göredir; o dönemin daha yeni bir analizi var (sürüm ${latest.runNo}).`
    : null;
}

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
