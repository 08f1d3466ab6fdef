import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs';
import { basename, join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import type { TemporaryCompanyStatus } from '#shared/contracts/sirket/gecici.ts';
import { GECICI_SIRKET_ID } from '#shared/contracts/temporary-company.ts';
import { withPauses } from '#shared/data/steps.ts';
import { type DatabaseHandle, withTransaction } from '../../db/connection.ts';
import { runWithGeciciKimlik } from '../../db/ids.ts';
import { initializeInSteps } from '../../db/initialize.ts';
import { setSharedData } from '../../db/shared-data.ts';
import type { FileStore } from '../../files/file-store.ts';
import type { TemporaryCompany } from '../../router/temporary-call.ts';
import type { Logger } from '../../runtime/log/logger.ts';

/** How long a close waits for running calls before it takes the database from under them. */
export const GECICI_KAPANIS_BEKLEME_MS = 30_000;

const RANDOM_BYTES = 6;
const DELETE_RETRIES = 5;

/** Why the temporary company was closed, for the log. */
export type ResetReason = 'yeniden_acilis' | 'ayrilma' | 'kullanici_degisti' | 'program_kapandi';

export interface CloseResult {
  /** One was open and is closed now. */
  acikti: boolean;
  /** Some of its files are still on disk. */
  dosyaKaldi: boolean;
}

interface EmptyArea {
  handle: DatabaseHandle;
  filesDir: string;
}

interface Area extends EmptyArea {
  ownerUserId: string;
  periodId: string;
  openedAt: string;
}

interface PendingClose {
  sonuc: Promise<CloseResult>;
  tamamla(): void;
}

export interface GeciciStoreOptions {
  dir: string;
  main: DatabaseHandle;
  logger: Logger;
  clock: () => Date;
  files: FileStore;
  deleteFile?(path: string): void;
}

/** A file or a folder with all that it holds; a virus scanner may hold it for a moment. */
const deleteFromDisk = (path: string) =>
  rmSync(path, { recursive: true, force: true, maxRetries: DELETE_RETRIES });

/** The files of an area: its database, what SQLite keeps beside it, and what users uploaded. */
const pathsOf = (file: string, filesDir: string) => [
  ...['', '-wal', '-shm', '-journal'].map((ending) => file + ending),
  filesDir,
];

/** Keeps the one temporary company: a database file of its own that goes when its user leaves. */
export class GeciciStore implements TemporaryCompany {
  readonly #options: GeciciStoreOptions;
  readonly #delete: (path: string) => void;
  #acik: Area | null = null;
  /** Running calls. */
  #suren = 0;
  /** A close that waits for them. */
  #bekleyen: PendingClose | null = null;

  constructor(options: GeciciStoreOptions) {
    this.#options = options;
    this.#delete = options.deleteFile ?? deleteFromDisk;
  }

  get dir(): string {
    return this.#options.dir;
  }

  isOpen(): boolean {
    return this.#acik !== null;
  }

  currentFile(): string | null {
    return this.#acik?.handle.file ?? null;
  }

  /** What lies in the folder. */
  list(): string[] {
    return existsSync(this.dir) ? readdirSync(this.dir) : [];
  }

  kapaniyorMu(): boolean {
    return this.#bekleyen !== null;
  }

  cagriBasla(): () => void {
    this.#suren++;
    let ended = false;
    return () => {
      if (ended) return;
      ended = true;
      this.#suren--;
      if (!this.#suren) this.#bekleyen?.tamamla();
    };
  }

  /** Only the user who opened it reaches its data. */
  handleFor(userId: string): DatabaseHandle | null {
    return this.#areaOf(userId)?.handle ?? null;
  }

  status(userId: string): TemporaryCompanyStatus {
    const area = this.#areaOf(userId);
    return {
      acik: area !== null,
      companyId: GECICI_SIRKET_ID,
      periodId: area?.periodId ?? null,
      acilisAt: area?.openedAt ?? null,
    };
  }

  #areaOf(userId: string): Area | null {
    return this.#acik?.ownerUserId === userId ? this.#acik : null;
  }

  /** Opens an empty one; what an earlier one held is gone. */
  async open(userId: string): Promise<TemporaryCompanyStatus> {
    // The window is answered in between.
    const empty = await this.#createFile();
    const seed = await import('./seed.ts');
    await setImmediate();
    // Another call may have opened one while this one waited.
    while (this.#acik || this.#bekleyen) await this.resetAsync('yeniden_acilis');
    this.#acik = this.#fill(empty, userId, seed);
    this.#options.logger.info('Geçici şirket açıldı.');
    return this.status(userId);
  }

  async #createFile(): Promise<EmptyArea> {
    const { dir, clock } = this.#options;
    const stem = join(dir, `gecici-${process.pid}-${randomBytes(RANDOM_BYTES).toString('hex')}`);
    const [file, filesDir] = [`${stem}.sqlite`, `${stem}.dosyalar`];
    try {
      mkdirSync(dir, { recursive: true });
      const { handle } = await withPauses(initializeInSteps(file, { clock }), setImmediate);
      return { handle, filesDir };
    } catch (error) {
      return this.#giveUp(error, file, filesDir);
    }
  }

  #fill(
    { handle, filesDir }: EmptyArea,
    userId: string,
    { copyReferenceData, createTemporaryCompany, READ_ONLY_COPIES }: typeof import('./seed.ts'),
  ): Area {
    const { main, clock, files } = this.#options;
    const openedAt = clock().toISOString();
    try {
      copyReferenceData(main, handle.file);
      const periodId = runWithGeciciKimlik(() =>
        withTransaction(handle, () => createTemporaryCompany(handle.db, userId, openedAt)),
      );
      files.attach(handle, filesDir);
      setSharedData(handle.db, { main: main.db, copied: READ_ONLY_COPIES });
      return { handle, filesDir, ownerUserId: userId, periodId, openedAt };
    } catch (error) {
      handle.close();
      return this.#giveUp(error, handle.file, filesDir);
    }
  }

  #giveUp(error: unknown, file: string, filesDir: string): never {
    this.#deleteFiles(file, filesDir);
    this.#options.logger.error('Geçici şirket açılamadı.', error);
    throw error;
  }

  /** Begins to close the open one; tells whether there was one. */
  reset(reason: ResetReason): boolean {
    return this.#startClose(reason) !== null;
  }

  /** Closes the open one and waits until it is gone. */
  async resetAsync(reason: ResetReason): Promise<CloseResult> {
    const closing = this.#startClose(reason) ?? this.#bekleyen?.sonuc;
    return closing ?? { acikti: false, dosyaKaldi: false };
  }

  /** The next user must not find what this one left behind. */
  resetIfOwnerDiffers(userId: string): boolean {
    if (!this.#acik || this.#acik.ownerUserId === userId) return false;
    return this.reset('kullanici_degisti');
  }

  #startClose(reason: ResetReason): Promise<CloseResult> | null {
    const area = this.#acik;
    if (!area) return null;
    this.#acik = null;
    if (!this.#suren) return Promise.resolve(this.#destroy(area, reason));

    const { logger } = this.#options;
    logger.info('Geçici şirket kapanıyor; süren çağrılar bekleniyor.', { suren: this.#suren, neden: reason });
    const { promise, resolve } = Promise.withResolvers<CloseResult>();
    const tamamla = () => {
      clearTimeout(timer);
      this.#bekleyen = null;
      resolve(this.#destroy(area, reason));
    };
    const timer = setTimeout(() => {
      logger.warn('Süren geçici çağrılar beklenen sürede bitmedi; geçici alan yine de kapatılıyor.', {
        suren: this.#suren,
      });
      tamamla();
    }, GECICI_KAPANIS_BEKLEME_MS);
    timer.unref();
    this.#bekleyen = { sonuc: promise, tamamla };
    return promise;
  }

  #destroy({ handle, filesDir }: Area, reason: ResetReason): CloseResult {
    const { files, logger } = this.#options;
    files.detach(handle);
    try {
      handle.close();
    } catch (error) {
      logger.warn('Geçici veri tabanı kapatılamadı.', error);
    }
    let dosyaKaldi = true;
    // A file must not go from under an open connection.
    if (handle.sqlite.isOpen)
      logger.warn(
        'Geçici veri tabanı kapanmadığı için dosya silme atlandı; program bir sonraki açılışta temizler.',
      );
    else dosyaKaldi = this.#deleteFiles(handle.file, filesDir);
    logger.info('Geçici şirket sıfırlandı.', { neden: reason, dosyaKaldi });
    return { acikti: true, dosyaKaldi };
  }

  /** Tells whether something is left. */
  #deleteFiles(file: string, filesDir: string): boolean {
    const paths = pathsOf(file, filesDir);
    for (const path of paths) this.#tryDelete(path, 'Geçici alan dosyası silinemedi.');
    return paths.some((path) => existsSync(path));
  }

  #tryDelete(path: string, failure: string): boolean {
    try {
      this.#delete(path);
      return true;
    } catch (error) {
      this.#options.logger.warn(failure, error);
      return false;
    }
  }

  /** Deletes what a crash or a file in use left behind; gives the number of entries. */
  cleanStale(): number {
    const area = this.#acik;
    const kept = new Set(
      area ? pathsOf(area.handle.file, area.filesDir).map((path) => basename(path).toLowerCase()) : [],
    );
    const stale = this.list().filter((name) => !kept.has(name.toLowerCase()));
    const deleted = stale.filter((name) =>
      this.#tryDelete(join(this.dir, name), 'Geçici alan artığı silinemedi.'),
    );
    if (deleted.length)
      this.#options.logger.info('Geçici alan artıkları temizlendi.', { adet: deleted.length });
    return deleted.length;
  }
}
