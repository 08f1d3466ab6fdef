/*
 * Turns deadlines of zone reports into alerts: one for each opened report that is late or nearly
 * due, and one for a series whose finished periods nobody has opened. dueReports computes the
 * whole list of wanted alerts from the view, and the two exported scans hand that list to the
 * shared reconciliation under the same scan identity.
 */
import { localDateIso } from '#shared/dates/iso-date.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { type DesiredAlert, reconcileAlerts, scanInSteps } from '../../bildirim/company-scanner.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { buildRaporlarView, isReturned, missingReports } from './reports-view.ts';

const SCAN = { id: 'teknokent-raporu', title: 'Teknokent raporu son gün taraması' } as const;

function dueReports(db: Db, today: string): DesiredAlert<'teknokent-raporu'>[] {
  // No map of outdated drafts is passed, so a scan rebuilds no draft and looks at deadlines alone.
  const view = buildRaporlarView(db, { companyIds: undefined, includeArchived: false, today });
  const due = view.reports.flatMap((report): DesiredAlert<'teknokent-raporu'>[] => {
    const { id, companyId, companyName, templateName, dueDate, dueState } = report;
    if (!dueDate || (dueState !== 'gecti' && dueState !== 'yaklasiyor')) return [];
    const isLate = dueState === 'gecti';
    const period = `${formatDateTR(report.periodFrom)} – ${formatDateTR(report.periodTo)}`;
    return [
      {
        kind: 'vade',
        severity: isLate ? 'kritik' : 'uyari',
        companyId,
        entityTable: 'tgb_reports',
        entityId: id,
        dueDate,
        title: `${companyName}: ${templateName} raporunun son günü ${isLate ? 'geçti' : 'yaklaşıyor'}`,
        body: isReturned(report)
          ? `Yönetici şirket ${period} döneminin raporunu geri çevirdi. Düzeltip yeniden gönderin ve Bölge Raporlaması ekranında portal kaydını girin.`
          : `${period} döneminin raporu ${formatDateTR(dueDate)} tarihine kadar yönetici şirkete verilmelidir; gönderim kaydı yok. Raporu verdiyseniz Bölge Raporlaması ekranında portal kaydını girin.`,
      },
    ];
  });
  // The alert for an unopened period hangs on the latest opened report, the same record that a
  // deadline alert uses. If that report already has one, the second is left out.
  const told = new Set(due.map(({ entityId }) => entityId));
  // A due date of today is still a warning; it turns critical the day after. A series without a
  // due date stays a warning.
  const unopened = missingReports(db, view).flatMap(
    ({ latest, dueDate, text }): DesiredAlert<'teknokent-raporu'>[] =>
      told.has(latest.id)
        ? []
        : [
            {
              kind: 'vade',
              severity: dueDate && dueDate < today ? 'kritik' : 'uyari',
              companyId: latest.companyId,
              entityTable: 'tgb_reports',
              entityId: latest.id,
              dueDate,
              title: `${latest.companyName}: ${latest.templateName} raporu açılmamış`,
              body: `${text} Raporu Bölge Raporlaması ekranında açıp yönetici şirkete verin.`,
            },
          ],
  );
  return [...due, ...unopened];
}

/**
 * Takes the day as given and reconciles in one call, whereas the scanner below derives the day
 * from now and works in steps.
 */
export const scanZoneReports = (repo: RepoContext, today: string) =>
  reconcileAlerts(repo, SCAN, dueReports(repo.db, today));

export const zoneReportScanner: AlertScanner = {
  ...SCAN,
  scan: (repo, now) => scanInSteps(repo, SCAN, dueReports(repo.db, localDateIso(now))),
};
