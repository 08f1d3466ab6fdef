/*
 * Exercises the tax forms and screens against a seeded test core instead of canned answers. The
 * first test takes the sample of each tool through its form, saving, reopening and the report. The
 * other two render the whole app, with `connectPage` passing its calls to `core.router.dispatch`,
 * so that screens, operations and stored data are checked together. Both set the hash before
 * rendering, because it decides which screen the app starts on.
 */
import { render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { testCore } from '#main/testing/test-core.ts';
import { vergiHesapIstegiSchema } from '#shared/vergi/requests.ts';
import { VERGI_ARAC_RAPOR_KODLARI, VERGI_ARACLARI } from '#shared/vergi/tools.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';
import { TOOL_FORMS } from './araclar/forms.ts';
import { asItWasTyped, formValues, readForm } from './use-calculation.ts';

test('on a fresh installation every sample passes through its form, yields its entries, and opens and prints once saved', async () => {
  const owner = await (await testCore({ seeded: true })).signedIn('sahip');
  for (const arac of VERGI_ARACLARI) {
    const { blank, sample } = TOOL_FORMS[arac];
    // Turns an input into form values, starting from a blank form for 2025, and reads the request
    // back from them. Whatever is lost or changed on the way shows up in `istek` or `errors`.
    const throughForm = (input: Readonly<Record<string, unknown>>) =>
      readForm(arac, formValues(arac, blank(2025, '2025-05-05', '2025-05', '2025-12-31'), input));
    const { istek, errors } = throughForm(sample);
    // The tool's name stands on both sides so that a failure tells which turn of the loop it came
    // from.
    expect([arac, errors]).toEqual([arac, {}]);
    const saved = await owner.call('vergiHesap.kaydet', {
      title: arac,
      hesap: vergiHesapIstegiSchema.parse(istek),
    });
    // The same sample saved without going through the form; equal summaries show that the form
    // didn't alter the outcome they describe.
    const direct = await owner.call('vergiHesap.kaydet', {
      title: arac,
      hesap: vergiHesapIstegiSchema.parse({ arac, girdi: sample }),
    });
    expect([arac, saved.result?.durum, saved.summary]).toEqual([arac, 'hesaplandi', direct.summary]);
    // A saved input can come back into the form as it is or by way of `asItWasTyped`. Both must
    // give the first request again, or reopening a record would change it.
    expect(throughForm(saved.input).istek).toEqual(istek);
    expect(throughForm(asItWasTyped(arac, saved.input)).istek).toEqual(istek);

    // Entries stand in the result's own journal or, failing that, under its cars, of which only
    // the first is looked at.
    const entries = saved.result?.journal ?? saved.result?.binekOto?.araclar[0]?.yevmiye ?? [];
    // The two tools named here must yield no entry with lines, and each of the others at least
    // one.
    expect([arac, entries.some(({ lines }) => lines.length)]).toEqual([
      arac,
      arac !== 'kdvIade' && arac !== 'transferFiyat',
    ]);
    const {
      html: [html = ''],
    } = await owner.call('rapor.preview', {
      tur: 'rapor',
      code: VERGI_ARAC_RAPOR_KODLARI[arac],
      params: { kayit: saved.id },
    });
    // A value that got lost between the result and the report would be printed as one of these
    // words.
    expect(html).not.toMatch(/undefined|NaN/);
  }
});

test('the profit goes from the analysis into the form, and its result is saved until the form changes', async () => {
  const { core, owner, run } = await testAnalyses({ seeded: true });
  // The accounts balance: 800.000 on 102 against 200.000 on 500 and 600.000 on 600. The income of
  // 600.000 with no expense is the profit that the form is to be offered.
  await run(2025, [
    ['102', '800.000'],
    ['500', '', '200.000'],
    ['600', '', '600.000'],
  ]);
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/uyum/hesap/kurumlar-vergisi';
  render(<App />);
  const user = userEvent.setup();
  const take = await screen.findByRole('button', { name: /^Forma al/ });
  const calculate = () => user.click(screen.getByRole('button', { name: 'Hesapla' }));
  // Calculating before the profit is taken over must ask for the empty fields instead of counting
  // them as zero.
  await calculate();
  await screen.findAllByText(/boş alan sıfır sayılmaz/);

  await user.click(take);
  await calculate();
  const result = within(await screen.findByRole('region', { name: 'Sonuç' }));
  // A quarter of the 600.000 profit.
  result.getByText(/kurumlar vergisi 150\.000,00/);
  await user.click(result.getByRole('button', { name: 'Kaydet' }));
  await user.click(within(await screen.findByRole('dialog')).getByRole('button', { name: 'Kaydet' }));
  await result.findByText(/tarihinde kaydedilen sonuç/);
  // `kaynakRunId` shows that the saved input still names the analysis run that the profit was
  // taken from.
  expect((await owner.call('vergiHesap.liste', {})).rows).toMatchObject([
    { companyName: 'ADA', input: { kaynakRunId: expect.any(String) } },
  ]);

  // One more typed figure leaves the old result on the screen, marked as belonging to the earlier
  // inputs. `getByText` doesn't wait, so the mark must be there as soon as the typing ends.
  await user.type(screen.getByRole('textbox', { name: 'Kanunen kabul edilmeyen giderler' }), '5');
  result.getByText(/aşağıdaki sonuç önceki girdilere aittir/);
});

test('a saved calculation opens with its result, and an account chosen on its card is remembered', async () => {
  const { core, owner, companyId } = await testAnalyses({ seeded: true });
  const hesap = vergiHesapIstegiSchema.parse({ arac: 'damga', girdi: TOOL_FORMS.damga.sample });
  await owner.call('vergiHesap.kaydet', { companyId, title: 'Kira sözleşmesi', hesap });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  // The filter starts on another tool than the saved `damga`, so the list must be empty until all
  // tools are chosen.
  window.location.hash = '/uyum/kayitli-vergi-hesaplari?arac=mtv';
  render(<App />);
  const user = userEvent.setup();
  await screen.findByText('Süzgeçlere uyan hesap yok');
  await user.click(screen.getByRole('combobox', { name: 'Hesaplayıcı' }));
  await user.click(await screen.findByRole('option', { name: 'Bütün hesaplar' }));
  await user.click(await screen.findByText('Kira sözleşmesi'));
  // A browser sends this by itself when the hash is set.
  window.dispatchEvent(new PopStateEvent('popstate'));
  await user.click(await screen.findByRole('combobox', { name: 'Gider hesabı' }));
  await user.click(await screen.findByRole('option', { name: /^760/ }));
  await screen.findByRole('cell', { name: '760' });
  // Asked of the core and not read from the screen: the choice has to be stored for the company,
  // beyond changing the entry that is shown.
  expect((await owner.call('muhasebe.tercihler', { companyId })).secimler).toEqual({ giderYeri: '760' });
});
