/*
 * Runs the whole app for a logged-in user: a company is created and closed through the core, then
 * activated again by clicks on the companies screen. The result is read back from the core and not
 * from the page.
 */
import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../../app/app.tsx';
import { connectPage } from '../../../app/testing/bridge.ts';

test('a closed company is opened again on the screen to which its refusals lead', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: null });
  const { id } = await core.request('companies.create', { code: 'ADA', name: 'Ada' });
  await core.request('companies.setStatus', { id, version: 1, status: 'kapali', reason: 'Faaliyeti bitti' });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/veri/sirketler';
  render(<App />);
  const user = userEvent.setup();
  await user.click(await screen.findByRole('button', { name: 'Etkinleştir' }));
  await user.type(await screen.findByLabelText(/^Gerekçe/), 'Son beyannameler');
  // The dialog's confirm button has the same label as the one on the card, so the last match is
  // taken, the dialog being drawn after it.
  await user.click(screen.getAllByRole('button', { name: 'Etkinleştir' }).at(-1) ?? document.body);
  await waitFor(async () => expect((await core.request('companies.get', { id })).status).toBe('aktif'));
});
