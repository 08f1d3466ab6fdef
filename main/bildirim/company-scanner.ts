import { setImmediate } from 'node:timers/promises';
import {
  isScannedBy,
  kindsScannedBy,
  type ScannedSources,
  type ScannerId,
} from '#shared/bildirim/categories.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import type { DatabaseHandle, Db } from '../db/connection.ts';
import { findById, type RepoContext } from '../db/history/save.ts';
import { type AlertSeverity, alerts } from '../db/schema/index.ts';
import { type AlertSource, listWatchedAlerts, resolveAlerts } from '../db/stores/bildirim/alerts.ts';
import { archivedCompanyIds, listCompanies } from '../db/stores/sirket/companies.ts';
import type { AlertScanner } from './alert-service.ts';
import { ALERTS_AT_ONCE, raiseAlertIfWanted, refreshAlert } from './raise.ts';

interface DesiredContent {
  severity: AlertSeverity;
  companyId: string;
  entityId: string;
  title: string;
  body: string;
  dueDate: string | null;
  causes?: string | null;
  /** The condition keeps an open alert alive, but opens none. */
  keepOnly?: boolean;
}

type DesiredAlerts = { [Id in ScannerId]: ScannedSources[Id] & DesiredContent };

/** An alert whose condition holds now. A scanner's alerts are only about what the categories' rules give to it. */
export type DesiredAlert<Id extends ScannerId = ScannerId> = DesiredAlerts[Id];

interface Scan<Id extends ScannerId> {
  id: Id;
  /** Also the reason that the alerts' history gives. */
  title: string;
}

interface CompanyScan<Id extends ScannerId> extends Scan<Id> {
  alertsOf(db: Db, companyId: string, asOf: string): DesiredAlert<Id>[];
}

const keyOf = ({ kind, entityTable, entityId }: AlertSource) => `${kind}:${entityTable}:${entityId}`;

/** Opens what is new, refreshes what changed and closes what no longer holds. */
export const reconcileAlerts = <Id extends ScannerId>(
  repo: RepoContext,
  scan: Scan<Id>,
  desired: readonly DesiredAlert<Id>[],
) => atOnce(reconcileInSteps(repo, scan, desired));

/** The same as a scan, which tells only how many were opened. */
export function* scanInSteps<Id extends ScannerId>(
  repo: RepoContext,
  scan: Scan<Id>,
  desired: readonly DesiredAlert<Id>[],
): Steps<number> {
  return (yield* reconcileInSteps(repo, scan, desired)).created;
}

function* reconcileInSteps(
  repo: RepoContext,
  { id, title: reason }: Scan<ScannerId>,
  desired: readonly DesiredAlert[],
) {
  const own = listWatchedAlerts(repo.db, kindsScannedBy(id)).filter((alert) => isScannedBy(id, alert));
  const unclaimed = new Map(own.map((alert) => [keyOf(alert), alert]));
  const archived = archivedCompanyIds(repo.db);
  let [created, updated] = [0, 0];
  for (const [index, alert] of desired.filter(({ companyId }) => !archived.has(companyId)).entries()) {
    if (index % ALERTS_AT_ONCE === ALERTS_AT_ONCE - 1) yield;
    const open = unclaimed.get(keyOf(alert));
    unclaimed.delete(keyOf(alert));
    if (!open || open.status === 'kapandi')
      created += Number(!alert.keepOnly && raiseAlertIfWanted(repo, alert, reason) !== null);
    else {
      // A user may have read it since the scan began.
      const current = findById(repo, alerts, open.id) ?? open;
      const outcome = refreshAlert(repo, current, alert, `${reason}: ayrıntı güncellendi`);
      created += Number(outcome === 'opened');
      updated += Number(outcome === 'updated');
    }
  }
  for (const [index, alert] of [...unclaimed.values()].entries()) {
    if (index % ALERTS_AT_ONCE === ALERTS_AT_ONCE - 1) yield;
    resolveAlerts(repo, alert, `${reason}: koşul ortadan kalktı`);
  }
  return { created, updated, closed: unclaimed.size, unchanged: own.length - unclaimed.size - updated };
}

/** A scanner that works out one company at a time, so that the window is answered in between. */
export function companyScanner<Id extends ScannerId>(
  handle: DatabaseHandle,
  definition: CompanyScan<Id>,
): AlertScanner {
  let desired: DesiredAlert<Id>[] = [];
  return {
    id: definition.id,
    title: definition.title,
    async prepare(now) {
      const found: DesiredAlert<Id>[] = [];
      for (const { id } of listCompanies(handle.db)) {
        found.push(...definition.alertsOf(handle.db, id, localDateIso(now)));
        await setImmediate();
      }
      desired = found;
    },
    scan(repo) {
      // A company may have been deleted meanwhile.
      const companies = new Set<unknown>(listCompanies(repo.db).map(({ id }) => id));
      return scanInSteps(
        repo,
        definition,
        desired.filter(({ companyId }) => companies.has(companyId)),
      );
    },
  };
}
