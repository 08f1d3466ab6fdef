/*
 * Runs the real page against an in-process core with a test database, from pasting a link to
 * saving a note. Only the fetching of the gazette is replaced, by a fixed page. The steps build on
 * each other: the user, company and stored law must exist before the page opens, and the note goes
 * on a card that the analysis made.
 */
import { render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { systemContext } from '#main/db/history/save.ts';
import { setMevzuatKancalari } from '#main/mevzuat/runtime.ts';
import { sourceFetch } from '#main/testing/legislation-sources.ts';
import { TEST_TIME, testCore } from '#main/testing/test-core.ts';
import { storeLaw } from '#main/testing/test-legislation.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

const user = userEvent.setup();
/**
 * The two provisions take different paths: law 5520 is put into storage by the test, so its change
 * can be compared, while law 193 is not and must be reported as missing.
 */
const PAGE = `<p>KANUN</p><p>DEĞİŞİKLİK YAPILMASINA DAİR KANUN</p>
<p>MADDE 1- 5520 sayılı Kurumlar Vergisi Kanununun 32 nci maddesinde yer alan “%25” ibaresi “%30” şeklinde değiştirilmiştir.</p>
<p>MADDE 2- 193 sayılı Gelir Vergisi Kanununun 21 inci maddesi yürürlükten kaldırılmıştır.</p>`;

test('the cards of a pasted link appear by themselves and are reviewed where they stand', async () => {
  const core = await testCore();
  addUser(core, 'ada', { role: 'sahip', allCompanies: true });
  await (await core.signedIn('sahip')).call('companies.create', { code: 'A', name: 'A Ltd.' });
  // Holds the old rate of %25 in article 32, the text that the first provision changes to %30.
  // Without it there would be no marks to check.
  storeLaw(systemContext(core.database.db, TEST_TIME), '5520', { 'madde:32': 'Vergi %25 oranındadır.' });
  setMevzuatKancalari(core.router, { fetchImpl: sourceFetch(() => PAGE).fetchImpl });
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD });
  // Calls from the page go straight to the core's router, so no separate process is needed.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '/mevzuat/gazete-analizi';
  render(<App />);

  const link = await screen.findByLabelText('Resmî Gazete bağlantısı');
  await user.type(link, 'resmigazete.gov.tr/eskiler/2026/01/20260115-1.htm{Enter}');
  const change = await screen.findByTestId('mevzuat-kart-fark-metin');
  const marks = [...change.querySelectorAll('[data-fark]')];
  // The percent sign is common to both texts, so only 25 and 30 are marked. The words in brackets
  // come from the text for screen readers, which `textContent` includes.
  expect(marks.map((mark) => [mark.getAttribute('data-fark'), mark.textContent])).toEqual([
    ['cikarildi', '(çıkarıldı: 25 )'],
    ['eklendi', '(eklendi: 30 )'],
  ]);
  expect((await screen.findByTestId('mevzuat-eksik-belge')).textContent).toContain(
    '193 sayılı Gelir Vergisi Kanunu',
  );

  const [card] = screen.getAllByTestId('mevzuat-kart');
  if (!card) throw new Error('Kart yok.');
  // Enter submits the form, so the note is saved without a click on the button.
  await user.type(within(card).getByLabelText('Notunuz'), 'Beyannameye bak{Enter}');
  const { analizler } = await core.request('mevzuat.analizListe', {});
  // The save runs on its own after the key press, so the stored card is asked for until it
  // matches. Its state must still be 'yeni', which shows that saving a note leaves the review
  // state alone.
  await waitFor(async () => {
    const { kartlar } = await core.request('mevzuat.analizDetay', { analizId: analizler[0]?.id ?? '' });
    expect(kartlar[0]).toMatchObject({ kullaniciNotu: 'Beyannameye bak', incelemeDurumu: 'yeni' });
  });
});
