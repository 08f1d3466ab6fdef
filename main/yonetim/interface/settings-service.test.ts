/*
 * Checks how stored appearance settings are combined for a user and that a changed idle time
 * reaches sessions already open.
 */
import { expect, test } from 'vitest';
import { SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { putSetting } from '../../db/stores/settings.ts';
import { TEST_TIME, testCore } from '../../testing/test-core.ts';

test("a user's own look wins over the installation's, field by field", async () => {
  const core = await testCore();
  const { db } = core.database;
  // Writes settings straight to the store and without a user, so values can be placed there that
  // have not passed through the operations.
  const repo = { db, userId: null, username: null, now: TEST_TIME };
  const user = await core.signedIn('finans');
  putSetting(repo, SETTING_KEYS.uiDefaults, { theme: 'koyu', palette: 'bakir' });
  // `mor` is no known theme, so the installation's `koyu` shows through, while the valid palette
  // `zeytin` wins over `bakir`.
  putSetting(repo, SETTING_KEYS.userUi(user.user.id), { theme: 'mor', palette: 'zeytin' });

  expect(await user.call('settings.get', {})).toMatchObject({ theme: 'koyu', palette: 'zeytin' });
  await user.call('settings.updateTheme', { theme: 'acik' });
  // Saves a different field than the call before; the theme `acik` must survive it.
  await user.call('settings.updateUi', { sidebarMode: 'serbest' });
  expect(await user.call('settings.get', {})).toMatchObject({
    theme: 'acik',
    palette: 'zeytin',
    sidebarMode: 'serbest',
    menuPreset: 'tam',
  });
});

test('a new idle time locks the sessions that are open', async () => {
  const core = await testCore();
  const admin = await core.signedIn('yonetici');
  const set = (idleLockMinutes: number) => admin.call('settings.updateSession', { idleLockMinutes });
  await expect(set(0)).rejects.toMatchObject({ details: { issues: [{ path: 'idleLockMinutes' }] } });
  expect(await set(2)).toMatchObject({ idleLockMinutes: 2 });
  // The session was opened before the limit became two minutes, so this also shows that the new
  // limit applies without signing in again.
  core.setNow('2026-01-15T09:02:00.000Z');
  expect(await core.request('auth.heartbeat', {})).toEqual({ locked: true });
});
