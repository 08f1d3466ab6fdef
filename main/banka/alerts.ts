// Reports that have grown old, policies that end and renewals that come due.
import { isRenewed } from '#shared/banka/kayit/spans.ts';
import {
  FINDEKS_MAX_AGE_DAYS,
  POLICY_ALERT_DAYS,
  RENEWAL_ALERT_DAYS,
} from '#shared/banka/limit/thresholds.ts';
import { daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { AlertScanner } from '../bildirim/alert-service.ts';
import { type DesiredAlert, reconcileAlerts, scanInSteps } from '../bildirim/company-scanner.ts';
import type { Db } from '../db/connection.ts';
import type { RepoContext } from '../db/history/save.ts';
import { listOpenLimits } from '../db/stores/banka/bank-limits.ts';
import { listOpenRenewals } from '../db/stores/banka/bank-processes.ts';
import { listOpenInsurances } from '../db/stores/banka/collaterals.ts';
import { loadLabeler } from './risk/risk-data.ts';

/**
 * Both ways of scanning below use this id and title, so they work on the same group of alerts.
 */
const SCAN = { id: 'banka', title: 'Banka uyarı taraması' } as const;

/**
 * Zero days reads as "bugün". Callers rule out negative numbers first.
 */
const within = (days: number) => (days ? `${days} gün içinde` : 'bugün');

function findeksAlerts(db: Db, asOf: string): DesiredAlert<'banka'>[] {
  const labeler = loadLabeler(db);
  return listOpenLimits(db).flatMap(
    ({ id, companyId, bankId, currency, reportDate }): DesiredAlert<'banka'>[] => {
      const age = daysBetween(reportDate, asOf);
      // The limit itself still passes: with a maximum of 30, a report 30 days old is quiet and one
      // of 31 days is told. A date whose age can't be worked out gives no alert.
      if (age === null || age <= FINDEKS_MAX_AGE_DAYS.value) return [];
      const bank = labeler.bank(bankId);
      const title = `${bank}: ${currency} Findeks verisi ${age} günlük`;
      const body = `${bank} için ${currency} limit ve risk kaydının rapor tarihi ${formatDateTR(reportDate)}. ${FINDEKS_MAX_AGE_DAYS.value} günden eski veri güncel bankacılık bakiyesi sayılmaz; yeni Findeks raporunu girin.`;
      return [
        {
          kind: 'findeks_yasi',
          severity: 'uyari',
          companyId,
          entityTable: 'bank_limits',
          entityId: id,
          title,
          body,
          dueDate: reportDate,
        },
      ];
    },
  );
}

function policyAlerts(db: Db, asOf: string): DesiredAlert<'banka'>[] {
  // The whole list is kept because a policy counts as renewed by comparison with the others, not
  // by a field of its own.
  const policies = listOpenInsurances(db);
  return policies
    .filter((policy) => !isRenewed(policy, policies))
    .flatMap(({ id, companyId, insurer, policyNo, endDate }): DesiredAlert<'banka'>[] => {
      const left = daysBetween(asOf, endDate);
      // The last day still counts, with `left` at 0. A policy that has already ended is left out,
      // unlike a renewal, which stays in the list after its date.
      if (left === null || left < 0 || left > POLICY_ALERT_DAYS.value) return [];
      const title = `${insurer}: ${policyNo} no'lu poliçe ${within(left)} bitiyor`;
      const body = `Poliçe bitişi ${formatDateTR(endDate)}. Yenileme veya teminat değişikliği için sigorta şirketiyle görüşün.`;
      return [
        {
          kind: 'police',
          severity: 'uyari',
          companyId,
          entityTable: 'insurances',
          entityId: id,
          title,
          body,
          dueDate: endDate,
        },
      ];
    });
}

const renewalAlerts = (db: Db, asOf: string): DesiredAlert<'banka'>[] =>
  listOpenRenewals(db).flatMap(({ id, companyId, title: name, renewalDate }): DesiredAlert<'banka'>[] => {
    const left = daysBetween(asOf, renewalDate);
    // There is no lower bound, so an overdue renewal is told for as long as it stays open. Three
    // days late, `left` is -3: the title says 3 days have passed and the severity rises from
    // "uyari" to "kritik".
    if (left === null || left > RENEWAL_ALERT_DAYS.value) return [];
    const title =
      left < 0 ? `${name}: yenileme tarihi ${-left} gün geçti` : `${name}: yenileme ${within(left)}`;
    const body = `Yenileme tarihi ${formatDateTR(renewalDate)}. Yenileme tamamlandığında kaydı "Tamamlandı" yapın.`;
    const severity = left < 0 ? 'kritik' : 'uyari';
    return [
      {
        kind: 'vade',
        severity,
        companyId,
        entityTable: 'renewals',
        entityId: id,
        title,
        body,
        dueDate: renewalDate,
      },
    ];
  });

/**
 * All three kinds are gathered into one list before reconciling, since they share one scan id. A
 * new kind belongs in this array, so that both entry points take it in.
 */
const desiredAlerts = (db: Db, asOf: string) =>
  [findeksAlerts, policyAlerts, renewalAlerts].flatMap((find) => find(db, asOf));

/**
 * Takes the day from its caller and reconciles in one go, while the scanner below derives the
 * local day from `now` and works in steps.
 */
export const scanBankaAlerts = (repo: RepoContext, asOf: string) =>
  reconcileAlerts(repo, SCAN, desiredAlerts(repo.db, asOf));

export const bankAlertScanner: AlertScanner = {
  ...SCAN,
  scan: (repo, now) => scanInSteps(repo, SCAN, desiredAlerts(repo.db, localDateIso(now))),
};
