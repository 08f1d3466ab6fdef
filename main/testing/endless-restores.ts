// Run by itself: without end puts one of two databases in the place of the data file, then backs that up.
import { copyFileSync, mkdirSync, rmSync, writeSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { openDatabase } from '../db/connection.ts';
import { newId, nowIso } from '../db/ids.ts';
import { BackupManager } from '../yedek/manager.ts';
import { placeBackup } from '../yedek/restore/place.ts';
import { openKeyProtector } from './test-core.ts';

/**
 * The first argument is the data file and the others are the databases to restore from. The data
 * file's folder is the root for everything else that is written here. Without a source, `round %
 * 0` is NaN, the source falls back to an empty path and the first copy throws.
 */
const [live = '', ...sources] = process.argv.slice(2);
const root = dirname(live);
const handle = openDatabase(live);
const silent = () => {};
const backups = new BackupManager({
  handle,
  backupDir: join(root, 'Yedekler'),
  filesDir: join(root, 'Dosyalar'),
  appVersion: '1.0.0',
  logger: { dir: root, info: silent, warn: silent, error: silent },
  clock: () => new Date(),
  emit: silent,
  keyProtector: openKeyProtector,
});

// With two sources, rounds 0, 1 and 2 take the first, the second and the first again.
for (let round = 0; ; round++) {
  const folder = join(root, 'acilan');
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(join(folder, 'Dosyalar'), { recursive: true });
  const source = sources[round % sources.length] ?? '';
  copyFileSync(source, join(folder, 'zevra.sqlite'));
  // Written synchronously, so that whoever reads the output knows which step had begun even if the
  // process is killed in the middle of it.
  writeSync(1, 'geri yükleme\n');
  const input = { folder, live, filesDir: join(root, 'Dosyalar'), restoreId: newId(), now: nowIso() };
  const order = { userId: null, username: null, action: 'yedek.restore', reason: basename(source) };
  const former = { fileName: '', damaged: false };
  await placeBackup({ ...input, order, former, backupCreatedAt: input.now }, silent);
  writeSync(1, 'yedek\n');
  await backups.writeBackupFileAsync({ kind: 'elle', prefix: 'yedek' });
}
