/*
 * Tests which alerts reach the desktop, for whom and when: quiet hours, the limit per burst, the
 * companies a user may see, the installation's switch and the notice of a new version. Apart from
 * the plain check of quiet hours, each test gets a fresh core with a mocked `notify` from
 * `desktop`. Alerts are mostly raised straight in the store, and `shown` then runs `notifyNew` and
 * gives the titles.
 */
import { expect, test, vi } from 'vitest';
import { isQuietAt } from '#shared/bildirim/quiet-hours.ts';
import { systemContext } from '../db/history/save.ts';
import { listAlerts, raiseAlert } from '../db/stores/bildirim/alerts.ts';
import { testBooks } from '../testing/test-books.ts';
import { TEST_TIME, testCore } from '../testing/test-core.ts';

// The first range runs over midnight, so 23:30 and 06:30 both lie in it; its end, 07:00, is
// already outside.
test.each([
  ['22:00', '07:00', { '23:30': true, '06:30': true, '12:00': false, '07:00': false }],
  ['09:00', '17:00', { '12:00': true, '23:30': false }],
])('quiet hours from %s to %s', (start, end, times) => {
  for (const [time, quiet] of Object.entries(times))
    expect(isQuietAt({ enabled: true, start, end }, time), time).toBe(quiet);
});

async function desktop() {
  const notify = vi.fn();
  const core = await testCore({ platform: { notify } });
  // Clears the mock after reading, so each call gives only the titles notified since the one
  // before.
  const shown = () => {
    core.yonetim.alerts.notifyNew();
    const titles = notify.mock.calls.map(([notice]) => notice.title);
    notify.mockClear();
    return titles;
  };
  // The title also serves as `entityId`, so alerts with different titles have different sources.
  // Without a company an alert passes the filter by company for everybody.
  const raise = (title: string, severity: 'kritik' | 'uyari' = 'uyari', companyId: string | null = null) =>
    raiseAlert(systemContext(core.database.db, TEST_TIME), {
      companyId,
      kind: 'vade',
      entityTable: 'installments',
      entityId: title,
      severity,
      title,
    });
  return { core, raise, shown };
}

test('new alerts are shown once, the three most urgent ones, to whoever is signed in', async () => {
  const { core, raise, shown } = await desktop();
  for (const title of ['taksit 1', 'taksit 2', 'taksit 3']) raise(title);
  raise('geciken taksit', 'kritik');
  // With nobody signed in nothing is noted as shown, so the alerts still wait for the first user.
  expect(shown()).toEqual([]);
  await core.signedIn('personel');
  // Four are open and three fit. The critical one leads; which two of the equal ones follow is
  // left open.
  expect(shown()).toEqual(['geciken taksit', expect.any(String), expect.any(String)]);
  // The mark moved to the newest of all four, so the one cut off by the limit doesn't come later.
  expect(shown()).toEqual([]);
  // Noted while the computer's clock was ahead.
  core.database.sqlite.exec(
    `UPDATE settings SET value_json = '{"alertId":"7Z"}' WHERE key = 'notifications.state'`,
  );
  // A mark ahead of the alerts must not silence them: they count as new again, up to the limit.
  expect(shown()).toHaveLength(3);
});

test('nobody reads on his desktop of a company that he may not see, and whose alert it is where he sees several', async () => {
  const { core, raise, shown } = await desktop();
  const { company } = testBooks(core.database);
  const [own, other] = [company('ADA').id, company('BOR').id];
  await core.signedIn('personel', { companyIds: [own] });
  raise('kendi', 'uyari', own);
  raise('başkasının', 'kritik', other);
  raise('BOR: adıyla', 'kritik', other);
  // He sees one company only, so its name isn't put before the title.
  expect(shown()).toEqual(['kendi']);
  // Whoever comes after him at the same computer hears of the other one, too.
  await core.signedIn('yonetici', { companyIds: [own, other] });
  // The mark is kept per user, so `kendi` is new to this one. With two companies in sight the name
  // is added, except where the title already has it.
  expect(shown().toSorted()).toEqual(['ADA: kendi', 'BOR: adıyla', 'BOR: başkasının']);
});

test('quiet hours put desktop notifications off, the switch of the installation ends them', async () => {
  const { core, raise, shown } = await desktop();
  const owner = await core.signedIn('sahip');
  const none = { enabled: true, start: '09:00', end: '09:00', version: null };
  await expect(owner.call('bildirim.sessizSaatlerGuncelle', none)).rejects.toMatchObject({
    details: { issues: [{ path: 'end' }] },
  });
  // The refused call saved nothing, so this is still the first version and passes null; the next
  // change passes 1.
  await owner.call('bildirim.sessizSaatlerGuncelle', {
    enabled: true,
    start: '00:00',
    end: '23:59',
    version: null,
  });
  raise('sessiz');
  expect(shown()).toEqual([]);
  await owner.call('bildirim.sessizSaatlerGuncelle', {
    enabled: false,
    start: '00:00',
    end: '23:59',
    version: 1,
  });
  // Quiet hours return before the mark is moved, which is why the alert raised meanwhile still
  // appears.
  expect(shown()).toEqual(['sessiz']);
  await owner.call('bildirim.updateSettings', { windows: false });
  raise('kapalı');
  expect(shown()).toEqual([]);
  await owner.call('bildirim.updateSettings', { windows: true });
  raise('açık');
  // The installation's switch is checked after the mark is moved: `kapalı` was passed over for
  // good.
  expect(shown()).toEqual(['açık']);
});

test('one notice tells of the newest version until it is installed', async () => {
  const { core } = await desktop();
  const { alerts } = core.yonetim;
  const versions = () => listAlerts(core.database.db).map(({ entityId }) => entityId);
  for (const version of ['1.1.0', '1.2.0', '1.2.0']) alerts.raiseUpdateAvailable(version);
  expect(versions()).toEqual(['1.2.0']);
  // Three calls, two events: the repeated 1.2.0 opens nothing, so nothing is emitted for it.
  expect(core.events).toHaveLength(2);
  alerts.resolveUpdates('Program güncellendi.');
  expect(versions()).toEqual([]);
});
