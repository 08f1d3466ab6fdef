/*
 * Runs whole restores through the program's own calls: a test core makes a backup, its data moves
 * on, the backup is picked, opened and restored, and the outcome is read back. A second core with
 * a key protector of its own plays the other computer. A restore ends the session, so the helpers
 * sign in anew before they read. The cases cover undoing, moving to another computer, sign-ins,
 * schedules, failure, damaged data and access rights.
 */
import { closeSync, openSync, readdirSync, readFileSync, writeFileSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { GECICI_SIRKET_ID } from '#shared/contracts/temporary-company.ts';
import { appendAudit } from '../../db/audit/log.ts';
import { verifyAuditChain } from '../../db/audit/verify.ts';
import { runQuickCheck } from '../../db/connection.ts';
import { systemContext } from '../../db/history/save.ts';
import { users } from '../../db/schema/index.ts';
import { listRecordHistory } from '../../db/stores/history.ts';
import { araMevzuat } from '../../db/stores/mevzuat/depo/search.ts';
import { listLegalParameterVersions } from '../../db/stores/parametre/legal-parameters.ts';
import { insertBackupLog } from '../../db/stores/yedek/backup-log.ts';
import { createMemoryKeyProtector } from '../../security/key-protector.ts';
import { TEST_TIME, type TestCore, testCore } from '../../testing/test-core.ts';
import { storeLaw } from '../../testing/test-legislation.ts';
import { TEST_PASSWORD } from '../../testing/test-users.ts';

// vi.mock is lifted above the imports, so the factory has to fetch the replacement with an import
// of its own.
vi.mock('node:crypto', async () => (await import('../../testing/cheap-scrypt.ts')).cheapCrypto);

const PASSWORD = { password: 'taşınabilir-1', passwordConfirm: 'taşınabilir-1' };
const reason = 'Yanlış toplu değişiklik';

/**
 * Each core gets its own key protector, so one core can't open the other's portable backup without
 * a password. The data is on disk because backup and restore work on real files.
 */
const newCore = () => testCore({ onDisk: true, platform: { keyProtector: createMemoryKeyProtector() } });

/**
 * Takes the same way as a user: the path is queued as the answer to the file dialog, and the
 * program hands out a token for it, which is what the opening call gets. The user stays signed in
 * for the caller's next request.
 */
async function open(core: TestCore, path: string, password?: string) {
  core.shell.picks.push([path]);
  const owner = await core.signedIn('sahip');
  const { file } = await owner.call('yedek.pickFile', {});
  return owner.call('yedek.open', { source: { fileToken: file?.token ?? '' }, password });
}

/**
 * Needs the session that `open` has just started, as the request runs in the current one. A backup
 * that still asks for a password stops here with its message. Gives the restore's answer, with the
 * name of the safety copy.
 */
async function restore(core: TestCore, path: string, password?: string) {
  const opened = await open(core, path, password);
  if (opened.status !== 'ok') throw new Error(opened.message);
  return core.request('yedek.restore', { token: opened.token, reason });
}

/**
 * Signs in each time, since a restore has ended the session that was there before.
 */
const companyNames = async (core: TestCore) =>
  (await (await core.signedIn('sahip')).call('companies.list', {})).map(({ name }) => name);

test('a restore brings data and documents back; what it undoes stays readable, and it can itself be undone', async () => {
  const core = await newCore();
  const owner = await core.signedIn('sahip');
  const ada = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // Saved before the backup, so that the backup holds the file. Only the storage key is needed
  // later, to find the file on the disk.
  const { id: _, ...document } = core.deps.files.save(
    { db: core.database.db, userId: null, username: null, now: ada.createdAt },
    {
      buffer: Buffer.from('belge'),
      originalName: 'a.txt',
      purpose: 'belge',
      allowedKinds: ['text'],
      maxBytes: 99,
    },
  );
  const legislation = systemContext(core.database.db, TEST_TIME);
  storeLaw(legislation, '193', { 'madde:1': 'Ücret geliri' });
  const { entry } = await owner.call('yedek.createNow', {});
  await owner.call('companies.create', { code: 'DENIZ', name: 'Deniz' });
  // Replaces the text after the backup: the restore has to bring back the old wording and the
  // search index that goes with it.
  storeLaw(legislation, '193', { 'madde:1': 'Kira geliri' });
  const stored = join(core.paths.filesDir, document.storageKey);
  // The file is still there but no longer matches its stored digest. That is the second case of
  // placeFiles, which replaces a damaged file and not just a missing one.
  writeFileSync(stored, 'hasar');

  const { safetyCopy } = await restore(core, join(core.paths.backupDir, entry.fileName ?? ''));
  expect(core.sessions.current()).toBeNull();
  // The order counts: the change is told first, then the end of the session.
  expect(core.events.slice(-2)).toMatchObject([
    { event: 'settings.changed', payload: { key: 'geri_yukleme' } },
    { event: 'session.ended', payload: { reason: 'geri_yukleme' } },
  ]);
  expect(await companyNames(core)).toEqual(['Ada']);
  // The old text is found again and the later one is not, so the index follows the restored data.
  expect(['ucret', 'kira'].map((word) => araMevzuat(core.database.db, word).length)).toEqual([1, 0]);
  expect(readFileSync(stored, 'utf8')).toBe('belge');
  // The whole database was written over the live file, and the journal mode must have survived
  // that.
  expect(core.database.sqlite.prepare('PRAGMA journal_mode').get()).toEqual({ journal_mode: 'wal' });

  // The safety copy was made just before the first restore and so still has Deniz. Restoring it
  // undoes the restore.
  await restore(core, join(core.paths.backupDir, safetyCopy));
  expect(await companyNames(core)).toEqual(['Ada', 'Deniz']);
  expect(await verifyAuditChain(core.database.db)).toMatchObject({ ok: true });
  // Both restores have cleared away the folders into which their backups were unpacked.
  expect(readdirSync(join(core.paths.backupDir, 'gecici'))).toEqual([]);
});

test('a backup with a password opens on another computer, whose own trail and settings go on', async () => {
  const old = await newCore();
  const oldOwner = await old.signedIn('sahip');
  const ada = await oldOwner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const target = join(old.paths.dataDir, 'tasinan.zvyedek');
  old.shell.picks.push([target]);
  // Set before the portable backup is made, so that the file opens with either password: the
  // recovery password of the old computer or the one given for this file.
  await oldOwner.call('yedek.setRecoveryPassword', { password: 'kurtarma-1', passwordConfirm: 'kurtarma-1' });
  await oldOwner.call('yedek.createPortable', PASSWORD);

  const core = await newCore();
  const owner = await core.signedIn('sahip');
  await owner.call('companies.create', { code: 'YENI', name: 'Yeni' });
  await owner.call('yedek.setRecoveryPassword', PASSWORD);
  expect(await open(core, target)).toMatchObject({ status: 'parola_gerekli' });
  await expect(open(core, target, 'yanlış')).rejects.toThrow('bu parolayla açılamadı');
  expect(await open(core, target, 'kurtarma-1')).toMatchObject({ status: 'ok', companies: ['Ada'] });
  await restore(core, target, PASSWORD.password);

  expect(await companyNames(core)).toEqual(['Ada']);
  const { db } = core.database;
  // The count includes the restore's own row, which goes into the same transaction as the merged
  // data.
  expect(await verifyAuditChain(db)).toMatchObject({ ok: true, count: 6 });
  expect(listRecordHistory(db, 'companies', ada.id)).toHaveLength(1);
  const overview = await (await core.signedIn('sahip')).call('yedek.overview', {});
  expect(overview.recoveryPasswordSetAt).not.toBeNull();
  // The backup log tells of the installation and is kept, so nothing from the old computer's log
  // shows up: just the safety copy and the restore made here.
  expect(overview.entries.map(({ kind, status }) => [kind, status])).toEqual([
    ['geri_yukleme', 'tamam'],
    ['guvenlik', 'tamam'],
  ]);
});

test('before a restore on another computer it is told who will need a recovery code there', async () => {
  const old = await newCore();
  const owner = await old.signedIn('sahip');
  // Sealed with the keys of the old computer, which the new one doesn't have.
  const sealed = Buffer.from(old.yonetim.platform.signInKeys.protect(Buffer.from('GIZLI'))).toString(
    'base64',
  );
  old.database.db.update(users).set({ totpEnabled: true, totpSecretEnc: sealed }).run();
  const target = join(old.paths.dataDir, 'tasinan.zvyedek');
  old.shell.picks.push([target]);
  await owner.call('yedek.createPortable', PASSWORD);
  const here = { username: owner.user.username, needsRecoveryCode: false, recoveryCodesLeft: 0 };
  // Where the secret was sealed it can still be opened, so nobody needs a code.
  expect(await open(old, target, PASSWORD.password)).toMatchObject({ users: [here] });
  // The same file on a new core: the secret can't be opened there, and with no recovery codes left
  // the user has to learn of it before the restore.
  expect(await open(await newCore(), target, PASSWORD.password)).toMatchObject({
    users: [{ ...here, needsRecoveryCode: true }],
  });
});

test('a restore brings back no sign-in without a password that has ended since', async () => {
  const core = await newCore();
  const owner = await core.signedIn('sahip');
  const { username } = owner.user;
  // Leaves a remembered sign-in in the data. The backup that follows holds it as still active; the
  // logout ends it in the live data alone.
  await core.call('auth.login', { username, password: TEST_PASSWORD, rememberDays: 7 });
  const { entry } = await core.request('yedek.createNow', {});
  await core.request('auth.logout', {});
  // Somebody else restores, so a sign-in that came back would be that of another user. He has to
  // reach every company, or the opening would be refused.
  const manager = await core.signedIn('yonetici', { allCompanies: true });
  core.shell.picks.push([join(core.paths.backupDir, entry.fileName ?? '')]);
  const { file } = await manager.call('yedek.pickFile', {});
  const opened = await manager.call('yedek.open', { source: { fileToken: file?.token ?? '' } });
  await core.request('yedek.restore', { token: opened.status === 'ok' ? opened.token : '', reason });
  // mergeLiveData revokes the remembered sign-ins of the restored data and clears the device
  // secret, so the status call finds nobody signed in.
  expect(await core.request('auth.status', {})).toMatchObject({ authenticated: false, user: null });
});

test('a backup from before a legal value was built in gains it with the restore', async () => {
  const core = await testCore({ onDisk: true, seeded: true });
  const { db, sqlite } = core.database;
  // A function, because the value is read twice, before the change and after the restore.
  const rate = () => listLegalParameterVersions(db, { code: 'KV_ORANI' }).map(({ value }) => value);
  const known = rate();
  // Makes the data look as if the program had never known this value. The live data lacks it as
  // well, so after the restore it can only have come from the program itself, which fills it in
  // when it opens the unpacked database.
  sqlite.exec("UPDATE legal_parameters SET code = 'ESKI' WHERE code = 'KV_ORANI'");
  const { entry } = await (await core.signedIn('sahip')).call('yedek.createNow', {});
  await restore(core, join(core.paths.backupDir, entry.fileName ?? ''));
  expect(rate()).toEqual(known);
  // Without this the test would also pass if both lists were empty.
  expect(known).not.toEqual([]);
});

test('a restore sends no report that was sent or stopped after the backup', async () => {
  const core = await newCore();
  const owner = await core.signedIn('sahip');
  const schedule = (name: string) =>
    owner.call('rapor.scheduleSave', {
      name,
      reportCode: 'sirketler-ve-donemler',
      format: 'html',
      schedule: 'aylik',
      dayOf: 1,
      timeOfDay: '07:00',
      params: {},
      outputFolder: core.paths.dataDir,
      emailTo: [],
    });
  // Three schedules, alike in the backup, part ways afterwards: the first is run, the second is
  // stopped, the third is left alone.
  const sent = await schedule('Gönderilen');
  const stopped = await schedule('Durdurulan');
  await schedule('Bekleyen');
  const { entry } = await owner.call('yedek.createNow', {});
  // Past the time on the first of February at which all three were due.
  core.setNow('2026-02-01T09:00:00.000Z');
  await owner.call('rapor.scheduleRun', { id: sent.id });
  await owner.call('rapor.scheduleStatus', { id: stopped.id, version: 1, status: 'kapali', reason: 'Bitti' });
  await restore(core, join(core.paths.backupDir, entry.fileName ?? ''));
  const found = await (await core.signedIn('sahip')).call('rapor.scheduleList', {});
  // The third still owes its February run. The run of the first is carried over from the live
  // data, so March is next. The second comes back active from the backup, but as it was stopped
  // here it counts from the restore on, which also gives March. Only the month is compared, so the
  // hour doesn't matter.
  expect(found.map(({ name, nextRunAt }) => [name, nextRunAt?.slice(0, 7)]).sort()).toEqual([
    ['Bekleyen', '2026-02'],
    ['Durdurulan', '2026-03'],
    ['Gönderilen', '2026-03'],
  ]);
});

test('a restore that fails leaves the data as it was and open for writing', async () => {
  const core = await newCore();
  const owner = await core.signedIn('sahip');
  await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { entry } = await owner.call('yedek.createNow', {});
  await owner.call('companies.create', { code: 'DENIZ', name: 'Deniz' });
  const opened = await open(core, join(core.paths.backupDir, entry.fileName ?? ''));
  const temporary = join(core.paths.backupDir, 'gecici');
  // Done after the opening, whose checks would have refused the file. The folder's name is made up
  // anew each time, so every folder found is written to.
  for (const name of readdirSync(temporary)) writeFileSync(join(temporary, name, 'zevra.sqlite'), 'bozuk');
  const token = opened.status === 'ok' ? opened.token : '';
  await expect(owner.call('yedek.restore', { token, reason })).rejects.toThrow(
    'kayıtlarınız olduğu gibi duruyor',
  );
  // A write after the failure shows that the database isn't left locked or closed.
  await owner.call('companies.create', { code: 'YENI', name: 'Yeni' });
  expect(await companyNames(core)).toEqual(['Ada', 'Deniz', 'Yeni']);
});

test('damaged data is restored: its file is kept, and of its trail what can be read', async () => {
  const core = await newCore();
  const { db, sqlite, file } = core.database;
  const owner = await core.signedIn('sahip');
  await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { entry } = await owner.call('yedek.createNow', {});
  await owner.call('companies.create', { code: 'DENIZ', name: 'Deniz' });
  // Enough rows to fill several pages, so that one lost page leaves readable rows before and after
  // it.
  for (let number = 0; number < 200; number++)
    appendAudit(db, {
      at: TEST_TIME,
      userId: null,
      username: null,
      action: 'sonra',
      reason: `satır ${number}.`,
    });
  // Moves the rows from the write-ahead log into the main file. Otherwise the text might not be
  // found there, and a newer copy of the page in the log could hide the damage.
  sqlite.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  const PAGE = 4096;
  const descriptor = openSync(file, 'r+');
  // Rounds the text's position down to the start of its page: position 50000 lies in page 12,
  // which begins at 49152. The full stop in the text keeps one number from matching the beginning
  // of a longer one.
  const page = Math.floor(readFileSync(file).lastIndexOf('satır 100.') / PAGE);
  writeSync(descriptor, Buffer.alloc(PAGE, 0xff), 0, PAGE, page * PAGE);
  closeSync(descriptor);

  // With damaged data the safety copy is the damaged file itself, so the raw text of the last row
  // can be looked for in it.
  const { safetyCopy } = await restore(core, join(core.paths.backupDir, entry.fileName ?? ''));
  expect(await companyNames(core)).toEqual(['Ada']);
  expect(runQuickCheck(db)).toEqual([]);
  expect(await verifyAuditChain(db)).toMatchObject({ ok: true });
  expect(readFileSync(join(core.paths.backupDir, safetyCopy)).includes('satır 199.')).toBe(true);
  const trail = sqlite.prepare('SELECT action, reason, after_json FROM audit_log').all();
  const read = [0, 100, 199].map((number) => trail.some((row) => row.reason === `satır ${number}.`));
  // Row 100 was on the overwritten page and is lost. The rows on either side of the gap are taken
  // over as runs of their own, so one gap doesn't cost the whole trail.
  expect(read).toEqual([true, false, true]);
  // The restore's own row names the table that couldn't be read in full, so the loss stays on
  // record in the trail.
  expect(trail.filter(({ action }) => action === 'yedek.restore')).toMatchObject([
    { reason, after_json: expect.stringContaining('"eksikOkunanlar":["audit_log"]') },
  ]);
});

test('only who reaches every company may carry a backup away or put one in place', async () => {
  const core = await newCore();
  const manager = await core.signedIn('yonetici', { allCompanies: false });
  // There he sees every company, and a call that names anything of it runs there.
  await manager.call('gecici.ac', {});
  // The second password contains the id of the temporary company. It must not make the call pass
  // for one that belongs there, where he would have access.
  for (const password of [PASSWORD.password, `parola ${GECICI_SIRKET_ID}`])
    await expect(
      manager.call('yedek.createPortable', { password, passwordConfirm: password }),
    ).rejects.toMatchObject({ code: 'YETKI_YOK' });
  // The message names a company that he may not see, so neither the overview nor the status may
  // pass it on.
  const note = 'Şirket (GIZLI) verileriyle birlikte silinmeden önce alınan zorunlu yedek.';
  insertBackupLog(core.database.db, { at: TEST_TIME, kind: 'otomatik', status: 'tamam', message: note });
  const overview = await manager.call('yedek.overview', {});
  expect(JSON.stringify([overview, await manager.call('yedek.status', {})])).not.toContain('GIZLI');
  // Functions and not started calls, so that each refusal is awaited in its turn. The settings go
  // back just as they were read: the call is refused even though it would change nothing.
  for (const refused of [
    () => manager.call('yedek.setRecoveryPassword', PASSWORD),
    () => manager.call('yedek.clearRecoveryPassword', {}),
    () => manager.call('yedek.saveSettings', overview.settings),
  ])
    await expect(refused()).rejects.toThrow('tüm şirketlere erişimi olan');
  // No entry has this id, yet the answer is the missing right: he doesn't learn whether an entry
  // exists.
  await expect(
    manager.call('yedek.open', { source: { entryId: '01JAAAAAAAAAAAAAAAAAAAAAAA' } }),
  ).rejects.toMatchObject({ code: 'YETKI_YOK' });
});
