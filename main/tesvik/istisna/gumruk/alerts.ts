// Exemption documents under which nothing more can be imported soon.
import { addDays, daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import {
  CERTIFICATE_NEAR_END_DAYS,
  classifyDeadline,
  deadlinePhrase,
} from '#shared/tesvik/yatirim/deadline.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { AlertScanner } from '../../../bildirim/alert-service.ts';
import type { Db } from '../../../db/connection.ts';
import type { RepoContext } from '../../../db/history/save.ts';
import { listIstisnaGumrukFiles } from '../../../db/stores/tesvik/istisna/gumruk.ts';
import { type DesiredAlert, reconcileAlerts, scanInSteps } from '../../../nakit/alerts/company-scanner.ts';

const TABLE = 'istisna_gumruk_files';
const SCAN = { title: 'Muafiyet belgesi süre taraması', kinds: ['tesvik_sure'], tables: [TABLE] };

function endingDocuments(db: Db, asOf: string): DesiredAlert[] {
  const last = addDays(asOf, CERTIFICATE_NEAR_END_DAYS.value);
  return listIstisnaGumrukFiles(db, { statuses: ['aktif'] }).flatMap(
    ({ id, companyId, code, fileStatus, docValidUntil }) => {
      const open = fileStatus !== 'kapandi' && fileStatus !== 'iptal';
      if (!open || !docValidUntil || docValidUntil > last) return [];
      const days = daysBetween(asOf, docValidUntil) ?? 0;
      return {
        kind: 'tesvik_sure',
        severity: classifyDeadline(days) === 'kritik' ? 'kritik' : 'uyari',
        companyId,
        entityTable: TABLE,
        entityId: id,
        title: `${code}: gümrük muafiyeti belgesinin süresi ${deadlinePhrase(days)}`,
        body: `Belgenin geçerlilik tarihi ${formatDate(docValidUntil)}; sonrasında muafiyetle ithalat yapılamaz. İthalat sürecekse süreyi uzatın ya da yeni belge alın, bittiyse Gümrük Sihirbazı ekranında dosyayı kapatın.`,
        dueDate: docValidUntil,
      };
    },
  );
}

export const scanGumrukAlerts = (repo: RepoContext, asOf: string) =>
  reconcileAlerts(repo, SCAN, endingDocuments(repo.db, asOf));

export const gumrukAlertScanner: AlertScanner = {
  id: 'gumruk-muafiyeti',
  title: SCAN.title,
  scan: (repo, now) => scanInSteps(repo, SCAN, endingDocuments(repo.db, localDateIso(now))),
};
