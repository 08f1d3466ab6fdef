// Days that an R&D or design centre must not miss: its activity report, its certificate's renewal and open file steps.
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { ARGE_IND_YAKLASAN_GUN } from '#shared/tesvik/arge/center.ts';
import { type CertificateFile, certificateOn, lastStep } from '#shared/tesvik/arge/certificate.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { type DesiredAlert, scanInSteps } from '../../bildirim/company-scanner.ts';
import type { Db } from '../../db/connection.ts';
import {
  type ArgeCenterRow,
  listArgeIndCenters,
  listArgeIndEvents,
} from '../../db/stores/tesvik/arge/records.ts';

/**
 * Shared by the scanner's own description and the call that runs it, so that both carry the same
 * id.
 */
const SCAN = { id: 'arge-merkezi', title: 'Ar-Ge merkezi süre taraması' } as const;

/**
 * A day to watch before it is known whether it is near, late or far off. `kind`, `entityTable` and
 * `entityId` pass unchanged into the alert and tie it to its centre or event.
 */
interface Deadline {
  kind: DesiredAlert<'arge-merkezi'>['kind'];
  entityTable: string;
  entityId: string;
  /**
   * Null means that nothing is due, and no alert comes of it.
   */
  dueDate: string | null;
  /** Goes on with "yaklaşıyor" or "geçti". */
  subject: string;
  advice: string;
}

/**
 * Dates are ISO text, so comparing them as strings follows the calendar. With a report due on
 * 2026-06-01, a last report of 2026-06-01 clears the deadline, while one of 2026-05-30 leaves it
 * standing.
 */
const ofCenter = (
  { id, activityReportDueOn: reportDue, lastActivityReportOn, renewalDueOn }: ArgeCenterRow,
  events: CertificateFile['events'],
): Deadline[] => [
  {
    kind: 'arge_faaliyet_raporu',
    entityTable: 'arge_ind_centers',
    entityId: id,
    // A report that was given on its day or later is done with.
    dueDate:
      reportDue && (lastStep({ events }, 'faaliyet_raporu', lastActivityReportOn) ?? '') >= reportDue
        ? null
        : reportDue,
    subject: 'faaliyet raporunun son günü',
    advice: 'Raporu verdiyseniz veriliş tarihini ve sonraki raporun son gününü merkez kaydına yazın.',
  },
  {
    kind: 'arge_yenileme',
    entityTable: 'arge_ind_centers',
    entityId: id,
    dueDate: renewalDueOn,
    subject: 'merkez belgesinin yenileme günü',
    advice: 'Belge yenilendiyse yeni tarihi merkez kaydına yazın.',
  },
];

function centerAlerts(db: Db, today: string): DesiredAlert<'arge-merkezi'>[] {
  const last = addDays(today, ARGE_IND_YAKLASAN_GUN);
  const active = { statuses: ['aktif'] as const };
  // Grouped once for all centres, which spares a query for each of them.
  const eventsOf = Map.groupBy(listArgeIndEvents(db, active), ({ centerId }) => centerId);
  return listArgeIndCenters(db, active).flatMap((center) => {
    const { id, companyId, name, filePhase } = center;
    const events = eventsOf.get(id) ?? [];
    // A cancelled centre has no deadlines left, whether its file phase says so or its certificate
    // is found cancelled as of today. This drops its open steps too.
    if (filePhase === 'iptal' || certificateOn({ ...center, events }, today).state === 'iptal') return [];
    const open = events.filter(({ completed }) => !completed);
    const steps = open.map(
      ({ id: entityId, dueDate, summary }): Deadline => ({
        kind: 'arge_dosya_islemi',
        entityTable: 'arge_ind_center_events',
        entityId,
        dueDate,
        subject: `“${summary}” işleminin son günü`,
        advice: 'İşlem bittiyse merkez dosyasında tamamlandı olarak işaretleyin.',
      }),
    );
    // The centre's own days and its open steps go through the same test and wording from here on.
    return [...ofCenter(center, events), ...steps].flatMap(
      ({ dueDate, subject, advice, ...source }): DesiredAlert<'arge-merkezi'>[] => {
        // The last day of the window is still included; a day beyond it is left for a later scan.
        if (!dueDate || dueDate > last) return [];
        // A deadline that falls today is not late yet: it gives a warning, and turns critical
        // tomorrow.
        const isLate = dueDate < today;
        return [
          {
            ...source,
            companyId,
            dueDate,
            severity: isLate ? 'kritik' : 'uyari',
            title: `${name}: ${subject} ${isLate ? 'geçti' : 'yaklaşıyor'} (${formatDate(dueDate)})`,
            body: advice,
          },
        ];
      },
    );
  });
}

export const argeAlertScanner: AlertScanner = {
  ...SCAN,
  // The local calendar day is taken from `now` once, so every centre in a scan is measured against
  // the same day.
  scan: (repo, now) => scanInSteps(repo, SCAN, centerAlerts(repo.db, localDateIso(now))),
};
