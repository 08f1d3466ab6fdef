/*
 * Runs the whole app against an in-process core and checks the audit screens from the user's side.
 * Each test opens a tab through the URL hash, works the form by its visible labels and then reads
 * the outcome back through the owner's own calls, so what was stored is tested and not just what
 * is displayed. Saving is asynchronous, which is why results are awaited or polled.
 */
import { render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

/**
 * The accounts balance: 800.000 on one side, 200.000 plus 600.000 on the other. The second company
 * is there for the test that switches between companies.
 */
async function opened(search: string) {
  const { core, owner, run, companyId } = await testAnalyses({ seeded: true });
  await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  await run(2025, [
    ['100', '800.000'],
    ['500', '', '200.000'],
    ['600', '', '600.000'],
  ]);
  // The bridge and the hash must be in place before the app is rendered, since it needs both from
  // the start.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = `/uyum/denetim-riski${search}`;
  render(<App />);
  const user = userEvent.setup();
  return {
    user,
    owner,
    companyId,
    click: async (name: string) => user.click(await screen.findByRole('button', { name })),
    payloads: async () => (await owner.call('denetim.yanitlar', { companyId })).map(({ payload }) => payload),
    runs: () => owner.call('denetim.gecmis', { companyId }),
  };
}

test('a VAT month is saved with what was typed; an unreadable amount is named and an empty one is none', async () => {
  const { user, click, payloads } = await opened('?sekme=gib&alt=veri');
  const base = await screen.findByLabelText('Mart 2025: Matrah');
  // Three decimals make the amount unreadable. The single Backspace further down leaves 1.234,56,
  // which is stored as 123_456 minor units.
  await user.type(base, '1.234,567');
  await click('Kaydet');
  await screen.findByText('Mart 2025: Tutarı 1.234.567,89 biçiminde yazın.');
  await user.type(base, '{Backspace}');
  await click('Kaydet');
  await screen.findByText(/^Son kayıt/);
  // Array lengths count in this comparison, so it also proves that the months left blank weren't
  // stored.
  expect(await payloads()).toMatchObject([
    { months: [{ month: '2025-03', matrahMinor: 123_456, iadeMinor: null }] },
  ]);
});

test('what was typed stays beside what a colleague has saved meanwhile', async () => {
  const { user, owner, companyId, click, payloads } = await opened('?sekme=gib&alt=veri');
  const base = () => screen.findByLabelText('Mart 2025: Matrah');
  await user.type(await base(), '200');
  // Saved past the open form, as a colleague would: 10_000 minor units are the 100,00 expected
  // below.
  await owner.call('denetim.yanitKaydet', {
    companyId,
    periodLabel: '2025',
    kind: 'kdv_beyan',
    payload: { months: [{ month: '2025-03', matrahMinor: 10_000 }] },
  });
  // This click brings up the colleague's figure and leaves the typed 200 alone; only the second
  // one stores 20_000 in its place.
  await click('Kaydet');
  await screen.findByText('Mart 2025 · Matrah: 100,00');
  expect(await base()).toHaveProperty('value', '200');
  await click('Kaydet');
  await expect.poll(payloads).toMatchObject([{ months: [{ matrahMinor: 20_000 }] }]);
  await expect.poll(() => screen.queryByText('Mart 2025 · Matrah: 100,00')).toBeNull();
});

test('a letter is checked before it is saved, and closed from its row', async () => {
  const { user, click, payloads } = await opened('?sekme=yazi');
  await click('Yazı kaydet');
  await user.type(await screen.findByRole('textbox', { name: /^Konu/ }), 'Alışlar');
  // From a later step the refusal leads back to the field that it names.
  await click('İleri');
  await click('Kaydet');
  await screen.findByText('Tebliğ tarihini seçin.');
  // Escape doesn't throw the half-written letter away.
  await user.keyboard('{Escape}');
  // Declining keeps the letter, and the subject typed earlier is still there when it is saved. The
  // search is limited to the alert so that no other button of that name is hit.
  await user.click(within(await screen.findByRole('alertdialog')).getByRole('button', { name: 'Vazgeç' }));
  await user.type(screen.getByLabelText(/^Tebliğ tarihi/, { selector: 'input' }), '2026-01-05');
  await user.type(screen.getByLabelText(/^Son gün/, { selector: 'input' }), '2026-01-20');
  await click('Kaydet');
  await screen.findByText('20.01.2026');
  expect(await payloads()).toMatchObject([{ subject: 'Alışlar', number: null, status: 'acik' }]);

  await click('Satır eylemleri');
  await user.click(await screen.findByRole('menuitem', { name: 'Yazıyı kapat' }));
  await expect.poll(payloads).toMatchObject([{ subject: 'Alışlar', status: 'kapandi' }]);
});

test('freezing the live result saves it first', async () => {
  const { user, click, runs } = await opened('');
  await click('Bu analizi dondur');
  await user.type(await screen.findByRole('textbox', { name: /Gerekçe/ }), 'Yazı geldi');
  await click('Dondur');
  // Exactly one record is expected, though the test never pressed save: freezing created it.
  await expect.poll(runs).toMatchObject([{ frozen: true, analysisLabel: '2025 · sürüm 1' }]);
  await expect.poll(() => screen.queryByRole('dialog')).toBeNull();
});

test('a saved result stays behind when another company is chosen', async () => {
  const { user, click, runs } = await opened('');
  await click('Analizi kaydet');
  await expect.poll(runs).toHaveLength(1);
  await user.click(await screen.findByRole('combobox', { name: 'Geçmiş' }));
  // Saved results are the options that begin with a digit.
  await user.click(await screen.findByRole('option', { name: /^\d/ }));
  // Without this wait the company could change before the saved result is in the URL, and the test
  // would prove nothing.
  await expect.poll(() => window.location.hash).toContain('kayit=');
  await user.click(await screen.findByRole('button', { name: /^Şirket: / }));
  await user.click(await screen.findByRole('menuitemradio', { name: /Bora/ }));
  await screen.findByRole('button', { name: 'Şirket: Bora' });
  await screen.findByRole('button', { name: 'Bu analizi dondur' });
  // Absence means something only once the other company's page has loaded, hence the two waits
  // before it.
  expect(screen.queryByText(/^Denetim riski yüklenemedi/)).toBeNull();
});
