/*
 * Runs menu changes through the router and checks which overrides stay stored, how the version
 * grows and which changes are refused with which code.
 */
import { expect, test } from 'vitest';
import { testCore } from '../../testing/test-core.ts';

test('closing and reopening a heading leaves only what differs from the defaults', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const set = (groupId: 'banka' | 'tesvik', enabled: boolean) =>
    owner.call('menu.update', { groupId, enabled });

  expect((await set('banka', false)).groups).toEqual({ banka: false });
  expect((await set('tesvik', true)).groups).toEqual({ banka: false, tesvik: true });
  // `banka` is open by default, so opening it again removes its entry. `tesvik` is closed by
  // default, so opening it had to be stored, and closing it stores false.
  expect((await set('banka', true)).groups).toEqual({ tesvik: true });
  expect((await set('tesvik', false)).groups).toEqual({ tesvik: false });
  expect(core.events.at(-1)).toEqual({ event: 'settings.changed', payload: { key: 'menu.config' } });

  // Four changes came before, each raising the version by one from 0, so 4 is current and this
  // change makes it 5. A section is stored under "heading/section".
  const closed = await owner.call('menu.update', {
    groupId: 'analiz',
    sectionId: 'grup',
    enabled: false,
    expectedVersion: 4,
  });
  expect(closed).toMatchObject({ sections: { 'analiz/grup': false }, version: 5 });
});

// A locked heading is refused whichever way it is switched. The stale case expects version 3 where
// nothing has been saved yet, which counts as version 0.
test.each([
  ['a locked heading, even to open it', 'sahip', { groupId: 'yonetim', enabled: true }, 'DOGRULAMA'],
  [
    'the section of the menu screen',
    'sahip',
    { groupId: 'yonetim', sectionId: 'menu', enabled: false },
    'DOGRULAMA',
  ],
  [
    'a section of another heading',
    'sahip',
    { groupId: 'veri', sectionId: 'oranlar', enabled: false },
    'DOGRULAMA',
  ],
  ['a stale version', 'sahip', { groupId: 'banka', enabled: false, expectedVersion: 3 }, 'SURUM_CAKISMASI'],
  ['a user who does not manage', 'finans', { groupId: 'banka', enabled: false }, 'YETKI_YOK'],
] as const)('the menu refuses %s', async (_, role, input, code) => {
  // A new core for each row keeps the stored menu empty, which the stale version relies on.
  const core = await testCore();
  const user = await core.signedIn(role);
  await expect(user.call('menu.update', input)).rejects.toMatchObject({ code });
});
