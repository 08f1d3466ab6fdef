/*
 * Runs the whole App against a test core, with connectPage passing the page's calls to that core's
 * router. Each test creates a company, connects the page and sets the location hash before it
 * renders, because the hash decides which screen and filters come up. The tests cover entering a
 * value through a link, looking at the ledger on another day, and a user who may not save.
 */
import { fireEvent, render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

test('a calculator’s link opens the entry of its missing code, which then stands in the list', async () => {
  const core = await testCore();
  await (await core.signedIn('sahip')).call('companies.create', { code: 'A', name: 'A Ltd.' });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/uyum/yasal-parametreler?kod=TCMB_TICARI_KREDI_FAIZ&yeni=evet';
  render(<App />);
  const user = userEvent.setup();
  const form = within(await screen.findByRole('dialog', { name: 'Yeni sürüm' }));
  const save = () => user.click(form.getByRole('button', { name: 'Kaydet' }));

  await user.type(form.getByRole('textbox', { name: /^Değer/ }), '%45');
  await save();
  // This save had only a value filled in, so the form asks for the basis. Waiting for the message
  // makes sure that the refusal has come before typing goes on.
  await form.findByText('Dayanağı (mevzuat maddesi, karar numarası) yazın.');
  await user.type(form.getByLabelText(/^Yürürlük başlangıcı/), '2026-01-01');
  await user.type(form.getByLabelText(/^Dayanak/), 'KVK md. 10');
  await save();
  // The basis is there now, but the value still reads %45, so the percent sign stops this save.
  await form.findByText(/yüzde işareti kullanmayın/);

  // A percentage typed as such would be a hundred times the rate.
  await user.clear(form.getByRole('textbox', { name: /^Değer/ }));
  await user.type(form.getByRole('textbox', { name: /^Değer/ }), '45');
  await save();
  // A bare 45 is not refused but questioned. Declining must leave the form open, since the next
  // steps type into it again.
  const question = within(await screen.findByRole('alertdialog', { name: 'Böyle kaydedilsin mi?' }));
  await user.click(question.getByRole('button', { name: 'Vazgeç' }));

  await user.clear(form.getByRole('textbox', { name: /^Değer/ }));
  await user.type(form.getByRole('textbox', { name: /^Değer/ }), '0,45');
  await save();
  // The rate is stored as a fraction and listed with its percentage: 0,45 × 100 = 45.
  expect(await screen.findByText('0,45 (%45)')).toBeDefined();
});

test('the ledger shows the values that applied on a chosen day', async () => {
  // The fixed clock keeps the first expected amount independent of the day on which the test runs.
  const core = await testCore({ seeded: true, now: '2025-10-01T08:00:00.000Z' });
  await (await core.signedIn('sahip')).call('companies.create', { code: 'A', name: 'A Ltd.' });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/uyum/yasal-parametreler?ara=ASGARI_UCRET_BRUT';
  render(<App />);
  await screen.findByText(/26\.005,50/);
  fireEvent.change(screen.getByLabelText('Yürürlükte olduğu gün'), { target: { value: '2024-06-01' } });
  await screen.findByText(/20\.002,50/);
  // It began in 2025.
  fireEvent.change(screen.getByRole('searchbox', { name: 'Kod, ad veya dayanak' }), {
    target: { value: 'AKV_ORANI' },
  });
  await screen.findByText('Süzgece uyan sürüm yok');
});

test('who may only read is told beside the form to which a calculator’s link leads', async () => {
  const core = await testCore();
  await (await core.signedIn('sahip')).call('companies.create', { code: 'A', name: 'A Ltd.' });
  // The reader signs in after the owner has made the company, and the disabled button below is
  // expected for this second user.
  await core.signedIn('izleyici', { allCompanies: true });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/uyum/yasal-parametreler?kod=TCMB_TICARI_KREDI_FAIZ&yeni=evet';
  render(<App />);
  const form = within(await screen.findByRole('dialog', { name: 'Yeni sürüm' }));
  expect(form.getByRole('button', { name: 'Kaydet' })).toHaveProperty('disabled', true);
});
