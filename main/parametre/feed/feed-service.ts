/*
 * Checks the signed feed, compares the announced package with the installed one, and either
 * announces it, hands it over for a preview or imports it. User checks, previews and job runs all
 * pass through the same check, which stores its outcome before anything else happens. That stored
 * state gives the time of the last success, which drives the schedule, and the last announced
 * package, which drives retries and the closing of alerts. Network calls are awaited between short
 * transactions, and events go out after the transaction that opened the alert.
 */
import { join, win32 } from 'node:path';
import type { PackageImportResult } from '#shared/contracts/parametre/paket.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  compareFeedVersions,
  type FeedPackage,
  type FeedStatus,
} from '#shared/parametre/feed/announcement.ts';
import { dueLabel, feedCheckDue } from '#shared/parametre/feed/schedule.ts';
import { formatDate } from '#shared/text/dates.ts';
import { appendAudit } from '../../db/audit/log.ts';
import { type Db, withTransaction } from '../../db/connection.ts';
import { type RepoContext, systemContext } from '../../db/history/save.ts';
import { getParameterPackageByVersion } from '../../db/stores/parametre/parameter-packages.ts';
import { replaceFile } from '../../files/replace-file.ts';
import type { JobTrigger } from '../../jobs/job.ts';
import type { ParameterFeed } from '../../jobs/parameter-check.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { applyParameterPackage, type ImportContext, type VerifiedPackage } from '../packages/import.ts';
import {
  announcementOf,
  importedAlert,
  raisePackageAlert,
  readyAlert,
  resolveSettledPackageAlerts,
} from './alerts.ts';
import { downloadParameterPackage, type FeedProblem, PARAMETER_FEED, readParameterFeed } from './download.ts';
import {
  installedFeedPackage,
  isUpdateAvailable,
  readSettings,
  readState,
  upToDateMessage,
  writeState,
} from './state.ts';

/**
 * A package can be present although the status is a refusal, namely when the server offers an
 * older one. Callers must therefore test the status as well as the package.
 */
export interface FeedCheck {
  status: FeedStatus;
  message: string;
  /** None after a failed reading. */
  pkg: FeedPackage | null;
}

function classify(db: Db, pkg: FeedPackage): Omit<FeedCheck, 'pkg'> {
  // The announced version is looked up first. If it was imported before, it is compared with
  // itself and counts as up to date, even when a newer package is installed.
  const installed = getParameterPackageByVersion(db, pkg.version) ?? installedFeedPackage(db);
  // With nothing installed the order is set to 1, so the first package is new. A version 2026.2.0
  // against an installed 2026.2 gives 0 and is up to date.
  const order = installed ? compareFeedVersions(pkg.version, installed.version) : 1;
  if (!installed || order > 0) return { status: 'yeni_paket', message: announcementOf(pkg) };
  if (order === 0) return { status: 'guncel', message: upToDateMessage(installed.version) };
  // Only a negative order gets here, for example 2026.1 offered while 2026.2 is installed.
  return {
    status: 'reddedildi',
    message: `Sunucudaki paket sürümü (${pkg.version}) kurulu paketten (${installed.version}) eski; sürümü geri giden paket kabul edilmez.`,
  };
}

/** Notes an import that came through the feed, in the caller's transaction, and tells of it. */
export function recordImport(repo: RepoContext, result: PackageImportResult, automatic: boolean): string {
  const { addedParameters, addedCalendar, conflicts } = result;
  const { version } = result.package;
  const left = conflicts ? `; ${conflicts} çakışma eklenmedi` : '';
  // An import that added nothing gets its own wording, but conflicts are still told: 0 versions, 0
  // calendar items and 2 conflicts end in "yok; 2 çakışma eklenmedi."
  const lastMessage =
    addedParameters || addedCalendar
      ? `Yeni paket ${version} içe aktarıldı: ${addedParameters} yeni sürüm, ${addedCalendar} takvim kalemi${left}.`
      : `Paket ${version} içe aktarıldı; yeni sürüm veya takvim kalemi yok${left}.`;
  const lastImport = { version, at: repo.now, addedParameters, addedCalendar, conflicts, automatic };
  writeState(repo, { lastStatus: 'iceri_aktarildi', lastMessage, lastImport });
  // The package must already be stored by now, since its presence is what closes the alert that
  // called it ready.
  resolveSettledPackageAlerts(repo);
  return lastMessage;
}

/**
 * Import context for a run without a signed-in user. The entry is spread first, so the fixed time,
 * user, action and reason override whatever the import put there.
 */
const withoutUser = (repo: RepoContext): ImportContext => ({
  repo,
  audit: (entry) =>
    appendAudit(repo.db, {
      ...entry,
      at: repo.now,
      userId: null,
      username: repo.username,
      action: 'uyum.parametreBesleme.otomatikIceAktarma',
      reason: 'Resmî kaynak beslemesinden otomatik içe aktarma.',
    }),
});

/** Keeps the ledger in step with the maker's feed. Its network work runs outside every transaction. */
export class ParameterFeedService implements ParameterFeed {
  readonly #deps: ServiceDeps;

  constructor(deps: ServiceDeps) {
    this.#deps = deps;
  }

  /** The user's check: it announces a new package and imports nothing. */
  async checkNow(): Promise<FeedCheck> {
    const check = await this.#check();
    // A repeated check of the same package may get this far again; raisePackageAlert then reports
    // that nothing was opened, and no event follows.
    if (check.status === 'yeni_paket' && check.pkg) this.#announceReady(check.pkg);
    return check;
  }

  /**
   * Unlike the job, this answers a waiting user, so each outcome without a package is thrown with
   * its sentence. The import itself is left to the caller, who gets the verified payload.
   */
  async downloadForPreview(): Promise<VerifiedPackage> {
    const { status, message, pkg } = await this.#check();
    if (status === 'guncel')
      throw new ZvError('DOGRULAMA', 'Yasal parametreler güncel; içe aktarılacak yeni paket yok.');
    if (status !== 'yeni_paket' || !pkg) throw new ZvError('DOGRULAMA', message);
    const download = await this.#download(pkg);
    if (!download.ok) throw new ZvError('DOGRULAMA', download.message);
    return download;
  }

  /**
   * Runs when started by hand, when the interval has passed, or when a known package still waits
   * for automatic import. Failures come back inside the message, not as exceptions.
   */
  async run(trigger: JobTrigger): Promise<{ ran: boolean; message: string }> {
    const { database, yonetim } = this.#deps;
    const { autoImport, intervalDays } = readSettings(database.db);
    // Read before the check, which overwrites this state.
    const { lastSuccessAt, remote } = readState(database.db);
    const schedule = feedCheckDue(yonetim.clock(), lastSuccessAt, intervalDays);
    // A successful feed check moves the schedule forward even if the download then fails. Without
    // this retry, a failed import with a 30 day interval would wait the whole interval.
    const retry = autoImport && isUpdateAvailable(database.db, remote);
    if (trigger !== 'elle' && !schedule.due && !retry)
      return {
        ran: false,
        message: `Resmî kaynak beslemesi denetimi gerekmedi: son başarılı denetim ${formatDate(lastSuccessAt)}; sonraki denetim en geç ${formatDate(schedule.nextAt)}.`,
      };
    // When the schedule is not due, a scheduled run can only have come through the retry, so the
    // label names the waiting package.
    const scheduled = schedule.due ? dueLabel(schedule.reason, intervalDays) : 'bekleyen paket';
    const message = await this.#checkAndImport(autoImport);
    return {
      ran: true,
      message: `Resmî kaynak beslemesi (${trigger === 'elle' ? 'elle başlatıldı' : scheduled}): ${message}`,
    };
  }

  /**
   * A retry reads the feed again as well, so it downloads what is announced now and not the
   * package remembered from an earlier check.
   */
  async #checkAndImport(autoImport: boolean): Promise<string> {
    const { status, message, pkg } = await this.#check();
    if (status !== 'yeni_paket' || !pkg) return message;
    if (autoImport) return this.#autoImport(pkg);
    this.#announceReady(pkg);
    return `${message} Otomatik içe aktarma kapalı; Parametreler ekranından içe aktarılabilir.`;
  }

  async #check(): Promise<FeedCheck> {
    const { database, yonetim, logger } = this.#deps;
    const reading = await readParameterFeed(yonetim.platform, readState(database.db).lastSuccessAt);
    if (!reading.ok) {
      const { status, message } = reading;
      // The last success and the remembered package are left out, so a failed reading neither
      // delays the next check nor forgets a waiting package.
      this.#write((repo) =>
        writeState(repo, { lastCheckAt: repo.now, lastStatus: status, lastMessage: message }),
      );
      logger.info('Resmî kaynak beslemesi denetlenemedi.', { status });
      return { status, message, pkg: null };
    }
    const { pkg } = reading;
    const { status, message } = classify(database.db, pkg);
    this.#write((repo) => {
      // Spreading false adds no field, so a refused package leaves the last success as it was. The
      // package is still remembered as the remote one.
      const success = status !== 'reddedildi' && { lastSuccessAt: repo.now };
      writeState(repo, {
        lastCheckAt: repo.now,
        ...success,
        lastStatus: status,
        lastMessage: message,
        remote: pkg,
      });
    });
    if (status === 'reddedildi') logger.warn('Resmî kaynak beslemesi reddedildi.', { message });
    return { status, message, pkg };
  }

  /**
   * Problems are recorded here, so callers just pass the sentence on. The announced digest can
   * stand for the file's because the download has already compared them.
   */
  async #download(pkg: FeedPackage): Promise<(VerifiedPackage & { ok: true }) | FeedProblem> {
    const download = await downloadParameterPackage(this.#deps.yonetim.platform, pkg);
    if (!download.ok) return this.#recordProblem(download);
    const sourceFile = this.#storePackage(pkg.file, download.bytes);
    return { ok: true, payload: download.payload, sha256: pkg.sha256, fileName: pkg.file, sourceFile };
  }

  /** The import goes on without a copy when none can be kept. */
  #storePackage(file: string, bytes: Uint8Array): string | null {
    // For "../eski/2026.2.zvparam" the name becomes "2026.2.zvparam"; a last name made of dots
    // alone, such as "..", becomes "paket".
    const { app, logger } = this.#deps;
    // The last name only, after either kind of slash: the copy never leaves its folder.
    const path = join(
      app.dataDir,
      PARAMETER_FEED.packageFolder,
      win32.basename(file).replace(/^\.+$/, 'paket'),
    );
    try {
      replaceFile(path, bytes);
      return path;
    } catch (error) {
      logger.warn('İndirilen parametre paketi veri klasörüne yazılamadı.', error);
      return null;
    }
  }

  async #autoImport(pkg: FeedPackage): Promise<string> {
    const download = await this.#download(pkg);
    if (!download.ok) return download.message;
    try {
      // The import, its state and its alert are written in one transaction, so the ledger does not
      // show a package whose state is still to come.
      const { message, opened } = this.#write((repo) => {
        const result = applyParameterPackage(withoutUser(repo), download, 'besleme-otomatik');
        const message = recordImport(repo, result, true);
        // A package that brought just calendar items, or nothing new, leaves no versions to review
        // and therefore opens no alert.
        return {
          message,
          opened: result.addedParameters > 0 && raisePackageAlert(repo, importedAlert(result)),
        };
      });
      this.#announce(opened);
      return message;
    } catch (error) {
      const why = kullaniciIletisi(
        error,
        'Paket dosyası okunamadı ya da bozuk; ayrıntı günlük dosyasına yazıldı.',
        {
          gunluk: (line) => this.#deps.logger.error(line),
          baglam: 'Uyum paketi içe aktarma',
        },
      );
      // The failure is written in a transaction of its own, after the import's has ended, and the
      // job gets a sentence instead of an exception.
      return this.#recordProblem({
        ok: false,
        status: 'hata',
        message: `Paket ${pkg.version} otomatik içe aktarılamadı. ${why}`,
      }).message;
    }
  }

  /**
   * Stores the problem without touching the last success or the remembered package, so the next
   * job can try again. It returns the same problem for the caller to pass on.
   */
  #recordProblem(problem: FeedProblem): FeedProblem {
    const { status, message } = problem;
    this.#write((repo) =>
      writeState(repo, { lastCheckAt: repo.now, lastStatus: status, lastMessage: message }),
    );
    this.#deps.logger.warn('Parametre paketi indirilemedi veya reddedildi.', { status, message });
    return problem;
  }

  /**
   * The setting is read inside the transaction, so the alert describes the import mode in force
   * when it is written.
   */
  #announceReady(pkg: FeedPackage): void {
    this.#announce(
      this.#write((repo) => raisePackageAlert(repo, readyAlert(pkg, readSettings(repo.db).autoImport))),
    );
  }

  /**
   * Must be called after #write has returned, so that listeners find the alert already stored.
   */
  #announce(opened: boolean): void {
    if (!opened) return;
    this.#deps.emit('alert.raised', { count: 1 });
    this.#deps.yonetim.alerts.notifyNew();
  }

  /**
   * The clock is read once per call, so whatever one step writes carries the same time. The step
   * itself has to be synchronous; awaited work belongs before or after it.
   */
  #write<Result>(step: (repo: RepoContext) => Result): Result {
    const { database, yonetim } = this.#deps;
    return withTransaction(database, () => step(systemContext(database.db, yonetim.clock().toISOString())));
  }
}
