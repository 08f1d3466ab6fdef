/*
 * Runs the whole app against a test core whose router answers the page directly, so each test
 * passes through the screen, the operations and the database. `settings` prepares the core, signs
 * a user in and opens one tab; the tests then act through roles and labels, and some read the
 * result back from the core. Saving is asynchronous, so a step that depends on an earlier one
 * first waits for its visible effect.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { insertShareLog } from '#main/db/stores/rapor/share-log.ts';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

const user = userEvent.setup();

/**
 * Starts the app on the given tab as the user 'ada', who owns the company unless another role is
 * asked for. The order matters: the user must exist before the login, and the bridge and the
 * address must be set before the render, as the app reads both. The login asks to be remembered
 * for 7 days, and that one record is what the tests on remembered computers find.
 */
async function settings(tab: string, role: 'sahip' | 'finans' = 'sahip') {
  const core = await testCore();
  addUser(core, 'ada', { role, allCompanies: true });
  await (await core.signedIn('sahip')).call('companies.create', { code: 'A', name: 'A Ltd.' });
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: 7 });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = `/yonetim/ayarlar?sekme=${tab}`;
  render(<App />);
  return core;
}

test('an edit that was not saved asks before its tab is left, and is saved by its button', async () => {
  await settings('genel');
  const minutes = await screen.findByLabelText<HTMLInputElement>(/^Boşta kilit süresi/);
  // Typing adds to the end of what is there, so the 15 in the field becomes 150.
  await user.type(minutes, '0');
  await user.click(screen.getByRole('tab', { name: 'Hesabım' }));
  await screen.findByRole('alertdialog', { name: 'Kaydedilmemiş değişiklikler var' });
  await user.click(screen.getByRole('button', { name: 'Vazgeç' }));
  // Declining to leave must keep both the tab and the typed text.
  expect(minutes.value).toBe('150');
  await waitFor(() => expect(screen.queryByRole('alertdialog')).toBeNull());
  minutes.focus();
  await user.keyboard('{Enter}');
  await screen.findByText('Kilit süresi kaydedildi.');
  const saved = () => screen.getByLabelText<HTMLInputElement>(/^Boşta kilit süresi/);
  // The saved 150 is a new key for the form, which replaces the input. The old element is detached
  // by then, so the next step has to look the field up again.
  await waitFor(() => expect(saved()).not.toBe(minutes));
  // Makes it "0150", which is another text but the same number. Here the form isn't mounted anew,
  // and the text must still end as "150".
  await user.type(saved(), '{Home}0{Enter}');
  await waitFor(() => expect(saved().value).toBe('150'));
  // The tab opens without the question only if the form no longer reports an edit.
  await user.click(screen.getByRole('tab', { name: 'Hesabım' }));
  await screen.findByRole('heading', { name: 'Kişisel bilgiler' });
});

// The e-mail address is saved on its own while the title is typed but not saved. That save changes
// the user's record, and the title has to survive it and still be saved afterwards.
test('what was typed in the profile stays when the record changes beside it', async () => {
  const core = await settings('hesabim');
  const title = await screen.findByLabelText<HTMLInputElement>('Unvan');
  await user.type(title, 'Müdür');
  await user.click(screen.getByRole('button', { name: 'Düzenle' }));
  await user.type(await screen.findByLabelText(/^Kurtarma e-postası/), 'ada@ornek.com');
  await user.type(screen.getByLabelText(/^Parolanız/), TEST_PASSWORD);
  await user.click(screen.getByRole('button', { name: 'E-postayı kaydet' }));
  await screen.findByText('ada@ornek.com');
  expect(title.value).toBe('Müdür');
  await user.keyboard('{Escape}');
  await user.click(await screen.findByRole('button', { name: 'Kaydet' }));
  await screen.findByText('Profiliniz kaydedildi.');
  // Read from the core, since the field alone would show the typed text even if nothing had been
  // stored.
  expect(await core.request('users.profil', {})).toMatchObject({ title: 'Müdür' });

  // Stored in another form than typed, it is no unsaved edit.
  const phone = screen.getByLabelText<HTMLInputElement>('Telefon');
  await user.type(phone, '0532 123 45 67');
  await user.click(screen.getByRole('button', { name: 'Kaydet' }));
  await waitFor(() => expect(phone.value).toBe('+90 532 123 45 67'));
  // A disabled button shows that the form takes the rewritten number for the stored one.
  await waitFor(() =>
    expect(screen.getByRole('button', { name: 'Kaydet' })).toHaveProperty('disabled', true),
  );
});

test('switching remember-me off tells how many computers it ended', async () => {
  await settings('genel');
  await user.click(await screen.findByRole('switch', { name: 'Beni hatırla kullanılabilsin' }));
  await user.click(screen.getByRole('button', { name: 'Güvenlik ayarlarını kaydet' }));
  // The 1 is the record made by the login in `settings`.
  await screen.findByText(/^Güvenlik ayarları kaydedildi\. 1 hatırlanan cihaz geçersiz oldu;/);
});

// The role 'finans' sees the record of his own computer. The remember-me setting is absent for
// him, while the switch for the reset by e-mail is there but disabled.
test('who manages no users sees his own settings and why the others are closed', async () => {
  await settings('genel', 'finans');
  await screen.findByRole('cell', { name: /Bu bilgisayar/ });
  expect(document.getElementById('guvenlik-hatirla')).toBeNull();
  expect(screen.getByRole('switch', { name: 'E-posta ile parola sıfırlama' })).toHaveProperty(
    'disabled',
    true,
  );
  await user.click(screen.getByRole('tab', { name: 'İki faktörlü doğrulama' }));
  await screen.findByRole('button', { name: 'Kurulumu başlat' });
  // His own two-factor setup is open to him, but not the state of the other users.
  expect(screen.queryByText('Kullanıcıların durumu')).toBeNull();
});

test('a kind of notification without a place is off, a locked one stays on, quiet hours are kept', async () => {
  const core = await settings('bildirimler');
  const place = (name: string) => screen.findByRole('switch', { name });
  const locked = await place('Güvenlik: bildirim merkezi');
  // Disabled and checked together: the switch can't be turned, and it is on.
  expect([locked.hasAttribute('disabled'), locked.dataset.state]).toEqual([true, 'checked']);
  // Both places are switched off one after the other. Each save carries a version, so the second
  // click waits until the row can be used again. With both channels off the category is sent as
  // not enabled, and the row says that nothing arrives.
  await user.click(await place('Otomatik yedek: bildirim merkezi'));
  await waitFor(async () =>
    expect(await place('Otomatik yedek: Windows bildirimi')).toHaveProperty('disabled', false),
  );
  await user.click(await place('Otomatik yedek: Windows bildirimi'));
  await screen.findByRole('status', { name: 'Kapalı: Bu kategoride bildirim gelmez.' });

  // Only the switch is turned; the times 18:00 and 08:00 are the ones the form came with. The
  // first save leaves version 1.
  await user.click(await place('Sessiz saatler'));
  await user.click(screen.getByRole('button', { name: 'Sessiz saatleri kaydet' }));
  await screen.findByText(/^Sessiz saatler kaydedildi: 18:00–08:00/);
  expect((await core.request('bildirim.tercihler', {})).quietHours).toMatchObject({
    enabled: true,
    version: 1,
  });
});

test('a mail account is asked for whole, saved without showing its password, and tested', async () => {
  const core = await settings('paylasim');
  const field = (label: string) => screen.findByLabelText<HTMLInputElement>(label);
  await screen.findByRole('status', { name: 'Ayarlı değil' });
  // A server without a sender address is refused first, and the same form is then completed and
  // saved.
  await user.type(await field('SMTP sunucusu'), 'posta.ada.com.tr');
  await user.click(screen.getByRole('button', { name: 'Kaydet' }));
  await screen.findByText('Gönderen e-posta adresini yazın.');
  await user.type(await field('Gönderen e-posta adresi'), 'ada@ada.com.tr');
  await user.type(await field('Yeni parola'), 'gizli');
  await user.click(screen.getByRole('button', { name: 'Kaydet' }));
  await screen.findByText('Paylaşım ayarları kaydedildi.');
  await waitFor(() => expect(screen.queryByRole('status', { name: 'Ayarlı değil' })).toBeNull());
  // The password field is empty again after saving; that one is stored is told by `passwordSet`
  // alone. The port 587 was never typed.
  expect((await field('Yeni parola')).value).toBe('');
  expect((await core.request('paylasim.ayarlar', {})).smtp).toMatchObject({ port: 587, passwordSet: true });
  await user.click(screen.getByRole('button', { name: 'Bağlantıyı test et' }));
  // The attempt has to end with the message that outside connections are closed in this session,
  // so the test needs no mail server.
  await screen.findByText(/^Son deneme .*Dış bağlantı bu oturumda kapalı/);
  // The same server, spelled otherwise, keeps its password; another one's has to be typed.
  await user.type(await field('SMTP sunucusu'), '.');
  // A dot at the end of the name still means the same server. With 'org' after it the name is
  // another one, and the save is refused.
  expect(screen.queryByText(/^Sunucu değişti/)).toBeNull();
  await user.type(await field('SMTP sunucusu'), 'org');
  await user.click(screen.getByRole('button', { name: 'Kaydet' }));
  await screen.findAllByText(/^Sunucu değişti/);
  // The refused save must leave the stored server as it was.
  expect((await core.request('paylasim.ayarlar', {})).smtp).toMatchObject({ host: 'posta.ada.com.tr' });
});

test('a share older than the listed ones is found by its days', async () => {
  const core = await settings('paylasim');
  // The empty object only satisfies the types when nobody is signed in; here `settings` has signed
  // a user in.
  const { id: userId } = (await core.request('auth.status', {})).user ?? {};
  const share = { userId, createdBy: userId, channel: 'pano', result: 'basarili' } as const;
  const { db } = core.database;
  insertShareLog(db, { ...share, fileName: 'Mart.pdf', createdAt: '2025-03-10T09:00:00.000Z' });
  // A hundred newer shares push the one from March out of the list that is shown first.
  for (let n = 0; n < 100; n++)
    insertShareLog(db, { ...share, fileName: 'Mayıs.pdf', createdAt: '2025-05-10T09:00:00.000Z' });
  // With 10 March as the last day, the shares from May fall out and the older one can be listed.
  fireEvent.change(await screen.findByLabelText('Bitiş günü'), { target: { value: '2025-03-10' } });
  await screen.findByRole('rowheader', { name: 'Mart.pdf' });
});
