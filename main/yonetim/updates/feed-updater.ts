/*
 * Checks a release feed, downloads the installer it names and hands that over to run once the
 * program has ended. State moves in one direction: `check` leaves an offer, `download` turns the
 * offer into a verified file, and `install` accepts only that file. Each step returns early when
 * the one before left nothing. The signature is checked after the download, and the file is
 * compared with the signed values again before it runs. Failures come back as results with a
 * status, not as exceptions.
 */
import { mkdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import { compareVersions, parseVersion } from '#shared/yonetim/surum/versions.ts';
import { removePath } from '../../files/held-files.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import { isAllowedExternalUrl, MAKER_HOST } from '../../runtime/net/allowlist.ts';
import { isConnectionFailure } from '../../runtime/net/exchange.ts';
import { createNetworkClient } from '../../runtime/net/network-client.ts';
import {
  type DownloadProgress,
  disabledUpdater,
  type OfferedRelease,
  type UpdateCheckResult,
  type Updater,
} from '../../runtime/platform/updater.ts';
import { downloadFile } from './download-file.ts';
import {
  hashInstaller,
  parseLatestYml,
  RELEASE_SIGNATURE,
  type ReleaseFields,
  releaseFieldsOf,
  verifyDownloadedRelease,
} from './release-check.ts';
import { normalizeReleaseNotes } from './release-notes.ts';

export const UPDATE_FEED_URL = `https://${MAKER_HOST}/guncelleme`;
const RELEASE_NOT_VERIFIED_MESSAGE =
  'İndirilen güncelleme yayın imzası doğrulamasından geçmedi; kurulmayacak. Daha sonra yeniden deneyin.';
const INSTALLER_FILE = 'zevra-kurulum.exe';
/**
 * The abort reason of a user's cancel. Being a unique symbol, it can't be mistaken for the timeout
 * error that aborts a stalled download.
 */
const CANCELLED = Symbol('iptal');

/**
 * A date of the wrong type becomes null and spoils nothing, while a record without a text
 * `version` makes the whole check fail.
 */
const releaseInfo = z.object({
  version: z.string(),
  releaseNotes: z.unknown(),
  releaseDate: z.string().nullish().catch(null),
});

export interface FeedUpdaterOptions {
  logger: Logger;
  /** The installed version. */
  appVersion: string;
  /** Where the installer is kept until it has run. */
  folder: string;
  /** Ends the program in order, then starts the installer that the step still gives. */
  installAfterExit(installer: () => Promise<string | null>): void;
  feedUrl?: string;
  fetchImpl?: typeof fetch | undefined;
  /** Takes the place of the built-in release key. */
  publicKey?: string;
}

/**
 * `release` is what callers see. The untouched `record` is kept beside it because the signature
 * and the signed fields are read from there.
 */
interface Offer {
  release: OfferedRelease;
  /** As the feed has it. */
  record: unknown;
}

/** The installer that the maker signed, as it lies on the disk. */
interface VerifiedFile {
  path: string;
  /**
   * Taken after the verification; a later write to the file shows as another time.
   */
  mtimeMs: number;
  fields: ReleaseFields;
}

/**
 * Without a feed address on the allowlist there is no updater at all: callers get the disabled
 * one, and the log says why.
 */
export function createFeedUpdater(options: FeedUpdaterOptions): Updater {
  const { logger, feedUrl = UPDATE_FEED_URL } = options;
  if (isAllowedExternalUrl(feedUrl)) return new FeedUpdater({ ...options, feedUrl });
  logger.warn('Güncelleme adresi izin listesinde olmadığı için güncelleme kapatıldı.');
  return disabledUpdater;
}

class FeedUpdater implements Updater {
  readonly supported = true;
  readonly #options: FeedUpdaterOptions & { feedUrl: string };
  #offer: Offer | null = null;
  #verified: VerifiedFile | null = null;
  /**
   * Set only while a download runs, so that `cancelDownload` can reach it.
   */
  #running: AbortController | null = null;

  constructor(options: FeedUpdaterOptions & { feedUrl: string }) {
    this.#options = options;
  }

  async check(): Promise<UpdateCheckResult> {
    const { appVersion } = this.#options;
    try {
      const record = await parseLatestYml(await this.#readLatest());
      // A successful check replaces the offer, even with null. If reading or parsing throws, the
      // assignment is not reached and the earlier offer stays.
      this.#offer = this.#offerOf(record);
      if (this.#offer) return this.#offer.release;
      await this.#discardInstaller();
      return {
        status: 'guncel',
        version: appVersion,
        message: `Program güncel (sürüm ${appVersion}).`,
      };
    } catch (error) {
      return this.#failed(error);
    }
  }

  /** Older versions and previews are never offered. */
  #offerOf(record: unknown): Offer | null {
    const { version, releaseNotes, releaseDate } = releaseInfo.parse(record);
    // With 1.2.0 installed, 1.2.1 is offered; 1.3.0-beta has a `pre` part, and 1.2.0 compares as
    // 0, so both give null. A version that can't be parsed yields undefined, which is not null
    // either, and is dropped too.
    if (parseVersion(version)?.pre !== null || compareVersions(version, this.#options.appVersion) !== 1)
      return null;
    const release: OfferedRelease = {
      status: 'yeni_surum',
      version,
      message: `Yeni sürüm hazır: ${version}. İndirmek için onay verin.`,
      releaseNotes: normalizeReleaseNotes(releaseNotes),
      sizeBytes: releaseFieldsOf(record)?.size ?? null,
      releaseDate: releaseDate ?? null,
    };
    return { release, record };
  }

  /** The one that brought the installed version here. */
  async #discardInstaller(): Promise<void> {
    this.#verified = null;
    await rm(this.#options.folder, { recursive: true, force: true }).catch(() => {});
  }

  async #readLatest(): Promise<string> {
    const { feedUrl, fetchImpl } = this.#options;
    const { ok, status, text } = await createNetworkClient({ enabled: true, fetchImpl }).getText(
      `${feedUrl}/${RELEASE_SIGNATURE.latestFile}`,
    );
    if (!ok) throw new Error(`Güncelleme sunucusu ${status} ile yanıt verdi.`);
    return text;
  }

  async download(onProgress?: (progress: DownloadProgress) => void): Promise<UpdateCheckResult> {
    const offer = this.#offer;
    if (!offer) return failure('İndirilecek yeni sürüm yok; önce güncellemeleri denetleyin.');
    const { version } = offer.release;
    const running = new AbortController();
    this.#running = running;
    // Forgotten before the fetch empties the folder, so `install` can't go on with a file that is
    // being replaced.
    this.#verified = null;
    try {
      const path = await this.#fetchInstaller(offer.record, running, onProgress);
      // A record that had no signature when it was offered is read from the feed once more. A null
      // path is refused in there as well.
      const check = await verifyDownloadedRelease(
        offer.record,
        path,
        () => this.#readLatest(),
        this.#options,
      );
      const { logger } = this.#options;
      if (!check.ok || !path) {
        logger.warn('İndirilen güncelleme yayın imzası doğrulamasından geçmedi; kurulmayacak.', {
          version,
          ...check,
        });
        return { ...failure(RELEASE_NOT_VERIFIED_MESSAGE), version };
      }
      const { mtimeMs } = await stat(path);
      this.#verified = { path, mtimeMs, fields: check.fields };
      logger.info('İndirilen güncellemenin yayın imzası doğrulandı.', { version, size: check.fields.size });
      return {
        status: 'indirildi',
        version,
        message: 'Yeni sürüm indirildi ve yayın imzası doğrulandı. Kurmak için programı yeniden başlatın.',
      };
    } catch (error) {
      // The offer is given back with its own status, so the user can start the same download
      // again.
      if (running.signal.reason === CANCELLED)
        return {
          ...offer.release,
          message: 'İndirme iptal edildi. Dilerseniz yeniden başlatabilirsiniz.',
        };
      // After an abort the caught error may only say that something was aborted; the reason, such
      // as a stall timeout, tells why.
      return this.#failed(running.signal.aborted ? running.signal.reason : error);
    } finally {
      // Leaves the field alone when a later download has put its own controller there.
      if (this.#running === running) this.#running = null;
    }
  }

  /** Gives the file's path; none when the record doesn't say what to download. */
  async #fetchInstaller(
    record: unknown,
    running: AbortController,
    onProgress: ((progress: DownloadProgress) => void) | undefined,
  ): Promise<string | null> {
    const { folder, feedUrl, fetchImpl } = this.#options;
    const release = releaseFieldsOf(record);
    // Nothing is fetched then; the null path makes the verification refuse the release.
    if (!release) return null;
    const path = join(folder, INSTALLER_FILE);
    // The whole folder goes, with any earlier or half-written installer, so nothing else may be
    // kept in it.
    await removePath(folder);
    await mkdir(folder, { recursive: true });
    // Encoding keeps the name a single path segment: "a b.exe" is asked for as "a%20b.exe".
    const address = `${feedUrl}/${encodeURIComponent(release.fileName)}`;
    await downloadFile({ address, path, size: release.size, running, fetchImpl, onProgress });
    return path;
  }

  cancelDownload(): void {
    this.#running?.abort(CANCELLED);
  }

  async install(): Promise<boolean> {
    const file = this.#verified;
    // Checked here so that the program doesn't close for a file that can't be installed.
    if (!file || !(await this.#isUntouched(file))) return false;
    const { logger, installAfterExit } = this.#options;
    logger.info('Güncelleme kuruluyor; program kapanıp yeniden açılacak.', file.fields.version);
    // To close the program may take minutes: the file is looked at once more when that is done.
    installAfterExit(async () => ((await this.#isUntouched(file)) ? file.path : null));
    return true;
  }

  /** Whether the installer is still the one that was verified; else it is forgotten. */
  async #isUntouched({ path, mtimeMs, fields }: VerifiedFile): Promise<boolean> {
    const { logger } = this.#options;
    try {
      // Time, hash and size must all agree. A file rewritten with the same bytes still counts as
      // changed, since its time differs.
      const sameTime = (await stat(path)).mtimeMs === mtimeMs;
      const { sha512, size } = await hashInstaller(path);
      if (sameTime && sha512 === fields.sha512 && size === fields.size) return true;
      logger.warn('Doğrulanan güncelleme dosyası kurulumdan önce değişti; kurulmadı.', fields.version);
    } catch (error) {
      logger.warn('Doğrulanan güncelleme dosyası kurulumdan önce okunamadı; kurulmadı.', error);
    }
    // Reached by a changed and by an unreadable file alike; only a new download makes `install`
    // possible again.
    this.#verified = null;
    return false;
  }

  #failed(error: unknown): UpdateCheckResult {
    // Being offline is an ordinary outcome with its own status and goes unlogged; any other error
    // is logged and shown as 'hata'.
    if (isConnectionFailure(error))
      return {
        status: 'cevrimdisi',
        version: null,
        message: 'Güncelleme sunucusuna ulaşılamadı; daha sonra yeniden denenecek.',
      };
    this.#options.logger.warn('Güncelleme denetimi başarısız.', error);
    return failure('Güncelleme denetlenemedi. Ayrıntı günlük dosyasına yazıldı.');
  }
}

const failure = (message: string) => ({ status: 'hata', version: null, message }) as const;
