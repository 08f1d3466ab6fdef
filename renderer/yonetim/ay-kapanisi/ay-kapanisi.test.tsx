/*
 * Checks in the rendered app, over a test core, that a closed three-month period closes March and
 * leaves April open, and that March cannot be reopened on its own.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('the months of a closed period are drawn as closed, and are reopened only with it', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: null });
  const year = new Date().getFullYear();
  const { id: companyId } = await core.request('companies.create', { code: 'ADA', name: 'Ada' });
  // Three months from January make March the last month covered and April the first one outside,
  // so the two buttons below test the period's edge.
  const { id } = await core.request('periods.create', { companyId, year, interimMonths: 3 });
  await core.request('periods.setStatus', { id, version: 1, status: 'kapali', reason: 'Beyanname verildi' });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/yonetim/ay-kapanisi';
  render(<App />);
  const march = await screen.findByRole('button', { name: `ADA Mart ${year}: kapalı` });
  // The tip is on the span around the button, hence the search upwards.
  expect(march.closest('[title]')?.getAttribute('title')).toContain(`${year} (3 aylık) mali dönemi`);
  screen.getByRole('button', { name: `ADA Nisan ${year}: açık` });

  // The button stays usable for such a month; the refusal comes after the reason has been
  // confirmed.
  const user = userEvent.setup();
  await user.click(march);
  await user.type(await screen.findByRole('textbox'), 'Düzeltme gerekli');
  await user.click(screen.getByRole('button', { name: 'Yeniden aç' }));
  await screen.findByText(/Önce dönemi gerekçe yazarak yeniden açın/);
});
