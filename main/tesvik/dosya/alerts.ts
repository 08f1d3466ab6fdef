// What is due or late in the support files; each institution adds its part.
import type { Steps } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { upsertAlerts } from '../../bildirim/raise.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { listWatchedAlerts, type NewAlert, resolveAlerts } from '../../db/stores/bildirim/alerts.ts';
import { kosAlerts } from '../kosgeb/alerts.ts';
import { tkdAlerts } from '../tubitak/alerts.ts';

const KIND = 'destek_dosyasi';

export type DueAlert = Omit<NewAlert, 'kind'>;
export type SupportFileAlerts = (db: Db, today: string) => DueAlert[];

const PARTS: readonly SupportFileAlerts[] = [tkdAlerts, kosAlerts];

function* scanSupportFiles(repo: RepoContext, today: string): Steps<number> {
  const due = PARTS.flatMap((part) => part(repo.db, today));
  const open = new Set(due.map(({ entityId }) => entityId));
  for (const alert of listWatchedAlerts(repo.db, [KIND]))
    if (!open.has(alert.entityId)) resolveAlerts(repo, alert, 'Rapor gönderildi ya da ödeme sonuçlandı.');
  return yield* upsertAlerts(
    repo,
    due.map((alert) => ({ ...alert, kind: KIND })),
  );
}

export const supportFileAlertScanner: AlertScanner = {
  id: 'destek-dosyalari',
  title: 'Destek dosyalarının rapor ve ödemeleri',
  scan: (repo, now) => scanSupportFiles(repo, localDateIso(now)),
};
