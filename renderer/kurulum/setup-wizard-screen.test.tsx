/*
 * Runs the whole app against a test core, from the button press to the stored record. openWizard
 * prepares the users and a company, connects the page to the core's router and renders the app at
 * the wizard's address. The tests then act through visible roles and texts, and use the returned
 * core to change data without the page knowing.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../app/app.tsx';
import { connectPage } from '../app/testing/bridge.ts';

const user = userEvent.setup();
const press = async (name: string) => user.click(await screen.findByRole('button', { name }));
const WIZARD = '/analiz/kurulum-sihirbazi';

/**
 * The company is created by 'ada' before the user under test signs in, because 'okur' has only the
 * role of a viewer. The address is set before rendering, so the app opens directly at the wizard.
 */
async function openWizard(username = 'ada') {
  const core = await testCore();
  addUser(core, 'ada');
  addUser(core, 'okur', { role: 'izleyici', allCompanies: true });
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD });
  await core.request('companies.create', { code: 'A', name: 'A Ltd.' });
  await core.call('auth.login', { username, password: TEST_PASSWORD });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = WIZARD;
  render(<App />);
  return core;
}

test('a wizard that was put off opens where it was left, and goes on saving', async () => {
  await openWizard();
  await press('Başlayalım');
  await screen.findAllByText('Şirket ve dönem');
  await press('Daha sonra');
  await screen.findByRole('heading', { level: 1, name: /Şirketler/ });

  // The popstate event is sent by hand so that the router takes notice of the changed hash.
  window.location.hash = WIZARD;
  window.dispatchEvent(new PopStateEvent('popstate'));
  // The first step has no "Geri", so finding it proves that the wizard resumed at the company
  // step. Pressing it saves once more, which works only with the current version of the record.
  await press('Geri');
  await screen.findByRole('button', { name: 'Başlayalım' });
});

test('after a conflict the record is read anew, so the second try is saved', async () => {
  const core = await openWizard();
  await screen.findByRole('button', { name: 'Başlayalım' });
  const { step, version } = await core.request('kaynak.kurulum', {});
  // Saves past the page, which now holds an outdated version, as if another session had been at
  // work.
  await core.request('kaynak.kurulumKaydet', { step, version, origins: [], sourceIds: [], summary: [] });

  await press('Başlayalım');
  // The wizard stays on its first step, as it moves only after a successful save; that is why the
  // same button can be pressed again.
  await screen.findByText(/başka bir oturum/);
  await press('Başlayalım');
  await screen.findByRole('button', { name: 'Geri' });
});

test('a closed company is not offered: nothing can be added to it', async () => {
  const core = await openWizard();
  const { id } = await core.request('companies.create', { code: 'B', name: 'B Ltd.' });
  // A freshly created company has version 1, which the change of status must name.
  await core.request('companies.setStatus', { id, version: 1, status: 'kapali', reason: 'Tasfiye edildi' });
  await press('Başlayalım');
  await user.click(await screen.findByRole('combobox', { name: 'Şirket' }));
  // Waiting for the active company first makes sure the list is open; otherwise the absence of the
  // other would prove nothing.
  await screen.findByRole('option', { name: 'A Ltd.' });
  expect(screen.queryByRole('option', { name: 'B Ltd.' })).toBeNull();
});

test('open periods are offered, and the screen to which it leads works on the chosen one', async () => {
  const core = await openWizard();
  const [company] = await core.request('companies.list', {});
  const companyId = company?.id ?? '';
  const add = (year: number) => core.request('periods.create', { companyId, year, interimMonths: 12 });
  // Only the id of 2023 is kept, since this is the period that gets closed.
  const { id } = await add(2023);
  await core.request('periods.setStatus', { id, version: 1, status: 'kapali', reason: 'Kesinleşti' });
  for (const year of [2024, 2025]) await add(year);
  await press('Başlayalım');
  await user.click(await screen.findByRole('combobox', { name: 'Dönem' }));
  // The earlier of the two open years is picked, so that 2024 at the end comes from the choice and
  // not from a preference for the latest year.
  const chosen = await screen.findByRole('option', { name: '2024' });
  expect(screen.queryByRole('option', { name: '2023' })).toBeNull();
  await user.click(chosen);
  await press('Daha sonra');
  await screen.findByRole('heading', { level: 1, name: /Şirketler/ });
  // Leaving the wizard hands its company and period to the app, whose period button now shows the
  // chosen year.
  await screen.findByRole('button', { name: /^Dönem.*2024/ });
});

test('who may only read is told so at once, not by the first step', async () => {
  await openWizard('okur');
  // The notice takes the place of the wizard, so its first button must be missing as well.
  await screen.findByText('Kurulum sihirbazını kullanma yetkiniz yok');
  expect(screen.queryByRole('button', { name: 'Başlayalım' })).toBeNull();
});
