/*
 * Exercises backups through the whole test core: taking them by hand or automatically, copying
 * them to a second folder, skipping them when nothing changed, thinning out old ones and raising
 * alerts. The tests move the core's clock instead of waiting, and compare the folders on disk with
 * the log and the alerts. Many expectations depend on file names, since these carry the kind and
 * the time of a backup.
 */
import { existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { fileStamp } from '#shared/dates/iso-date.ts';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { saveWithHistory, systemContext } from '../db/history/save.ts';
import { dataSources, uploadedFiles } from '../db/schema/index.ts';
import { listAlerts } from '../db/stores/bildirim/alerts.ts';
import { insertSourceSync } from '../db/stores/kaynak/source-syncs.ts';
import { putSetting } from '../db/stores/settings.ts';
import { insertBackupLog, listBackupLogs } from '../db/stores/yedek/backup-log.ts';
import { TEST_TIME, type TestCore, testCore } from '../testing/test-core.ts';
import { TEST_PASSWORD } from '../testing/test-users.ts';

/**
 * Writes the setting straight to the store, past the checks of yedek.saveSettings. That lets a
 * test use a second folder inside the data folder, which the call itself refuses.
 */
const setSettings = ({ database: { db } }: TestCore, settings: object) =>
  putSetting(systemContext(db, TEST_TIME), YONETIM_SETTING_KEYS.backup, settings);
const automaticIn = (folder: string) =>
  readdirSync(folder).filter((name) => name.startsWith('zevra-otomatik-')).length;

test('a backup by hand is verified, logged and followed by the window', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { entry } = await owner.call('yedek.createNow', {});
  expect(entry).toMatchObject({ fileName: 'zevra-yedek-20260115-090000.zvyedek', keyWrap: 'anahtarlik' });
  expect(readdirSync(core.paths.backupDir)).toEqual(['gecici', entry.fileName]);
  // The progress event for verification has to reach 100 percent before the completed event, which
  // comes last.
  expect(core.events.at(-2)?.payload).toEqual({ stage: 'dogrulama', percent: 100 });
  expect(core.events.at(-1)).toEqual({ event: 'backup.completed', payload: { kind: 'elle', at: TEST_TIME } });
  expect(await owner.call('yedek.status', {})).toEqual({
    last: entry,
    autoEnabled: true,
    reminderDue: false,
  });
  // 45 days later, with no portable backup taken in between, the reminder is due.
  core.setNow('2026-03-01T09:00:00.000Z');
  expect(await owner.call('yedek.status', {})).toMatchObject({ reminderDue: true });
});

test('after a reset Windows password the owner makes a new key, and backups go on', async () => {
  const core = await testCore();
  const manager = await core.signedIn('yonetici');
  // Simulates the reset password: the stored secrets are lost and the key store reports itself
  // unavailable.
  Object.assign(core.shell, { secretsLost: true, secretsAvailable: false });
  expect((await manager.call('yedek.overview', {})).keyLost).toBe(true);
  await expect(core.yonetim.backups.runAutomaticAsync('otomatik')).rejects.toThrow('anahtar deposu');
  await core.yonetim.scheduler.runNow('alerts.scan');
  // Both the lost key and the missing key store apply here. Only the text for the lost key
  // mentions a new key, so this proves that it takes precedence.
  expect(listAlerts(core.database.db)).toMatchObject([{ body: expect.stringContaining('yeni anahtar') }]);
  // The manager may see that the key is lost but not renew it; only after the owner's renewal does
  // the automatic run succeed.
  await expect(manager.call('yedek.renewKey', {})).rejects.toMatchObject({ code: 'YETKI_YOK' });
  await (await core.signedIn('sahip')).call('yedek.renewKey', {});
  expect(await core.yonetim.backups.runAutomaticAsync('otomatik')).toMatchObject({
    row: { status: 'tamam' },
  });
});

test('the backups of a data folder that was moved are still there', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { entry } = await owner.call('yedek.createNow', {});
  // Leaves the log pointing to a folder that doesn't exist here, as after a move. The entry must
  // still be found by its file name in the present backup folder.
  core.database.sqlite
    .prepare('UPDATE backup_log SET path = ?')
    .run(`D:\\Veriler\\Yedekler\\${entry.fileName}`);
  expect((await owner.call('yedek.overview', {})).entries).toMatchObject([
    { fileName: entry.fileName, available: true },
  ]);
  expect(await owner.call('yedek.open', { source: { entryId: entry.id } })).toMatchObject({ status: 'ok' });
  // The backup folder lies inside the data folder, so it is refused as a second location.
  const settings = { ...core.yonetim.backups.settings(), secondaryDir: core.paths.backupDir };
  await expect(owner.call('yedek.saveSettings', settings)).rejects.toThrow('veri klasörünün içinde olamaz');
});

test('a backup that is kept from weeks ago is listed, however many were taken and removed since', async () => {
  const core = await testCore({ now: '2025-10-01T08:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { entry } = await owner.call('yedek.createNow', {});
  const taken = { kind: 'otomatik', status: 'tamam', path: 'eski.zvyedek' } as const;
  // Starting at 10 keeps the minutes at two digits. The loop logs 50 newer backups whose files are
  // already removed, enough to push the kept one out of a list cut by row count alone.
  for (let n = 10; n < 60; n++) {
    const at = `2025-10-20T08:${n}:00.000Z`;
    insertBackupLog(core.database.db, { ...taken, at, fileRemovedAt: at });
  }
  const { entries } = await owner.call('yedek.overview', {});
  // The list runs from new to old, so the backup of 1 October must be its last entry.
  expect(entries.at(-1)).toMatchObject({ id: entry.id, available: true });
});

test('automatic backups also go to the second folder; its own old ones are removed, but never the newest five', async () => {
  const core = await testCore();
  const { backups } = core.yonetim;
  const secondaryDir = join(core.paths.dataDir, 'usb');
  setSettings(core, { secondaryDir });
  const { row } = await backups.runAutomaticAsync('otomatik');
  const [copy = ''] = readdirSync(secondaryDir);
  expect(row).toMatchObject({ path: join(core.paths.backupDir, copy), message: null });

  // Six names from 1 to 6 January 2025. Their log rows below mark them as this computer's own,
  // although the files are written only to the second folder.
  const older = Array.from({ length: 6 }, (_, day) => `zevra-otomatik-2025010${day + 1}-120000.zvyedek`);
  for (const name of older)
    insertBackupLog(core.database.db, {
      at: TEST_TIME,
      kind: 'otomatik',
      status: 'tamam',
      sizeBytes: 0,
      path: join(core.paths.backupDir, name),
    });
  // These must survive at any age: an automatic backup this log doesn't know, a backup made by
  // hand and a file that is no backup.
  const ofAnotherComputer = 'zevra-otomatik-20240101-120000.zvyedek';
  const keptNames = [ofAnotherComputer, 'zevra-yedek-20240101-120000.zvyedek', 'notlar.txt'];
  for (const name of [...older, ...keptNames]) writeFileSync(join(secondaryDir, name), '');
  core.setNow('2026-06-15T09:00:00.000Z');
  // Seven of its own backups lie in the second folder, the six old ones and the fresh copy.
  // Keeping the newest five removes those of 1 and 2 January 2025.
  expect(backups.applyRetention().removed).toBe(2);
  expect(readdirSync(secondaryDir).sort()).toEqual([...older.slice(2), copy, ...keptNames].sort());

  rmSync(secondaryDir, { recursive: true });
  // A plain file in place of the folder makes copying fail. The new company is needed because an
  // automatic run is skipped while the data is unchanged.
  writeFileSync(secondaryDir, 'klasör değil');
  await (await core.signedIn('sahip')).call('companies.create', { code: 'ADA', name: 'Ada' });
  const second = await backups.runAutomaticAsync('kapanis');
  // The main backup counts as successful even when the second copy fails; the failure only shows
  // in the message.
  expect(second.row).toMatchObject({ status: 'tamam', message: expect.stringContaining('ikinci konuma') });
  const titlesAfter = async (time: string) => {
    core.setNow(time);
    await core.yonetim.scheduler.runNow('alerts.scan');
    return listAlerts(core.database.db).map(({ title }) => title);
  };
  // Only an hour has passed since the failed copy, yet the alert needs 24. The gap must therefore
  // be counted from before that failure.
  expect(await titlesAfter('2026-06-15T10:00:00.000Z')).toContain('Yedekler ikinci konuma kopyalanamıyor');
  // With the obstacle gone, the next run creates the folder again and the alert ends.
  rmSync(secondaryDir);
  await backups.runAutomaticAsync('otomatik');
  expect(await titlesAfter('2026-06-15T11:00:00.000Z')).not.toContain(
    'Yedekler ikinci konuma kopyalanamıyor',
  );
  setSettings(core, { autoEnabled: false });
  expect(await backups.runAutomaticAsync('kapanis')).toMatchObject({ row: null });
});

test('a backup that fails leaves no file, stands in the log and is told to the user', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  // A folder where a file should be: reading it fails.
  const storageKey = '01JAAAAAAAAAAAAAAAAAAAAAAA.pdf';
  const file = { purpose: 'belge', originalName: 'a.pdf', storageKey, sha256: '', sizeBytes: 0, mime: '' };
  saveWithHistory(uploadedFiles, file, systemContext(core.database.db, TEST_TIME));
  mkdirSync(join(core.paths.filesDir, storageKey), { recursive: true });
  await expect(owner.call('yedek.createNow', {})).rejects.toMatchObject({ code: 'IC_HATA' });
  // Only the temporary folder may remain, without a partial backup. The log row has no path for
  // the same reason.
  expect(readdirSync(core.paths.backupDir)).toEqual(['gecici']);
  expect(listBackupLogs(core.database.db, 5)).toMatchObject([{ kind: 'elle', status: 'hata', path: null }]);
  // The database snapshot made for the backup must be cleared away on failure too.
  expect(existsSync(join(core.paths.backupDir, 'gecici', 'anlik.sqlite'))).toBe(false);
});

test('without a change no automatic backup is taken, and none is missed; what the program logs is no change', async () => {
  const core = await testCore({ onDisk: true });
  const { backups, scheduler } = core.yonetim;
  const owner = await core.signedIn('sahip');
  // Outside the data folder, because this test saves the setting through the checked call.
  const secondaryDir = join(core.paths.dataDir, '..', 'usb');
  const copies = () =>
    [core.paths.backupDir, secondaryDir].map((folder) => (existsSync(folder) ? automaticIn(folder) : 0));
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const repo = systemContext(core.database.db, TEST_TIME);
  const source = { companyId, name: 'Zirve', program: 'zirve', host: 'sunucu' } as const;
  const { id: dataSourceId } = saveWithHistory(dataSources, source, repo);
  await scheduler.runNow('backup.auto');
  expect(copies()).toEqual([1, 0]);

  // Two days later, the steps below write only what doesn't count as a change: a failed and a
  // successful sign-in, a remembered device, a job run, a sync without news and the backup
  // settings.
  core.setNow('2026-01-17T09:00:00.000Z');
  await core.call('auth.login', { username: owner.user.username, password: 'yanlış', rememberDays: null });
  await core.call('auth.login', { username: owner.user.username, password: TEST_PASSWORD, rememberDays: 7 });
  await core.request('isler.run', { jobId: 'backup.retention' });
  const sync = { dataSourceId, companyId, startedAt: TEST_TIME, triggeredBy: 'zamanlayici' } as const;
  insertSourceSync(repo, { ...sync, status: 'degisiklik_yok' });
  await core.request('yedek.saveSettings', { ...backups.settings(), secondaryDir });
  expect(await scheduler.runNow('backup.auto')).toMatchObject({
    status: 'atlandi',
    message: expect.stringContaining('hiçbir şey değişmediği'),
  });
  // The skipped run still brings the existing backup to the newly chosen second folder.
  expect(copies()).toEqual([1, 1]);
  await scheduler.runNow('alerts.scan');
  // The only backup is two days old, but the skipped run confirmed it as current, so it isn't
  // reported as stale.
  expect(listAlerts(core.database.db).filter(({ kind }) => kind === 'yedek')).toEqual([]);

  const [name = ''] = readdirSync(secondaryDir);
  // Without its file in the main folder the last backup no longer covers the data, so the next run
  // must take one although nothing changed.
  rmSync(join(core.paths.backupDir, name));
  expect(await backups.runAutomaticAsync('otomatik')).toMatchObject({ row: { status: 'tamam' } });
  await core.request('companies.create', { code: 'BORA', name: 'Bora' });
  core.setNow('2026-01-17T11:00:00.000Z');
  expect(await backups.runAutomaticAsync('kapanis')).toMatchObject({ row: { status: 'tamam' } });
  // The main folder holds the two backups of 17 January; the second still has the copy of the 15th
  // as well.
  expect(copies()).toEqual([2, 3]);
});

test('old automatic backups thin out: all of two days, one of each day of a week, one of each week before', async () => {
  const core = await testCore();
  const { backupDir } = core.paths;
  mkdirSync(backupDir, { recursive: true });
  // Every twelve hours until the morning of 15 January, a Thursday.
  for (let half = 0; half <= 80; half++) {
    // 81 files twelve hours apart reach back 40 days, to 6 December 2025.
    const at = new Date(Date.parse(TEST_TIME) - half * 12 * 3_600_000);
    writeFileSync(join(backupDir, `zevra-otomatik-${fileStamp(at)}.zvyedek`), '');
  }
  core.yonetim.backups.applyRetention();
  // One of the two groups is always undefined and joins as an empty text, so '-20251221-' gives
  // '1221'. Names without a date, such as the temporary folder, drop out.
  const days = readdirSync(backupDir).flatMap(
    (name) => /-2025(\d{4})-|-2026(\d{4})-/.exec(name)?.slice(1).join('') ?? [],
  );
  // Two days back from 09:00 on the 15th keeps all files since the 13th. The 8th to the 12th keep
  // one each. Before that only the Sundays 4 January, 28 December and 21 December remain, each the
  // last day of its week, and anything older is gone.
  expect(days).toEqual([
    '1221',
    '1228',
    '0104',
    '0108',
    '0109',
    '0110',
    '0111',
    '0112',
    '0113',
    '0113',
    '0114',
    '0114',
    '0115',
  ]);
});

test('one start with the clock far ahead removes no backup; a week of use later the old ones go again', async () => {
  const core = await testCore();
  const { backupDir } = core.paths;
  mkdirSync(backupDir, { recursive: true });
  for (let day = 1; day <= 15; day++)
    writeFileSync(join(backupDir, `zevra-otomatik-202601${String(day).padStart(2, '0')}-080000.zvyedek`), '');
  const removedOn = (day: string) => {
    core.setNow(`${day}T09:00:00.000Z`);
    return core.yonetim.backups.applyRetention().removed;
  };
  expect(removedOn('2026-01-15')).toBeGreaterThan(0);
  // Measured by this clock all files are far too old, but a sudden jump must not be believed.
  expect(removedOn('2027-06-01')).toBe(0);
  const days = Array.from({ length: 8 }, (_, index) => removedOn(`2026-01-${16 + index}`));
  // Back at the right time, retention holds off from 16 to 22 January and removes files again on
  // the 23rd, the eighth day.
  expect(days.map(Boolean)).toEqual([false, false, false, false, false, false, false, true]);
});
