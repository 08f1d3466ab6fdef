/*
 * Writes the findings of an analysis run, one request per source type. After a run, its own
 * findings and those on covenants are written in turn and the outcomes are summed up; a screen
 * that works out findings while a run is viewed writes through a separate path, which goes ahead
 * only for the latest run of the period.
 */
import type { AnalysisRecords } from '#engine/analiz/records/analysis-records.ts';
import { analizBulgulari } from '#engine/bulgu/of-analysis.ts';
import { covenantFindingsOfRun } from '../../banka/covenants/findings.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { type AnalysisRunRow, latestRunForPeriod } from '../../db/stores/analiz/analysis-runs.ts';
import type { HandlerContext } from '../../router/context.ts';
import { bulgulariYazGuvenli, bulgulariYazIzinli, type FindingsRequest } from './write.ts';

type RunKey = Pick<AnalysisRunRow, 'id' | 'companyId' | 'periodId'>;
type RunFindings = Omit<FindingsRequest, 'companyId' | 'periodId' | 'runId'>;

/**
 * Renames the run's `id` to `runId` and leaves the rest of the row out of the request.
 */
const scopeOf = ({ id: runId, companyId, periodId }: RunKey) => ({ runId, companyId, periodId });

/** A source that fails to be written undoes neither the others nor the run. */
export function analizBulgulariniYaz(repo: RepoContext, run: AnalysisRunRow, records: AnalysisRecords) {
  const sources: RunFindings[] = [
    ...analizBulgulari(records).map(([sourceType, items]) => ({ sourceType, items })),
    covenantFindingsOfRun(repo.db, run),
  ];
  const summary: { hata: string | null; yeni: number; cozulen: number } = { hata: null, yeni: 0, cozulen: 0 };
  for (const source of sources) {
    const outcome = bulgulariYazGuvenli(repo, { ...scopeOf(run), ...source });
    // A failure is noted and the loop goes on; if several sources fail, `hata` holds the last
    // message.
    if (outcome.durum === 'hata') summary.hata = outcome.hata;
    else {
      // A finding that came back counts as new: 2 created and 1 reopened add 3 to `yeni`.
      summary.yeni += outcome.sonuc.created + outcome.sonuc.reopened;
      summary.cozulen += outcome.sonuc.resolved;
    }
  }
  return summary;
}

/** Only the period's latest run speaks for it: looking at an older one must not resolve today's findings. */
export function writeViewFindings(ctx: HandlerContext, run: RunKey, findings: RunFindings): void {
  if (latestRunForPeriod(ctx.db, run.companyId, run.periodId)?.id === run.id)
    bulgulariYazIzinli(ctx, { ...scopeOf(run), ...findings });
}
