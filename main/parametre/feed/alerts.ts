/*
 * Builds the Turkish alert texts for a parameter package that is ready or imported, opens these
 * alerts and closes them once they are settled. Both sorts share one alert kind: the entity table
 * name marks which of the two an alert is, and the entity id holds the package version. Closing
 * rereads the stored packages and the feed state, so an import or a newer announcement must be
 * written before the alerts are resolved.
 */
import type { PackageImportResult } from '#shared/contracts/parametre/paket.ts';
import { compareFeedVersions, type FeedPackage, isFeedVersion } from '#shared/parametre/feed/announcement.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { listWatchedAlerts, raiseAlert, resolveAlerts } from '../../db/stores/bildirim/alerts.ts';
import { getParameterPackageByVersion } from '../../db/stores/parametre/parameter-packages.ts';
import { pendingApprovalOf, readState } from './state.ts';

/**
 * One kind lets a single listing find both sorts of alert. It also serves as the scanner's id.
 */
const FEED_ALERT_KIND = 'parametre_paketi';
const FEED_ALERT_TABLES = {
  ready: 'parametre_paketi_hazir',
  imported: 'parametre_paketi_aktarildi',
} as const;

const COMPARE =
  'Kaynağı belirsiz (Doğrulanmalı) kalan değer varsa kaynağı açıp karşılaştırın ve tek tek onaylayın.';

export const announcementOf = ({ version, parameterCount, calendarCount }: FeedPackage): string =>
  `Yeni yasal parametre paketi ${version} hazır: pakette ${parameterCount} parametre sürümü, ${calendarCount} takvim kalemi.`;

interface PackageAlert {
  entityTable: string;
  entityId: string;
  title: string;
  body: string;
}

/**
 * The import setting changes just the middle sentence, which tells the user whether to wait or to
 * act.
 */
export function readyAlert(pkg: FeedPackage, autoImport: boolean): PackageAlert {
  const next = autoImport
    ? 'Paket bir sonraki otomatik denetimde içe aktarılır; hemen almak için Güncellemeyi aç düğmesini kullanın.'
    : 'Otomatik içe aktarma kapalı olduğu için içe aktarılmadı; Güncellemeyi aç düğmesiyle önizleyip uygulayın.';
  return {
    entityTable: FEED_ALERT_TABLES.ready,
    entityId: pkg.version,
    title: announcementOf(pkg),
    body: `Paket resmî kaynaklardan derlendi ve imzası doğrulandı. ${next} ${COMPARE} Paket içe aktarılınca bu bildirim kendiliğinden kalkar.`,
  };
}

export function importedAlert({
  package: { version },
  addedParameters,
  addedCalendar,
  conflicts,
}: PackageImportResult): PackageAlert {
  // Zero conflicts add nothing; 2 conflicts add a sentence that starts with its own space, because
  // the body joins it without one.
  const left = conflicts ? ` ${conflicts} çakışma (aynı kod ve yürürlükte farklı değer) eklenmedi.` : '';
  return {
    entityTable: FEED_ALERT_TABLES.imported,
    entityId: version,
    title: `Yeni yasal parametre paketi ${version} hazır: ${addedParameters} yeni sürüm, ${addedCalendar} takvim kalemi.`,
    body: `Paket resmî kaynaklardan derlendi; imzası ve SHA-256 özeti doğrulandı; kaynağı yazılı değerler Paket durumuyla yürürlüğe alındı.${left} ${COMPARE} Doğrulanmalı kalan sürüm kalmayınca bu bildirim kendiliğinden kalkar.`,
  };
}

/** Why the alert has nothing more to say; none while it has. */
function settledReason(db: Db, marker: string | null, version: string): string | null {
  const imported = getParameterPackageByVersion(db, version);
  if (marker === FEED_ALERT_TABLES.imported)
    return imported && !pendingApprovalOf(db, version)
      ? 'Paketle gelen sürümler gözden geçirildi (onaylandı veya pasife alındı).'
      : null;
  // An alert with another marker, or with none, has no rule here and stays open.
  if (marker !== FEED_ALERT_TABLES.ready) return null;
  if (imported) return 'Paket içe aktarıldı; onay bekleyen sürümler Parametreler ekranında.';
  const { remote } = readState(db);
  // With 2026.1 in the alert and 2026.2 in the feed state the comparison is above zero, so the
  // alert closes. An equal version keeps it open, and a malformed version is not compared.
  const superseded = remote && isFeedVersion(version) && compareFeedVersions(remote.version, version) > 0;
  return superseded ? `Yerine daha yeni paket (${remote.version}) yayımlandı.` : null;
}

export function resolveSettledPackageAlerts(repo: RepoContext): void {
  for (const alert of listWatchedAlerts(repo.db, [FEED_ALERT_KIND])) {
    // An alert without an entity id names no version to look up, so it is passed over.
    const reason = alert.entityId && settledReason(repo.db, alert.entityTable, alert.entityId);
    if (reason) resolveAlerts(repo, alert, reason);
  }
}

/** Whether a new alert was opened; the caller announces it after its commit. */
export function raisePackageAlert(repo: RepoContext, alert: PackageAlert): boolean {
  // Settling first closes the alert of a superseded package before its successor opens, so the
  // user does not see both.
  resolveSettledPackageAlerts(repo);
  return raiseAlert(repo, { kind: FEED_ALERT_KIND, severity: 'bilgi', ...alert }) !== null;
}

export const parameterFeedAlertScanner: AlertScanner = {
  id: FEED_ALERT_KIND,
  title: 'Yasal parametre paketleri',
  // The scan just closes alerts and so reports 0 new ones; opening them is left to
  // raisePackageAlert.
  scan(repo) {
    resolveSettledPackageAlerts(repo);
    return 0;
  },
};
