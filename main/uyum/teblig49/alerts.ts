// A certification report that is still to be handed in.
import { payDayOf } from '#shared/dates/due-day.ts';
import { daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { TAX_CRITICAL_DAYS } from '#shared/takvim/vergi/calendar.ts';
import { formatDate, lastDayText } from '#shared/text/dates.ts';
import { TEBLIG49_SURELER } from '#shared/uyum/teblig49/deadlines.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { type DesiredAlert, scanInSteps } from '../../bildirim/company-scanner.ts';
import type { Db } from '../../db/connection.ts';
import { listOpenFindingsOfSource } from '../../db/stores/bulgu/findings.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { listTasdikEvaluations } from '../../db/stores/uyum/tasdik-evaluations.ts';
import { outdatedCheck } from './records.ts';

/**
 * One constant feeds both the exported scanner and `scanInSteps`, so their ids can't drift apart.
 * The id is repeated as the type argument of `DesiredAlert`, so a rename has to touch that too.
 */
const SCAN = { id: 'tasdik-raporu', title: 'Tasdik raporlarının son günleri' } as const;

/** As long as the finding is open: whoever has handed the report in resolves that. */
function awaitedReports(db: Db, today: string): DesiredAlert<'tasdik-raporu'>[] {
  const open = listOpenFindingsOfSource(db, 'tasdik');
  if (!open.length) return [];
  // The names also limit the search below: checks are loaded just for the companies in this list.
  const names = new Map(listCompanies(db).map(({ id, name }) => [id, name]));
  const checks = new Map(
    listTasdikEvaluations(db, { companyIds: [...names.keys()], statuses: ['aktif'] }).map((check) => [
      check.id,
      check,
    ]),
  );
  // `runId` is the id of the check that the finding was written from. Only checks with status
  // `aktif` are in the map, so a finding that points to an archived one yields no alert.
  return open.flatMap(({ id, companyId, runId }) => {
    const check = checks.get(runId ?? '');
    const name = names.get(companyId ?? '');
    const reportDay = check?.reportDueDate;
    const dueDate = reportDay && payDayOf(reportDay);
    const daysLeft = dueDate ? daysBetween(today, dueDate) : null;
    if (!companyId || !check || !name || !dueDate || daysLeft === null) return [];
    // There is no lower bound, so a report whose day has passed keeps its alert while the finding
    // is open.
    if (daysLeft > TEBLIG49_SURELER.uyariGun.value) return [];
    // Asked for only once an alert is certain, because it evaluates the whole check again.
    const outdated = outdatedCheck(db, check);
    return [
      {
        kind: 'vade',
        entityTable: 'findings',
        entityId: id,
        severity: daysLeft <= TAX_CRITICAL_DAYS.value ? 'kritik' : 'uyari',
        companyId,
        dueDate,
        title: `${name}: ${check.taxYear} YMM tasdik raporu — ${lastDayText(daysLeft)} (${formatDate(dueDate)})`,
        body: `49 No'lu Tebliğ kapsamında zorunlu olan tasdik raporunun son günü ${formatDate(dueDate)}. Raporu verdiyseniz Risk Masası'nda “YMM tasdik raporu zorunlu” bulgusunu çözüldü olarak işaretleyin.${outdated ? ` ${outdated}` : ''}`,
      },
    ];
  });
}

export const reportAlertScanner: AlertScanner = {
  ...SCAN,
  scan: (repo, now) => scanInSteps(repo, SCAN, awaitedReports(repo.db, localDateIso(now))),
};
