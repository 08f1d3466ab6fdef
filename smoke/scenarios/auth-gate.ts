import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { Secret, TOTP } from 'otpauth';
import { typeAndSubmit, typeInto } from '../actions/fields.ts';
import { inEachView } from '../actions/views.ts';
import { capturePng, probeScreen, reloadAndWait, waitScreen, waitUntil } from '../probes.ts';
import { ownerReturns, signIn } from '../scene/owner.ts';
import type { Scene } from '../scene/scene.ts';
import { OWNER } from '../set-up.ts';
import { User } from '../user.ts';

const NEWCOMER = 'kapidaki';
const newPassword = () => `Yeni-${randomBytes(9).toString('base64url')}`;

/** A user of the scenario's own, who may open no company; his account is closed in the end. */
async function newcomer(scene: Scene): Promise<string> {
  const password = newPassword();
  const { id } = await scene.call('users.create', {
    username: NEWCOMER,
    displayName: 'Kapıdaki Kullanıcı',
    role: 'izleyici',
    allCompanies: false,
    companyIds: [],
    password,
    passwordConfirm: password,
  });
  scene.atEnd(async () => {
    const user = (await scene.call('users.list', {})).find((one) => one.id === id);
    const reason = 'Smoke adımı sonu: geçici kullanıcı kapatıldı.';
    if (user) await scene.call('users.setStatus', { id, version: user.version, status: 'kapali', reason });
  });
  return password;
}

/** Signs in with a password that somebody else gave and gives the user one of his own. */
async function loginAndChange(scene: Scene, username: string, password: string): Promise<string> {
  if (!(await signIn(scene, username, password))) throw new Error('Yeni kullanıcı giriş yapamadı.');
  const chosen = newPassword();
  await scene.call('auth.changePassword', {
    currentPassword: password,
    newPassword: chosen,
    newPasswordConfirm: chosen,
  });
  return chosen;
}

/** The screen that shows this text is whole in both themes and in the smallest window. */
async function measureViews(scene: Scene, name: string, text: string): Promise<void> {
  const { window, dataDir } = scene.stage;
  await scene.shows(name, new User(window).sees(text));
  await inEachView(window, async (view) => {
    const { overflowX, textOverflow, badText, darkClass } = await probeScreen(window);
    scene.check(
      `${name} (${view})`,
      { overflowX, textOverflow, badText, darkClass },
      { overflowX: false, textOverflow: [], badText: [], darkClass: view === 'koyu' },
    );
    await capturePng(window, join(dataDir, `smoke-authgate-${name}-${view}.png`));
  });
}

/** Who signs in with a code of his telephone may take a recovery code in its place. */
async function secondStep(scene: Scene, password: string): Promise<void> {
  const { window, core } = scene.stage;
  const { manualKey } = await scene.call('ikifaktor.setup', { password });
  const phone = new TOTP({ secret: Secret.fromBase32(manualKey.replaceAll(' ', '')) });
  const { recoveryCodes } = await scene.call('ikifaktor.confirm', { code: phone.generate() });
  core.sessions.end('cikis');
  await waitScreen(window, 'giris');
  await typeInto(window, '#giris-kullanici', NEWCOMER);
  await typeAndSubmit(window, '#giris-parola', password);
  await measureViews(scene, 'iki-faktor', 'İki faktörlü doğrulama');
  await typeAndSubmit(window, '#giris-kod', recoveryCodes[0] ?? '');
  scene.check('kurtarma koduyla giriş', (await waitScreen(window, 'sirket')).ok);
}

async function lockScreen(scene: Scene): Promise<void> {
  const { window, core, password } = scene.stage;
  scene.check('sahip girişi', await signIn(scene, OWNER, password));
  await reloadAndWait(window, 'ana');
  await scene.call('auth.lock', {});
  await measureViews(scene, 'kilit', 'Oturum kilitlendi');
  const behind = await core.router.dispatch('companies.list', {});
  scene.check('kilitliyken veri gelmez', behind.ok, false);
  await typeAndSubmit(window, '#kilit-parola', password);
  await waitUntil(window, `document.getElementById('kilit-parola') === null`);
  scene.check('kilit açıldı', core.sessions.isLocked(), false);
}

const ERROR_ROUTE = '/yonetim/sirketler';
const FAULT = 'Smoke: bu ekran çizilemez.';

// These two run in the page: they cross to it as text.

interface Page {
  __TSR_ROUTER__?: { routesByPath: Record<string, { options: { component: unknown } } | undefined> };
  __zvSmokeAsil?: unknown;
}

/** Puts a screen that fails while it draws in place of a real one. */
function breakScreen(path: string, fault: string): string {
  const page: Page = window as Page;
  if (!page.__TSR_ROUTER__) return 'yonlendirici-yok';
  const route = page.__TSR_ROUTER__.routesByPath[path];
  if (!route) return 'rota-yok';
  page.__zvSmokeAsil ??= route.options.component;
  route.options.component = function SmokeHataliEkran() {
    throw new Error(fault);
  };
  location.hash = `#${path}`;
  return 'tamam';
}

function mendScreen(path: string): void {
  const page: Page = window as Page;
  const route = page.__TSR_ROUTER__?.routesByPath[path];
  if (route) route.options.component = page.__zvSmokeAsil;
}

/** A screen that fails leaves its user a way on, and comes back when its trouble is over. */
async function showError(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const user = new User(window);
  scene.expectError(FAULT);
  await user.opens('/');
  await reloadAndWait(window, 'ana');
  const broken = await window.run<string>(
    `(${breakScreen})(${JSON.stringify(ERROR_ROUTE)}, ${JSON.stringify(FAULT)})`,
  );
  if (broken !== 'tamam') throw new Error(`Hata ekranı hazırlanamadı: ${broken}`);
  await measureViews(scene, 'hata', 'Bu ekran açılırken beklenmeyen bir sorun oluştu.');
  await window.run(`(${mendScreen})(${JSON.stringify(ERROR_ROUTE)})`);
  await user.presses('Yeniden dene');
  await scene.shows('ekran geri geldi', user.sees('Şirketler ve dönemler', 'h1'));
}

/** Every screen that can stand in place of the work area. */
export async function smokeAuthGate(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const given = await newcomer(scene);
  ownerReturns(scene);
  await scene.call('auth.logout', {});
  await waitScreen(window, 'giris');
  await measureViews(scene, 'giris', 'Çalışmaya başlamak için giriş yapın.');

  scene.check('geçici parolayla giriş', await signIn(scene, NEWCOMER, given));
  await reloadAndWait(window, 'parola');
  await measureViews(scene, 'parola', 'Hesabınıza geçici bir parola verildi.');
  const chosen = await loginAndChange(scene, NEWCOMER, given);
  await reloadAndWait(window, 'sirket');
  await measureViews(scene, 'sirket', 'Açabileceğiniz şirket yok');
  await secondStep(scene, chosen);
  await lockScreen(scene);
  await showError(scene);
}
