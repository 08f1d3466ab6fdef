// A letter of the tax administration that waits for its answer.
import { daysLeftUntil } from '#shared/dates/due-day.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { LETTER_LABELS, readPayload } from '#shared/denetim/audit/answers.ts';
import { parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { TAX_ATTENTION_DAYS, TAX_CRITICAL_DAYS } from '#shared/takvim/vergi/calendar.ts';
import { formatDate, lastDayText } from '#shared/text/dates.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { type DesiredAlert, reconcileAlerts, scanInSteps } from '../../bildirim/company-scanner.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { listAuditRiskAnswers } from '../../db/stores/denetim/audit-risk-answers.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';

/**
 * Both entry points below pass this same object, so a scan after a save and a scheduled one work
 * on the same set of alerts.
 */
const SCAN = { id: 'gelen-yazi', title: 'Gelen yazıların son günleri' } as const;

/** From how many days before its last day on a letter is urgent. */
export const urgentLetterDays = (db: Db, today: string): number =>
  parameterDecimal(
    resolveParameter(legalParameterSet(db).set, 'DENETIM_YAZI_UYARI_GUN', today),
  )?.toNumber() ?? TAX_ATTENTION_DAYS.value;

/**
 * Builds the full list of alerts that should stand today. A letter that is no longer open, or not
 * yet near its last day, is simply left out.
 */
function openLetters(db: Db, today: string): DesiredAlert<'gelen-yazi'>[] {
  // Serves as a filter too: a letter whose company isn't in this list raises nothing.
  const names = new Map(listCompanies(db).map(({ id, name }) => [id, name]));
  const days = urgentLetterDays(db, today);
  return listAuditRiskAnswers(db, { kind: 'yazi' }).flatMap(({ id, companyId, payloadJson }) => {
    const letter = readPayload('yazi', parseJson(payloadJson));
    // An unreadable payload leaves no number here, and the type test below then drops the letter.
    // Only an upper limit is checked: with `days` at 10, a letter with 11 days left waits, one
    // with 10 is listed, and so is one past its last day.
    const daysLeft = letter && daysLeftUntil(letter.dueOn, today);
    if (!names.has(companyId) || letter?.status !== 'acik' || typeof daysLeft !== 'number' || daysLeft > days)
      return [];
    const { kind, subject, dueOn } = letter;
    return {
      kind: 'vade',
      severity: daysLeft <= TAX_CRITICAL_DAYS.value ? 'kritik' : 'uyari',
      companyId,
      entityTable: 'audit_risk_answers',
      entityId: id,
      dueDate: dueOn,
      title: `${names.get(companyId)}: ${LETTER_LABELS[kind]} yanıt bekliyor — ${lastDayText(daysLeft)} (${formatDate(dueOn)})`,
      body: `“${subject}” konulu yazının son günü ${formatDate(dueOn)}. Yanıtı Denetim riski > Yazı geldi sekmesinden hazırlayın; gönderince yazının durumunu değiştirin.`,
    };
  });
}

/**
 * Reconciles in one go; `saveAnswer` calls it right after a letter is saved.
 */
export const scanLetterAlerts = (repo: RepoContext, today: string) =>
  reconcileAlerts(repo, SCAN, openLetters(repo.db, today));

export const letterAlertScanner: AlertScanner = {
  ...SCAN,
  // The list is built in full before the steps begin, so only the reconciling is spread out. The
  // scanner gets a time and has to turn it into a local day first.
  scan: (repo, now) => scanInSteps(repo, SCAN, openLetters(repo.db, localDateIso(now))),
};
