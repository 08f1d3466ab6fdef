import { setImmediate } from 'node:timers/promises';
import type { SessionUser } from '#shared/access/session-user.ts';
import { isQuietAt } from '#shared/bildirim/quiet-hours.ts';
import type { Steps } from '#shared/data/steps.ts';
import { formatInteger } from '#shared/text/display.ts';
import { type DatabaseHandle, withTransaction } from '../db/connection.ts';
import { type RepoContext, systemContext } from '../db/history/save.ts';
import { listOpenAlertsAfter, listWatchedAlerts, resolveAlerts } from '../db/stores/bildirim/alerts.ts';
import { listCompanies } from '../db/stores/sirket/companies.ts';
import { type Emit, scopeOf } from '../router/context.ts';
import type { Logger } from '../runtime/log/logger.ts';
import type { PlatformAdapters } from '../runtime/platform/platform.ts';
import { isHeardOn } from './audience.ts';
import { byUrgency, toNotificationItem } from './items.ts';
import { preferencesOf, quietHoursOf } from './preferences.ts';
import { upsertAlert } from './raise.ts';
import { noteNotified, notificationSettingsOf, notifiedUntilOf } from './settings.ts';

/** More desktop notifications at once would only hide each other. */
export const NOTIFICATION_BURST_LIMIT = 3;

/** Makes the alerts of one area match its state. */
export interface AlertScanner {
  id: string;
  title: string;
  /** Awaited before the scan: what takes too long for its transaction. */
  prepare?(now: Date): Promise<void>;
  /** Gives the number of newly opened alerts. One that may open hundreds does it in steps, each a transaction. */
  scan(repo: RepoContext, now: Date): number | Steps<number>;
}

export interface AlertScan {
  opened: number;
  /** Titles of the scanners that failed. */
  failed: string[];
  /** Names no number: whoever sees some of the companies would read that of all. */
  message: string;
  /** For whom sees all companies. */
  notes: string;
}

export interface AlertServiceOptions {
  handle: DatabaseHandle;
  logger: Logger;
  clock(): Date;
  emit: Emit;
  notify: PlatformAdapters['notify'];
  /** Who sits at the computer; null while nobody is signed in or the session is locked. */
  viewer(): SessionUser | null;
}

/** Opens and closes the program's notifications and shows new ones on the desktop. */
export class AlertService {
  readonly #options: AlertServiceOptions;
  readonly #scanners: AlertScanner[] = [];

  constructor(options: AlertServiceOptions) {
    this.#options = options;
  }

  registerScanner(scanner: AlertScanner): void {
    this.#scanners.push(scanner);
  }

  /** Runs every scanner in a transaction of its own; one that fails doesn't keep the others from running. */
  async scan(): Promise<AlertScan> {
    let opened = 0;
    const failed: string[] = [];
    for (const scanner of this.#scanners) {
      try {
        opened += await this.#run(scanner);
      } catch (error) {
        this.#options.logger.error(`"${scanner.title}" taraması başarısız oldu.`, error);
        failed.push(scanner.title);
      }
      // The window is answered in between.
      await setImmediate();
    }
    if (opened) this.#options.emit('alert.raised', { count: opened });
    this.notifyNew();
    const notes = opened ? `${formatInteger(opened)} yeni uyarı açıldı.` : '';
    return { opened, failed, message: summaryOf(opened, failed), notes };
  }

  async #run(scanner: AlertScanner): Promise<number> {
    const { handle, clock } = this.#options;
    const now = clock();
    await scanner.prepare?.(now);
    const repo = systemContext(handle.db, now.toISOString());
    const found = withTransaction(handle, () => scanner.scan(repo, now));
    if (typeof found === 'number') return found;
    for (;;) {
      const step = withTransaction(handle, () => found.next());
      if (step.done) return step.value;
      await setImmediate();
    }
  }

  /** Shows the alerts opened since the signed-in user's last time on the desktop, as far as he wants them. */
  notifyNew(): void {
    const { handle, clock, notify, viewer } = this.#options;
    const { db } = handle;
    const user = viewer();
    if (!user) return;
    const fresh = listOpenAlertsAfter(db, notifiedUntilOf(db, user.id));
    const newest = fresh.at(-1);
    if (!newest) return;
    const now = clock();
    // What was opened at night is shown in the morning.
    if (isQuietAt(quietHoursOf(db, user.id), timeOfDay(now))) return;
    noteNotified(systemContext(db, now.toISOString()), user.id, newest.id);
    if (!notificationSettingsOf(db).windows) return;

    const scope = scopeOf(user);
    const preferences = preferencesOf(db, user);
    const shown = fresh
      .filter(({ companyId }) => !companyId || scope.all || scope.ids.has(companyId))
      .filter((alert) => isHeardOn('channelDesktop', alert, user, preferences))
      .map((alert) => toNotificationItem(alert, user))
      .sort(byUrgency)
      .slice(0, NOTIFICATION_BURST_LIMIT);
    const companies = listCompanies(db, { companyIds: scope.all ? undefined : [...scope.ids] });
    for (const { title, body, companyId } of shown) {
      // The window shows the company beside each alert, the desktop its title alone.
      const company = companies.length > 1 && companies.find(({ id }) => id === companyId);
      const isNamed = !company || title.includes(company.name);
      notify({ title: isNamed ? title : `${company.name}: ${title}`, body: body ?? '' });
    }
  }

  /** Tells of a new version; the notice of an older one goes. */
  raiseUpdateAvailable(version: string, failed = false): void {
    const source = { kind: 'guncelleme', entityTable: 'updates', entityId: version } as const;
    const opened = this.#write((repo) => {
      closeUpdates(repo, 'Daha yeni bir sürüm yayımlandı.', version);
      return upsertAlert(repo, {
        ...source,
        ...(failed
          ? {
              severity: 'uyari',
              title: `Zevra ${version} kurulamadı`,
              body: 'Program eski sürümüyle açıldı; kayıtlarınız olduğu gibi duruyor. Yeni sürümü Ayarlar ve Hesabım > Güncellemeler bölümünden yeniden indirip kurabilirsiniz.',
            }
          : {
              severity: 'bilgi',
              title: `Zevra ${version} sürümü yayımlandı`,
              body: 'Yeni sürümü Ayarlar ve Hesabım > Güncellemeler bölümünden indirip kurabilirsiniz.',
            }),
      });
    });
    if (!opened) return;
    this.#options.emit('alert.raised', { count: opened });
    this.notifyNew();
  }

  resolveUpdates(reason: string): void {
    this.#write((repo) => closeUpdates(repo, reason));
  }

  #write<T>(step: (repo: RepoContext) => T): T {
    const { handle, clock } = this.#options;
    return withTransaction(handle, () => step(systemContext(handle.db, clock().toISOString())));
  }
}

function closeUpdates(repo: RepoContext, reason: string, exceptVersion?: string): void {
  for (const alert of listWatchedAlerts(repo.db, ['guncelleme']))
    if (alert.entityId !== exceptVersion) resolveAlerts(repo, alert, reason);
}

const timeOfDay = (time: Date): string =>
  [time.getHours(), time.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':');

function summaryOf(opened: number, failed: readonly string[]): string {
  const news = opened ? 'Uyarılar tarandı.' : 'Yeni uyarı yok.';
  return failed.length ? `${news} Tamamlanamayan taramalar: ${failed.join(', ')}.` : news;
}
