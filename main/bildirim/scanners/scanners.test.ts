/*
 * Runs the alert scan of a whole test core against a clock that the tests move by hand. Most tests
 * follow one pattern: write the rows that a scanner looks at, scan at a chosen hour and compare
 * the open alerts. Hours count from TEST_TIME, and the steps of a test build on each other, since
 * alerts and closings from earlier scans stay in the database.
 */
import { expect, test } from 'vitest';
import { LOGIN_MAX_FAILURES } from '#shared/access/sign-in.ts';
import { YONETIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { companies, dataSources, users } from '../../db/schema/index.ts';
import { listAlerts } from '../../db/stores/bildirim/alerts.ts';
import { upsertFindings } from '../../db/stores/bulgu/write-findings.ts';
import { insertSourceSync } from '../../db/stores/kaynak/source-syncs.ts';
import { putSetting } from '../../db/stores/settings.ts';
import { recordLoginAttempt } from '../../db/stores/users/sign-in.ts';
import { getUser } from '../../db/stores/users/users.ts';
import { insertBackupLog } from '../../db/stores/yedek/backup-log.ts';
import { testBooks } from '../../testing/test-books.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';
import { upsertAlert } from '../raise.ts';

/** A core whose clock is moved by hours, with the alerts that a scan leaves open. */
async function scene() {
  const core = await testCore();
  const { db } = core.database;
  const time = (hours: number) => new Date(Date.parse(TEST_TIME) + hours * 3_600_000).toISOString();
  return {
    core,
    db,
    time,
    // Writes as of the given hour without moving the core's clock; only alertsAt does that.
    repoAt: (hours: number) => systemContext(db, time(hours)),
    // The clock stays at this hour afterwards, so what a user closes next is closed at the hour of
    // the last scan. Hours may also go backwards.
    async alertsAt(hours: number) {
      core.setNow(time(hours));
      await core.yonetim.alerts.scan();
      return listAlerts(db).map(({ title, body }) => `${title}: ${body}`);
    },
  };
}

test('automatic backups that fail or stay away are told until one succeeds', async () => {
  const { core, db, time, repoAt, alertsAt } = await scene();
  const log = (hours: number, status: 'tamam' | 'hata', message: string | null = null) =>
    insertBackupLog(db, { at: time(hours), kind: 'otomatik', status, message });
  expect(await alertsAt(0)).toEqual([]);
  log(0, 'tamam');
  // Noted while the clock was a year ahead.
  log(365 * 24, 'tamam');
  expect(await alertsAt(23)).toEqual([]);
  // The last backup that counts is now 25 hours old. The one dated a year ahead must not hide
  // that.
  expect(await alertsAt(25)).toEqual([expect.stringContaining('24 saatten eski')]);
  log(25, 'hata', 'Diskte yer yok.');
  // Still one alert: the failure takes the place of the text about the old backup.
  expect(await alertsAt(25)).toEqual([expect.stringContaining('başarısız oldu: Diskte yer yok. Yedekleme')]);
  // A user who closes it hears of it again when a further week has gone by without a backup.
  const user = await core.signedIn('sahip');
  const [{ id = '', version = 0 } = {}] = listAlerts(db);
  await user.call('bildirim.close', { id, version });
  // Closed at hour 25, it may return from hour 25 + 168 = 193. Hour 168 is still too early.
  expect(await alertsAt(7 * 24)).toEqual([]);
  expect(await alertsAt(25 + 7 * 24)).toHaveLength(1);
  // With automatic backups switched off there is nothing to wait for, so the alert goes although
  // no backup has succeeded.
  putSetting(repoAt(25), YONETIM_SETTING_KEYS.backup, { autoEnabled: false });
  expect(await alertsAt(25 + 7 * 24)).toEqual([]);
});

test('failed sign-ins are told from the number that locks a user out', async () => {
  const { db, alertsAt } = await scene();
  const fail = () => recordLoginAttempt(db, { username: 'ayse', at: TEST_TIME, ok: false, reason: 'parola' });
  // Starts at 1 and so stops one failure short of the limit; the single call after the first scan
  // reaches it.
  for (let n = 1; n < LOGIN_MAX_FAILURES; n++) fail();
  expect(await alertsAt(1)).toEqual([]);
  fail();
  expect(await alertsAt(1)).toEqual([expect.stringContaining(`${LOGIN_MAX_FAILURES} başarısız giriş`)]);
  // The failures date from hour 0 and are more than a day old by now.
  expect(await alertsAt(25)).toEqual([]);
  // These were made while the clock was ahead.
  expect(await alertsAt(-1)).toEqual([]);
});

test('a changed password is told for a day; the first one of a new user is no change', async () => {
  const { core, db, time, repoAt, alertsAt } = await scene();
  await core.signedIn('personel', { id: 'ayse', passwordChangedAt: TEST_TIME });
  // The user was created with a password date that lies within the last day, yet no alert may come
  // of it.
  expect(await alertsAt(1)).toEqual([]);
  const { id = '', version = 0 } = getUser(db, 'ayse') ?? {};
  // Saving needs the version that the row has now; the second change below passes the next one.
  saveWithHistory(users, { id, version, passwordChangedAt: time(2) }, repoAt(2));
  expect(await alertsAt(3)).toEqual([expect.stringContaining('AYSE kullanıcısının parolası değişti')]);

  // Whoever has read it learns of the next change, too.
  const owner = await core.signedIn('sahip');
  const [first] = listAlerts(db);
  await owner.call('bildirim.markRead', { id: first?.id ?? '', version: 1 });
  // A scan without news must leave the read alert as read.
  await alertsAt(4);
  expect(listAlerts(db)).toMatchObject([{ status: 'okundu' }]);
  saveWithHistory(users, { id, version: version + 1, passwordChangedAt: time(5) }, repoAt(5));
  await alertsAt(6);
  // The change at hour 5 is news to somebody who read about the one at hour 2, so the alert stands
  // open as unread again.
  expect(listAlerts(db)).toMatchObject([{ status: 'acik' }]);
  // The latest change, at hour 5, is 25 hours old.
  expect(await alertsAt(30)).toEqual([]);
});

test('a source whose last reading failed is told until it is read again or no longer scheduled', async () => {
  const { core, db, time, repoAt, alertsAt } = await scene();
  const repo = repoAt(0);
  const { id: companyId } = saveWithHistory(companies, { code: 'ADA', name: 'Ada' }, repo);
  const source = saveWithHistory(
    dataSources,
    { companyId, name: 'Zirve', program: 'zirve', host: 'sunucu', schedule: 'gunluk' },
    repo,
  );
  // Adds one reading to the log of the source. The latest one decides, so a success at hour 3 ends
  // the alert about the failure at hour 1.
  const sync = (hours: number, status: 'basarili' | 'hata') =>
    insertSourceSync(repo, {
      companyId,
      dataSourceId: source.id,
      startedAt: time(hours),
      status,
      triggeredBy: 'zamanlayici',
      message: status === 'hata' ? 'Sunucu yanıt vermedi.' : null,
    });
  sync(1, 'hata');
  expect(await alertsAt(2)).toEqual([expect.stringContaining('tamamlanamadı: Sunucu yanıt vermedi. Veri >')]);
  sync(3, 'basarili');
  expect(await alertsAt(4)).toEqual([]);
  sync(5, 'hata');
  expect(await alertsAt(6)).toHaveLength(1);
  const user = await core.signedIn('sahip');
  const [{ id = '', version = 0 } = {}] = listAlerts(db);
  await user.call('bildirim.close', { id, version });
  // Closed at hour 6, the alert keeps quiet until hour 6 + 168 = 174. The failed reading is still
  // the last one, so it is told again then.
  expect(await alertsAt(7 * 24)).toEqual([]);
  expect(await alertsAt(6 + 7 * 24)).toHaveLength(1);
  // The last reading remains a failed one; taking the source off its schedule is enough to end the
  // alert.
  saveWithHistory(dataSources, { id: source.id, version: source.version, schedule: 'kapali' }, repo);
  expect(await alertsAt(7 + 7 * 24)).toEqual([]);
});

test('a year that began is told as long as only the one before is read by itself', async () => {
  const { core, db, repoAt, alertsAt } = await scene();
  const books = testBooks(core.database);
  const { id: companyId } = books.company('ADA');
  const repo = repoAt(0);
  // Each source is tied to one period through its options, which is how the scan can tell which
  // year it reads.
  const scheduled = (year: number) =>
    saveWithHistory(
      dataSources,
      {
        companyId,
        name: `Zirve ${year}`,
        program: 'zirve',
        host: 'sunucu',
        schedule: 'gunluk',
        optionsJson: JSON.stringify({ schedulePeriodId: books.period(companyId, year).id }),
      },
      repo,
    );
  scheduled(2025);
  expect(await alertsAt(1)).toEqual([expect.stringContaining('2025 dönemini okumayı sürdürüyor')]);
  // The title names the year that began, while the body names the period still being read.
  expect(listAlerts(db)[0]?.title).toMatch(/^2026 /);
  // The source for 2025 stays scheduled; a second one that reads 2026 settles the matter.
  scheduled(2026);
  expect(await alertsAt(2)).toEqual([]);
});

test('a damaged data file is told until a later check is clean; the file is read once a day', async () => {
  const { repoAt, alertsAt } = await scene();
  // A planted result stands in for real damage, as the file of the test core is sound.
  const found = { at: repoAt(0).now, problems: ['Tree 3 page 6 is broken'] };
  putSetting(repoAt(0), 'notifications.integrity', found);
  // The result is 23 hours old and still holds, so the file is not read and the planted problem is
  // told.
  expect(await alertsAt(23)).toEqual([expect.stringContaining('ilki: Tree 3 page 6 is broken')]);
  // At exactly 24 hours the check is due again. It reads the real file, finds nothing and
  // overwrites the planted result.
  expect(await alertsAt(24)).toEqual([]);
  // Noted while the clock was a year ahead.
  putSetting(repoAt(24), 'notifications.integrity', { ...found, at: repoAt(365 * 24).now });
  // Had the result from the future been accepted, its problem would be told here. The file is
  // checked again instead.
  expect(await alertsAt(25)).toEqual([]);
});

test('a scanner that fails keeps no other from running', async () => {
  const { core, alertsAt } = await scene();
  const { alerts, scheduler } = core.yonetim;
  alerts.registerScanner({
    id: 'bozuk',
    title: 'Bozuk tarama',
    scan() {
      throw new Error('kopuk');
    },
  });
  // Registered after the failing scanner, so its alert shows that the scan went on past the error.
  alerts.registerScanner({
    id: 'vade',
    title: 'Vade taraması',
    scan: (repo) =>
      upsertAlert(repo, {
        kind: 'oneri',
        entityTable: 'companies',
        severity: 'uyari',
        title: 'Vadesi geldi',
      }),
  });
  expect(await alertsAt(0)).toHaveLength(1);
  expect(core.events).toContainEqual({ event: 'alert.raised', payload: { count: 1 } });
  // The alert of the second scanner is open already, so this run counts no new one. The run is
  // reported as partial and names the failed scanner by its title.
  expect(await scheduler.runNow('alerts.scan')).toMatchObject({
    status: 'kismen',
    message: 'Yeni uyarı yok. Tamamlanamayan taramalar: Bozuk tarama.',
  });
});

test('how many alerts a scan opened for all companies is told only to whom sees them all', async () => {
  const core = await testCore();
  // Writes no alert at all: the number in the message comes from what the scanners return.
  core.yonetim.alerts.registerScanner({ id: 'deneme', title: 'Deneme', scan: () => 25 });
  const owner = await core.signedIn('sahip');
  const { message } = await owner.call('isler.run', { jobId: 'alerts.scan' });
  expect(message).toBe('Uyarılar tarandı. 25 yeni uyarı açıldı.');
  // This user sees only some of the companies. He may learn that the scan ran, but not a count
  // that covers the others.
  const clerk = await core.signedIn('yonetici', { allCompanies: false });
  const told = JSON.stringify(await clerk.call('isler.list', {}));
  expect(told).toContain('Uyarılar tarandı.');
  expect(told).not.toContain('25 yeni');
});

test('a company with severe open findings has one alert that follows their number', async () => {
  const { core, db, repoAt, alertsAt } = await scene();
  const ada = saveWithHistory(companies, { code: 'ADA', name: 'Ada' }, repoAt(0));
  // Replaces the company's findings as a whole: with resolveMissing, whatever a call leaves out
  // counts as resolved. Fingerprints are numbered by severity, so "yuksek-0" is the same finding
  // in every call that has at least one of that severity.
  const find = (hours: number, counts: Partial<Record<'kritik' | 'yuksek' | 'orta', number>>) => {
    const source = { companyId: ada.id, periodId: null, sourceType: 'veri_kalitesi', scopeKey: '' } as const;
    const texts = { title: '', description: '', action: '', figuresJson: '[]', groupCode: 'veri' };
    const none = { runId: `${hours}`, subType: null, sourceRef: null, basis: null };
    const items = (['kritik', 'yuksek', 'orta'] as const).flatMap((severity) =>
      Array.from({ length: counts[severity] ?? 0 }, (_, n) => ({
        ...source,
        ...texts,
        ...none,
        severity,
        fingerprint: `${severity}-${n}`,
      })),
    );
    upsertFindings(repoAt(hours), { ...source, resolveMissing: true, items });
  };
  const severities = () => listAlerts(db).map(({ severity }) => severity);
  find(0, { kritik: 2, yuksek: 3, orta: 1 });
  // The finding of severity "orta" is left out of the count, and one critical finding is enough to
  // make the whole alert critical.
  expect(await alertsAt(1)).toEqual([
    expect.stringContaining('ADA · açık 2 kritik ve 3 yüksek önemli bulgu var: Risk Masası'),
  ]);
  expect(severities()).toEqual(['kritik']);
  find(2, { yuksek: 1, orta: 1 });
  expect(await alertsAt(3)).toEqual([expect.stringContaining('açık 1 yüksek önemli bulgu var')]);
  // With the critical findings gone, the same alert falls back to a warning.
  expect(severities()).toEqual(['uyari']);

  // A user who closes it hears of it again when more has come, or the same after it was gone.
  const user = await core.signedIn('sahip');
  // Reads the id and version afresh, because scans in between may have updated the alert or opened
  // another.
  const close = async () => {
    const [alert] = listAlerts(db);
    await user.call('bildirim.close', { id: alert?.id ?? '', version: alert?.version ?? 0 });
  };
  await close();
  // The same single finding is no reason to open the closed alert again.
  expect(await alertsAt(4)).toEqual([]);
  find(4, { yuksek: 2 });
  expect(await alertsAt(4)).toEqual([expect.stringContaining('açık 2 yüksek')]);
  await close();
  // The total stays at two, but a critical finding has replaced one of the others, and that is
  // news.
  find(4, { yuksek: 1, kritik: 1 });
  // Storing findings opens nothing by itself; the alert waits for the next scan.
  expect(severities()).toEqual([]);
  expect(await alertsAt(4)).toEqual([expect.stringContaining('açık 1 kritik')]);
  await close();
  find(4, {});
  // This scan sees the company without findings. After it, the return of a finding known from
  // before is told like a new one.
  expect(await alertsAt(4)).toEqual([]);
  find(4, { yuksek: 1 });
  expect(await alertsAt(4)).toHaveLength(1);
  // The finding is still open, but an archived company keeps no alert.
  saveWithHistory(companies, { id: ada.id, version: ada.version, status: 'arsiv' }, repoAt(4));
  expect(await alertsAt(5)).toEqual([]);
});
