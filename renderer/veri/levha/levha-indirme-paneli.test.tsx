/*
 * Drives the whole plate flow through the real app and a test core: log in, open the plate window,
 * receive three downloads, approve two and return to what is left. The page calls are wired to the
 * core's router, so the test checks both what the screen shows and what ends up on the company
 * cards.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { coreWithWindow, plateOf } from '#main/testing/plate-window.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

const user = userEvent.setup();
const click = async (name: string) => user.click(await screen.findByRole('button', { name }));
const box = (name: string) => screen.getByRole('checkbox', { name });
const plateBox = (file: string) => box(`${file} levhasını onaya ekle`);
/**
 * Gives the tick and the lock of a checkbox as a pair: ['true', false] is ticked and can still be
 * changed.
 */
const stateOf = (element: HTMLElement) => [
  element.getAttribute('aria-checked'),
  element.hasAttribute('disabled'),
];

test('downloads appear by themselves; a conflict needs its own tick; an approval freezes the table', async () => {
  const { core, download } = await coreWithWindow();
  addUser(core, 'ada', { role: 'sahip', allCompanies: true });
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD });
  await core.request('companies.create', { code: 'A', name: 'Ada', taxNo: '1234567890' });
  // Bora already has a code that came from a tax plate, which sets up the conflict with the second
  // download.
  await core.request('companies.create', {
    code: 'B',
    name: 'Bora',
    taxNo: '9876543217',
    naceCode: '46.51',
    naceOnerisi: { source: 'vergi_levhasi', detail: 'Eski levha' },
  });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/veri/sirketler';
  render(<App />);
  await click('Vergi levhaları');
  await click('Levha penceresini aç');
  // The closing button shows that the plate window is open; downloads must not start before that.
  await screen.findByRole('button', { name: 'Levha penceresini kapat' });
  download(plateOf('1234567890'), { fileName: 'a.pdf' });
  download(plateOf('9876543217', '62.01.01', 'FAALIYET BELGESI'), { fileName: 'b.pdf' });
  download(plateOf('1111111114'), { fileName: 'c.pdf' });
  await screen.findByText('c.pdf');
  // The first plate is ticked in advance, the second waits because of its conflict, and the third
  // is locked since no company has its tax number.
  expect(['a.pdf', 'b.pdf', 'c.pdf'].map(plateBox).map(stateOf)).toEqual([
    ['true', false],
    ['false', false],
    ['false', true],
  ]);

  // This one tick also selects the second plate: its own checkbox is not clicked, yet two
  // companies are written.
  await user.click(box('Yine de değiştirmek istiyorum'));
  await click('Seçilenleri onayla');
  await screen.findByText('2 şirketin NACE kodu vergi levhasından onaylanıp yazıldı.');
  // Still ticked but now locked, because the table is frozen after the approval.
  expect(stateOf(plateBox('b.pdf'))).toEqual(['true', true]);
  const cards = await core.request('companies.list', {});
  expect(cards.map(({ naceCode }) => naceCode)).toEqual(['47.11.01', '62.01.01']);

  await click('Kalan levhalara dön');
  // The approved plates are gone, and so is the conflict's checkbox; the unmatched one remains.
  expect(screen.getAllByRole('checkbox')).toEqual([plateBox('c.pdf')]);
});
