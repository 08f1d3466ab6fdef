import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { testCore, testFolder } from '#main/testing/test-core.ts';
import { connectPage } from '../../../app/testing/bridge.ts';
import { DbsIceAktarma } from './dbs-ice-aktarma.tsx';

const user = userEvent.setup();
const press = async (name: string) => {
  const button = await screen.findByRole<HTMLButtonElement>('button', { name });
  await waitFor(() => expect(button.disabled || button.getAttribute('aria-disabled') === 'true').toBe(false));
  await user.click(button);
};

test('consent to repeated document numbers holds for the entries that were shown', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', {
    code: 'ADA',
    name: 'Ada',
    companyType: 'SAHIS',
    bookType: 'isletme',
  });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  const path = join(testFolder(), 'liste.csv');
  writeFileSync(
    path,
    'Tarih;Belge No;Kayıt Türü;Tutar;Diğer\n07.01.2025;A1;Satış;5;B1\n07.01.2025;A1;Satış;5;B1',
  );
  core.shell.picks.push([path]);
  connectPage((name, payload) => core.router.dispatch(name, payload));
  renderInKit(<DbsIceAktarma {...{ companyId, periodId }} onImported={() => {}} />, owner.user);

  await press('Dosya seç');
  await screen.findAllByText('liste.csv');
  for (const _ of ['Eşleme', 'Önizleme', 'Tekrarlar']) await press('İleri');
  const consent = (checked: boolean) => screen.findByRole('checkbox', { name: /Tekrarlı belge/, checked });
  await user.click(await consent(false));
  await consent(true);
  for (const _ of ['Önizleme', 'Eşleme']) await press('Geri');
  await user.click(await screen.findByRole('combobox', { name: /^Belge no/i }));
  await user.click(await screen.findByRole('option', { name: /Diğer/ }));
  for (const _ of ['Önizleme', 'Tekrarlar']) await press('İleri');
  await consent(false);
});
