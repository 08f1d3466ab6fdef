/*
 * Drives the whole app through its screens against the test services, with page calls dispatched
 * straight to their router. Each test builds its own office, opens screens as one user or another,
 * and waits for the text that proves a step before taking the next. The records made by one step
 * are what the following step works on, so the order within a test matters.
 */
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { todayLocal } from '#kit/fields/today.ts';
import { testCash } from '#main/testing/test-cash.ts';
import { TEST_TIME } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { App } from '../app/app.tsx';
import { connectPage } from '../app/testing/bridge.ts';

const user = userEvent.setup();

// The window reads the computer's own day, which is set to that of the services.
beforeEach(
  () => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(TEST_TIME), shouldAdvanceTime: true }),
);
// Gives the real Date back, so that the set day does not leak into other tests.
afterEach(() => void vi.useRealTimers());

/**
 * Both users have the same role and see all companies, so what one may do and the other may not
 * depends on who did the earlier step.
 */
async function office() {
  const cash = await testCash();
  const { core } = cash;
  for (const name of ['ayse', 'bora']) addUser(core, name, { role: 'sahip', allCompanies: true });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  // The previous page is unmounted first, and both the login and the hash must be in place before
  // the render, so that the app starts on the wanted screen as the wanted user.
  async function open(username: string, hash: string) {
    cleanup();
    await core.call('auth.login', { username, password: TEST_PASSWORD });
    window.location.hash = hash;
    render(<App />);
  }
  return { ...cash, open };
}

/**
 * The query fails when several buttons match, so the screen must show exactly one row with
 * actions.
 */
async function rowMenu(action: RegExp) {
  await user.click(await screen.findByRole('button', { name: 'Satır eylemleri' }));
  return screen.findByRole('menuitem', { name: action });
}

const press = async (name: string) => user.click(await screen.findByRole('button', { name }));

/**
 * Typing adds to what a field holds, so it is cleared first.
 */
async function retype(label: RegExp, text: string) {
  const field = await screen.findByLabelText(label);
  await user.clear(field);
  await user.type(field, text);
}

test('two users prepare, approve, realise and reverse a payment', async () => {
  const { open, installment } = await office();
  // The amount is in minor units: 100000 is 1.000,00. A request for 1.000,01 is therefore one unit
  // too much and is refused, while 600 passes.
  installment(todayLocal(), 1_000_00);

  await open('ayse', '/nakit/gunluk-finans');
  await user.click(await rowMenu(/^Ödeme talebi hazırla/));
  await retype(/^Talep tutarı/, '1.000,01');
  await press('Talebi hazırla');
  await screen.findByText('Talep tutarı kalan tutardan büyük olamaz.');
  await retype(/^Talep tutarı/, '600');
  await press('Talebi hazırla');
  await screen.findByText('Onay bekliyor');

  await open('ayse', '/nakit/odeme-onaylari');
  // Ayse prepared the request, so her menu item gives the four-eyes rule as the reason; bora has
  // to approve.
  expect((await rowMenu(/^Onayla/)).textContent).toContain('dört göz ilkesi');

  await open('bora', '/nakit/odeme-onaylari');
  await user.click(await rowMenu(/^Onayla/));
  await press('Onayla');
  await screen.findByText('Onaylandı');
  await user.click(await rowMenu(/^Ödemeyi gerçekleştir/));
  await press('Ödemeyi kaydet');
  await screen.findByText('Gerçekleşti');

  await open('bora', '/nakit/gunluk-finans?sekme=gerceklesen');
  await user.click(await rowMenu(/^Ödemeyi geri al/));
  await retype(/^Gerekçe/, 'Banka iade etti');
  await press('Geri al');
  await screen.findByText('Geri alındı');

  // The reversal has made the instalment payable again, so it can now be paid from the bank tab.
  await user.click(screen.getByRole('tab', { name: 'Banka ödemeleri' }));
  await user.click(await rowMenu(/^Ödendi/));
  await press('Ödemeyi kaydet');
  await screen.findByText('Ödeme kaydedildi. Bu kalemin borcu kapandı.');
});

test('a scenario is tried, saved and compared with the plan as it stands', async () => {
  const { open, installment, item } = await office();
  // On time, 300 + 900 - 1.000 leaves 200 and no week is negative. A delay of 14 days moves the
  // receipt from day 1 to day 15, so day 8 falls to -700, in the second week.
  installment(addDays(todayLocal(), 8), 1_000_00);
  await item('tahsilat', addDays(todayLocal(), 1), 900_00);

  await open('ayse', '/nakit/bakiye-ve-bloke');
  await screen.findByText('Bakiye girilmemiş');
  const [add] = screen.getAllByRole('button', { name: 'Bakiye gir' });
  if (add) await user.click(add);
  await retype(/^Toplam bakiye/, '300');
  await press('Kaydet');
  await screen.findByText('Güncel');

  await open('ayse', '/nakit/nakit-plani');
  await screen.findByText('Eksi hafta yok');
  await retype(/^Tahsilat gecikmesi/, '14');
  await screen.findByText('2. hafta eksiye düşüyor');
  await press('Planı kaydet');
  await press('Kaydet');
  await screen.findByText('Plan anlık görüntüsü kaydedildi.');

  // Without the delay the present plan has no negative week, while the saved one keeps its second
  // week; the comparison shows that difference.
  await retype(/^Tahsilat gecikmesi/, '0');
  await user.click(screen.getByRole('tab', { name: 'Kaydedilen planlar' }));
  await screen.findByText('TL: 2. hafta');
  await user.click(await rowMenu(/^Karşılaştır/));
  await screen.findByText('Eksi hafta kalktı');
});
