/*
 * Runs the whole app in a test DOM against a test core, so a click travels from the screen over
 * the page bridge to the core's router and back. Only the network is faked: a fetch function
 * answers by path and notes each request. Each test builds its own core through open and then
 * checks the screen, the core's answers or the noted requests.
 */
import { fireEvent, render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../app/app.tsx';
import { connectPage } from '../app/testing/bridge.ts';

const user = userEvent.setup();
const coin = (id: string, symbol: string, current_price: number) => ({ id, symbol, name: id, current_price });

/** What the price services answer; the central bank has nothing. */
const ANSWERS: Readonly<Record<string, unknown>> = {
  '/api/v3/coins/markets': [coin('bitcoin', 'btc', 4e6), coin('dai', 'dai', 42)],
  '/api/v3/simple/price': {},
};

/**
 * The order matters: the user and a company are created before ada logs in, and the bridge and the
 * hash are set before App renders, since it needs both from its start.
 */
async function open(hash: string) {
  const requests: string[] = [];
  const fetchImpl = async (address: string | URL | Request) => {
    const { pathname } = new URL(String(address));
    requests.push(pathname);
    // Only the path is looked up; the host and the query don't count. A path that is not listed
    // gets a 404, while the empty object is truthy and so answers 200 without any prices.
    const answer = ANSWERS[pathname];
    return new Response(JSON.stringify(answer), { status: answer ? 200 : 404 });
  };
  const core = await testCore({ platform: { networkEnabled: true, fetchImpl } });
  addUser(core, 'ada', { role: 'sahip', allCompanies: true });
  await (await core.signedIn('sahip')).call('companies.create', { code: 'A', name: 'A Ltd.' });
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = hash;
  render(<App />);
  return { core, requests };
}

test('crypto prices are switched on, followed and shown in the strip', async () => {
  const { core } = await open('/yonetim/ayarlar');
  await user.click(await screen.findByRole('switch', { name: 'Kripto fiyatlarını al ve göster' }));
  await screen.findByText('Kripto fiyatları güncellendi (2 varlık, kaynak CoinGecko).');
  await user.click(await screen.findByRole('button', { name: 'Kripto fiyatları' }));
  expect((await screen.findByTestId('kur-seridi')).textContent).toContain('BTC 4.000.000,00');

  await user.click(screen.getByTestId('kripto-takip'));
  await user.type(await screen.findByRole('combobox'), 'dai{Enter}');
  // ETH is followed without having been added here, so the final list of BTC and DAI proves both
  // the removal and the addition.
  await user.click(screen.getByRole('button', { name: 'ETH takipten çıkar' }));
  await user.click(screen.getByRole('button', { name: 'Listeyi kaydet' }));
  await screen.findByText('Takip listesi kaydedildi.');
  // Asks the core rather than the screen, to show that the list was really saved.
  expect(await core.request('kripto.latest', {})).toMatchObject({ watchlist: ['BTC', 'DAI'] });
});

test('the strip tells what came of an update, and the converter uses the new rate', async () => {
  const { core, requests } = await open('/yonetim/sirketler');
  // No unit is given, and the rate of 40 is stored before the update fails, so it is the rate that
  // must remain in use.
  await core.request('kur.manualEntry', { rateDate: '2026-01-15', currency: 'USD', forexSelling: '40' });
  await user.click(await screen.findByTestId('kur-seridi'));
  await user.click(await screen.findByRole('button', { name: 'Şimdi güncelle' }));
  await screen.findByText('TCMB yanıtı alınamadı (yanıt 404); son kayıtlı kurlar kullanılıyor.');
  // Crypto was not switched on in this test, so the update may ask for rates but must not touch
  // the coin paths, which begin with "/api".
  expect(requests.filter((path) => path.startsWith('/api'))).toEqual([]);

  await user.keyboard('{Escape}');
  await user.click(screen.getByTestId('donusturucu-ac'));
  const dialog = await screen.findByRole('dialog', { name: 'Dönüştürücü' });
  // Nothing is typed: the default choices convert 1.000 USD to lira, and 1.000 × 40 gives
  // 40.000,00.
  expect((await within(dialog).findByTestId('donusturucu-sonuc')).textContent).toBe('40.000,00 TL');
});

test('a typed rate is for as many units as in the bulletin', async () => {
  const { core } = await open('/yonetim/sirketler');
  await user.click(await screen.findByTestId('kur-seridi'));
  await user.click(await screen.findByRole('button', { name: 'Elle kur gir' }));
  await user.click(await screen.findByRole('combobox', { name: /^Para birimi/ }));
  await user.click(await screen.findByRole('option', { name: 'Japon yeni (JPY)' }));
  const day = screen.getByLabelText(/^Kur tarihi/, { selector: 'input' });
  // Sets the complete ISO date in one event instead of key by key.
  fireEvent.change(day, { target: { value: '2026-01-15' } });
  await user.type(screen.getByRole('textbox', { name: /^Döviz satış/ }), '26,5');
  await user.click(screen.getByRole('button', { name: 'Kaydet' }));
  await screen.findByText('Kur kaydedildi.');
  // The unit was left alone in the form, so the bulletin's 100 for yen is filled in. The typed
  // decimal comma arrives as a point.
  expect(await core.request('kur.list', {})).toMatchObject([{ forexSelling: '26.5', unit: '100' }]);
});
