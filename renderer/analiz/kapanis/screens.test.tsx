/*
 * Drives the whole app through the closing screens as a user would, with page calls dispatched to
 * a test core's router. `open` prepares the data, sets the route and renders, and each test then
 * works through the returned helpers.
 */
import { render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testAnalyses } from '#main/testing/test-analyses.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

/**
 * Data, bridge and hash are all set before `render`, so the first screen drawn is the one under
 * test and its first queries find the analysis and the rate.
 */
async function open(path: string) {
  const { core, owner, run } = await testAnalyses();
  // The two accounts balance at 40,000, and account 120 is the one revalued below.
  await run(2025, [
    ['120', '40000'],
    ['500', '', '40000'],
  ]);
  await owner.call('kur.manualEntry', {
    currency: 'USD',
    rateDate: '2025-12-30',
    forexBuying: '42',
    forexSelling: '43',
  });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = path;
  render(<App />);
  const user = userEvent.setup();
  // Waits for the button to appear, so a press can follow a step that is still loading.
  const press = async (name: string | RegExp) => user.click(await screen.findByRole('button', { name }));
  const type = async (label: string | RegExp, text: string) =>
    user.type(await screen.findByRole('textbox', { name: label }), text);
  return { user, press, type };
}

// 1,000 USD at the buying rate of 42 is 42,000; less the 40,000 in the books this leaves the
// expected gain of 2,000. The selling rate would give 3,000.
test('the checklist leads to the revaluation, where a foreign amount gives the entry', async () => {
  const { press, type } = await open('/analiz/kapanis-kontrol');
  await press('Kur değerlemesini aç');
  await type('Eklenecek hesabın kodu', '120');
  await press('Hesap ekle');
  await type('120 döviz cinsi', 'usd');
  await type('120 döviz tutarı', '1.000');
  await press('Kaydet');
  expect((await screen.findByText('Kambiyo Kârları')).closest('tr')?.textContent).toContain('2.000,00');
});

test('an account that is said to be kept in lira stays so when the revaluation is saved again', async () => {
  const { press, type } = await open('/analiz/kur-degerleme');
  await type('Eklenecek hesabın kodu', '120');
  await press('Hesap ekle');
  await type('120 döviz cinsi', 'try');
  await press('Kaydet');
  await screen.findByText('Kapsam dışı');
  expect(screen.getByRole('textbox', { name: '120 döviz cinsi' })).toHaveProperty('value', 'TRY');
});

// 65 percent of 100,000 is 65,000, which leaves 35,000.
test("a month's plan takes its cost as a percentage", async () => {
  const { press, type } = await open('/analiz/gelir-gider-plani');
  await press(/^Mart \d{4}$/);
  await type(/^Ciro/, '100000');
  await type(/Normal maliyet yüzdesi/, '65');
  await press('Kaydet');
  await screen.findAllByText(/35\.000,00/);
});

test('a month is closed and reopened, each with a reason', async () => {
  const { press, user } = await open('/yonetim/ay-kapanisi');
  for (const [state, verb] of [
    ['açık', 'Ayı kapat'],
    ['kapalı', 'Yeniden aç'],
  ] as const) {
    // The button's name carries the month's state, so the second pass waits until the closing has
    // taken effect.
    await press(new RegExp(`^ADA Ocak \\d{4}: ${state}$`));
    await user.type(within(await screen.findByRole('dialog')).getByRole('textbox'), 'Beyanname verildi');
    await press(verb);
  }
  await screen.findByTitle(/^Açık — yeniden açıldı: Beyanname verildi/);
});
