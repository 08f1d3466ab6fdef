import type { AuditOverview } from '#shared/contracts/denetim/audit-risk.ts';
import type { Db } from '../../db/connection.ts';
import { girdiDegisimleri } from '../../db/stores/denetim/audit-input-changes.ts';
import { getSettingRow } from '../../db/stores/settings.ts';
import { RELATED_PARTIES_KEY } from '../../uyum/related-parties/list.ts';

/** When each of the inputs changed last. */
export function inputChanges(db: Db, companyId: string) {
  const marks = getSettingRow(db, RELATED_PARTIES_KEY(companyId));
  return [
    ...girdiDegisimleri(db, companyId),
    { kaynak: 'İlişkili taraf işaretleri', sonDegisim: marks?.updatedAt ?? null },
  ];
}

/** Whether the inputs have changed since an analysis was saved. */
export function girdiTazeligi(
  db: Db,
  companyId: string,
  lastAnalysisAt: string | null = null,
): AuditOverview['freshness'] {
  const unchanged = { lastAnalysisAt, lastChangeAt: null, changedSources: [], note: null };
  if (!lastAnalysisAt) return { ...unchanged, status: 'kayit_yok' };
  const changed = inputChanges(db, companyId).filter(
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
