/*
 * Drives the whole app through its rendered screens against a test core, covering first setup,
 * locking, failed sign-ins and the second sign-in step. Calls from the page go to the core's
 * router, and the core's events come back through the connected page. Tests prepare state by
 * requests straight to the core, then render the app and act as a user would. The core is replaced
 * before each test, while the simulated user is shared.
 */
import { act, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, test } from 'vitest';
import { registerForm, unsavedOn } from '#kit/form/open-forms.ts';
import { type TestCore, testCore } from '#main/testing/test-core.ts';
import { issueRecoveryCodes } from '#main/users/second-factor/recovery-codes.ts';
import { call, goingOnWhenLocked } from '../app/api/call.ts';
import { App } from '../app/app.tsx';
import { connectPage } from '../app/testing/bridge.ts';

const PASSWORD = 'uzun-bir-parola';
let core: TestCore;
const user = userEvent.setup();

// Core and page need each other: the core emits to the page and the page dispatches to the core.
// The core comes first, so an event emitted while it is being built finds no page and is dropped
// by the optional chaining. The hash is reset because the window outlives a single test.
beforeEach(async () => {
  let page: ReturnType<typeof connectPage> | undefined;
  core = await testCore({ emit: (event, payload) => page?.emit(event, payload) });
  page = connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  window.location.hash = '';
});

/**
 * Both helpers wait for their element, so a step can follow a screen change directly. Typing adds
 * to what a field already holds. A button name given as a string has to match in full.
 */
const type = async (label: RegExp, text: string) => user.type(await screen.findByLabelText(label), text);
const press = async (name: string) => user.click(await screen.findByRole('button', { name }));

/**
 * Creates the owner and a first company without the wizard, so a test can start from a program
 * that is already set up.
 */
async function addOwner() {
  await core.request('auth.setupOwner', {
    username: 'ayse',
    displayName: 'Ayşe Yılmaz',
    password: PASSWORD,
    passwordConfirm: PASSWORD,
  });
  await core.request('companies.create', { code: 'ADA', name: 'Ada A.Ş.' });
}

// Walks the wizard in one pass, including the refused entries. The label patterns include the
// asterisk where a plain "Parola" would also match the field for repeating it.
test('a first start leads from the owner over the first company into the program', async () => {
  render(<App />);
  await type(/^Ad soyad/, 'Ayşe Yılmaz');
  await type(/^Kullanıcı adı/, 'ayse');
  await type(/^Parola \*/, 'kısa');
  await press('Hesabı oluştur');
  await screen.findByText('Parola en az 10 karakter olmalıdır.');

  // The rejected "kısa" is still in the field, so typing PASSWORD appends to it. The password is
  // now "kısa" followed by PASSWORD, which is why the repeat is typed in that form.
  await type(/^Parola \*/, PASSWORD);
  await type(/^Parola tekrarı/, `kısa${PASSWORD}`);
  await press('Hesabı oluştur');
  await press('Anahtar oluştur');
  const key = await screen.findByRole<HTMLInputElement>('textbox', { name: 'Kurtarma anahtarı' });
  expect(key.value).toMatch(/^[A-Z0-9-]{20,}$/);
  await press('Anahtarı sakladım');
  // A computer that takes the place of another has its company in a backup.
  await press('Yedekten geri yükle…');
  // The restore button gets as far as asking for a file, and the company form stays usable
  // afterwards.
  expect(core.shell.asked.files).toMatchObject([{ title: 'Geri yüklenecek yedeği seçin' }]);
  await type(/^Şirket unvanı/, 'Ada Ticaret A.Ş.');
  await type(/^Kısa kod/, 'ada');
  // The check digit of this number is wrong on purpose. The message is a warning: the company is
  // added below with the number unchanged.
  await type(/^Vergi kimlik numarası/, '1234567891');
  await screen.findByText(/sağlama basamağı tutmuyor/);
  const choose = async (list: string, choice: string) => {
    await user.click(screen.getByRole('combobox', { name: list }));
    await user.click(await screen.findByRole('option', { name: choice }));
  };
  // "Diğer" does not settle which books the company keeps, so the form asks for them. Choosing
  // "Serbest meslek erbabı" does, as the stored bookType at the end confirms.
  await choose('Şirket türü', 'Diğer');
  await press('Şirketi ekle');
  await screen.findByText('Vergi kaydındaki defter türünü seçin.');
  await choose('Şirket türü', 'Serbest meslek erbabı');
  await press('Şirketi ekle');
  await screen.findByText(/^Ada Ticaret A\.Ş\. eklendi\./);
  // The closing page still belongs to the setup; the main screen is reported once refresh has run
  // through the last button.
  expect(document.body.dataset.zvScreen).not.toBe('ana');

  await press('Daha sonra, programa git');
  await screen.findByRole('button', { name: 'Şirket: Ada Ticaret A.Ş.' });
  expect(document.body.dataset.zvScreen).toBe('ana');
  expect(await core.request('companies.list', {})).toMatchObject([{ bookType: 'serbest_meslek' }]);
});

// Covers work in progress at the moment of locking, the unlock itself, and the change of user
// while a form holds unsaved entries.
test('a lock covers the work area until the password is typed; another user starts at the sign-in screen', async () => {
  await addOwner();
  render(<App />);
  await screen.findByRole('button', { name: 'Şirket: Ada A.Ş.' });

  // The lock arrives in the middle of this work. The call inside still gets its answer, one
  // company, while the same call made outside afterwards is rejected as locked. The session's
  // unsaved warning lasts as long as the work does.
  const leftRunning = goingOnWhenLocked(async () => {
    await act(() => core.request('auth.lock', {}));
    expect(unsavedOn('oturum')).toContain('yarıda kalır');
    return call('companies.list', {});
  });
  expect(await leftRunning).toHaveLength(1);
  expect(unsavedOn('oturum')).toBeNull();
  await expect(call('companies.list', {})).rejects.toMatchObject({ details: { locked: true } });
  await screen.findByRole('dialog', { name: 'Oturum kilitlendi' });
  // Neither Escape nor Ctrl+K may get past the lock; the password field must still be there for
  // the next step.
  await user.keyboard('{Escape}{Control>}k{/Control}');
  await type(/^Parola/, 'yanlış');
  await press('Kilidi aç');
  await screen.findByText(/Kalan deneme hakkı: 4/);
  // The field is emptied after a failure, so the right password below is not appended to the wrong
  // one.
  expect(screen.getByLabelText<HTMLInputElement>(/^Parola/).value).toBe('');
  // The element is kept so that its inert state can be checked both under the lock and after it.
  const workArea = document.querySelector('main');
  expect(workArea?.closest('[inert]')).not.toBeNull();
  await type(/^Parola/, PASSWORD);
  await press('Kilidi aç');
  await screen.findByRole('button', { name: 'Şirket: Ada A.Ş.' });
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(workArea?.closest('[inert]')).toBeNull();

  // registerForm returns the function that takes the form off the list again. While it is listed,
  // changing the user first brings a warning and the session stays; the second button ends it.
  const saved = registerForm({ unsaved: 'Formda değişiklikler var.', lostBy: 'ekran' });
  await act(() => core.request('auth.lock', {}));
  await press('Farklı kullanıcıyla giriş yap');
  await screen.findByText(/^Ayşe Yılmaz henüz kaydetmediği girişler bıraktı/);
  expect(core.sessions.current()).not.toBeNull();
  await press('Girişleri bırak ve çıkış yap');
  saved();
  // No user name is typed, so the sign-in screen has to offer it already.
  await type(/^Parola/, `${PASSWORD}{Enter}`);
  await screen.findByRole('button', { name: 'Şirket: Ada A.Ş.' });
});

test('too many wrong passwords start a wait that counts down', async () => {
  await addOwner();
  await core.request('auth.logout', {});
  render(<App />);
  await press('Giriş yap');
  await screen.findByText('Kullanıcı adı ve parolayı yazın.');
  // The first four failures leave 4, 3, 2 and 1 attempts; the fifth, after the loop, starts the
  // wait. Waiting for each message keeps the attempts from overlapping.
  for (let left = 4; left > 0; left--) {
    await type(/^Parola/, 'yanlış{Enter}');
    await screen.findByText(new RegExp(`Kalan deneme hakkı: ${left}`));
  }
  await type(/^Parola/, 'yanlış{Enter}');
  // Accepts both forms of the countdown, such as "4 dk 05 sn." or "45 sn.", since the wait's
  // length is not what is tested.
  await screen.findByText(/Kalan süre: \d+ dk \d\d sn\.|Kalan süre: \d+ sn\./);
});

test('a remembered computer takes a code however long it has been waiting for it', async () => {
  await addOwner();
  await core.request('ikifaktor.setup', { password: PASSWORD });
  // Switches the second step on directly in the database, so no authenticator code has to be
  // computed. The recovery codes are stored the same way: store goes into the row, codes stay here
  // to be typed.
  core.database.sqlite.exec('UPDATE users SET totp_enabled = 1');
  const { store, codes } = issueRecoveryCodes();
  core.database.sqlite.prepare('UPDATE users SET recovery_codes_json = ?').run(JSON.stringify(store));
  const login = { username: 'ayse', password: PASSWORD, rememberDays: 7 };
  const step = await core.call('auth.login', login);
  // The empty fallback merely satisfies the type; the test expects the login to stop at the second
  // step.
  const challengeId = step.status === 'ikinci_adim' ? step.challengeId : '';
  await core.request('ikifaktor.verifyLogin', { challengeId, code: codes[0] ?? '' });
  // Ends the session but not the remembering, so the app opens on the code field without asking
  // for a password.
  core.sessions.end('cikis');
  render(<App />);
  await screen.findByLabelText(/^Doğrulama kodu/);
  // The clock moves while the code screen is already open. The second code is typed because the
  // first was used for the sign-in above.
  core.setNow('2026-01-15T10:00:00.000Z');
  await type(/^Doğrulama kodu/, `${codes[1]}{Enter}`);
  await screen.findByRole('button', { name: 'Şirket: Ada A.Ş.' });
});
