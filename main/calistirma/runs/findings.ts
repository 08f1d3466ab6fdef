/*
 * Writes the findings of a run, those the engine draws from its records as well as those from
 * judging the company's covenants, and adds up the outcomes. Both kinds come back as outcomes of
 * the same shape, so one loop can count them.
 */
import { analizBulgulari } from '#engine/calistirma/findings.ts';
import type { AnalysisRecords } from '#engine/calistirma/records/analysis-records.ts';
import { judgeCovenants } from '../../banka/covenants/findings.ts';
import { scopeOf } from '../../bulgu/of-run.ts';
import { bulgulariYazGuvenli } from '../../bulgu/write.ts';
import type { RepoContext } from '../../db/history/save.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';

/** A source that fails to be written undoes neither the others nor the run. */
export function analizBulgulariniYaz(repo: RepoContext, run: AnalysisRunRow, records: AnalysisRecords) {
  const summary: { hata: string | null; yeni: number; cozulen: number } = { hata: null, yeni: 0, cozulen: 0 };
  for (const outcome of [
    ...analizBulgulari(records).map((source) => bulgulariYazGuvenli(repo, { ...scopeOf(run), ...source })),
    ...judgeCovenants(repo, run.companyId, { run }),
  ]) {
    // When several sources fail, the text of the last one remains.
    if (outcome.durum === 'hata') summary.hata = outcome.hata;
    else {
      // A reopened finding counts as new: two created and one reopened add three.
      summary.yeni += outcome.sonuc.created + outcome.sonuc.reopened;
      summary.cozulen += outcome.sonuc.resolved;
    }
  }
  return summary;
}
