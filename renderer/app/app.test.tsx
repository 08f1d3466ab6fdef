/*
 * Renders the whole App against a core that runs in the same process, and checks what a user sees
 * and where the address leads. The page passes each call to the core's router, and the core's
 * events come back through the page. Before each test a new core gets an owner, two companies and
 * their periods. A test then adds its own records with core.request, sets the hash, renders, and
 * works by the roles and Turkish names on the screen. Both the hash and localStorage are cleared,
 * because the tests share one window.
 */
import { act, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, test } from 'vitest';
import { type TestCore, testCore } from '#main/testing/test-core.ts';
import { App } from './app.tsx';
import { connectPage } from './testing/bridge.ts';

let core: TestCore;
/**
 * Undefined while the core is being built: the two need each other, and events without a page to
 * take them are dropped.
 */
let page: ReturnType<typeof connectPage> | undefined;
const pick = userEvent.setup();

beforeEach(async () => {
  // Lets go of the last test's page first, so that nothing the new core emits during its start
  // reaches it.
  page = undefined;
  // The closure reads `page` when an event comes, not now. That is why the page can be connected
  // on the next line, and why a test may put another page in its place later.
  core = await testCore({ emit: (event, payload) => page?.emit(event, payload) });
  page = connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  const password = 'uzun-bir-parola';
  // No test signs in through the screen. The owner made here is the user whose work area App
  // shows, and the requests below need him to exist.
  await core.request('auth.setupOwner', {
    username: 'ayse',
    displayName: 'Ayşe Yılmaz',
    password,
    passwordConfirm: password,
  });
  // Both companies have 2024 and 2025, so a chosen period can be kept when the company changes;
  // only DENIZ has 2023. ADA is created first, and the tests count on it: they take it as the
  // first of the list and expect it to be open at the start.
  for (const [code, years] of Object.entries({ ADA: [2024, 2025], DENIZ: [2023, 2024, 2025] })) {
    const { id } = await core.request('companies.create', { code, name: `${code} A.Ş.` });
    for (const year of years)
      await core.request('periods.create', { companyId: id, year, interimMonths: 12 });
  }
  window.location.hash = '';
  localStorage.clear();
});

/**
 * Opens a picker in the frame or on a screen and takes one option. The name of a picker holds its
 * present value, so a pattern such as /^Dönem: 2025/ also waits for, and thereby checks, the
 * choice made before.
 */
async function choose(picker: RegExp, option: RegExp) {
  await pick.click(await screen.findByRole('button', { name: picker }));
  await pick.click(await screen.findByRole('menuitemradio', { name: option }));
}

// Going from ADA 2024 to DENIZ keeps 2024, since DENIZ has that year too. The second half does the
// same with "all periods", which is a choice of its own and must not turn into a year.
test('the chosen company keeps the period, and both are back at the next start', async () => {
  const { unmount } = render(<App />);
  await choose(/^Dönem: 2025/, /2024/);
  await choose(/^Şirket: ADA/, /DENIZ/);
  await screen.findByRole('button', { name: 'Şirket: DENIZ A.Ş.' });
  await screen.findByRole('button', { name: 'Dönem: 2024' });

  // The new App starts with a new query cache and a new router. Only the core and the window
  // remain, so the choice has to come back from what was stored there.
  unmount();
  render(<App />);
  await screen.findByRole('button', { name: 'Şirket: DENIZ A.Ş.' });
  // Asked without waiting: once the company is back, its period must be there in the same moment.
  expect(screen.getByRole('button', { name: 'Dönem: 2024' })).toBeTruthy();

  await choose(/^Dönem: 2024/, /Tüm/);
  await choose(/^Şirket: DENIZ/, /ADA/);
  await screen.findByRole('button', { name: 'Şirket: ADA A.Ş.' });
  expect(screen.getByRole('button', { name: 'Dönem: Tüm dönemler' })).toBeTruthy();
});

// DENIZ gets two periods for 2026, one of 12 months and one of 9. Only the shorter one is
// analysed, so taking the longer or the first one would fail here.
test('of two periods of a year the one with an analysis opens with the company', async () => {
  const deniz = (await core.request('companies.list', {})).find(({ code }) => code === 'DENIZ');
  const place = { companyId: deniz?.id ?? '', year: 2026 };
  await core.request('periods.create', { ...place, interimMonths: 12 });
  const { id: periodId } = await core.request('periods.create', { ...place, interimMonths: 9 });
  // The smallest trial balance that balances: 5 on the debit side, 5 on the credit side.
  const rows = [
    { accountCode: '100', accountName: 'Kasa', debit: '5', credit: '' },
    { accountCode: '500', accountName: 'Sermaye', debit: '', credit: '5' },
  ];
  const draft = { companyId: place.companyId, periodId, rows, wizardId: 'elle' };
  const { id: trialBalanceId } = await core.request('analizYukleme.elleGiris', draft);
  await core.request('analiz.baslat', { trialBalanceId, jobId: 'analiz' });
  // Gives ADA a later year that DENIZ lacks. With 2025, which both have, the period would simply
  // be kept and the choice between the two of 2026 would never come up.
  await core.request('periods.create', {
    companyId: (await core.request('companies.list', {})).find(({ code }) => code === 'ADA')?.id ?? '',
    year: 2027,
    interimMonths: 12,
  });
  render(<App />);
  await choose(/^Şirket: ADA/, /DENIZ/);
  // The months in the name tell the two periods of 2026 apart.
  await screen.findByRole('button', { name: 'Dönem: 2026 (9 aylık)' });
});

// The record belongs to ADA. It stays open under "all companies", but has to leave the address
// when DENIZ is chosen, while the chosen tab stays.
test('an open record goes with its company, before a screen asks for it in the name of another', async () => {
  const [ada] = await core.request('companies.list', {});
  const { id } = await core.request('musteri.customerCreate', { companyId: ada?.id ?? '', title: 'Çelik' });
  const refused: string[] = [];
  // Takes the place of the page from the setup, before App is rendered, so that every call of the
  // screens passes through it.
  page = connectPage(async (name, payload, context) => {
    const result = await core.router.dispatch(name, payload, context);
    // A refusal comes back as a result with `ok` false and isn't thrown, so it would go unnoticed
    // if it were not collected here.
    if (!result.ok) refused.push(name);
    return result;
  });
  window.location.hash = `/musteri/dosya?id=${id}&sekme=belgeler`;
  render(<App />);
  await screen.findByRole('heading', { name: 'Çelik' });
  await choose(/^Şirket: ADA/, /Tüm/);
  await screen.findByRole('heading', { name: 'Çelik' });
  await choose(/^Şirket: Tüm/, /DENIZ/);
  await screen.findByRole('button', { name: 'Şirket: DENIZ A.Ş.' });
  // Only `id` is gone; `sekme` belongs to the screen and not to the record.
  expect(window.location.hash).toBe('#/musteri/dosya?sekme=belgeler');
  expect(screen.queryByRole('heading', { name: 'Çelik' })).toBeNull();
  // Holds the order of steps: had the screen asked once for ADA's customer after the change to
  // DENIZ, the refused call would be listed here.
  expect(refused).toEqual([]);
});

// Here the record is no longer on the screen when the company changes, only in the browser's
// history. Cleaning the present address alone would not be enough.
test('the way back leads to no record of the company that was chosen before', async () => {
  const [ada] = await core.request('companies.list', {});
  const { id } = await core.request('musteri.customerCreate', { companyId: ada?.id ?? '', title: 'Çelik' });
  window.location.hash = `/musteri/dosya?id=${id}&sekme=belgeler`;
  render(<App />);
  await screen.findByRole('heading', { name: 'Çelik' });
  await pick.click(screen.getByRole('link', { name: 'Genel Bakış' }));
  await screen.findByRole('heading', { name: 'Genel Bakış' });
  await choose(/^Şirket: ADA/, /DENIZ/);
  await screen.findByRole('button', { name: 'Şirket: DENIZ A.Ş.' });
  // The browser goes back asynchronously, so the next line waits for the heading before the
  // address is compared.
  window.history.back();
  await screen.findByRole('heading', { name: 'Müşteri seçilmedi' });
  expect(window.location.hash).toBe('#/musteri/dosya?sekme=belgeler');
});

// The counterpart of the two tests above: this address names its document in `belge`, and a change
// of company must leave it as it is, to the letter.
test('a text of the law, which belongs to no company, stays open with another one', async () => {
  const article = '#/mevzuat/madde?belge=01MAYYTWP9ZMHYBXY1XA87A1VV';
  window.location.hash = article;
  render(<App />);
  await choose(/^Şirket: ADA/, /DENIZ/);
  await screen.findByRole('button', { name: 'Şirket: DENIZ A.Ş.' });
  expect(window.location.hash).toBe(article);
});

// ADA is open only because the app began with it. Once it is archived, the choice must fall back
// to all companies and not move on to DENIZ without being asked.
test('an archived company gives way to no other one, also when nobody had chosen it', async () => {
  window.location.hash = '/yonetim/sirketler';
  render(<App />);
  await screen.findByRole('button', { name: 'Şirket: ADA A.Ş.' });
  // Each row has a button with this same name, so the search is kept within the row of ADA.
  const row = within(await screen.findByRole('row', { name: /ADA A\.Ş\./ }));
  await pick.click(row.getByRole('button', { name: 'Satır eylemleri' }));
  await pick.click(await screen.findByRole('menuitem', { name: 'Arşive al' }));
  // The button that confirms is named like the menu item before it; looking within the dialog
  // keeps them apart.
  const dialog = within(await screen.findByRole('dialog'));
  await pick.type(dialog.getByRole('textbox'), 'Devredildi');
  await pick.click(dialog.getByRole('button', { name: 'Arşive al' }));
  await screen.findByRole('button', { name: 'Şirket: Tüm şirketler' });
});

// Covers both ways that routerFor can go for another user. If the address is still the one that
// the last user left, it is reset to the start; if it has changed since, it stays.
test('another user begins at the start or with the file that was opened since, not where the last one was', async () => {
  window.location.hash = '/yonetim/sirketler';
  render(<App />);
  await screen.findByRole('navigation', { name: 'Menü' });
  expect(window.location.hash).toBe('#/yonetim/sirketler');
  // Changes the session in the core, past the screen, and then tells the page. The step is awaited
  // first, so that the app finds the new state when it asks again. The same event serves for
  // signing out and signing in.
  const become = (step: Promise<unknown>) =>
    act(async () => {
      await step;
      page?.emit('session.ended', {});
    });
  await become(core.request('auth.logout', {}));
  // The work area has to be gone before the next user comes: it notes the address it was left at
  // when it is unmounted.
  await waitFor(() => expect(screen.queryByRole('navigation', { name: 'Menü' })).toBeNull());
  const other = await core.signedIn('yonetici', { allCompanies: true });
  await become(other.call('companies.list', {}));
  await screen.findByRole('navigation', { name: 'Menü' });
  expect(window.location.hash).toBe('#/');

  await become(core.request('auth.logout', {}));
  await waitFor(() => expect(screen.queryByRole('navigation', { name: 'Menü' })).toBeNull());
  // Set while nobody is signed in, as when a file opens the program. It differs from the noted
  // '#/', so the third user is led here.
  window.location.hash = '/veri/belge-yukle';
  const third = await core.signedIn('yonetici', { allCompanies: true });
  await become(third.call('companies.list', {}));
  await screen.findByRole('navigation', { name: 'Menü' });
  expect(window.location.hash).toBe('#/veri/belge-yukle');
});

// The change goes straight to the core, as if made in another window. The page learns of it only
// by an event, and must then close the screen that is already open.
test('a section closed elsewhere leaves the menu and its open screen at once', async () => {
  window.location.hash = '/yonetim/sirketler';
  render(<App />);
  const menu = within(await screen.findByRole('navigation', { name: 'Menü' }));
  await menu.findByRole('link', { name: 'Şirketler ve dönemler' });
  const close = { groupId: 'yonetim', sectionId: 'tanimlar', enabled: false } as const;
  await act(() => core.request('menu.update', close));
  await screen.findByRole('heading', { name: 'Bu modül kapalı' });
  expect(menu.queryByRole('link', { name: 'Şirketler ve dönemler' })).toBeNull();
});

// The heading is switched on for the installation but not for the user, so the screen keeps its
// title and explains the state.
test('a screen of a module that is off for the user says how it is switched on', async () => {
  await core.request('menu.update', { groupId: 'tesvik', enabled: true });
  window.location.hash = '/tesvik/kurulus';
  render(<App />);
  await screen.findByRole('heading', { name: 'Teşvik modülü bu kullanıcı için kapalı' });
  expect(screen.getByRole('heading', { name: 'Şirket Kuruluşu ve Yapılandırma' })).toBeTruthy();
});

test('the owner opens a heading for all, and its module for himself, with two clicks', async () => {
  window.location.hash = '/yonetim/moduller-ve-menu';
  render(<App />);
  const menu = within(await screen.findByRole('navigation', { name: 'Menü' }));
  await pick.click(await screen.findByRole('switch', { name: 'Teşvik ve Destek' }));
  await screen.findByText(/^Teşvik ve Destek bu kurulumda açıldı\. Menünüze gelmesi için/);
  // The first click opens the heading for the installation only. Without this line the test would
  // also pass if one click did both.
  expect(menu.queryByRole('button', { name: 'Teşvik ve Destek' })).toBeNull();
  const list = within(screen.getByRole('list', { name: 'Menü başlıkları' }));
  await pick.click(await list.findByRole('button', { name: 'Benim için aç' }));
  await menu.findByRole('button', { name: 'Teşvik ve Destek' });
});

// Nothing in the menu could be marked for this address, yet its heading must stand open.
test('the menu opens the heading of a screen that has no entry of its own', async () => {
  window.location.hash = '/karar/hesap/kredi';
  render(<App />);
  await screen.findByRole('button', { name: 'Mevzuat', expanded: true });
});

// YENI has no period, so the screen offers to add one; ADA has some, so there it offers the
// choice. Both pickers are first set to "all", since otherwise the screen would have nothing to
// ask for.
test('a screen that needs a company and a period offers the choice of both, or to add the period', async () => {
  await core.request('companies.create', { code: 'YENI', name: 'YENI A.Ş.' });
  window.location.hash = '/banka/nitel-degerlendirme';
  render(<App />);
  await choose(/^Şirket: ADA/, /^Tüm/);
  await choose(/^Şirket seç$/, /YENI/);
  await screen.findByRole('button', { name: 'Dönem ekle' });
  await choose(/^Şirket: YENI/, /ADA/);
  await choose(/^Dönem: 2025/, /^Tüm/);
  await choose(/^Dönem seç$/, /2024/);
  await screen.findByRole('button', { name: 'Dönem: 2024' });
});

// The first part of the address is known and only the rest is not, which is enough to suggest a
// way on.
test('an unknown address suggests a screen of its module', async () => {
  window.location.hash = '/yonetim/yok';
  render(<App />);
  await screen.findByRole('heading', { name: 'Ekran bulunamadı' });
  expect(screen.getByRole('link', { name: 'Yönetim grubuna git' })).toBeTruthy();
});

test('Ctrl+K finds a screen by its old name and opens it from the keyboard, which goes on there', async () => {
  window.location.hash = '/yonetim/moduller-ve-menu';
  render(<App />);
  await screen.findByRole('heading', { name: 'Modüller ve menü' });
  await pick.keyboard('{Control>}k{/Control}');
  await pick.type(await screen.findByRole('combobox', { name: 'Arama' }), 'şirketler ve dö');
  await pick.keyboard('{ArrowUp}{Enter}');
  await screen.findByRole('heading', { name: 'Şirketler ve dönemler' });
  expect(screen.queryByRole('combobox', { name: 'Arama' })).toBeNull();
  // The search field that had the focus is gone. The focus has to move to the main area, or the
  // next key would start from the top of the page.
  await waitFor(() => expect(document.activeElement).toBe(screen.getByRole('main')));

  // Where the menu of a row leaves the keyboard.
  (await screen.findAllByRole('button', { name: 'Satır eylemleri' }))[0]?.focus();
  // The shortcut must also work while a button within the page holds the focus.
  await pick.keyboard('{Control>}k{/Control}');
  await screen.findByRole('combobox', { name: 'Arama' });
});

// Guards against a race: the results for 'wolfram' are already listed when 'quartz' is typed, and
// Enter comes before new ones can be awaited.
test('Enter opens what was typed, not the record that the search had found before', async () => {
  const [ada] = await core.request('companies.list', {});
  for (const title of ['Wolfram Çelik', 'Quartz Cam'])
    await core.request('musteri.customerCreate', { companyId: ada?.id ?? '', title });
  window.location.hash = '/yonetim/moduller-ve-menu';
  render(<App />);
  await screen.findByRole('heading', { name: 'Modüller ve menü' });
  await pick.keyboard('{Control>}k{/Control}');
  const field = await screen.findByRole('combobox', { name: 'Arama' });
  await pick.type(field, 'wolfram');
  // Waits until the old result is really there; without it there would be nothing to open by
  // mistake.
  await screen.findByRole('option', { name: /Wolfram Çelik/ });
  await pick.clear(field);
  // Enter follows the last letter at once, on purpose with no wait between them.
  await pick.type(field, 'quartz{Enter}');
  await screen.findByRole('heading', { name: 'Quartz Cam' });
});

// Changing the company and signing out both ask first. Cancelling either keeps the temporary
// company open, and only the explicit consent ends it.
test('the temporary company is left only on purpose, and its data goes with it', async () => {
  window.location.hash = '/yonetim/sirketler';
  // Asks the core itself, so the checks don't depend on what the screen shows.
  const status = () => core.request('gecici.durum', {});
  render(<App />);
  await choose(/^Şirket: ADA/, /Geçici şirket/);
  await screen.findByText(/^Geçici şirkette çalışıyorsunuz/);
  expect(await status()).toMatchObject({ acik: true });

  await choose(/^Şirket: Geçici/, /DENIZ/);
  await pick.click(await screen.findByRole('button', { name: 'Vazgeç' }));
  expect(await status()).toMatchObject({ acik: true });

  // The second way out: signing out has to put the same question as the change of company.
  await pick.click(screen.getByRole('button', { name: /^Kullanıcı menüsü/ }));
  await pick.click(await screen.findByRole('menuitem', { name: 'Çıkış yap' }));
  await pick.click(await screen.findByRole('button', { name: 'Vazgeç' }));
  expect(await status()).toMatchObject({ acik: true });

  await choose(/^Şirket: Geçici/, /DENIZ/);
  await pick.click(await screen.findByRole('button', { name: 'Devam et ve sil' }));
  await screen.findByRole('button', { name: 'Şirket: DENIZ A.Ş.' });
  // The top bar may show DENIZ before the core has closed the temporary company, hence the
  // repeated check.
  await waitFor(async () => expect(await status()).toMatchObject({ acik: false }));
  expect(screen.queryByText(/^Geçici şirkette çalışıyorsunuz/)).toBeNull();
});

// The question about the temporary company comes before the form. After saving, the offer of a
// first period can be put off, and the new company is still selected.
test('a company added from the top bar is selected at once; the temporary one is left for it', async () => {
  render(<App />);
  await choose(/^Şirket: ADA/, /Geçici şirket/);
  await pick.click(await screen.findByRole('button', { name: /^Şirket: Geçici/ }));
  await pick.click(await screen.findByRole('menuitem', { name: 'Yeni şirket ekle' }));
  await pick.click(await screen.findByRole('button', { name: 'Devam et ve sil' }));
  const form = within(await screen.findByTestId('yeni-sirket-penceresi'));
  // Typed in small letters; the heading of the next dialog shows the code as CAN.
  await pick.type(form.getByRole('textbox', { name: /Kısa kod/ }), 'can');
  await pick.type(form.getByRole('textbox', { name: /Unvan/ }), 'Can Ticaret');
  await pick.click(form.getByRole('button', { name: 'Kaydet ve seç' }));
  await screen.findByRole('heading', { name: 'Dönem · CAN' });
  await pick.click(screen.getByRole('button', { name: 'Daha sonra' }));
  await screen.findByRole('button', { name: 'Şirket: Can Ticaret' });
  expect(core.deps.gecici.isOpen()).toBe(false);
});
