import { type AnalysisRunRow, latestRunForPeriod } from '../db/stores/analiz/analysis-runs.ts';
import type { HandlerContext } from '../router/context.ts';
import { bulgulariYazIzinli, type FindingsRequest } from './write.ts';

export type RunKey = Pick<AnalysisRunRow, 'id' | 'companyId' | 'periodId'>;
export type RunFindings = Omit<FindingsRequest, 'companyId' | 'periodId' | 'runId'>;

export const scopeOf = ({ id: runId, companyId, periodId }: RunKey) => ({ runId, companyId, periodId });

/** Only the period's latest run speaks for it: looking at an older one must not resolve today's findings. */
export function writeViewFindings(ctx: HandlerContext, run: RunKey, findings: RunFindings): void {
  if (latestRunForPeriod(ctx.db, run.companyId, run.periodId)?.id === run.id)
    bulgulariYazIzinli(ctx, { ...scopeOf(run), ...findings });
}
