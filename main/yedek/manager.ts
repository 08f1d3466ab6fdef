import { existsSync, readdirSync, rmSync, statSync } from 'node:fs';
import { basename, dirname, join, win32 } from 'node:path';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { BACKUP_DEFAULTS, type BackupSettings, backupSettingsSchema } from '#shared/yedek/settings.ts';
import { checkAuditAnchor, pinAuditAnchor } from '../db/audit/anchor.ts';
import { type DatabaseHandle, withTransaction } from '../db/connection.ts';
import { systemContext } from '../db/history/save.ts';
import { getSetting } from '../db/stores/settings.ts';
import {
  type BackupLogRow,
  insertBackupLog,
  lastSuccessfulBackup,
  listBackupLogs,
  markBackupFilesRemoved,
  markDataUnchanged,
  oldestBackupLog,
} from '../db/stores/yedek/backup-log.ts';
import { FileStore } from '../files/file-store.ts';
import type { Emit } from '../router/context.ts';
import { resumeBackgroundWork, stopBackgroundWork } from '../runtime/background-work.ts';
import type { Logger } from '../runtime/log/logger.ts';
import type { KeyProtector } from '../security/key-protector.ts';
import { backupTempDir, DataRepair } from './data-repair.ts';
import { tellOfLostFiles } from './lost-files.ts';
import { BACKUP_PLAN, OPEN_PLAN, RESTORE_PLAN, reportTo } from './progress.ts';
import { closeBackup, type OpenedBackup, openBackup } from './restore/open.ts';
import type { FormerData, RestoreOrder } from './restore/place.ts';
import { restoreBackup } from './restore/restore.ts';
import { AUTOMATIC_PREFIX, mayRemoveBackups, removeOldBackups } from './retention.ts';
import { DETAIL_IN_LOG, SecondLocation } from './second-location.ts';
import {
  type BackupOrder,
  PARTIAL_SUFFIX,
  type WrittenBackup,
  writeBackupFile,
  writeChangedBackup,
} from './write-file.ts';

const DAY_MS = 86_400_000;
/** How long a restore waits for work that goes on between calls. */
const BACKGROUND_WAIT_MS = 10_000;
const NOT_LOGGED = 'Yedek günlüğüne yazılamadı.';
const KEPT_AFTER_PAUSE =
  'Program iki haftadan uzun süre kullanılmadığı ya da bilgisayarın tarihi değiştiği için eski yedekler bir hafta daha saklanıyor.';
const NOT_PINNED = 'Denetim izi zincir başı yedekten sonra sabitlenemedi.';

export interface BackupManagerOptions {
  handle: DatabaseHandle;
  logger: Logger;
  clock(): Date;
  backupDir: string;
  filesDir: string;
  appVersion: string;
  keyProtector: KeyProtector;
  emit: Emit;
  /** Another manager, the program's own, may be at work on the same folder. */
  onlyReads?: boolean;
}

const lostFilesMessage = (count: number) =>
  `Dosyası diskte eksik ya da bozuk olan ${formatInteger(count)} belge yedeğe sağlam girmedi.`;

type LastCopy = Pick<WrittenBackup, 'path' | 'sha256' | 'dataDigest'>;

/** Takes the program's backups, one after another, and keeps their log. */
export class BackupManager {
  readonly backupDir: string;
  readonly files: FileStore;
  readonly #options: BackupManagerOptions;
  readonly #repair: DataRepair;
  readonly #second: SecondLocation;
  /** Ends when the last backup that was asked for is done. */
  #last: Promise<unknown> = Promise.resolve();

  constructor(options: BackupManagerOptions) {
    this.#options = options;
    this.#repair = new DataRepair(options);
    this.#second = new SecondLocation({ ...options, settings: () => this.settings() });
    this.backupDir = options.backupDir;
    this.files = new FileStore(options.filesDir);
    if (!options.onlyReads) this.#removeLeftovers();
  }

  get tempDir(): string {
    return backupTempDir(this.backupDir);
  }

  /** Saves the work in a data file with a damaged index; false when there was nothing to repair or no way. */
  repairData(): Promise<boolean> {
    return this.#repair.run();
  }

  settings(): BackupSettings {
    const stored = getSetting(this.#options.handle.db, YONETIM_SETTING_KEYS.backup);
    return backupSettingsSchema.safeParse({ ...BACKUP_DEFAULTS, ...Object(stored) }).data ?? BACKUP_DEFAULTS;
  }

  lastSuccessful(): BackupLogRow | undefined {
    const { handle } = this.#options;
    const now = this.#now();
    const last = lastSuccessfulBackup(handle.db, { until: now });
    return last?.unchangedAt && last.unchangedAt > now ? { ...last, unchangedAt: null } : last;
  }

  /** Since when the second folder has taken no copy; null while it does. */
  secondCopyMissingSince(): string | null {
    return this.#second.missingSince();
  }

  /** Where a logged backup lies now: the data folder may have been moved since. */
  fileOf({ path }: Pick<BackupLogRow, 'path'>): string | null {
    if (!path) return null;
    // A folder that comes from another computer may have its paths in another system's form.
    const here = join(this.backupDir, win32.basename(path));
    return [path, here].find((candidate) => existsSync(candidate)) ?? null;
  }

  #now(): string {
    return this.#options.clock().toISOString();
  }

  /** Without the system's key store a backup needs a password, so none is taken by itself. */
  worksWithoutPassword(): boolean {
    return this.#options.keyProtector.available();
  }

  /** Whether it is time for a backup that opens on any computer. */
  reminderDue(): boolean {
    const { handle, clock } = this.#options;
    const since =
      lastSuccessfulBackup(handle.db, { until: this.#now(), keyWrap: 'parolali' }) ??
      oldestBackupLog(handle.db);
    return (
      since !== undefined && clock().getTime() - Date.parse(since.at) > this.settings().reminderDays * DAY_MS
    );
  }

  /** Writes a verified backup file once every earlier one is done; the log is the caller's. */
  writeBackupFileAsync(
    order: BackupOrder,
    report = reportTo(this.#options.emit, BACKUP_PLAN),
  ): Promise<WrittenBackup> {
    return this.#writeInTurn(() => writeBackupFile(order, this.#parts(), report));
  }

  /** Takes a backup and logs it; a failure is logged and raised. */
  async takeBackup(order: BackupOrder): Promise<BackupLogRow> {
    try {
      const written = await this.writeBackupFileAsync(order);
      const message = order.path ? null : await this.#second.copy(written);
      return await this.#logSuccess(written, message);
    } catch (error) {
      throw await this.#logFailure(order.kind, error, 'Yedek alınamadı.');
    }
  }

  /** `row` is null while automatic backups are switched off, and when nothing has changed since the last backup. */
  async runAutomaticAsync(
    kind: 'otomatik' | 'kapanis',
  ): Promise<{ row: BackupLogRow | null; message: string }> {
    if (!this.settings().autoEnabled)
      return { row: null, message: 'Otomatik yedek ayarlardan kapalı olduğu için yedek alınmadı.' };
    try {
      const report = reportTo(this.#options.emit, BACKUP_PLAN);
      let last: LastCopy | undefined;
      const written = await this.#writeInTurn(() => {
        last = this.#lastCopy();
        const order = { kind, prefix: AUTOMATIC_PREFIX };
        return writeChangedBackup(order, this.#parts(), report, last?.dataDigest ?? null);
      });
      if (!written) return { row: null, message: await this.#keepCopy(last) };
      const row = await this.#logSuccess(written, await this.#second.copy(written));
      const name = basename(written.path);
      return { row, message: row.message ?? `Şifreli yedek alındı ve doğrulandı: ${name}.` };
    } catch (error) {
      throw await this.#logFailure(kind, error, 'Yedek alınamadı.');
    }
  }

  /** The newest backup in the program's own folder, unless somebody has removed its file. */
  #lastCopy(): LastCopy | undefined {
    const last = listBackupLogs(this.#options.handle.db, -1, this.#now()).find(
      ({ status, path }) => status === 'tamam' && path && dirname(path) === this.backupDir,
    );
    const { path, sha256, sizeBytes, dataDigest } = last ?? {};
    const isThere = path && statSync(path, { throwIfNoEntry: false })?.size === sizeBytes;
    return isThere && sha256 && dataDigest ? { path, sha256, dataDigest } : undefined;
  }

  /** Notes that the last copy still holds all data, and sees to it that the second folder has it too. */
  async #keepCopy(last: LastCopy | undefined): Promise<string> {
    const { handle, clock } = this.#options;
    const newest = this.lastSuccessful();
    if (newest) markDataUnchanged(handle.db, newest.id, clock().toISOString());
    const unchanged = 'Son yedekten bu yana hiçbir şey değişmediği için yeni yedek alınmadı.';
    const failure = last && (await this.#second.complete(last));
    return failure ? `${unchanged} ${failure}` : unchanged;
  }

  #parts = () => ({ ...this.#options, tempDir: this.tempDir });

  /** Damaged data isn't backed up: what can be repaired is repaired first. */
  async #writeInTurn<Result>(write: () => Promise<Result>): Promise<Result> {
    try {
      return await this.#inTurn(write);
    } catch (error) {
      if (!(await this.repairData())) throw error;
      return this.#inTurn(write);
    }
  }

  /** Starts the work once all that was asked for earlier is done. */
  #inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const done = this.#last.then(work, work);
    this.#last = done;
    return done;
  }

  /** Opens a backup file for a look and for `restore`; null when it needs a password. */
  open(path: string, password?: string): Promise<OpenedBackup | null> {
    const parts = { ...this.#options, tempDir: this.tempDir };
    return openBackup({ path, password }, parts, reportTo(this.#options.emit, OPEN_PLAN));
  }

  /** Puts the opened backup in the place of the data; a failure leaves the data as it was. */
  async restore(opened: OpenedBackup, order: RestoreOrder): Promise<FormerData> {
    const { handle, clock, emit } = this.#options;
    const report = reportTo(emit, RESTORE_PLAN);
    const { password, manifest } = opened;
    const safetyOrder = { kind: 'guvenlik', prefix: 'zevra-geri-yukleme-oncesi', password } as const;
    let safetyCopy: WrittenBackup | undefined;
    const takeSafetyCopy = async () => {
      safetyCopy = await this.writeBackupFileAsync(safetyOrder, report);
      return safetyCopy;
    };
    let former: FormerData;
    await stopBackgroundWork(handle.db, BACKGROUND_WAIT_MS);
    await this.#repair.settled();
    try {
      former = await restoreBackup(opened, order, { ...this.#options, takeSafetyCopy }, report);
    } catch (error) {
      throw await this.#logFailure(
        'geri_yukleme',
        error,
        'Yedek geri yüklenemedi; kayıtlarınız olduğu gibi duruyor.',
      );
    } finally {
      await this.#attempt('Açılan yedek silinemedi.', () => closeBackup(opened));
      // While the restore ran, nothing could be written into the log.
      const written = safetyCopy;
      if (written) await this.#attempt(NOT_LOGGED, () => this.#logSuccess(written, null));
      await this.#attempt('Arka plan işleri sürdürülemedi.', () => resumeBackgroundWork(handle.db));
    }
    // The data is in place: what fails from here on doesn't fail the restore.
    await this.#attempt(NOT_PINNED, () => pinAuditAnchor(this.#options));
    const kept = former.damaged ? ` Bozuk veri dosyası yedek klasöründe saklandı: ${former.fileName}.` : '';
    const message = `${formatDateTime(manifest.createdAt)} tarihli yedek geri yüklendi.${kept}`;
    const row = { at: clock().toISOString(), kind: 'geri_yukleme', status: 'tamam', message } as const;
    await this.#attempt(NOT_LOGGED, () => insertBackupLog(handle.db, row));
    return former;
  }

  applyRetention(): { removed: number; message: string } {
    const { handle, clock, logger } = this.#options;
    const { retentionLocalDays, retentionSecondaryDays, secondaryDir } = this.settings();
    const now = clock();
    if (!withTransaction(handle, () => mayRemoveBackups(systemContext(handle.db, now.toISOString()))))
      return { removed: 0, message: KEPT_AFTER_PAUSE };
    const removed = removeOldBackups(this.backupDir, retentionLocalDays, { now, logger });
    const logged = listBackupLogs(handle.db, -1);
    const removedNames = new Set(removed.map((path) => basename(path)));
    const gone = logged.flatMap(({ path }) => (path && removedNames.has(win32.basename(path)) ? path : []));
    markBackupFilesRemoved(handle.db, gone, now.toISOString());
    if (secondaryDir) {
      const own = new Map(logged.map(({ path, sizeBytes }) => [win32.basename(path ?? ''), sizeBytes]));
      removed.push(...removeOldBackups(secondaryDir, retentionSecondaryDays, { now, logger, own }));
    }
    const message = removed.length
      ? `${formatInteger(removed.length)} eski otomatik yedek silindi.`
      : 'Silinecek eski otomatik yedek yok.';
    return { removed: removed.length, message };
  }

  /** After a backup: compares the audit trail with its pinned end and pins the new one. Never fails the backup. */
  async repinAuditAnchor(): Promise<void> {
    await this.#attempt(NOT_PINNED, () => checkAuditAnchor(this.#options));
  }

  async #logSuccess(written: WrittenBackup, message: string | null): Promise<BackupLogRow> {
    const { handle, emit } = this.#options;
    const { backupId: _, createdAt: at, lostFiles, ...file } = written;
    const lost = lostFiles.length && lostFilesMessage(lostFiles.length);
    const told = [lost, message].filter(Boolean).join(' ') || null;
    const row = insertBackupLog(handle.db, { ...file, at, verifiedAt: at, status: 'tamam', message: told });
    await this.#attempt('Eksik belge dosyaları bildirilemedi.', () => this.#tellOfLostFiles(lostFiles));
    await this.repinAuditAnchor();
    emit('backup.completed', { kind: row.kind, at });
    return row;
  }

  #tellOfLostFiles(names: readonly string[]): void {
    const { handle, emit } = this.#options;
    const repo = systemContext(handle.db, this.#now());
    const count = withTransaction(handle, () => tellOfLostFiles(repo, names, this.files));
    if (count) emit('alert.raised', { count });
  }

  async #logFailure(kind: BackupLogRow['kind'], error: unknown, failure: string): Promise<ZvError> {
    const { handle, logger, clock } = this.#options;
    logger.error(failure, error);
    const message = `${failure} ${kullaniciIletisi(error, DETAIL_IN_LOG)}`;
    const row = { at: clock().toISOString(), kind, status: 'hata', message } as const;
    await this.#attempt(NOT_LOGGED, () => insertBackupLog(handle.db, row));
    return new ZvError('IC_HATA', message);
  }

  /** Takes a step whose failure only the log needs to know. */
  async #attempt(failure: string, step: () => unknown): Promise<void> {
    try {
      await step();
    } catch (error) {
      this.#options.logger.warn(failure, error);
    }
  }

  #removeLeftovers(): void {
    try {
      rmSync(this.tempDir, { recursive: true, force: true });
      const names = existsSync(this.backupDir) ? readdirSync(this.backupDir) : [];
      for (const name of names.filter((candidate) => candidate.endsWith(PARTIAL_SUFFIX)))
        rmSync(join(this.backupDir, name), { force: true });
    } catch (error) {
      this.#options.logger.warn('Yedek geçici klasörü temizlenemedi.', error);
    }
  }
}
