/*
 * Follows one remembered sign-in from its start to its end. The user signs in with the box ticked,
 * the session is ended without signing out, and a reload must lead straight home. Signing out then
 * has to revoke the token. The screen is checked beside the stored token and the audit log, and
 * the steps build on each other: the token issued first is the one looked up last.
 */
import { join } from 'node:path';
import { listAuditEntries } from '#main/db/stores/audit-log.ts';
import { getRememberToken, listRememberTokens } from '#main/db/stores/users/sign-in.ts';
import { closeDialog } from '../actions/dialogs.ts';
import { clickSelector, typeAndSubmit, waitForSelector } from '../actions/fields.ts';
import { openUserMenu } from '../actions/user-menu.ts';
import { afterPaint, capturePng, reloadAndWait, settle, waitScreen } from '../probes.ts';
import { ownerReturns } from '../scene/owner.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

/**
 * The part of the element ids after 'guvenlik-'. The number found on the page is compared with
 * this list's length, so a control added here is also expected there.
 */
const SECURITY_CONTROLS = ['hatirla', 'sure', 'son-kullanicilar', 'iki-faktor'];

/** How the last two sign-ins were made, the newest first. */
function signInMethods({ stage: { core } }: Scene) {
  const { rows } = listAuditEntries(core.database.db, { action: 'auth.login', limit: 2 });
  return rows.map(({ afterJson }) => {
    const { yontem, hatirlamaGun } = JSON.parse(afterJson ?? '{}');
    return { yontem, hatirlamaGun };
  });
}

/** The settings hold the rules of signing in, and below them the computers that remember the user. */
async function captureLoginSecurity(scene: Scene, file: string): Promise<void> {
  const { window } = scene.stage;
  const user = new User(window);
  await user.opens('/yonetim/ayarlar');
  await scene.shows('hatırlanan bilgisayar', user.sees('Bu bilgisayar', 'table'));
  await settle(window);
  // Scrolls by the distance between the tops of the section and the content, less 16 pixels that
  // stay free above it: with tops at 900 and 100 it moves 784. The controls are counted by id, so
  // one that is missing lowers the count.
  const seen = await window.run(`(() => {
    const ids = ${JSON.stringify(SECURITY_CONTROLS.map((name) => `guvenlik-${name}`))};
    const controls = ids.filter((id) => document.getElementById(id)).length;
    // Only the content scrolls: the page around it must stay where it is.
    const content = document.getElementById('icerik');
    const section = document.getElementById('guvenlik-hatirla')?.closest('section');
    if (content && section)
      content.scrollTop += section.getBoundingClientRect().top - content.getBoundingClientRect().top - 16;
    return { controls, text: document.body.innerText.includes('Hatırlama kayıtlarınız') };
  })()`);
  scene.check('giriş güvenliği', seen, { controls: SECURITY_CONTROLS.length, text: true });
  // The scroll position has just changed; the picture must wait until the page is painted there.
  await afterPaint(window);
  await capturePng(window, file);
}

/** A computer that remembers its user lets him in without a password until he signs out. */
export async function smokeRememberFlow(scene: Scene): Promise<void> {
  const { window, core, dataDir, password } = scene.stage;
  const { db } = core.database;
  // Taken before signing out, while there still is a session to ask.
  const userId = core.sessions.current()?.id ?? '';
  ownerReturns(scene);
  await scene.call('auth.logout', {});
  await waitScreen(window, 'giris');

  scene.check('checkbox', await clickSelector(window, '#giris-hatirla'));
  // The choice of days is waited for after the box is ticked, since the script below would read an
  // empty list if it ran too early.
  await waitForSelector(window, 'form [role="radio"]');
  const durations = await window.run(
    `[...document.querySelectorAll('form [role="radio"]')].map(({ value, dataset }) => [value, dataset.state])`,
  );
  // Seven days are chosen beforehand and nothing here changes that, which is why the audit entry
  // further down also says 7.
  scene.check('durations', durations, [
    ['7', 'checked'],
    ['15', 'unchecked'],
    ['30', 'unchecked'],
  ]);
  await scene.shows('hint', new User(window).sees('kilit ekranı yine parola ister'));
  await capturePng(window, join(dataDir, 'smoke-giris-hatirla.png'));
  scene.check('submitted', await typeAndSubmit(window, '#giris-parola', password));
  scene.check('loggedIn', (await waitScreen(window, 'ana')).ok);
  // Having no token would give undefined, which is not null, so this one check covers both that a
  // token was issued and that it is not revoked.
  const [token] = listRememberTokens(db, userId, 1);
  scene.check('tokenIssued', token?.revokedAt, null);

  // As when the program is closed and started again: nobody signs out.
  core.sessions.end('cikis');
  scene.check('rememberedHome', (await reloadAndWait(window, 'ana')).ok);
  // The newest entry comes from the reload and holds no number of days; the one before it is the
  // sign-in by password.
  scene.check('auditRemembered', signInMethods(scene), [
    { yontem: 'hatirlanan', hatirlamaGun: undefined },
    { yontem: 'parola', hatirlamaGun: 7 },
  ]);
  await captureLoginSecurity(scene, join(dataDir, 'smoke-giris-guvenligi.png'));
  const { text } = await openUserMenu(window);
  scene.check('menuBadge', text.includes('Hatırlanan oturum'));
  scene.check('menuForget', text.includes('Bu cihazı unut'));
  await capturePng(window, join(dataDir, 'smoke-hatirla-menu.png'));
  await closeDialog(window);

  // Unlike the ending of the session above, this is a real sign-out, and it has to take the token
  // with it.
  await scene.call('auth.logout', {});
  scene.check('loggedOut', (await waitScreen(window, 'giris')).ok);
  // The same token is read again by its id. Without a token the value is undefined and the check
  // fails.
  scene.check('tokenRevoked', token && getRememberToken(db, token.id)?.revokeReason, 'cikis');
}
