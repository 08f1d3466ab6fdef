/*
 * The scenario sets a recovery password, makes a backup and opens that file with a different key
 * protector, once with the password and once without. Before that it reads the file's first bytes
 * itself, to confirm the format without relying on the code that opens backups. Afterwards it runs
 * the audit check as a job and looks for the outcome on the system status screen. The password
 * must be set before the backup is made, since the entry is expected to be wrapped for recovery.
 */
import { randomBytes } from 'node:crypto';
import { open as openFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createMemoryKeyProtector } from '#main/security/key-protector.ts';
import { closeBackup, openBackup } from '#main/yedek/restore/open.ts';
import { go, snapshot } from '../actions/calculator.ts';
import { waitForSelector } from '../actions/fields.ts';
import { reloadAndWait } from '../probes.ts';
import { runJob } from '../scene/run-job.ts';
import type { Scene } from '../scene/scene.ts';

const SCREEN = '/yonetim/yedekleme';
const MAGIC = 'ZARIVUR\0';
/**
 * Eight, as the closing NUL counts: the version fills bytes 8 and 9, high byte first.
 */
const VERSION_AT = MAGIC.length;
const LONGEST_MS = 120_000;

/** The version in a backup's first bytes; null when the file is none. */
async function formatVersionOf(path: string): Promise<number | null> {
  try {
    const file = await openFile(path);
    try {
      const head = Buffer.alloc(VERSION_AT + 2);
      await file.read(head, 0, head.length, 0);
      return head.toString('latin1', 0, VERSION_AT) === MAGIC ? head.readUInt16BE(VERSION_AT) : null;
    } finally {
      await file.close();
    }
  } catch {
    // A file that is missing or can't be read also ends here, so the caller's check fails with a
    // value to show instead of an exception.
    return null;
  }
}

/** With a recovery password a backup opens on another computer too; the audit trail's chain is whole. */
export async function smokeWp66(scene: Scene): Promise<void> {
  const { window, core, dataDir } = scene.stage;
  const startedAt = Date.now();
  const password = `Kurtarma-${randomBytes(9).toString('base64url')}`;
  await go(window, SCREEN);
  scene.check(
    'yedeklemeBolumleri',
    (await waitForSelector(window, '[data-kurtarma-parolasi]')) &&
      (await waitForSelector(window, '[data-kaynak-kopyalari]')),
  );
  await snapshot(window, dataDir, 'smoke-wp66-yedekleme.png');

  // Registered before the password is set, so the clean-up is already in place if a later step
  // throws.
  scene.atEnd(() => scene.call('yedek.clearRecoveryPassword', {}));
  await scene.call('yedek.setRecoveryPassword', { password, passwordConfirm: password });
  await reloadAndWait(window, 'ana');
  await go(window, SCREEN);
  scene.check('kurtarmaTanimli', await waitForSelector(window, '[data-kurtarma-parolasi="tanimli"]'));

  const { entry } = await scene.call('yedek.createNow', {});
  const { backupDir } = await scene.call('yedek.overview', {});
  // Without a file name this is the folder itself, for which formatVersionOf gives null.
  const path = join(backupDir, entry.fileName ?? '');
  scene.check('akisliYedek', [entry.keyWrap, await formatVersionOf(path)], ['kurtarmali', 2]);
  // The other computer is played by a key protector made just for this, so only the password can
  // make the difference between the two tries.
  const elsewhere = { keyProtector: createMemoryKeyProtector(), tempDir: dataDir };
  const open = (tried?: string) => openBackup({ path, password: tried }, elsewhere, () => {});
  const opened = await open(password);
  scene.check('başka bilgisayarda parolayla açılır', opened !== null);
  if (opened) await closeBackup(opened);
  scene.check('başka bilgisayarda parolasız açılmaz', await open(), null);

  const { status } = await runJob(core, 'audit.verify');
  scene.check('denetim izi bütün', status, 'basarili');
  await go(window, '/yonetim/sistem-durumu');
  scene.check(
    'zincirUyuyor',
    await waitForSelector(window, '[data-denetim-zinciri="tamam"], [data-denetim-zinciri="ilk"]'),
  );
  await snapshot(window, dataDir, 'smoke-wp66-sistem-durumu.png');
  scene.check('sure', Date.now() - startedAt < LONGEST_MS);
}
