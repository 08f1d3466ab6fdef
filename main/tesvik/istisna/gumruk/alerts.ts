// Exemption documents under which nothing more can be imported soon.
import { addDays, daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { GUMRUK_ENDED_STATUSES } from '#shared/tesvik/istisna/gumruk/vocabulary.ts';
import {
  CERTIFICATE_NEAR_END_DAYS,
  classifyDeadline,
  deadlinePhrase,
} from '#shared/tesvik/yatirim/deadline.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { AlertScanner } from '../../../bildirim/alert-service.ts';
import { type DesiredAlert, reconcileAlerts, scanInSteps } from '../../../bildirim/company-scanner.ts';
import type { Db } from '../../../db/connection.ts';
import type { RepoContext } from '../../../db/history/save.ts';
import { listIstisnaGumrukFiles } from '../../../db/stores/tesvik/istisna/gumruk.ts';

/**
 * Both ways of running the scan pass on this same identity, and the scanner is published under it.
 */
const SCAN = { id: 'gumruk-muafiyeti', title: 'Muafiyet belgesi süre taraması' } as const;

/**
 * The query is not limited to one company, so each alert carries the company of its file.
 */
function endingDocuments(db: Db, asOf: string): DesiredAlert<'gumruk-muafiyeti'>[] {
  const last = addDays(asOf, CERTIFICATE_NEAR_END_DAYS.value);
  return listIstisnaGumrukFiles(db, { statuses: ['aktif'] }).flatMap(
    ({ id, companyId, code, fileStatus, docValidUntil }) => {
      // A document ending on the last day of the window is included, and there is no lower bound,
      // so one that has already run out is reported too. Files without a validity date are left
      // out.
      if (GUMRUK_ENDED_STATUSES.includes(fileStatus) || !docValidUntil || docValidUntil > last) return [];
      // If the days cannot be counted, the deadline is treated as zero days away.
      const days = daysBetween(asOf, docValidUntil) ?? 0;
      return {
        kind: 'tesvik_sure',
        severity: classifyDeadline(days) === 'kritik' ? 'kritik' : 'uyari',
        companyId,
        entityTable: 'istisna_gumruk_files',
        entityId: id,
        title: `${code}: gümrük muafiyeti belgesinin süresi ${deadlinePhrase(days)}`,
        body: `Belgenin geçerlilik tarihi ${formatDate(docValidUntil)}; sonrasında muafiyetle ithalat yapılamaz. İthalat sürecekse süreyi uzatın ya da yeni belgeye ayrı dosya açın, bittiyse Gümrük Sihirbazı ekranında dosyayı kapatın.`,
        dueDate: docValidUntil,
      };
    },
  );
}

export const scanGumrukAlerts = (repo: RepoContext, asOf: string) =>
  reconcileAlerts(repo, SCAN, endingDocuments(repo.db, asOf));

export const gumrukAlertScanner: AlertScanner = {
  ...SCAN,
  // The day is the local date of `now`, and the list of alerts is complete before the stepwise
  // scan starts.
  scan: (repo, now) => scanInSteps(repo, SCAN, endingDocuments(repo.db, localDateIso(now))),
};
