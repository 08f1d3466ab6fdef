/*
 * Keeps the state of an update between the routes and the updater. Offer, progress and readiness
 * live in memory and are gone after a restart; the setting, the last message and the version being
 * installed are stored. That stored version is how the next start recognises an installer that
 * failed. The calls build on each other: `check` finds the offer, `download` makes it ready,
 * `install` needs it ready.
 */
import { z } from 'zod';
import type { UpdateStatus } from '#shared/contracts/yonetim/guncelleme.ts';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { compareVersions } from '#shared/yonetim/surum/versions.ts';
import { type DatabaseHandle, withTransaction } from '../../db/connection.ts';
import { type RepoContext, systemContext } from '../../db/history/save.ts';
import { getSetting, putSetting } from '../../db/stores/settings.ts';
import type { Emit } from '../../router/context.ts';
import type {
  DownloadProgress,
  OfferedRelease,
  UpdateCheckResult,
  Updater,
} from '../../runtime/platform/updater.ts';

const updateSettings = z.object({ autoCheck: z.boolean() });
const updateState = z.object({
  checkedAt: z.string(),
  message: z.string(),
  /** The version that the program was to become when it last ended for an installer. */
  installing: z.string().optional(),
});
type UpdateState = z.infer<typeof updateState>;

export interface UpdateServiceOptions {
  handle: DatabaseHandle;
  clock(): Date;
  updater: Updater;
  appVersion: string;
  emit: Emit;
  /** `failed` when this version was to be installed already. */
  onAvailable(release: Pick<OfferedRelease, 'version'>, failed: boolean): void;
  onUpToDate(): void;
}

/** Looks for new versions and remembers how far the user has gone with the one that was found. */
export class UpdateService {
  readonly #options: UpdateServiceOptions;
  #offer: OfferedRelease | null = null;
  #progress: DownloadProgress | null = null;
  #ready = false;

  constructor(options: UpdateServiceOptions) {
    this.#options = options;
  }

  enabled(): boolean {
    const stored = getSetting(this.#options.handle.db, YONETIM_SETTING_KEYS.update);
    // Automatic checks count as on when nothing is stored or the stored value has another shape.
    return updateSettings.safeParse(stored).data?.autoCheck ?? true;
  }

  setEnabled(repo: RepoContext, autoCheck: boolean): void {
    putSetting(repo, YONETIM_SETTING_KEYS.update, { autoCheck });
  }

  /** A user who asked himself gets the new version shown at once, everybody else as a notification. */
  async check({ manual }: { manual: boolean }): Promise<UpdateCheckResult> {
    const { updater, emit, onAvailable, onUpToDate } = this.#options;
    const result = await updater.check();
    this.#note(result.message);
    if (result.status === 'yeni_surum') {
      // Finding the same version again keeps a finished download ready; another version makes it
      // worthless.
      if (this.#offer?.version !== result.version) this.#ready = false;
      this.#offer = result;
      // The note above carried a failed version over, so it can still be compared here.
      onAvailable(result, result.version === this.#failedVersion());
      if (manual) emit('update.available', { version: result.version });
    } else if (result.status === 'guncel') {
      // Only a clear 'guncel' drops the offer. After an error or without a connection, the offer
      // and a ready download stay.
      this.#offer = null;
      this.#ready = false;
      onUpToDate();
    }
    return result;
  }

  get #state(): UpdateState | undefined {
    const stored = getSetting(this.#options.handle.db, YONETIM_SETTING_KEYS.updateState);
    return updateState.safeParse(stored).data;
  }

  /**
   * The default is worked out at each call, so an ordinary note keeps the mark of a failed
   * installation and drops it once that version runs.
   */
  #note(message: string, installing = this.#failedVersion()): void {
    const { handle, clock } = this.#options;
    const checkedAt = clock().toISOString();
    const state: UpdateState = { checkedAt, message, ...(installing && { installing }) };
    withTransaction(handle, () =>
      putSetting(systemContext(handle.db, checkedAt), YONETIM_SETTING_KEYS.updateState, state, {
        history: false,
      }),
    );
  }

  #failedVersion(): string | undefined {
    const version = this.#state?.installing;
    // With 1.5.0 marked, a program still at 1.4.0 compares as -1 and the installation counts as
    // failed; at 1.5.0 or later the result is undefined.
    return version && compareVersions(this.#options.appVersion, version) === -1 ? version : undefined;
  }

  /** At the start: an installer that failed has left the old version, and nobody saw it. */
  tellOfFailure(): void {
    const version = this.#failedVersion();
    if (!version) return;
    // Keeps the mark, so this is told again at each start until the version is reached.
    this.#note(`Zevra ${version} kurulamadı; program eski sürümüyle açıldı. Yeniden indirip kurabilirsiniz.`);
    this.#options.onAvailable({ version }, true);
  }

  status(): UpdateStatus {
    const { updater, appVersion } = this.#options;
    const state = this.#state;
    return {
      currentVersion: appVersion,
      supported: updater.supported,
      autoCheck: this.enabled(),
      lastCheckAt: state?.checkedAt ?? null,
      lastMessage: state?.message ?? null,
      offer: this.#offer,
      progress: this.#progress,
      ready: this.#ready,
    };
  }

  async download(): Promise<UpdateCheckResult> {
    // The updater discards its earlier file when a download begins, so readiness ends here,
    // whatever the outcome.
    this.#ready = false;
    // An unknown size shows as 0 until the first progress report replaces it.
    const total = this.#offer?.sizeBytes ?? 0;
    this.#progress = { percent: 0, transferred: 0, total, bytesPerSecond: 0 };
    try {
      const result = await this.#options.updater.download((progress) => {
        this.#progress = progress;
      });
      // A newer one may have come out meanwhile.
      this.#ready = result.status === 'indirildi' && result.version === this.#offer?.version;
      return result;
    } finally {
      // Cleared on failure and cancel too, or the status would show a download that no longer
      // runs.
      this.#progress = null;
    }
  }

  cancelDownload(): void {
    this.#options.updater.cancelDownload();
  }

  /** false when the download is gone or was changed. */
  async install(): Promise<boolean> {
    // The updater is asked only when a download is ready, and its refusal is kept: after a false,
    // a new download is needed.
    this.#ready &&= await this.#options.updater.install();
    const version = this.#ready && this.#offer?.version;
    // Stored before the program ends, for the next start to compare with the version it then finds
    // itself to be.
    if (version) this.#note(`Zevra ${version} kuruluyor.`, version);
    return this.#ready;
  }
}
