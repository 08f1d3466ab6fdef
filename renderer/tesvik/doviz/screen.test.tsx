/*
 * Drives the whole App as a user would, with its calls dispatched to a test core in the same
 * process, so form, API and stored result are checked together. The steps build on each other: a
 * file must exist before a sale can be added, and the sale before it can be realised. Mistakes are
 * made on purpose along the way, and the result is finally read through the API, not from the
 * screen.
 */
import { render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testBooks } from '#main/testing/test-books.ts';
import { testCore } from '#main/testing/test-core.ts';
import { DOVIZ_DONUSUM_ROUTE } from '#shared/tesvik/doviz/yerler.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('a file is opened, a sale entered with its mistakes shown where they are, and realised', async () => {
  // The clock is fixed a few days after the sale date typed below, so the result does not depend
  // on the day the test runs.
  const core = await testCore({ now: '2026-12-10T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const companyId = testBooks(core.database).company('ADA').id;
  const rate = { rateDate: '2026-12-04', currency: 'USD', forexBuying: '40.1', forexSelling: '40.2' };
  // Enters the USD rate of the very day the sale will have, so that the rate table has something
  // to offer for it.
  await owner.call('kur.manualEntry', rate);
  // The bridge and the address must both be set before render, because the App's first calls and
  // its first tab depend on them.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = `${DOVIZ_DONUSUM_ROUTE}?sekme=gecmis`;
  render(<App />);
  const user = userEvent.setup();
  const click = async (name: string | RegExp) => user.click(await screen.findByRole('button', { name }));
  const type = async (label: RegExp, text: string) =>
    user.type(await screen.findByLabelText(label, { selector: 'input, textarea' }), text);

  await screen.findByText('Henüz hazırlık dosyası yok');
  // The header and the empty screen both offer it.
  const [newFile = document.body] = await screen.findAllByRole('button', { name: 'Yeni hazırlık dosyası' });
  await user.click(newFile);
  // Two characters are below the minimum of three and cause the first message. Typing 'alık' later
  // adds to what is there and makes 'Aralık'.
  await type(/^Dosya adı/, 'Ar');
  await type(/^Faaliyet kârı \(TL\)/, '-5,50');
  await click('Kaydet');
  await screen.findByText('Dosya adı en az 3 karakter olmalıdır.');
  await screen.findByText('Ek-C düzenleme tarihini seçin.');
  await type(/^Dosya adı/, 'alık');
  await type(/^Ek-C düzenleme tarihi/, '2026-12-01');
  await click('Kaydet');

  await click('İşlem ekle');
  await type(/^İşlem tarihi/, '2026-12-04');
  await type(/^Satış tutarı/, '1.250,40');
  await click('Kur tablosundan getir');
  // The rate arrives after the click, so the test waits for it; the stored 40.1 is shown with a
  // comma.
  await waitFor(() => expect(screen.getByLabelText(/^İşlem kuru/)).toMatchObject({ value: '40,1' }));
  // The table's rate goes with its currency.
  await user.click(screen.getByRole('combobox', { name: /^Para birimi/ }));
  await user.click(await screen.findByRole('option', { name: /EUR/ }));
  expect(await screen.findByLabelText(/^İşlem kuru/)).toMatchObject({ value: '' });
  await type(/^İşlem kuru/, '40,5');
  await click('Kesinti ekle');
  // An amount without a name is refused, and the row stays open to be completed.
  await type(/^Tutar \(TL\)/, '7');
  await click('İşlemi kaydet');
  await screen.findByText('Kesinti adını yazın.');
  await type(/^Kesinti adı/, 'Masraf');
  await click('İşlemi kaydet');

  await click('Satır eylemleri');
  await user.click(await screen.findByRole('menuitem', { name: 'Gerçekleşti olarak kaydet' }));
  const dialog = within(await screen.findByRole('dialog'));
  await user.type(dialog.getByLabelText(/^Banka dekont/), 'D-1');
  await user.click(dialog.getByRole('checkbox'));
  await user.type(dialog.getByLabelText(/^Gerekçe/), 'Dekont geldi');
  await user.click(dialog.getByRole('button', { name: 'Gerçekleşti olarak kaydet' }));
  await screen.findByText('Gerçekleşti');

  const { selected } = await owner.call('dovizDonusum.durum', { companyId });
  // 1.250,40 at the retyped rate of 40,5 is 50.641,20 TL. The deduction of 7,00 is stored as
  // unverified, and the reference comes from the realisation dialog, since the sale form left it
  // empty.
  expect(selected).toMatchObject({
    file: { label: 'Aralık', operatingProfitMinor: -550, netSalesMinor: null },
    transactions: [
      {
        usedSalesMinor: 50_641_20,
        reference: 'D-1',
        deductions: [{ name: 'Masraf', amountMinor: 700, verified: false }],
      },
    ],
  });
});
