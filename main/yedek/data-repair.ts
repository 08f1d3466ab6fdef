import { join } from 'node:path';
import { hataKodu } from '#shared/errors/system-errors.ts';
import { IN_MEMORY } from '../db/check/check-file.ts';
import {
  closeForWrites,
  type DatabaseHandle,
  reopenForWrites,
  writesClosedReason,
} from '../db/connection.ts';
import type { DataPaths } from '../runtime/data-paths.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { runRestoreTask } from './worker-client.ts';

const REPAIRING = 'Veri dosyası onarılıyor; bitene kadar kayıt yapılamaz. Birazdan yeniden deneyin.';
/** Each try reads the whole file. */
const NEXT_TRY_MS = 600_000;

interface RepairParts extends Pick<DataPaths, 'backupDir'> {
  logger: Logger;
  clock(): Date;
}

/** For unfinished work: copies, unpacked backups. Emptied at every start. */
export const backupTempDir = (backupDir: string): string => join(backupDir, 'gecici');

const DISK_FULL = ['ENOSPC', 'EDQUOT', 'SQLITE_FULL'];

/** "onarilamadi": rows can't be read, and only a backup helps. */
type RepairOutcome = 'saglam' | 'onarildi' | 'onarilamadi';

/**
 * Copies the tables of a damaged data file into a fresh one, so that a damaged index costs no work. Fails on a full disk:
 * then nobody is to go back to a backup either.
 */
export async function repairDataFile(
  file: string,
  { backupDir, logger, clock }: RepairParts,
): Promise<RepairOutcome> {
  try {
    const now = clock().toISOString();
    const kept = await runRestoreTask('onar', { file, backupDir, tempDir: backupTempDir(backupDir), now });
    if (!kept) return 'saglam';
    logger.warn('Veri dosyası bozulmuştu; bütün kayıtlar yeni dosyaya aktarıldı.', { kept });
    return 'onarildi';
  } catch (error) {
    logger.error('Bozuk veri dosyası onarılamadı.', error);
    if (DISK_FULL.includes(hataKodu(error) ?? '')) throw error;
    return 'onarilamadi';
  }
}

/** The same while the program works on the file. */
export class DataRepair {
  readonly #parts: RepairParts & { handle: DatabaseHandle };
  #running: Promise<boolean> | undefined;
  #failedAt = Number.NEGATIVE_INFINITY;

  constructor(parts: RepairParts & { handle: DatabaseHandle }) {
    this.#parts = parts;
  }

  /** Tells whether the file was damaged and is whole again. Whoever asks meanwhile waits for the same repair. */
  run(): Promise<boolean> {
    this.#running ??= this.#repair().finally(() => {
      this.#running = undefined;
    });
    return this.#running;
  }

  async settled(): Promise<void> {
    await this.#running;
  }

  async #repair(): Promise<boolean> {
    const { handle } = this.#parts;
    const isTooSoon = performance.now() - this.#failedAt < NEXT_TRY_MS;
    if (handle.file === IN_MEMORY || isTooSoon || writesClosedReason(handle)) return false;
    closeForWrites(handle, REPAIRING);
    try {
      const outcome = await repairDataFile(handle.file, this.#parts);
      if (outcome === 'onarilamadi') this.#failedAt = performance.now();
      return outcome === 'onarildi';
    } finally {
      reopenForWrites(handle);
    }
  }
}
