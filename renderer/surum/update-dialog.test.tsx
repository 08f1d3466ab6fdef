/*
 * Runs the whole app against a test core whose updater is faked, and checks that installing waits
 * for the user's answer about unsaved entries. The offer is checked and downloaded through the
 * core first, then an emitted event tells the page of it, so the dialog opens with its install
 * button already there.
 */
import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { registerForm } from '#kit/form/open-forms.ts';
import { disabledUpdater } from '#main/runtime/platform/updater.ts';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../app/app.tsx';
import { connectPage } from '../app/testing/bridge.ts';

test('an update is installed over unsaved entries only when the user gives them up', async () => {
  let installs = 0;
  const version = '1.4.0';
  const offer = { version, message: '', releaseNotes: null, sizeBytes: null, releaseDate: null };
  const updater = {
    ...disabledUpdater,
    check: async () => ({ status: 'yeni_surum', ...offer }) as const,
    download: async () => ({ status: 'indirildi', version, message: '' }) as const,
    // The counter rises before the comparison, so the answer is true from the first call on.
    install: async () => ++installs > 0,
  };
  const core = await testCore({ platform: { updater } });
  addUser(core, 'ada', { role: 'sahip', allCompanies: true });
  await (await core.signedIn('sahip')).call('companies.create', { code: 'A', name: 'A Ltd.' });
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD });
  const page = connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/yonetim/sirketler';
  render(<App />);
  await screen.findByRole('heading', { level: 1 });
  await core.request('guncelleme.check', {});
  await core.request('guncelleme.download', {});
  page.emit('update.available', {});

  // The text given here is the one that the question must show when the install button is clicked.
  const saved = registerForm({ unsaved: 'Formda değişiklikler var.', lostBy: 'ekran' });
  const user = userEvent.setup();
  await user.click(await screen.findByRole('button', { name: 'Kur ve yeniden başlat' }));
  await screen.findByText('Formda değişiklikler var.');
  // The question is still open at this point, so an install counted now would have run before the
  // user's answer.
  expect(installs).toBe(0);
  await user.click(screen.getByRole('button', { name: 'Değişiklikleri bırak' }));
  await waitFor(() => expect(installs).toBe(1));
  saved();
});
