/*
 * Drives the whole app in a test page, with its calls answered by a core from testCore. Each test
 * starts with signInScreen, which prepares a user and connects the page, and then walks through
 * the recovery by labels and button names as a user would. One test resets by recovery key and
 * signs in with the new password; the other lets an e-mailed code run out.
 */
import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { addUser, TEST_PASSWORD } from '#main/testing/test-users.ts';
import { App } from '../../app/app.tsx';
import { connectPage } from '../../app/testing/bridge.ts';

/**
 * Has 14 characters and so passes the minimum of 10, which 'kısa' with its 4 fails further down.
 */
const NEW_PASSWORD = 'yepyeni parola';
const user = userEvent.setup();
/**
 * The find queries wait for the element to appear, so a step that follows a call needs no waiting
 * of its own. The same holds for type below.
 */
const press = async (name: string | RegExp) => user.click(await screen.findByRole('button', { name }));
const type = async (label: RegExp, text: string) => user.type(await screen.findByLabelText(label), text);

/**
 * The key is generated while ada is signed in, and she is signed out again before the app is
 * rendered, so that it opens on the sign-in screen.
 */
async function signInScreen() {
  const core = await testCore();
  addUser(core, 'ada', { recoveryEmail: 'ada@ornek.com' });
  await core.call('auth.login', { username: 'ada', password: TEST_PASSWORD, rememberDays: null });
  const { recoveryKey } = await core.request('users.generateRecoveryKey', {});
  await core.request('auth.logout', {});
  // Has to come before render, as the page's calls go through this connection to the core's
  // router.
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
  render(<App />);
  return { core, recoveryKey };
}

test('a recovery key leads from the sign-in screen to a new password', async () => {
  const { recoveryKey } = await signInScreen();
  // A colleague was the last to sign in.
  const last = await screen.findByRole('combobox', { name: 'Kullanıcı adı' });
  await user.clear(last);
  await user.type(last, 'can');
  await press('Parolamı unuttum');
  expect(document.body.dataset.zvOverlay).toBe('parola-kurtarma');
  // The role tells the two fields of the same label apart: the sign-in field has a list of
  // suggestions and so is a combobox, the one in the recovery is a plain textbox.
  const name = await screen.findByRole<HTMLInputElement>('textbox', { name: 'Kullanıcı adı' });
  // The name typed at sign-in is carried over, and the cursor already stands in the field.
  expect([name.value, name]).toEqual(['can', document.activeElement]);
  await user.clear(name);
  await user.type(name, 'ada');
  await user.keyboard('{Enter}');
  await press(/Kurtarma anahtarım var/);

  // Sent with no key and no confirmation, so three messages have to appear at once: the missing
  // key, the short password and the two that differ.
  await type(/^Yeni parola$/, 'kısa');
  await press('Parolayı yenile');
  await screen.findByText('Kurtarma anahtarını yazın.');
  await screen.findByText('Parola en az 10 karakter olmalıdır.');
  await screen.findByText('Parolalar birbirini tutmuyor.');

  await type(/^Kurtarma anahtarı/, recoveryKey);
  // Typing adds to what is there, so the short password is removed first.
  await user.clear(screen.getByLabelText(/^Yeni parola$/));
  await type(/^Yeni parola$/, NEW_PASSWORD);
  await type(/^Yeni parola tekrarı/, `${NEW_PASSWORD}{Enter}`);
  await screen.findByText(/Parolanız değişti/);
  await press('Giriş ekranına dön');
  expect(document.body.dataset.zvOverlay).toBeUndefined();
  await type(/^Parola$/, `${NEW_PASSWORD}{Enter}`);
  // Leaving the sign-in screen with the new password proves that the reset was really stored, not
  // only reported.
  await waitFor(() => expect(document.body.dataset.zvScreen).not.toBe('giris'));
});

test('a code that has run out leads back to the request for a new one', async () => {
  const { core } = await signInScreen();
  const { platform } = core.yonetim;
  platform.networkEnabled = true;
  // Answers in place of the network: the request for a code succeeds with 600 seconds to run, and
  // any other address gives 410, which has to come out as an expired code.
  platform.fetchImpl = async (url) =>
    String(url).endsWith('kod-iste')
      ? Response.json({ requestId: 'i', expiresInSec: 600, maskedEmail: 'a***@ornek.com' })
      : Response.json({}, { status: 410 });
  await press('Parolamı unuttum');
  await press('Devam et');
  await press(/E-postama kod gelsin/);
  // Pressed with the address still empty, to see the form's own message first.
  await press('Kod gönder');
  await screen.findByText('Kayıtlı kurtarma e-postanızı yazın.');
  await type(/^Kurtarma e-postası/, 'ada@ornek.com{Enter}');
  await type(/^Doğrulama kodu/, '12345');
  await type(/^Yeni parola$/, NEW_PASSWORD);
  await type(/^Yeni parola tekrarı/, `${NEW_PASSWORD}{Enter}`);
  await screen.findByText('E-postadaki 6 haneli doğrulama kodunu yazın.');
  // Adds a sixth digit to the five already in the field. 123456 passes the check of the form, so
  // only now is the code sent and the 410 met.
  await type(/^Doğrulama kodu/, '6{Enter}');
  await screen.findByText(/Kodun süresi doldu/);
  // The request form is back and still holds the address, so a new code takes no retyping.
  expect((await screen.findByLabelText<HTMLInputElement>(/^Kurtarma e-postası/)).value).toBe('ada@ornek.com');
});
