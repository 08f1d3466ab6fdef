/*
 * Drives the rendered app against a test core, from picking a CSV file to an instalment marked as
 * paid. The page's calls are dispatched to the core's router, so screens, contracts and stored
 * data are exercised together. The steps build on each other and can't be reordered.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { saveWithHistory } from '#main/db/history/save.ts';
import { bankAccounts } from '#main/db/schema/index.ts';
import { testCash } from '#main/testing/test-cash.ts';
import { testFolder } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

const user = userEvent.setup();

/**
 * Waits until exactly one element matches and is enabled, then clicks it. Wizard buttons stay
 * disabled while a step is incomplete or its preview loads, so clicking at once would be
 * unreliable.
 */
async function click(name: string | RegExp, role = 'button') {
  const enabled = () => {
    const element = screen.getByRole(role, { name });
    expect(element.matches(':disabled, [aria-disabled=true]')).toBe(false);
    return element;
  };
  await user.click(await vi.waitFor(enabled));
}

test('a statement goes from the upload screen to a booked instalment', async () => {
  const { core, repo, companyId, bankId, installment } = await testCash();
  await core.request('companies.create', { code: 'BASKA', name: 'Başka' });
  // The last four digits equal the end of the IBAN in the file below, which lets the wizard
  // preselect this account.
  saveWithHistory(
    bankAccounts,
    { companyId, bankId, label: 'Vadesiz', ibanLast4: '5667', currency: 'TRY' },
    repo,
  );
  // 600_00 is in minor units, so it equals the -600 in the local amount column, on the same date
  // as the movement.
  const { productId } = installment('2026-01-12', 600_00);
  const path = join(testFolder(), 'ekstre.csv');
  // The two amount columns, -15 and -600, make the file readable in more than one way, which
  // forces the choice made further down.
  writeFileSync(
    path,
    'TR330006100519786457845667\nİşlem Tarihi;Açıklama;Döviz Tutar;Yerel Tutar\n12.01.2026;Kredi taksiti;-15;-600',
  );
  // Queues the path that the file dialog of the test shell will return.
  core.shell.picks.push([path]);
  addUser(core, 'ada', { role: 'sahip', allCompanies: true });
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/veri/belge-yukle';
  render(<App />);

  await click('Dosya seç');
  await click('Devam et');
  await screen.findAllByText('ekstre.csv');
  await click('İleri');
  // The file's heading names the account.
  await click('İleri');
  await click('Okunacak hareketler', 'combobox');
  await click(/^Yerel Tutar/, 'option');
  for (const name of ['İleri', 'İleri', 'Uygula']) await click(name);
  await user.click(await screen.findByText('Taksit ödemesini kaydet'));
  await click('Uygula');
  await screen.findByText(/Uygulandı · 15\.01\.2026/);
  expect(await core.request('installments.list', { companyId, productId })).toMatchObject({
    installments: [{ status: 'odendi' }],
  });

  // After switching to the other company, the opened statement must be gone and that company's
  // empty list shown.
  await click(/^Ada$|Ada ·|· Ada|Ada/);
  await click(/Başka/, 'menuitemradio');
  await screen.findByText('Ekstre yüklenmemiş');
  expect(screen.queryByText(/Uygulandı/)).toBeNull();
});
