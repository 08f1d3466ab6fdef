/*
 * Checks with the whole app that the current version ends up stored as seen, both when the user
 * leaves the dialog for all notes and when there is nothing to tell. The helper prepares the core,
 * the user and the page, and returns a reader of the stored version.
 */
import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../app/app.tsx';
import { connectPage } from '../app/testing/bridge.ts';

const user = userEvent.setup();

/** The window of someone who saw the news of `lastSeen` last. */
async function openAfter(lastSeen: string) {
  const core = await testCore();
  addUser(core, 'ada', { role: 'sahip', allCompanies: true });
  await (await core.signedIn('sahip')).call('companies.create', { code: 'A', name: 'A Ltd.' });
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD });
  // Must run before the render, as the app asks for the news once it is up. An UPDATE adds
  // nothing, so the row has to exist already.
  core.database.sqlite.exec(
    `UPDATE settings SET value_json = '{"lastSeenVersion":"${lastSeen}"}' WHERE key = 'whatsnew'`,
  );
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/yonetim/sirketler';
  render(<App />);
  return async () => (await core.request('surum.whatsNew', {})).lastSeenVersion;
}

test('the news of an update are shown once, and lead to all release notes', async () => {
  const lastSeen = await openAfter('0.0.1');
  await user.click(await screen.findByRole('button', { name: 'Tüm sürüm notları' }));
  await screen.findByRole('heading', { level: 1, name: 'Sürüm Notları' });
  await waitFor(async () => expect(await lastSeen()).toBe('1.0.0'));
  expect(screen.queryByTestId('yenilikler-diyalogu')).toBeNull();
});

test('an update without news counts as seen', async () => {
  const lastSeen = await openAfter('0.9.9');
  // Waiting for the mark first gives the next check its meaning: by then the news query has been
  // answered.
  await waitFor(async () => expect(await lastSeen()).toBe('1.0.0'));
  expect(screen.queryByTestId('yenilikler-diyalogu')).toBeNull();
});
