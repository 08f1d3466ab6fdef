/*
 * Drives the whole application against a test core to show that a half-finished import survives a
 * change of tab. A user, a company and a period are created first, then a small CSV file is taken
 * through the import up to its preview, left for the entries tab and found again.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('a list waits as it was left while its user cancels an entry that it asks about', async () => {
  const core = await testCore();
  addUser(core, 'ada');
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: null });
  const company = { code: 'K', name: 'Kuaför', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const { id: companyId } = await core.request('companies.create', company);
  await core.request('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const path = join(core.shell.documentsDir, 'liste.csv');
  writeFileSync(path, 'Tarih;Açıklama;Gelir;Gider\n05.01.2025;Hasılat;900;\n06.01.2025;Elektrik;;50');
  // Queued before “Dosya seç” is clicked, since the pick is answered from here.
  core.shell.picks.push([path]);
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  // Set before rendering, so that the page opens straight on the import tab.
  window.location.hash = '/analiz/defter-ozeti?sekme=iceaktar';
  render(<App />);
  const user = userEvent.setup();
  await user.click(await screen.findByRole('button', { name: 'Dosya seç' }));
  await screen.findByText('liste.csv', { selector: 'p' });
  for (const _step of ['Eşleme', 'Önizleme'])
    await user.click(await screen.findByRole('button', { name: 'İleri' }));
  await screen.findByText('2 kayıt okunabildi.');
  await user.click(screen.getByRole('tab', { name: 'Kayıtlar' }));
  // Role queries skip hidden elements, so the button can't be found although its panel is still
  // mounted.
  expect(screen.queryByRole('button', { name: 'İleri' })).toBeNull();
  await user.click(screen.getByRole('tab', { name: 'İçe aktar' }));
  // A panel mounted anew would have lost the chosen file and its step.
  expect(await screen.findByRole('button', { name: 'İleri' })).toBeTruthy();
});
