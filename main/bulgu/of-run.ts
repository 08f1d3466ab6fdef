import { type AnalysisRunRow, latestRunRef } from '../db/stores/analiz/analysis-runs.ts';
import type { HandlerContext } from '../router/context.ts';
import { bulgulariOncedenYaz, bulgulariYazIzinli, type FindingsRequest } from './write.ts';

export type RunKey = Pick<AnalysisRunRow, 'id' | 'companyId' | 'periodId'>;
export type RunFindings = Omit<FindingsRequest, 'companyId' | 'periodId' | 'runId' | 'restsOn'>;

/** What a run said is hidden as long as it is withdrawn. */
export const scopeOf = ({ id: runId, companyId, periodId }: RunKey) => ({
  runId,
  companyId,
  periodId,
  restsOn: [],
});

/** Only the period's latest run speaks for it: looking at an older one must not resolve today's findings. */
export const speaksForPeriod = ({ db }: HandlerContext, { id, companyId, periodId }: RunKey): boolean =>
  latestRunRef(db, companyId, periodId)?.id === id;

export function writeViewFindings(ctx: HandlerContext, run: RunKey, findings: RunFindings): void {
  if (speaksForPeriod(ctx, run)) bulgulariYazIzinli(ctx, { ...scopeOf(run), ...findings });
}

/** For a view with thousands of findings, which would hold up the window within the call's transaction. */
export async function writeViewFindingsAhead(
  ctx: HandlerContext,
  run: RunKey,
  findings: RunFindings,
): Promise<void> {
  await bulgulariOncedenYaz(ctx, { ...scopeOf(run), ...findings }, () => speaksForPeriod(ctx, run));
}
