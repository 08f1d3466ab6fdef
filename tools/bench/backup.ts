// A verified backup of the database, against copying the file and compressing the copy in one thread.
import { createReadStream, createWriteStream, mkdtempSync, rmSync, statSync } from 'node:fs';
import { copyFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { createGzip } from 'node:zlib';
import { type DatabaseHandle, withTransaction } from '#main/db/connection.ts';
import { initializeDatabase } from '#main/db/initialize.ts';
import { openKeyProtector } from '#main/testing/test-core.ts';
import { BackupManager } from '#main/yedek/manager.ts';
import type { Measurement } from './run.ts';

const MB = 1024 * 1024;
/** ZEVRA_OLCUM_MB=200 spares a machine on which others work. */
const DATABASE_MB = Number(process.env.ZEVRA_OLCUM_MB ?? 512);
const ROUNDS = 4;
const MOST_MEMORY_MB = 300;
const ROWS_AT_ONCE = 100_000;

/** Rows like those of a ledger: names and texts that repeat, amounts and ids that don't. */
function fill(handle: DatabaseHandle): void {
  const { sqlite, file } = handle;
  sqlite.exec(
    'CREATE TABLE olcum (id TEXT, tarih TEXT, hesap TEXT, aciklama TEXT, borc INTEGER, alacak INTEGER)',
  );
  // The recursive part counts n from 1 to 100.000 inside SQLite, so one call writes a whole batch.
  // Row 901 gets account 120.01.1 like row 1, but its own random id and amount.
  const insert = sqlite.prepare(`INSERT INTO olcum
    WITH RECURSIVE satir(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM satir WHERE n < ${ROWS_AT_ONCE})
    SELECT hex(randomblob(13)), date('2025-01-01', (n % 365) || ' days'), '120.01.' || (n % 900),
      'Satış faturası ' || n || ' Ada Ticaret A.Ş. cari hesap hareketi', abs(random() % 100000000), 0 FROM satir`);
  // Goes by the size on disk rather than by a number of rows, so the file ends at the wanted size
  // or up to one batch above it.
  while (statSync(file).size < DATABASE_MB * MB) {
    withTransaction(handle, () => insert.run());
    // Moves the batch from the write-ahead log into the database file. Without it the new rows
    // could stay in the log, and the size checked by the loop would lag behind.
    sqlite.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  }
}

async function secondsOf(step: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await step();
  return (performance.now() - start) / 1000;
}

export default async function measure(): Promise<Measurement[]> {
  const folder = mkdtempSync(join(tmpdir(), 'zevra-olcum-'));
  const { handle } = initializeDatabase(join(folder, 'a.sqlite'));
  try {
    fill(handle);
    const copy = join(folder, 'b.sqlite');
    // The yardstick: a plain copy, then gzip as a stream. Both files are overwritten in the next
    // round.
    const copyAndCompress = async () => {
      await copyFile(handle.file, copy);
      await pipeline(createReadStream(copy), createGzip(), createWriteStream(`${copy}.gz`));
    };
    const silent = () => {};
    const backups = new BackupManager({
      handle,
      backupDir: join(folder, 'Yedekler'),
      filesDir: join(folder, 'Dosyalar'),
      appVersion: '1.0.0',
      logger: { dir: folder, info: silent, warn: silent, error: silent },
      clock: () => new Date(),
      emit: silent,
      keyProtector: openKeyProtector,
    });
    // Read after the filling, so that memory the preparation still holds isn't charged to the
    // backup.
    const before = process.memoryUsage.rss();
    let most = before;
    const [bare, backup]: [number[], number[]] = [[], []];
    // In turns: what else the computer and its disk do meanwhile then slows both, and the shortest of each count.
    for (let round = 0; round < ROUNDS; round++) {
      bare.push(await secondsOf(copyAndCompress));
      // Looks every 20 ms while a backup is being written and keeps the highest value over all
      // rounds. No sample is taken during the plain copy.
      const watch = setInterval(() => (most = Math.max(most, process.memoryUsage.rss())), 20);
      backup.push(await secondsOf(() => backups.writeBackupFileAsync({ kind: 'elle', prefix: 'olcum' })));
      // An interval left running would go on sampling in the next round's copy and keep the
      // process alive at the end.
      clearInterval(watch);
    }
    // A backup of 6 s against 5 s for the copy gives 1.2, just the goal. Memory counts as growth:
    // 150 MB above the start gives 0.5.
    return [
      {
        name: 'doğrulanmış yedek / kopyalayıp sıkıştırma',
        ratio: Math.min(...backup) / Math.min(...bare),
        goal: 1.2,
      },
      {
        name: `yedeklemenin belleği / ${MOST_MEMORY_MB} MB`,
        ratio: (most - before) / (MOST_MEMORY_MB * MB),
        goal: 1,
      },
    ];
  } finally {
    // Closed before the folder goes, because Windows doesn't delete a file that is still open.
    handle.close();
    rmSync(folder, { recursive: true });
  }
}
