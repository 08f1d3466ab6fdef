/*
 * Queues, runs and records backups. A request goes through one promise chain to the file writer,
 * then possibly to a second folder, and ends as a row in the backup log, whether it worked or not.
 * Settings are read from the database at each use, so a change takes effect without a restart. Old
 * files are removed by a separate call that works on both folders and marks the log rows of the
 * local ones. Creating the manager clears what an interrupted run left in the backup folder,
 * before a backup can be asked for.
 */
import { existsSync, readdirSync, rmSync } from 'node:fs';
import { mkdir, rename, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { BACKUP_DEFAULTS, type BackupSettings, backupSettingsSchema } from '#shared/backup/settings.ts';
import { BACKUP_STAGES, type BackupStage } from '#shared/backup/stages.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { formatInteger } from '#shared/text/display.ts';
import { checkAuditAnchor } from '../db/audit/anchor.ts';
import type { DatabaseHandle } from '../db/connection.ts';
import {
  type BackupLogRow,
  insertBackupLog,
  lastSuccessfulBackup,
  markBackupFilesRemoved,
  oldestBackupLog,
} from '../db/stores/backup-log.ts';
import { getSetting } from '../db/stores/settings.ts';
import type { Logger } from '../log/logger.ts';
import type { Emit } from '../router/context.ts';
import type { KeyProtector } from '../security/key-protector.ts';
import { AUTOMATIC_PREFIX, removeOldBackups } from './retention.ts';
import { runBackupTask } from './worker-client.ts';
import { type BackupOrder, PARTIAL_SUFFIX, type WrittenBackup, writeBackupFile } from './write-file.ts';

const DAY_MS = 86_400_000;
const FAILED = 'Yedek alınamadı; ayrıntı günlük dosyasına yazıldı.';

export interface BackupManagerOptions {
  handle: DatabaseHandle;
  logger: Logger;
  clock(): Date;
  backupDir: string;
  filesDir: string;
  appVersion: string;
  keyProtector: KeyProtector;
  emit: Emit;
}

/** Takes the program's backups, one after another, and keeps their log. */
export class BackupManager {
  readonly backupDir: string;
  readonly #options: BackupManagerOptions;
  /** Ends when the last backup that was asked for is done. */
  #last: Promise<unknown> = Promise.resolve();

  constructor(options: BackupManagerOptions) {
    this.#options = options;
    this.backupDir = options.backupDir;
    this.#removeLeftovers();
  }

  /** For unfinished work: copies, unpacked backups. Emptied at every start. */
  get tempDir(): string {
    return join(this.backupDir, 'gecici');
  }

  settings(): BackupSettings {
    const stored = getSetting(this.#options.handle.db, YONETIM_SETTING_KEYS.backup);
    // Stored values lie over the defaults, so a key missing from an older record gets its default;
    // `Object(undefined)` is `{}`. If the merged record fails the schema, all of it gives way to
    // the defaults, not just the bad field.
    return backupSettingsSchema.safeParse({ ...BACKUP_DEFAULTS, ...Object(stored) }).data ?? BACKUP_DEFAULTS;
  }

  lastSuccessful(): BackupLogRow | undefined {
    return lastSuccessfulBackup(this.#options.handle.db);
  }

  /** Whether it is time for a backup that opens on any computer. */
  reminderDue(): boolean {
    const { handle, clock } = this.#options;
    // Without a password-protected backup the count starts at the oldest log entry, so a new
    // installation isn't reminded at once, and an empty log gives no reminder. With `reminderDays`
    // at 30, exactly 30 days is not yet due; one millisecond more is.
    const since = lastSuccessfulBackup(handle.db, [], 'parolali') ?? oldestBackupLog(handle.db);
    return (
      since !== undefined && clock().getTime() - Date.parse(since.at) > this.settings().reminderDays * DAY_MS
    );
  }

  /** Writes a verified backup file once every earlier one is done; the log is the caller's. */
  writeBackupFileAsync(order: BackupOrder): Promise<WrittenBackup> {
    const write = () => writeBackupFile(order, { ...this.#options, tempDir: this.tempDir }, this.#progress());
    // Passing `write` for both outcomes lets the queue go on after a failed backup. With one
    // handler, a single failure would reject every later request without running it. Progress
    // starts afresh inside `write`, when the turn comes.
    const written = this.#last.then(write, write);
    this.#last = written;
    return written;
  }

  /** Takes a backup and logs it; a failure is logged and raised. */
  async takeBackup(order: BackupOrder): Promise<BackupLogRow> {
    try {
      const written = await this.writeBackupFileAsync(order);
      // An order with a path of its own gets no second copy. A failed copy comes back as a
      // message, not as an error, so the backup is still logged as successful.
      const message = order.path ? null : await this.#copyToSecondLocation(written);
      return this.#logSuccess(written, message);
    } catch (error) {
      throw this.#logFailure(order, error);
    }
  }

  /** `row` is null while automatic backups are switched off. */
  async runAutomaticAsync(
    kind: 'otomatik' | 'kapanis',
  ): Promise<{ row: BackupLogRow | null; message: string }> {
    if (!this.settings().autoEnabled)
      return { row: null, message: 'Otomatik yedek ayarlardan kapalı olduğu için yedek alınmadı.' };
    const row = await this.takeBackup({ kind, prefix: AUTOMATIC_PREFIX });
    const name = basename(row.path ?? '');
    return { row, message: row.message ?? `Şifreli yedek alındı ve doğrulandı: ${name}.` };
  }

  applyRetention(): { removed: number; message: string } {
    const { handle, clock, logger } = this.#options;
    const { retentionLocalDays, retentionSecondaryDays, secondaryDir } = this.settings();
    // One moment serves both folders and the log, so they are judged by the same clock.
    const now = clock();
    const removed = removeOldBackups(this.backupDir, retentionLocalDays, now, logger);
    // The log is marked before the second folder's files join the same array. In the other order,
    // names from the second folder would be passed to the log as well.
    markBackupFilesRemoved(handle.db, removed, now.toISOString());
    if (secondaryDir) removed.push(...removeOldBackups(secondaryDir, retentionSecondaryDays, now, logger));
    const message = removed.length
      ? `${formatInteger(removed.length)} eski otomatik yedek silindi.`
      : 'Silinecek eski otomatik yedek yok.';
    return { removed: removed.length, message };
  }

  /** After a backup: compares the audit trail with its pinned end and pins the new one. Never fails the backup. */
  repinAuditAnchor(): void {
    const { logger } = this.#options;
    try {
      checkAuditAnchor(this.#options);
    } catch (error) {
      logger.warn('Denetim izi zincir başı yedekten sonra sabitlenemedi.', error);
    }
  }

  #logSuccess(written: WrittenBackup, message: string | null): BackupLogRow {
    const { handle, emit } = this.#options;
    // `backupId` is split off because the log row is built from the remaining fields; the creation
    // time serves as both the log time and the verification time.
    const { backupId: _, createdAt: at, ...file } = written;
    const row = insertBackupLog(handle.db, { ...file, at, verifiedAt: at, status: 'tamam', message });
    this.repinAuditAnchor();
    emit('backup.completed', { kind: row.kind, at });
    return row;
  }

  #logFailure({ kind }: BackupOrder, error: unknown): ZvError {
    const { handle, logger, clock } = this.#options;
    logger.error('Yedek alınamadı.', error);
    const message = kullaniciIletisi(error, FAILED);
    // A log that can't be written, perhaps for the same reason that the backup failed, must not
    // replace the original error, which is what the caller gets.
    try {
      insertBackupLog(handle.db, { at: clock().toISOString(), kind, status: 'hata', message });
    } catch (logError) {
      logger.error('Başarısız yedek yedek günlüğüne yazılamadı.', logError);
    }
    return error instanceof ZvError ? error : new ZvError('IC_HATA', message);
  }

  /** Gives what the user must know when there is no copy. The backup itself stands. */
  async #copyToSecondLocation({ path, sha256 }: WrittenBackup): Promise<string | null> {
    const { secondaryDir } = this.settings();
    if (!secondaryDir) return null;
    const copy = join(secondaryDir, basename(path));
    // The copy grows under the partial suffix and takes its real name by a rename within the
    // folder once the task is done. A break halfway thus leaves no file that looks like a finished
    // backup; the leftover is deleted here or before the next copy of that name.
    const partial = copy + PARTIAL_SUFFIX;
    try {
      await mkdir(secondaryDir, { recursive: true });
      await rm(partial, { force: true });
      await runBackupTask('kopyala', { from: path, to: partial, sha256 });
      await rename(partial, copy);
      return null;
    } catch (error) {
      this.#options.logger.warn('Yedek ikinci konuma kopyalanamadı.', error);
      await rm(partial, { force: true }).catch(() => {});
      return `Yedek alındı ama ikinci konuma kopyalanamadı. ${kullaniciIletisi(error, 'Ayrıntı günlük dosyasındadır.')}`;
    }
  }

  /** Tells the window how far the work is, once for each percent. */
  #progress() {
    const stages = Object.values(BACKUP_STAGES).map(({ startsAt }) => startsAt);
    // Below zero, so that 0 percent is told, too.
    let told = -1;
    return (name: string, done: number, total: number) => {
      const stage = name as BackupStage;
      const { startsAt } = BACKUP_STAGES[stage];
      // A stage ends where the next one starts, and the last at 100; this needs the stages listed
      // in ascending order. If one starts at 20 and the next at 60, then 5 of 10 gives 20 + 40 ×
      // 0.5 = 40. A total of zero counts as a finished stage and avoids dividing by zero.
      const endsAt = stages.find((other) => other > startsAt) ?? 100;
      const percent = Math.floor(startsAt + (endsAt - startsAt) * (total ? done / total : 1));
      if (percent === told) return;
      told = percent;
      this.#options.emit('backup.progress', { stage, percent });
    };
  }

  #removeLeftovers(): void {
    try {
      // Everything here is synchronous, so cleaning is over before the constructor returns and
      // can't delete the work of a backup just begun. A failure is only a warning and doesn't stop
      // the start.
      rmSync(this.tempDir, { recursive: true, force: true });
      const names = existsSync(this.backupDir) ? readdirSync(this.backupDir) : [];
      for (const name of names.filter((candidate) => candidate.endsWith(PARTIAL_SUFFIX)))
        rmSync(join(this.backupDir, name), { force: true });
    } catch (error) {
      this.#options.logger.warn('Yedek geçici klasörü temizlenemedi.', error);
    }
  }
}
