/*
 * Tells whether a saved analysis still matches its inputs. `inputChanges` lists each source with
 * the time of its last change, and `girdiTazeligi` keeps those later than the analysis and turns
 * them into a status, a list of sources and a note. Times are compared and sorted as strings, so
 * all of them must share one format that sorts by time.
 */
import type { AuditOverview } from '#shared/contracts/denetim/audit-risk.ts';
import { AUDIT_THRESHOLD_UNITS } from '#shared/denetim/audit/thresholds.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { analysisRuns, fiscalPeriods } from '../../db/schema/index.ts';
import { girdiDegisimleri } from '../../db/stores/denetim/audit-input-changes.ts';
import type { AuditRiskRunHead } from '../../db/stores/denetim/audit-risk-runs.ts';
import { listLegalParameterVersions } from '../../db/stores/parametre/legal-parameters.ts';
import { getSettingRow } from '../../db/stores/settings.ts';
import { RELATED_PARTIES_KEY } from '../../db/stores/uyum/related-parties.ts';

/** When each of the inputs changed last, of an audit that looks at a period those until its last day. */
export function inputChanges(db: Db, companyId: string, until?: string) {
  const marks = getSettingRow(db, RELATED_PARTIES_KEY(companyId));
  // A threshold that takes effect after the period doesn't count: for a period ending 2024-12-31,
  // a version valid from 2025-01-01 is left out and can't make the analysis look outdated.
  const thresholds = listLegalParameterVersions(db, { codes: Object.keys(AUDIT_THRESHOLD_UNITS) }).filter(
    ({ validFrom }) => !until || validFrom <= until,
  );
  // A null time means no change is known, and such a source never counts as changed.
  return [
    ...girdiDegisimleri(db, companyId, until),
    { kaynak: 'İlişkili taraf işaretleri', sonDegisim: marks?.updatedAt ?? null },
    {
      kaynak: 'Denetim eşikleri',
      sonDegisim:
        thresholds
          .map(({ updatedAt }) => updatedAt)
          .sort()
          .at(-1) ?? null,
    },
  ];
}

/** Whether the inputs have changed since an analysis was saved. */
export function girdiTazeligi(
  db: Db,
  companyId: string,
  saved: Pick<AuditRiskRunHead, 'createdAt' | 'analysisRunId'> | undefined,
): AuditOverview['freshness'] {
  const lastAnalysisAt = saved?.createdAt ?? null;
  const unchanged = { lastAnalysisAt, lastChangeAt: null, changedSources: [], note: null };
  if (!lastAnalysisAt) return { ...unchanged, status: 'kayit_yok' };
  const run = saved?.analysisRunId && findById({ db }, analysisRuns, saved.analysisRunId);
  // Without a stored run, or when it can't be found, there is no last day and changes of any
  // period count.
  const until = run ? findById({ db }, fiscalPeriods, run.periodId)?.endDate : undefined;
  // A change with exactly the same time as the analysis counts as included in it.
  const changed = inputChanges(db, companyId, until).filter(
    ({ sonDegisim }) => sonDegisim && sonDegisim > lastAnalysisAt,
  );
  if (!changed.length) return { ...unchanged, status: 'guncel' };
  const changedSources = changed.map(({ kaynak }) => kaynak);
  return {
    status: 'eski',
    lastAnalysisAt,
    changedSources,
    lastChangeAt:
      changed
        .map(({ sonDegisim }) => sonDegisim)
        .sort()
        .at(-1) ?? null,
    note: `Girdiler değişti, yeniden hesaplayın: kayıtlı analizden sonra şu kaynaklar güncellendi: ${changedSources.join(', ')}. Ekrandaki bulgular güncel veriyle canlı hesaplanır; kayıtlı analizi yenilemek için “Analizi kaydet” düğmesini kullanın.`,
  };
}
