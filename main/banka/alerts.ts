// Reports that have grown old, policies that end and renewals that come due.

import {
  FINDEKS_MAX_AGE_DAYS,
  POLICY_ALERT_DAYS,
  RENEWAL_ALERT_DAYS,
} from '#shared/banka/limit/thresholds.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { AlertScanner } from '../bildirim/alert-service.ts';
import { upsertAlerts } from '../bildirim/raise.ts';
import type { Db } from '../db/connection.ts';
import type { RepoContext } from '../db/history/save.ts';
import { listBankLimits } from '../db/stores/banka/bank-limits.ts';
import { listRenewals } from '../db/stores/banka/bank-processes.ts';
import { listInsurances } from '../db/stores/banka/collaterals.ts';
import {
  type AlertSource,
  listWatchedAlerts,
  type NewAlert,
  resolveAlerts,
} from '../db/stores/bildirim/alerts.ts';
import { loadLabeler } from './risk/risk-data.ts';

const REASON = 'Banka uyarı taraması';
const KINDS = ['findeks_yasi', 'police', 'vade'];
/** The cash module raises alerts of the kind "vade" too, on tables of its own. */
const TABLES: readonly (string | null)[] = ['bank_limits', 'insurances', 'renewals'];

const within = (days: number) => (days ? `${days} gün içinde` : 'bugün');

function findeksAlerts(db: Db, asOf: string): NewAlert[] {
  const labeler = loadLabeler(db);
  return listBankLimits(db, { statuses: ['aktif'] }).flatMap(
    ({ id, companyId, bankId, currency, reportDate }): NewAlert[] => {
      const age = daysBetween(reportDate, asOf);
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

const policyAlerts = (db: Db, asOf: string): NewAlert[] =>
  listInsurances(db, { statuses: ['aktif'] }).flatMap(
    ({ id, companyId, insurer, policyNo, endDate }): NewAlert[] => {
      const left = daysBetween(asOf, endDate);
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
    },
  );

const renewalAlerts = (db: Db, asOf: string): NewAlert[] =>
  listRenewals(db, { statuses: ['bekliyor'] }).flatMap(
    ({ id, companyId, title: name, renewalDate }): NewAlert[] => {
      const left = daysBetween(asOf, renewalDate);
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
    },
  );

const desiredAlerts = (db: Db, asOf: string) =>
  [findeksAlerts, policyAlerts, renewalAlerts].flatMap((find) => find(db, asOf));

const keyOf = ({ kind, entityTable, entityId }: AlertSource) => `${kind}|${entityTable}|${entityId}`;

/** Gives the number of new alerts. */
export const scanBankaAlerts = (repo: RepoContext, asOf: string): number => atOnce(scanInSteps(repo, asOf));

function* scanInSteps(repo: RepoContext, asOf: string): Steps<number> {
  const desired = desiredAlerts(repo.db, asOf);
  const wanted = new Set(desired.map(keyOf));
  for (const alert of listWatchedAlerts(repo.db, KINDS))
    if (TABLES.includes(alert.entityTable) && !wanted.has(keyOf(alert)))
      resolveAlerts(repo, alert, `${REASON}: koşul ortadan kalktı`);
  return yield* upsertAlerts(repo, desired, `${REASON}: ayrıntı güncellendi`);
}

export const bankAlertScanner: AlertScanner = {
  id: 'banka',
  title: REASON,
  scan: (repo, now) => scanInSteps(repo, localDateIso(now)),
};
