import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { importLedger, testCustomers } from '#main/testing/test-customers.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('the report of the aging reads the ledgers that the screen reads', async () => {
  const { core, companyId } = await testCustomers();
  for (const [date, amount] of [
    ['30.06.2025', '1.000,00'],
    ['31.12.2025', '23,00'],
  ])
    await importLedger(core, companyId, ['Tarih;Hesap Kodu;Borç;Alacak', `${date};120.01;${amount};`]);
  addUser(core, 'ada', { role: 'sahip', allCompanies: true });
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/musteri/cari-yaslandirma';
  render(<App />);
  await screen.findByRole('row', { name: /120\.01.*1\.023,00/ });
  await userEvent.click(screen.getByTestId('rapor-al'));
  await waitFor(() => expect(document.querySelector('iframe')?.getAttribute('srcdoc')).toContain('1.023,00'));
});
