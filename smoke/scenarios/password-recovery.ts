/*
 * Replaces a forgotten password through the e-mailed code, with a fake server answering for the
 * reset service. The recovery address is stored while the owner is still signed in; then he is
 * logged out and goes through the recovery steps, one wrong code included. The scenario changes
 * the password that the stage shares, so the stage must follow once the change has succeeded. At
 * the end the old password has to fail and the new one has to open the main screen.
 */
import { join } from 'node:path';
import { RESET_SERVICE_KEY } from '#main/testing/reset-service.ts';
import type { ShellPage } from '#shell/types.ts';
import { clickSelector, typeAndSubmit, typeInto, waitForSelector } from '../actions/fields.ts';
import { fakeResetServer, RESET_CODE } from '../fixtures/reset-server.ts';
import { capturePng, waitScreen, waitUntil } from '../probes.ts';
import { fakeNetwork } from '../scene/network.ts';
import { ownerReturns, signIn } from '../scene/owner.ts';
import type { Scene } from '../scene/scene.ts';
import { OWNER } from '../set-up.ts';
import { User } from '../user.ts';

const EMAIL = 'smoke@ornek.com';
const NEW_PASSWORD = 'Kurtarılan parola 2025';

const atStep = (page: ShellPage, name: string) => waitForSelector(page, `[data-kurtarma-adim="${name}"]`);

/** From the sign-in screen as far as the choice of a way back in. */
async function openRecovery(page: ShellPage): Promise<boolean> {
  // A missing link or overlay gives false at once, so the caller's single check fails instead of
  // typing into a form that is not there.
  if (!(await clickSelector(page, '[data-kurtarma-baglanti]'))) return false;
  if (!(await waitUntil(page, `document.body.dataset.zvOverlay === 'parola-kurtarma'`))) return false;
  await waitForSelector(page, '#kurtarma-kullanici');
  await typeAndSubmit(page, '#kurtarma-kullanici', OWNER);
  return atStep(page, 'secim');
}

/** Who has forgotten his password gets a new one with the code that came by e-mail. */
export async function smokeParolaKurtarma(scene: Scene): Promise<void> {
  const { window, core, dataDir, password } = scene.stage;
  const { installationId } = core.yonetim.platform;
  const server = fakeResetServer({ installationId, username: OWNER, email: EMAIL });
  fakeNetwork(scene, server.answer, { resetServiceKey: RESET_SERVICE_KEY });
  // Registered before the address is set, so a failure further on still removes it. The password
  // is read from the stage when the clean-up runs, since the copy taken above may be outdated by
  // then.
  scene.atEnd(() => scene.call('users.setRecoveryEmail', { email: null, password: scene.stage.password }));
  await scene.call('users.setRecoveryEmail', { email: EMAIL, password });
  ownerReturns(scene);
  await scene.call('auth.logout', {});
  await waitScreen(window, 'giris');

  scene.check('kurtarma yolları', await openRecovery(window));
  await clickSelector(window, '[data-kurtarma-yol="eposta"]');
  await atStep(window, 'eposta-iste');
  await typeAndSubmit(window, '#kurtarma-eposta', EMAIL);
  scene.check('kod istendi', await atStep(window, 'eposta-kod'));
  await typeInto(window, '#kurtarma-yeni', NEW_PASSWORD);
  await typeInto(window, '#kurtarma-tekrar', NEW_PASSWORD);
  // The code goes in last because its field submits the form, and both password fields must be
  // filled by then.
  await typeAndSubmit(window, '#kurtarma-kod', '000000');
  const user = new User(window);
  await scene.shows('yanlış kod', user.sees('Bu kod için kalan deneme hakkı: 4.'));
  await capturePng(window, join(dataDir, 'smoke-parola-kurtarma.png'));
  await typeAndSubmit(window, '#kurtarma-kod', RESET_CODE);
  // The stage takes the new password only if the last step was reached; otherwise the old one
  // still holds for the clean-up.
  if (scene.check('parola yenilendi', await atStep(window, 'bitti'))) scene.stage.password = NEW_PASSWORD;
  const requestId = 'smoke-istek';
  // The first request, which asked for the code, is skipped. The other two must match exactly, so
  // a password sent along as an extra field would fail here.
  scene.check('sunucu parolayı görmez', server.asked.slice(1), [
    { requestId, code: '000000' },
    { requestId, code: RESET_CODE },
  ]);

  // The local copy still holds the password from before the recovery.
  scene.check('eski parola geçmez', await signIn(scene, OWNER, password), false);
  await user.presses('Giriş ekranına dön', 'body');
  await typeAndSubmit(window, '#giris-parola', NEW_PASSWORD);
  scene.check('yeni parolayla giriş', (await waitScreen(window, 'ana')).ok);
}
