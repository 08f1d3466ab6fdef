/*
 * Walks one invoice list through the whole app, from picking the file to archiving the saved list.
 * The rendered page talks to a test core through the connected bridge, so the clicks run real
 * operations on a real workbook. The steps depend on each other: the user must be signed in and
 * own a company before the page is rendered, and the pick must be queued before the button is
 * clicked.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore, testFolder } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { workbookFile } from '#workers/parse/testing/sample-files.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

const user = userEvent.setup();
/**
 * Waits for the element to appear, so a click can follow an operation that is still running.
 */
const click = async (name: string, role = 'button') => user.click(await screen.findByRole(role, { name }));
async function choose(field: string, option: string) {
  await click(field, 'combobox');
  await click(option, 'option');
}

test('a picked list is read without a second dialog, mapped by hand, saved and archived', async () => {
  const core = await testCore();
  addUser(core, 'ada', { role: 'sahip', allCompanies: true });
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD });
  const { id: companyId } = await core.request('companies.create', { code: 'A', name: 'A Ltd.' });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  const path = join(testFolder(), 'efatura.xlsx');
  // The title in row 1 pushes the headings to row 2, and the cover sheet comes first in the
  // workbook. So the sheet, the heading row and the amount column are all set by hand below.
  const list = [['Mart'], ['Tarih', 'Bedel'], ['07.03.2025', 120]];
  writeFileSync(path, workbookFile({ Kapak: [['Rapor']], Liste: list }));
  core.shell.picks.push([path]);
  window.location.hash = '/veri/belge-yukle';
  render(<App />);
  await click('Dosya seç');
  await click('Devam et');
  await click('Seçtiğim dosyayı oku');

  // The sheet comes first, because choosing one replaces the heading row and the mapping.
  await choose('Sayfa', 'Liste');
  await screen.findByText('Bedel');
  await choose('Başlık satırı', '2. satır · Tarih');
  await screen.findByText('"Toplam tutar" veya "Matrah" sütununu seçin.');
  await choose('Toplam tutar', 'B · Bedel');
  await screen.findByText('1 fatura okundu · 07.03.2025');
  // The preview is fine by now; the kind of list alone is still missing, and that is enough to
  // hold back saving.
  expect(screen.getByRole('button', { name: 'Listeyi kaydet' })).toHaveProperty('disabled', true);
  await choose('Liste türü', 'Alış: gelen e-Fatura ve e-Arşiv');
  await click('Listeyi kaydet');
  await screen.findByRole('button', { name: 'Dosya seç' });
  // One dialog for the whole upload: reading the file used the earlier pick.
  expect(core.shell.asked.files).toHaveLength(1);

  await click('Satır eylemleri');
  await click('Arşive al', 'menuitem');
  await user.type(await screen.findByRole('textbox'), 'Yanlış ay');
  await click('Arşive al');
  await screen.findByText('Bütün listeler arşivde');
  // The cell's 120 is stored in minor units, as 12000.
  expect(await core.request('mutabakat.dosyalar', { companyId, includeArchived: true })).toMatchObject([
    { kind: 'efatura_alis', totalMinor: 120_00, status: 'arsiv' },
  ]);
});
