/*
 * Mounts the whole app on a test core and checks that an account ticked under one search stays
 * chosen under the next. The page talks to the core's router through the bridge, so the letters
 * made by the click are real records that the last lines read back.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { importLedger, TEST_LEDGER, testCustomers } from '#main/testing/test-customers.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('accounts that were found by one search after the other get their letters together', async () => {
  const { core, owner, companyId, periodId } = await testCustomers();
  await importLedger(core, companyId, TEST_LEDGER);
  addUser(core, 'ada', { role: 'sahip', allCompanies: true });
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/musteri/cari-mutabakat';
  render(<App />);
  await userEvent.click((await screen.findAllByRole('button', { name: 'Mektup hazırla' }))[0] as HTMLElement);
  const search = await screen.findByLabelText('Cari ara');
  // Typing the second name filters the first account out of the table, so its tick can only
  // survive in the selection itself.
  for (const name of ['Çelik Yapı', 'Demir Gıda']) {
    await userEvent.clear(search);
    await userEvent.type(search, name);
    await userEvent.click(await screen.findByRole('checkbox', { name: `${name} satırını seç` }));
  }
  // The search still holds "Demir Gıda" here, so of the 2 ticked accounts the 1 out of sight is
  // "Çelik Yapı".
  expect(screen.getByText('2 cari seçili, 1 tanesi aramada görünmüyor')).toBeTruthy();
  await userEvent.click(screen.getByRole('button', { name: '2 mektubu hazırla' }));
  await screen.findByText('2 mektup hazırlandı.');
  const { items } = await owner.call('cariMutabakat.liste', { companyId, periodId });
  expect(items).toHaveLength(2);
});
