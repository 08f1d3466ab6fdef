import { formatDateTime } from '#shared/text/dates.ts';
import { listWatchedAlerts, resolveAlerts } from '../../db/stores/bildirim/alerts.ts';
import { listScheduledSources } from '../../db/stores/kaynak/data-sources.ts';
import { listSourceSyncs } from '../../db/stores/kaynak/source-syncs.ts';
import type { AlertScanner } from '../alert-service.ts';
import { upsertAlert } from '../raise.ts';
import { asClause, REMINDED_AFTER_DAYS } from './texts.ts';

/** Watches the accounting programs that are read by themselves. */
export const sourceSyncAlertScanner = (): AlertScanner => ({
  id: 'kaynak-senkron',
  title: 'Veri kaynağı senkron denetimi',
  scan(repo) {
    let opened = 0;
    const failing = new Set<string | null>();
    for (const { id, name, companyId } of listScheduledSources(repo.db)) {
      const [latest] = listSourceSyncs(repo.db, id, 1);
      if (latest?.status !== 'hata') continue;
      failing.add(id);
      opened += upsertAlert(repo, {
        kind: 'kaynak_senkron',
        entityTable: 'data_sources',
        entityId: id,
        companyId,
        severity: 'kritik',
        title: `${name}: son senkron başarısız`,
        body: `${formatDateTime(latest.startedAt)} tarihli senkron tamamlanamadı: ${asClause(latest.message)}. Veri > Kaynaklar ekranından bağlantıyı sınayın ve senkronu elle yeniden çalıştırın; sonraki başarılı senkronda bu bildirim kendiliğinden kalkar.`,
        againAfterDays: REMINDED_AFTER_DAYS,
      });
    }
    for (const alert of listWatchedAlerts(repo.db, ['kaynak_senkron']))
      if (!failing.has(alert.entityId))
        resolveAlerts(
          repo,
          alert,
          'Veri kaynağının son senkronu başarılı oldu veya zamanlanmış senkron kapatıldı.',
        );
    return opened;
  },
});
