// What is due or late in the support files; each institution adds its part.
import { localDateIso } from '#shared/dates/iso-date.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { type DesiredAlert, scanInSteps } from '../../bildirim/company-scanner.ts';
import type { Db } from '../../db/connection.ts';
import { kosAlerts } from '../kosgeb/alerts.ts';
import { tkdAlerts } from '../tubitak/alerts.ts';

const SCAN = { id: 'destek-dosyalari', title: 'Destek dosyalarının rapor ve ödemeleri' } as const;

export type DueAlert = DesiredAlert<'destek-dosyalari'>;
export type SupportFileAlerts = (db: Db, today: string) => DueAlert[];

/**
 * Another institution joins by adding its function here; its alerts then come under the same
 * scanner id and title.
 */
const PARTS: readonly SupportFileAlerts[] = [tkdAlerts, kosAlerts];

export const supportFileAlertScanner: AlertScanner = {
  ...SCAN,
  // The moment is turned into a local date first, so the parts work with whole days. Their lists
  // are joined into one before scanInSteps gets them.
  scan: (repo, now) =>
    scanInSteps(
      repo,
      SCAN,
      PARTS.flatMap((part) => part(repo.db, localDateIso(now))),
    ),
};
