import { setImmediate } from 'node:timers/promises';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { ALERTS_AT_ONCE, raiseAlertIfWanted } from '../../bildirim/raise.ts';
import type { DatabaseHandle, Db } from '../../db/connection.ts';
import { findById, type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { alerts } from '../../db/schema/index.ts';
import {
  type AlertSource,
  listWatchedAlerts,
  type NewAlert,
  resolveAlerts,
} from '../../db/stores/bildirim/alerts.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';

/** An alert whose condition holds now. */
export interface DesiredAlert extends NewAlert {
  entityTable: string;
  entityId: string;
  body: string;
  dueDate: string | null;
  /** The condition keeps an open alert alive, but opens none. */
  keepOnly?: boolean;
}

interface ScannerDefinition {
  id: string;
  /** Also the reason that the alerts' history gives. */
  title: string;
  /** Its own alerts are those of these kinds about these tables; other scanners share the kinds. */
  kinds: readonly string[];
  tables: readonly string[];
  alertsOf(db: Db, companyId: string, asOf: string): DesiredAlert[];
}

const keyOf = ({ kind, entityTable, entityId }: AlertSource) => `${kind}:${entityTable}:${entityId}`;

type ScanArea = Pick<ScannerDefinition, 'title' | 'kinds' | 'tables'>;

/** Opens what is new, refreshes what changed and closes what no longer holds. */
export const reconcileAlerts = (repo: RepoContext, area: ScanArea, desired: readonly DesiredAlert[]) =>
  atOnce(reconcileInSteps(repo, area, desired));

/** The same as a scan, which tells only how many were opened. */
export function* scanInSteps(
  repo: RepoContext,
  area: ScanArea,
  desired: readonly DesiredAlert[],
): Steps<number> {
  return (yield* reconcileInSteps(repo, area, desired)).created;
}

function* reconcileInSteps(
  repo: RepoContext,
  { title: reason, kinds, tables }: ScanArea,
  desired: readonly DesiredAlert[],
) {
  const own = listWatchedAlerts(repo.db, kinds).filter(({ entityTable }) =>
    tables.includes(entityTable ?? ''),
  );
  const unclaimed = new Map(own.map((alert) => [keyOf(alert), alert]));
  let [created, updated] = [0, 0];
  for (const [index, alert] of desired.entries()) {
    if (index % ALERTS_AT_ONCE === ALERTS_AT_ONCE - 1) yield;
    const open = unclaimed.get(keyOf(alert));
    unclaimed.delete(keyOf(alert));
    const { title, body, severity, dueDate, causes = null } = alert;
    if (!open || open.status === 'kapandi')
      created += Number(!alert.keepOnly && raiseAlertIfWanted(repo, alert, reason) !== null);
    else if (
      open.title !== title ||
      open.body !== body ||
      open.severity !== severity ||
      open.dueDate !== dueDate ||
      open.causes !== causes
    ) {
      // A user may have read it since the scan began.
      const { version } = findById(repo, alerts, open.id) ?? open;
      saveWithHistory(
        alerts,
        { id: open.id, version, title, body, severity, dueDate, causes },
        repo,
        `${reason}: ayrıntı güncellendi`,
      );
      updated++;
    }
  }
  for (const [index, alert] of [...unclaimed.values()].entries()) {
    if (index % ALERTS_AT_ONCE === ALERTS_AT_ONCE - 1) yield;
    resolveAlerts(repo, alert, `${reason}: koşul ortadan kalktı`);
  }
  return { created, updated, closed: unclaimed.size, unchanged: own.length - unclaimed.size - updated };
}

/** A scanner that works out one company at a time, so that the window is answered in between. */
export function companyScanner(handle: DatabaseHandle, definition: ScannerDefinition): AlertScanner {
  let desired: DesiredAlert[] = [];
  return {
    id: definition.id,
    title: definition.title,
    async prepare(now) {
      const found: DesiredAlert[] = [];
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
