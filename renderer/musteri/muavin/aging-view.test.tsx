/*
 * Checks the aging screen in the running app, on ledgers imported into a test core. The cases
 * cover balances that are spread over several ledgers, a claim that was moved to another account,
 * and ledgers in a foreign currency. Each imports its ledgers first and then opens the route
 * through openAt, so the screen finds the data at its first query.
 */
import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import type { TestCore } from '#main/testing/test-core.ts';
import { importLedger, testCustomers } from '#main/testing/test-customers.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

/**
 * The order matters: the user has to exist before the login, and the bridge and the hash have to
 * be set before the render, because the app reads both as it starts.
 */
async function openAt(core: TestCore, route: string) {
  addUser(core, 'ada', { role: 'sahip', allCompanies: true });
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = route;
  render(<App />);
}

// Two ledgers hold 1.000,00 and 23,00 for the same account. Both the screen and the report have to
// show 1.023,00, which neither ledger gives alone.
test('the report of the aging reads the ledgers that the screen reads', async () => {
  const { core, companyId } = await testCustomers();
  for (const [date, amount] of [
    ['30.06.2025', '1.000,00'],
    ['31.12.2025', '23,00'],
  ])
    await importLedger(core, companyId, ['Tarih;Hesap Kodu;Borç;Alacak', `${date};120.01;${amount};`]);
  await openAt(core, '/musteri/cari-yaslandirma');
  await screen.findByRole('row', { name: /120\.01.*1\.023,00/ });
  await userEvent.click(screen.getByTestId('rapor-al'));
  // The report is an HTML document in the srcdoc of an iframe, which queries on the screen don't
  // look into, so the attribute is read.
  await waitFor(() => expect(document.querySelector('iframe')?.getAttribute('srcdoc')).toContain('1.023,00'));
});

// The second voucher moves the 70,00 from 120.01 to 128.01, so 120.01 nets to zero and the debt
// stands on the other code.
test('a customer’s file shows a debt that is in dispute', async () => {
  const { core, owner, companyId, customerId } = await testCustomers();
  await importLedger(core, companyId, [
    'Tarih;Fiş No;Hesap Kodu;Hesap Adı;Borç;Alacak',
    '30.06.2025;1;120.01;Çelik Yapı;70,00;',
    '31.12.2025;2;120.01;Çelik Yapı;;70,00',
    '31.12.2025;2;128.01;Çelik Yapı;70,00;',
  ]);
  // Only 120.01 is linked to the customer, yet the row expected below is that of 128.01.
  await owner.call('musteri.ledgerLinkSave', { customerId, counterpartyCode: '120.01' });
  await openAt(core, `/musteri/dosya?id=${customerId}&sekme=cari`);
  await screen.findByRole('row', { name: /128\.01.*70,00/ });
});

// The screen opens on the lira ledger. Choosing the dollar entry has to add up both dollar
// ledgers: 500,00 + 70,00 = 570,00.
test('the ledgers in dollars are chosen together', async () => {
  const { core, companyId } = await testCustomers();
  const head = 'Tarih;Hesap Kodu;Borç;Alacak';
  await importLedger(core, companyId, [head, '30.06.2025;120.01;1.000,00;']);
  for (const line of ['30.06.2025;120.02;500,00;', '30.11.2025;120.02;70,00;'])
    await importLedger(core, companyId, [head, line], { currency: 'USD' });
  await openAt(core, '/musteri/cari-yaslandirma');
  await screen.findByRole('row', { name: /120\.01.*1\.000,00/ });
  await userEvent.click(screen.getByLabelText('Muavin'));
  await userEvent.click(await screen.findByRole('option', { name: /USD muavinleri/ }));
  await screen.findByRole('row', { name: /120\.02.*570,00/ });
});
